// Focus and activation.
//
// While the loser of the focus handles WM_KILLFOCUS, the focus already names its successor: an editor can see
// whether it left for good. Handlers may move the focus again, destroy windows or run a dialog; each step
// therefore checks that it is still wanted.
#include <utility>

#include "ui/windows/control_site.h"
#include "ui/windows/desktop.h"
#include "ui/windows/focus.h"

namespace ui {

namespace {

// The places of hosted controls around one window that don't hold the other one.
std::vector<HWND> HostsAround(HWND window, HWND other) {
  std::vector<HWND> hosts;
  while (window) {
    if (FindHandler<ControlSite>(window) && window != other && !IsChild(window, other))
      hosts.push_back(window);
    window = GetTopLevel(window) == window ? 0 : GetParent(window);
  }
  return hosts;
}

void TellHosts(const std::vector<HWND>& hosts, bool gained) {
  for (HWND window : hosts) {
    if (auto* host = FindHandler<ControlSite>(window)) host->OnFocus(gained);
  }
}

// A sunken edge shows whether the window has the focus.
void RepaintEdge(ThreadQueue& queue, HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  if (!record || !(record->exStyle & WS_EX_CLIENTEDGE)) return;
  record->frameDirty = true;
  NeedPainting(queue);
}

void MoveFocus(ThreadQueue& queue, HWND window) {
  const HWND loser = std::exchange(queue.focus, window);
  if (loser == window) return;
  const std::vector<HWND> left = HostsAround(loser, window), entered = HostsAround(window, loser);
  for (HWND one : {loser, window}) RepaintEdge(queue, one);
  if (loser) SendMessage(loser, WM_KILLFOCUS, window);
  TellHosts(left, false);
  if (window && queue.focus == window) {
    SendMessage(window, WM_SETFOCUS, IsWindow(loser) ? loser : 0);
    TellHosts(entered, true);
  }
  const HWND focus = queue.focus;
  HWND around = focus;
  do {
    if (GetTopLevel(around) != around) around = GetParent(around);
    SendMessage(around, kFocusMoved);
  } while (queue.focus == focus && GetTopLevel(around) != around);
}

// The window that takes over when a top-level window goes: its owner, else the uppermost one, if there is one
// of this thread.
HWND Successor(HWND leaving) {
  HWND owner = GetOwner(leaving);
  if (owner && IsReachable(owner)) return owner;
  HWND other = 0;
  for (HWND window : ChildWindows(0)) {
    if (window == leaving || !IsReachable(window) || (GetExStyle(window) & WS_EX_TOPMOST)) continue;
    if (WindowThread(window) == CurrentThread()) return window;
    if (!other) other = window;
  }
  return other;
}

void Deactivate(ThreadQueue& queue, HWND loser, HWND winner) {
  {
    Locked lock;
    WindowRecord* record = lock.Find(loser);
    if (!record) return;
    record->captionActive = false;
    record->frameDirty = true;
    NeedPainting(queue);
    if (queue.focus && (queue.focus == loser || IsChild(loser, queue.focus))) record->lastFocus = queue.focus;
  }
  SendMessage(loser, WM_NCACTIVATE, false);
  SendMessage(loser, WM_ACTIVATE, WA_INACTIVE, static_cast<LPARAM>(winner));
}

HWND LastFocusOf(HWND top) {
  Locked lock;
  const WindowRecord* record = lock.Find(top);
  return record ? record->lastFocus : 0;
}
void PutLastFocus(HWND top, HWND focus) {
  Locked lock;
  if (WindowRecord* record = lock.Find(top)) record->lastFocus = focus;
}

}  // namespace

HWND GetFocus() { return ThisQueue().focus; }
HWND GetActiveWindow() { return ThisQueue().active; }

bool SetFocus(HWND window) {
  ThreadQueue& queue = ThisQueue();
  if (window) {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    if (!record || record->queue != &queue || record->gone) return false;
    for (const WindowRecord* at = record; at; at = at->parent) {
      if (at->style & WS_DISABLED) return false;
    }
  }
  if (window && window == queue.focus) return true;
  const HWND top = window ? GetTopLevel(window) : 0;
  if (top && top != queue.active) {
    // The focus goes along with the activation, without a stop at the window that had it before.
    PutLastFocus(top, window);
    if (!Activate(top, WA_ACTIVE)) {
      PutLastFocus(top, window);  // for the next time: a handler may have called the focus back
      return false;
    }
    if (queue.focus == window) return true;
  }
  MoveFocus(queue, window);  // a handler may have passed it on
  return true;
}

bool SetActiveWindow(HWND window) { return Activate(window, WA_ACTIVE); }

bool Activate(HWND window, uint32_t how) {
  ThreadQueue& queue = ThisQueue();
  std::shared_ptr<ThreadQueue> other;
  {
    Locked lock;
    WindowRecord* record = window ? lock.Find(window) : nullptr;
    if (window && (!record || record->queue != &queue || !record->TopLevel() || record->gone ||
                   (record->style & WS_DISABLED))) {
      return false;
    }
    std::shared_ptr<ThreadQueue> before = TheDesktop().foreground.lock();
    if (window) TheDesktop().foreground = queue.weak_from_this();
    if (window && before && before.get() != &queue && before->active) other = before;
  }
  // Windows of another thread lose their activation when that thread looks at its messages.
  // By then it may have taken the foreground back.
  if (other) {
    PostToThread(other->id, [] {
      const bool isForeground = [] {
        Locked lock;
        return TheDesktop().foreground.lock().get() == &ThisQueue();
      }();
      if (!isForeground) Activate(0, WA_INACTIVE);
    });
  }

  if (queue.active == window) return true;
  const HWND loser = queue.active.exchange(window);
  if (loser) Deactivate(queue, loser, window);
  if (queue.active != window) return false;
  if (!window) {
    MoveFocus(queue, 0);
    return true;
  }
  SetWindowPos(window, HWND_TOP, {}, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
  {
    Locked lock;
    if (WindowRecord* record = lock.Find(window)) {
      record->captionActive = true;
      record->frameDirty = true;
      NeedPainting(queue);
    }
  }
  SendMessage(window, WM_NCACTIVATE, true);
  SendMessage(window, WM_ACTIVATE, how, static_cast<LPARAM>(loser));
  // Without a handler's or the default's choice the focus must not stay in a window that isn't active.
  if (queue.active == window && queue.focus != window && !IsChild(window, queue.focus))
    MoveFocus(queue, window);
  return queue.active == window;
}

void PassActivationOn(HWND window) {
  const HWND top = GetTopLevel(window);
  PutLastFocus(top, ThisQueue().focus);  // which stays
  Activate(top, WA_ACTIVE);
}

void LeaveWindow(HWND window) {
  ThreadQueue& queue = ThisQueue();
  auto inside = [&](HWND other) { return other && (other == window || IsChild(window, other)); };
  const HWND top = GetTopLevel(window);
  if (inside(queue.capture)) ReleaseCapture();
  if (queue.active == window) {
    const HWND successor = Successor(window);
    if (!successor || !Activate(successor, WA_ACTIVE)) Activate(0, WA_INACTIVE);
    const ThreadId thread = WindowThread(successor);
    if (thread != queue.id) PostToThread(thread, [successor] { SetActiveWindow(successor); });
  }
  const HWND parent = top == window ? 0 : GetParent(window);
  if (inside(queue.focus) && (!parent || !SetFocus(parent))) MoveFocus(queue, 0);
  // A window that waits for its dialog gets the focus back where its field has been.
  if (inside(LastFocusOf(top))) PutLastFocus(top, parent);
  if (inside(queue.leaveWatch)) PostMessage(std::exchange(queue.leaveWatch, 0), WM_MOUSELEAVE);
}

}  // namespace ui
