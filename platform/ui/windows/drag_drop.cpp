/*
 * Runs a drag as a message loop inside the caller's thread. Mouse input arrives through the
 * tracker, key messages through the loop's filter, and both lead to Update, which asks the source
 * whether to go on and then tells the target under the pointer. The loop ends when the source's
 * answer is no longer S_OK.
 */
#include "ui/windows/drag_drop.h"

#include <map>

#include "com/ref.h"
#include "ui/windows/desktop.h"

namespace ui {

namespace {

// Of this thread's windows; entries of windows that are gone are never asked.
std::map<HWND, DropTarget*>& Targets() {
  // One map for each thread: a drag finds only targets that were registered on the thread that
  // runs it.
  thread_local std::map<HWND, DropTarget*> targets;
  return targets;
}

// Null when the window takes nothing, or is gone.
DropTarget* TargetOf(HWND window) {
  const auto found = Targets().find(window);
  return found == Targets().end() ? nullptr : found->second;
}

// The window that gets what is dropped there; 0: none.
HWND TargetAt(Point screen) {
  for (HWND window = WindowFromPoint(screen); window; window = GetParent(window)) {
    if (TargetOf(window)) return window;
    // The top-level window is the last one asked; what GetParent would give for it has no say.
    if (GetTopLevel(window) == window) break;
  }
  return 0;
}

uint32_t Keys() {
  uint32_t keys = 0;
  for (auto [key, flag] : {std::pair<UINT, uint32_t>{VK_LBUTTON, MK_LBUTTON},
                           {VK_RBUTTON, MK_RBUTTON},
                           {VK_MBUTTON, MK_MBUTTON},
                           {VK_SHIFT, MK_SHIFT},
                           {VK_CONTROL, MK_CONTROL},
                           {VK_MENU, MK_ALT}}) {
    if (IsKeyDown(key)) keys |= flag;
  }
  return keys;
}

class Drag final : public MouseTracker, public std::enable_shared_from_this<Drag> {
 public:
  Drag(IDataObject* data, DropSource* source, uint32_t allowed)
      : data_(data), source_(source), allowed_(allowed), at_(GetMessagePos()) {}

  void OnMouse(const Input& input) override {
    at_ = input.point;
    Update(false);
  }
  void OnCancel() override {
    Update(true);
    if (result_ == S_OK) SetTracker(shared_from_this());  // the source goes on
  }

  void Update(bool escape) {
    // After the end nothing more is sent, so a target never gets a second Drop or DragLeave. The
    // result is kept before the target is called, which also covers calls that come back here from
    // its handlers.
    if (result_ != S_OK) return;
    const HRESULT decision = source_->QueryContinueDrag(escape, Keys());
    if (decision == S_OK) return Over();
    result_ = decision;
    // The target must know the final point and keys before it gets the drop, and effect_ must be
    // its latest answer.
    if (decision == DRAGDROP_S_DROP) Over();
    DropTarget* target = TargetOf(std::exchange(target_, 0));
    if (!target) {
      effect_ = DROPEFFECT_NONE;
    } else if (decision == DRAGDROP_S_DROP && effect_ != DROPEFFECT_NONE) {
      // The target chooses afresh: with copy and move allowed (3) and move (2) as its last answer,
      // Drop starts from 3 again.
      effect_ = allowed_;
      target->Drop(data_, Keys(), at_, &effect_);
    } else {
      target->DragLeave();
      effect_ = DROPEFFECT_NONE;
    }
  }

  HRESULT result() const { return result_; }
  uint32_t effect() const { return effect_; }

 private:
  void Over() {
    const HWND before = std::exchange(target_, TargetAt(at_));
    if (before != target_) {
      if (DropTarget* left = TargetOf(before)) left->DragLeave();
    }
    // Looked up only now, since DragLeave may have changed the registrations.
    DropTarget* target = TargetOf(target_);
    effect_ = target ? allowed_ : DROPEFFECT_NONE;
    if (target && before != target_) {
      target->DragEnter(data_, Keys(), at_, &effect_);
    } else if (target) {
      target->DragOver(Keys(), at_, &effect_);
    }
    // A target can't widen what the source allows: link (4) against copy and move (3) leaves 0 and
    // shows the "no" pointer.
    effect_ &= allowed_;
    if (source_->UsesDefaultPointer(effect_)) SetCursor(LoadSystemCursor(effect_ ? IDC_ARROW : IDC_NO));
  }

  com::Ref<IDataObject> data_;
  DropSource* source_;
  uint32_t allowed_;
  Point at_;
  HWND target_ = 0;  // it may go while something is over it
  uint32_t effect_ = DROPEFFECT_NONE;
  HRESULT result_ = S_OK;
};

}  // namespace

bool RegisterDragDrop(HWND window, DropTarget* target) {
  return IsWindow(window) && Targets().emplace(window, target).second;
}

bool RevokeDragDrop(HWND window) { return Targets().erase(window) > 0; }

HRESULT DoDragDrop(IDataObject* data, DropSource* source, uint32_t allowed, uint32_t* effect) {
  if (!data || !source || !effect) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    auto drag = std::make_shared<Drag>(data, source, allowed);
    const HCURSOR cursor = GetCursor();
    SetTracker(drag);
    drag->Update(false);
    MessageLoop loop([&](const Msg& msg) {  // a modifier key changes what would happen
      const bool key = msg.message >= WM_KEYFIRST && msg.message <= WM_KEYLAST;
      // Only pressing Escape asks to cancel; its release is an ordinary update.
      if (key) drag->Update(msg.wParam == VK_ESCAPE && msg.message == WM_KEYDOWN);
      return key;
    });
    const bool ended = loop.Run([&] { return drag->result() != S_OK; });
    SetTracker(nullptr);
    SetCursor(cursor);
    *effect = drag->effect();
    return ended ? drag->result() : DRAGDROP_S_CANCEL;
  });
}

}  // namespace ui
