/*
 * Keeps the tree of windows and carries out what changes it: creating, destroying, moving, showing
 * and reparenting. Code here looks up a record by its handle under the lock, changes it, and gives
 * the lock back before it sends messages; a handler may do anything, even destroy the window, so
 * the record is looked up again afterwards. Messages reach a chain of handlers that starts at the
 * record's `front`, and each handler passes them on with Next until DefaultProc gets them. The
 * lock is taken again by functions called under it, so it has to allow nesting.
 */
#include "ui/windows/window.h"

#include <algorithm>
#include <utility>

#include "ui/drawing/look.h"
#include "ui/windows/desktop.h"

namespace ui {

namespace {

// Folds ASCII letters only; class names are registered and looked up in this form, so their case
// doesn't matter.
std::u16string Lower(std::u16string_view text) {
  std::u16string lower(text);
  for (char16_t& c : lower) {
    if (c >= 'A' && c <= 'Z') c = static_cast<char16_t>(c + 32);
  }
  return lower;
}

// Being topmost is inherited from owners: a dialog without the style counts as topmost when a
// window up its chain of owners has it.
bool IsTopmost(const WindowRecord& window) {
  const WindowRecord* at = &window;
  while (at && !(at->exStyle & WS_EX_TOPMOST))
    at = at->owner ? TheDesktop().windows.Find(at->owner) : nullptr;
  return at != nullptr;
}

// True for the window itself as well, which RaiseTopLevel relies on.
bool OwnedBy(const WindowRecord& window, HWND owner) {
  const WindowRecord* at = &window;
  while (at && at->handle != owner) at = at->owner ? TheDesktop().windows.Find(at->owner) : nullptr;
  return at != nullptr;
}

// Puts a top-level window above all others of its kind; windows that it owns stay above it, and its owners
// come along below.
void RaiseTopLevel(WindowRecord& window) {
  // Siblings are ordered from front to back, the first being on top.
  std::vector<WindowRecord*>& all = TheDesktop().root.children;
  // Climbs to the outermost owner; everything owned by it is the family that comes along.
  HWND first = window.handle;
  for (WindowRecord* at = &window; at && at->owner;) {
    first = at->owner;
    at = TheDesktop().windows.Find(at->owner);
  }
  // If A owns B and C and the order is X, C, B, A, raising B gives B, C, A, X. Within each group
  // the order stays.
  std::vector<WindowRecord*> raised, family, others;
  for (WindowRecord* one : all) {
    (OwnedBy(*one, window.handle) ? raised : OwnedBy(*one, first) ? family : others).push_back(one);
  }
  raised.insert(raised.end(), family.begin(), family.end());
  raised.insert(raised.end(), others.begin(), others.end());
  // Stable, so it only lifts the topmost windows over the rest: were X topmost, the result would
  // be X, B, C, A.
  std::stable_partition(raised.begin(), raised.end(), [](WindowRecord* one) { return IsTopmost(*one); });
  all = std::move(raised);
}

// Moves a window among its siblings; `after` is one of the HWND_ constants or the sibling to go
// behind. The desktop has no parent and must not be passed. For top-level windows the constants
// for the top go through RaiseTopLevel, because owners and owned windows have to move too.
void Place(WindowRecord& window, HWND after) {
  if (window.TopLevel()) {
    if (after == HWND_TOPMOST) window.exStyle |= WS_EX_TOPMOST;
    if (after == HWND_NOTOPMOST) window.exStyle &= ~WS_EX_TOPMOST;
    if (after == HWND_TOP || after == HWND_TOPMOST || after == HWND_NOTOPMOST) return RaiseTopLevel(window);
  }
  std::vector<WindowRecord*>& siblings = window.parent->children;
  std::erase(siblings, &window);
  auto at = siblings.begin();
  if (after == HWND_BOTTOM) {
    at = siblings.end();
  } else if (after != HWND_TOP && after != HWND_TOPMOST && after != HWND_NOTOPMOST) {
    // Searched after the window was taken out, since erasing invalidates iterators. A handle that
    // isn't among the siblings leaves `at` at the end, the bottom.
    at = std::find_if(siblings.begin(), siblings.end(),
                      [&](WindowRecord* one) { return one->handle == after; });
    if (at != siblings.end()) ++at;
  }
  siblings.insert(at, &window);
}

void SendSize(HWND window) {
  Size size = GetClientRect(window).GetSize();
  SendMessage(window, WM_SIZE, SIZE_RESTORED, PackPoint({size.cx, size.cy}));
}

// Reports the corner of the client area, not of the frame, relative to the client area of the
// parent.
void SendMove(HWND window) {
  Point at;
  {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    if (!record) return;
    at = ClientInParent(*record).TopLeft();
  }
  SendMessage(window, WM_MOVE, 0, PackPoint(at));
}

// Handles instead of pointers, so that callers can go through the list while messages destroy some
// of the windows.
std::vector<HWND> HandlesOf(const std::vector<WindowRecord*>& windows) {
  std::vector<HWND> handles;
  handles.reserve(windows.size());
  for (const WindowRecord* window : windows) handles.push_back(window->handle);
  return handles;
}

// WM_DESTROY: parents first, while their children still exist.
void SendDestroy(HWND window) {
  SendMessage(window, WM_DESTROY);
  // The children are listed only after the window's own handler has run, so those it destroyed
  // itself aren't visited.
  for (HWND child : IsWindow(window) ? ChildWindows(window) : std::vector<HWND>()) SendDestroy(child);
}

}  // namespace

// Keeps the two sides of a connection in step: the link in the record's chain, and the handle and
// link that the handler remembers.
struct WindowAccess {
  // The new handler comes in front of the others and so sees messages first. Callers hold the lock
  // and make sure that the handler has no window yet.
  static void Link(Window& handler, WindowRecord& record, bool creator) {
    auto link = std::make_shared<HandlerLink>();
    link->window = record.handle;
    link->target = &handler;
    link->behind = record.front;
    record.front = link;
    handler.link_ = link;
    handler.hwnd_ = record.handle;
    handler.creator_ = creator;
  }

  static void Unlink(Window& handler) {
    if (!handler.link_) return;
    // Clearing the target comes first: a chain being walked skips this handler from now on.
    // `link_` itself is kept, so a handler that detaches while it handles a message can still call
    // Next.
    handler.link_->target = nullptr;
    Locked lock;
    WindowRecord* record = lock.Find(handler.hwnd_);
    if (record) {
      std::shared_ptr<HandlerLink>* at = &record->front;
      while (*at && *at != handler.link_) at = &(*at)->behind;
      if (*at) *at = handler.link_->behind;
    }
    handler.hwnd_ = 0;
    handler.creator_ = false;
  }

  // Takes the window out of the tree.
  static void Free(HWND window) {
    // Children are freed before their parent, the reverse of the order of WM_DESTROY.
    for (HWND child : ChildWindows(window)) Free(child);
    CallWindow(window, WM_NCDESTROY, 0, 0);
    Locked lock;
    WindowRecord* record = lock.Find(window);
    // WM_NCDESTROY ran without the lock, so the record is looked up only now.
    if (!record || record->gone) return;
    record->gone = true;
    std::erase(record->parent->children, record);
    ForgetWindow(*record->queue, window);
    TheDesktop().windows.Remove(window);
    // Handlers can outlive the window; with their handle cleared, their destructors don't try to
    // destroy it again.
    for (std::shared_ptr<HandlerLink> link = record->front; link; link = link->behind) {
      if (!link->target) continue;
      link->target->hwnd_ = 0;
      link->target->creator_ = false;
      link->target = nullptr;
    }
    ThisQueue().gone.emplace_back(record);
    // The lock is given back first, because deleting records can run the destructors of handlers
    // they own.
    lock.Unlock();
    DeleteGone(ThisQueue());
  }

  // Returns 0 when the class is unknown, the parent is missing or going, WM_CREATE answers -1, or
  // a handler has destroyed the window before the end. `creator` may be null; otherwise it is
  // linked as the handler that destroys the window with itself.
  static HWND Create(const CreateParams& params, Window* creator) {
    WindowClass base;
    auto record = std::make_unique<WindowRecord>();
    HWND window;
    {
      Locked lock;
      Desktop& desktop = TheDesktop();
      if (!params.base.empty()) {
        auto found = desktop.classes.find(Lower(params.base));
        if (found == desktop.classes.end()) return 0;
        base = found->second;
      }
      WindowRecord* parent = params.parent ? lock.Find(params.parent) : &desktop.root;
      if (!parent || parent->gone) return 0;
      // For a window that isn't a child, the given parent only tells the owner: a dialog created
      // with a button as its parent is owned by the top-level window around that button, and lives
      // directly under the desktop.
      if (!(params.style & WS_CHILD)) {
        while (parent != &desktop.root && !parent->TopLevel()) parent = parent->parent;
        if (parent != &desktop.root) record->owner = parent->handle;
        parent = &desktop.root;
      }
      record->queue = &ThisQueue();
      record->born = record->queue->lastCall;
      record->parent = parent;
      // Starts hidden; ShowWindow at the end makes it visible, with its message and the
      // activation, once the handlers are ready.
      record->style = params.style & ~WS_VISIBLE;
      record->exStyle = params.exStyle;
      record->id = params.id;
      record->text = params.text;
      record->className = base.name;
      record->rect = params.rect;
      record->rect.right = std::max(record->rect.right, record->rect.left);
      record->rect.bottom = std::max(record->rect.bottom, record->rect.top);
      // A named class decides style, background and cursor; what the parameters say about them is
      // then ignored.
      record->classStyle = params.base.empty() ? params.classStyle : base.style;
      record->background = params.base.empty() ? params.background : base.background;
      record->cursor = params.base.empty() ? params.cursor : base.cursor;
      window = record->handle = desktop.windows.Add(record.get());
      if (!window) return 0;
      // A child goes to the end, below its older siblings; a top-level window is then raised.
      parent->children.push_back(record.get());
      if (record->TopLevel()) Place(*record, HWND_TOP);
      if (base.create) {
        record->owned.push_back(base.create());
        Link(*record->owned.back(), *record, false);
      }
      // Linked after the handler of the class and therefore in front of it: the creator sees each
      // message first and reaches the class with Next.
      if (creator) Link(*creator, *record, true);
      record.release();  // NOLINT: lives in the tree from here on
    }
    Msg msg{.hwnd = window};
    RunHooks(ThisQueue(), HookKind::kCreate, msg);
    if (SendMessage(window, WM_CREATE, 0, reinterpret_cast<LPARAM>(&params)) == -1) {
      DestroyWindow(window);
      return 0;
    }
    // After WM_CREATE, so children made there can be arranged when the first WM_SIZE arrives.
    SendSize(window);
    SendMove(window);
    if (params.style & WS_VISIBLE) ShowWindow(window, params.style & WS_CHILD ? SW_SHOWNA : SW_SHOW);
    return IsWindow(window) ? window : 0;
  }
};

// ---- handlers

Window::~Window() {
  // Handle and role are copied because Unlink clears them. Unlinking comes first, so that the
  // messages of the destruction don't reach an object that is half gone.
  if (!hwnd_) return;
  HWND window = hwnd_;
  bool creator = creator_;
  WindowAccess::Unlink(*this);
  if (creator) DestroyWindow(window);
}

bool Window::Create(const CreateParams& params) { return !hwnd_ && WindowAccess::Create(params, this) != 0; }

void Window::Destroy() {
  if (hwnd_) DestroyWindow(hwnd_);
}

// Only the thread that owns the window can attach, and a handler serves one window at a time.
bool Window::Attach(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  if (hwnd_ || !record || record->queue != &ThisQueue() || record->gone) return false;
  WindowAccess::Link(*this, *record, false);
  return true;
}

void Window::Detach() {
  if (hwnd_) WindowAccess::Unlink(*this);
}

// Takes handle and chain from `link_`, not from `hwnd_`, which is already 0 if the handler was
// detached during this message. Links whose target is gone are skipped; at the end of the chain
// DefaultProc answers.
LRESULT Window::Next(UINT message, WPARAM wParam, LPARAM lParam) {
  if (!link_) return 0;
  const HWND window = link_->window;
  std::shared_ptr<HandlerLink> link = link_->behind;
  while (link && !link->target) link = link->behind;
  return link ? link->target->OnMessage(message, wParam, lParam)
              : DefaultProc(window, message, wParam, lParam);
}

std::vector<Window*> GetHandlers(HWND window) {
  Locked lock;
  std::vector<Window*> handlers;
  WindowRecord* record = lock.Find(window);
  for (std::shared_ptr<HandlerLink> link = record ? record->front : nullptr; link; link = link->behind) {
    if (link->target) handlers.push_back(link->target);
  }
  return handlers;
}

// ---- classes

void RegisterWindowClass(WindowClass windowClass) {
  Locked lock;
  std::u16string key = Lower(windowClass.name);
  // Registering a name again replaces the class; existing windows keep the values that Create
  // copied.
  TheDesktop().classes[key] = std::move(windowClass);
}

std::u16string GetClassName(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  return record ? record->className : std::u16string();
}

HWND CreateWindow(const CreateParams& params) { return WindowAccess::Create(params, nullptr); }

// Works only on the window's own thread. The order is fixed: hook, hiding, owned windows,
// WM_DESTROY from the top down, and last the removal from the tree.
bool DestroyWindow(HWND window) {
  std::vector<HWND> owned;
  {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    if (!record || !record->queue || record->queue != &ThisQueue() || record->destroying) return false;
    // Makes a second call from a handler return false instead of starting the destruction over.
    record->destroying = true;
  }
  Msg msg{.hwnd = window};
  RunHooks(ThisQueue(), HookKind::kDestroy, msg);
  if (GetStyle(window) & WS_VISIBLE) ShowWindow(window, SW_HIDE);
  LeaveWindow(window);
  {
    Locked lock;
    // Collected first and destroyed after the lock is released, as each destruction changes this
    // list.
    for (const WindowRecord* other : TheDesktop().root.children) {
      if (other->owner == window) owned.push_back(other->handle);
    }
  }
  for (HWND other : owned) DestroyWindow(other);
  SendDestroy(window);
  LeaveWindow(window);  // a handler may have set the focus into it again
  WindowAccess::Free(window);
  return true;
}

// ---- the tree

bool IsWindow(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  return record && !record->gone;
}

HWND GetDesktopWindow() { return TheDesktop().root.handle; }

HWND GetOwner(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  return record ? record->owner : 0;
}

// For a top-level window this is the owner, or 0, never the desktop.
HWND GetParent(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  if (!record || !record->parent) return 0;
  return record->TopLevel() ? record->owner : record->parent->handle;
}

HWND GetTopLevel(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  while (record && record->parent && !record->TopLevel()) record = record->parent;
  return record ? record->handle : 0;
}

// Looks through all levels but stops at the top-level window, so an owned dialog isn't a child of
// its owner. A window isn't its own child.
bool IsChild(HWND parent, HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  while (record && record->parent && !record->TopLevel()) {
    record = record->parent;
    if (record->handle == parent) return true;
  }
  return false;
}

// Returns the former parent; 0 means failure but also that the window was directly on the desktop.
HWND SetParent(HWND window, HWND parent) {
  HWND former = 0;
  {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    WindowRecord* to = parent ? lock.Find(parent) : &TheDesktop().root;
    if (!record || !record->parent || !to || to->gone || to == record) return 0;
    // A window can't move into itself or its own descendants; that would cut the branch off from
    // the desktop.
    for (const WindowRecord* at = to; at; at = at->parent) {
      if (at == record) return 0;
    }
    former = record->parent->handle;
    const bool visible = ReallyVisible(*record);
    // Taken before the move, because the place on the screen follows from the parent.
    const Region left = visible ? Region(ScreenRect(*record)) : Region();
    std::erase(record->parent->children, record);
    WindowRecord* from = std::exchange(record->parent, to);
    // Inside another window it is an ordinary child, and those have no owner.
    if (to != &TheDesktop().root) record->owner = 0;
    to->children.insert(to->children.begin(), record);
    if (record->TopLevel()) Place(*record, HWND_TOP);
    LayoutChanged();
    if (visible) Expose(*from, left);
    if (ReallyVisible(*record)) InvalidateDeep(*record, ScreenRect(*record));
  }
  // A window that now lies inside another can't stay the active one.
  if (parent && GetActiveWindow() == window) PassActivationOn(window);
  return former == GetDesktopWindow() ? 0 : former;
}

std::vector<HWND> ChildWindows(HWND parent) {
  Locked lock;
  WindowRecord* record = parent ? lock.Find(parent) : &TheDesktop().root;
  return record ? HandlesOf(record->children) : std::vector<HWND>();
}

HWND GetFirstChild(HWND parent) {
  Locked lock;
  WindowRecord* record = lock.Find(parent);
  return record && !record->children.empty() ? record->children.front()->handle : 0;
}

HWND GetPreviousWindow(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  if (!record || !record->parent) return 0;
  const std::vector<WindowRecord*>& siblings = record->parent->children;
  const auto at = std::find(siblings.begin(), siblings.end(), record);
  return at == siblings.begin() || at == siblings.end() ? 0 : (*std::prev(at))->handle;
}

// Looks at direct children only; among equal ids the frontmost wins.
HWND GetDlgItem(HWND parent, int id) {
  Locked lock;
  WindowRecord* record = lock.Find(parent);
  if (!record) return 0;
  for (const WindowRecord* child : record->children) {
    if (child->id == id) return child->handle;
  }
  return 0;
}

int GetDlgCtrlID(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  return record ? record->id : 0;
}

// ---- texts and styles

void SetWindowText(HWND window, std::u16string_view text) {
  // The message carries only a pointer, so the text needs a terminating zero, which a view doesn't
  // promise.
  const std::u16string ended(text);
  SendMessage(window, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(ended.c_str()));
}

std::u16string GetWindowText(HWND window) {
  const LRESULT length = SendMessage(window, WM_GETTEXTLENGTH);
  if (length <= 0) return {};
  // Length 5 gives a buffer of 6, with room for the terminator. The answer is limited to the
  // announced length below, as handlers decide both numbers.
  std::u16string text(static_cast<std::size_t>(length) + 1, u'\0');
  const LRESULT read = SendMessage(window, WM_GETTEXT, text.size(), reinterpret_cast<LPARAM>(text.data()));
  text.resize(static_cast<std::size_t>(std::clamp<LRESULT>(read, 0, length)));
  return text;
}

void SetDlgItemText(HWND parent, int id, std::u16string_view text) {
  SetWindowText(GetDlgItem(parent, id), text);
}
std::u16string GetDlgItemText(HWND parent, int id) { return GetWindowText(GetDlgItem(parent, id)); }

uint32_t GetStyle(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  return record ? record->style : 0;
}

uint32_t GetExStyle(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  return record ? record->exStyle : 0;
}

// Shared by both style words, `member` choosing the one. A handler of WM_STYLECHANGING may alter
// `proposed` through the pointer, so that value is stored rather than `style`. Nothing is laid out
// or painted here.
static void ChangeStyle(HWND window, int32_t which, uint32_t WindowRecord::*member, uint32_t style) {
  StyleChange change{};
  {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    if (!record) return;
    change = {record->*member, style};
  }
  SendMessage(window, WM_STYLECHANGING, static_cast<WPARAM>(which), reinterpret_cast<LPARAM>(&change));
  {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    if (!record) return;
    record->*member = change.proposed;
  }
  SendMessage(window, WM_STYLECHANGED, static_cast<WPARAM>(which), reinterpret_cast<LPARAM>(&change));
}

void SetStyle(HWND window, uint32_t style) { ChangeStyle(window, GWL_STYLE, &WindowRecord::style, style); }
void SetExStyle(HWND window, uint32_t exStyle) {
  ChangeStyle(window, GWL_EXSTYLE, &WindowRecord::exStyle, exStyle);
}
void ModifyStyle(HWND window, uint32_t remove, uint32_t add) {
  // Bits named in both `remove` and `add` end up set.
  SetStyle(window, (GetStyle(window) & ~remove) | add);
}

// ---- place

Rect ClientInParent(const WindowRecord& window) {
  if (!window.parent) return {{}, {}, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
  Insets insets = FrameInsets(window.style, window.exStyle);
  if (BarShown(window, SB_VERT)) insets.right += GetSystemMetrics(SM_CXVSCROLL);
  if (BarShown(window, SB_HORZ)) insets.bottom += GetSystemMetrics(SM_CYHSCROLL);
  Rect client = window.rect;
  // Each edge is held by the opposite one, so a small window gets an empty client area instead of
  // an inverted one: 10 wide with insets of 8, left becomes 8 and right max(2, 8) = 8.
  client.left = std::min(client.left + insets.left, client.right);
  client.top = std::min(client.top + insets.top, client.bottom);
  client.right = std::max(client.right - insets.right, client.left);
  client.bottom = std::max(client.bottom - insets.bottom, client.top);
  return client;
}

// Adds up the client corners on the way to the desktop: a control whose client area starts at (4,
// 20), in a window whose client area starts at (100, 100), begins at (104, 120).
Point ScreenOrigin(const WindowRecord& window) {
  Point at;
  for (const WindowRecord* one = &window; one && one->parent; one = one->parent) {
    at = at + ClientInParent(*one).TopLeft();
  }
  return at;
}

Rect ScreenRect(const WindowRecord& window) {
  return window.parent ? window.rect.Offset(ScreenOrigin(*window.parent)) : ClientInParent(window);
}

Rect ScreenClient(const WindowRecord& window) {
  return window.parent ? ClientInParent(window).Offset(ScreenOrigin(*window.parent)) : ClientInParent(window);
}

// Climbs until a hidden window stops it; running off the top means that everything was visible.
bool ReallyVisible(const WindowRecord& window) {
  const WindowRecord* at = &window;
  while (at && at->Visible()) at = at->parent;
  return !at;
}

Rect GetWindowRect(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  return record ? ScreenRect(*record) : Rect{};
}

Rect GetClientRect(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  return record ? Rect::At({}, ClientInParent(*record).GetSize()) : Rect{};
}

Rect GetRectInParent(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  return record ? record->rect : Rect{};
}

Point ClientToScreen(HWND window, Point point) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  return record ? point + ScreenOrigin(*record) : point;
}

Point ScreenToClient(HWND window, Point point) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  return record ? point - ScreenOrigin(*record) : point;
}

Rect ClientToScreen(HWND window, const Rect& rect) { return rect.Offset(ClientToScreen(window, Point{})); }
// Converting (0, 0) gives the negative origin, which is the offset needed.
Rect ScreenToClient(HWND window, const Rect& rect) { return rect.Offset(ScreenToClient(window, Point{})); }

// `rect` is relative to the parent's client area, and the flags say which parts of the request to
// leave out. All changes are made under one lock, messages and activation follow after it.
bool SetWindowPos(HWND window, HWND after, const Rect& rect, uint32_t flags) {
  bool resized = false;
  bool moved = false;
  {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    if (!record || !record->parent || record->gone) return false;
    const Rect before = record->rect;
    const Size clientBefore = ClientInParent(*record).GetSize();
    const bool visible = ReallyVisible(*record);
    // What the window covered until now; once it has moved this can't be found out any more.
    const Region left = visible ? VisibleRegion(*record, false) : Region();

    Rect now = before;
    if (!(flags & SWP_NOMOVE)) now = now.Offset(rect.TopLeft() - before.TopLeft());
    if (!(flags & SWP_NOSIZE)) {
      now.right = now.left + std::max(rect.Width(), 0);
      now.bottom = now.top + std::max(rect.Height(), 0);
    }
    record->rect = now;
    if (!(flags & SWP_NOZORDER)) Place(*record, after);
    if (visible) LayoutChanged();

    moved = now.TopLeft() != before.TopLeft();
    resized = ClientInParent(*record).GetSize() != clientBefore;
    const bool frame = (flags & SWP_FRAMECHANGED) != 0;
    if (visible && !(flags & SWP_NOREDRAW) && (now != before || !(flags & SWP_NOZORDER) || frame)) {
      // The parent shows through only after a move or a change of order; a new frame alone
      // uncovers nothing.
      if (now != before || !(flags & SWP_NOZORDER)) Expose(*record->parent, left);
      InvalidateDeep(*record, ScreenRect(*record));
    }
    // A changed frame reports WM_SIZE even if the client area kept its size.
    resized = resized || frame;
  }
  if (moved) SendMove(window);
  if (resized) SendSize(window);
  if (flags & SWP_SHOWWINDOW) ShowWindow(window, flags & SWP_NOACTIVATE ? SW_SHOWNA : SW_SHOW);
  if (flags & SWP_HIDEWINDOW) ShowWindow(window, SW_HIDE);
  // Either flag is enough to prevent activation; MoveWindow passes both.
  if (!(flags & (SWP_NOACTIVATE | SWP_NOZORDER)) && GetTopLevel(window) == window &&
      IsWindowVisible(window)) {
    SetActiveWindow(window);
  }
  return true;
}

bool MoveWindow(HWND window, const Rect& rect, bool repaint) {
  return SetWindowPos(window, 0, rect, SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0u : SWP_NOREDRAW));
}

// The reverse of ClientInParent for the frame alone: scroll bars aren't added.
Rect AdjustWindowRect(const Rect& client, uint32_t style, uint32_t exStyle) {
  const Insets frame = FrameInsets(style, exStyle);
  return {client.left - frame.left, client.top - frame.top, client.right + frame.right,
          client.bottom + frame.bottom};
}

Rect GetWorkArea() { return {0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)}; }

void ResizeScreen(Size size) {
  if (size == GetWorkArea().GetSize()) return;
  ReleaseCapture();
  Locked lock;
  // Worked out before SetDesktopSize, while the work area still has the old size. Going from 800
  // by 600 to 1000 by 600 leaves a strip of 200 by 600 to paint.
  Region fresh(Rect::At({}, size));
  fresh.Subtract(GetWorkArea());
  SetDesktopSize(size);
  LayoutChanged();
  Expose(TheDesktop().root, fresh);
  // Posted, not sent, since the lock is held here and no handler may run under it.
  for (HWND window : ChildWindows(0)) PostMessage(window, WM_DISPLAYCHANGE);
}

// The frontmost child wins, hidden and disabled ones included. Between the children the answer is
// the parent itself, outside its client area 0.
HWND ChildWindowFromPoint(HWND parent, Point client) {
  Locked lock;
  WindowRecord* record = lock.Find(parent);
  if (!record || !GetClientRect(parent).Contains(client)) return 0;
  for (const WindowRecord* child : record->children) {
    if (child->rect.Contains(client)) return child->handle;
  }
  return parent;
}

// ---- visibility

bool ShowWindow(HWND window, int how) {
  // The result tells whether the window's own style had it visible before, whatever its parents
  // were.
  const bool show = how != SW_HIDE;
  const bool activate = how == SW_SHOW || how == SW_SHOWNORMAL;
  bool was = false;
  bool topLevel = false;
  {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    if (!record || !record->parent || record->gone) return false;
    was = record->Visible();
    topLevel = record->TopLevel();
  }
  if (was != show) {
    SendMessage(window, WM_SHOWWINDOW, show);
    // Done while the window is still visible.
    if (!show) LeaveWindow(window);
    Locked lock;
    WindowRecord* record = lock.Find(window);
    // If a handler has already switched the visibility or destroyed the window, there is nothing
    // left to do; toggling the bit below would undo the handler's work.
    if (!record || record->gone || record->Visible() != was) return was;
    const Region left = show ? Region() : VisibleRegion(*record, false);
    record->style ^= WS_VISIBLE;
    if (show && topLevel && activate) Place(*record, HWND_TOP);
    LayoutChanged();
    if (!show) {
      Expose(*record->parent, left);
    } else if (ReallyVisible(*record)) {
      InvalidateDeep(*record, ScreenRect(*record));
    }
  }
  // Reached even if the window was visible already, so SW_SHOW also activates.
  if (show && topLevel && activate) SetActiveWindow(window);
  return was;
}

bool IsWindowVisible(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  return record && ReallyVisible(*record);
}

void EnableWindow(HWND window, bool enable) {
  {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    // Returns when the state is already the wanted one, so WM_ENABLE marks real changes.
    if (!record || !record->parent || enable != ((record->style & WS_DISABLED) != 0)) return;
    record->style ^= WS_DISABLED;
  }
  if (!enable) {
    // A message box that comes up during a press would never get the mouse.
    if (HWND capture = GetCapture(); capture == window || IsChild(window, capture)) ReleaseCapture();
    // A window that waits for its dialog gets the focus back later, where it was.
    const bool page = GetTopLevel(window) != window;
    if (HWND focus = GetFocus(); focus == window || (page && IsChild(window, focus))) SetFocus(0);
  }
  SendMessage(window, WM_ENABLE, enable);
}

bool IsWindowEnabled(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  return record && !(record->style & WS_DISABLED);
}

// Visible and enabled all the way up: a control in a disabled window isn't reachable, though
// IsWindowEnabled says true for it.
bool IsReachable(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  if (!record) return false;
  while (record && record->Visible() && !(record->style & WS_DISABLED)) record = record->parent;
  return !record;
}

// ---- notices to the parent

LRESULT NotifyParent(HWND control, int32_t code) {
  // GetParent leads top-level windows to their owner, so their notices go there. The id is in the
  // low word, the code in the high one.
  return SendMessage(GetParent(control), WM_COMMAND, MakeLong(GetDlgCtrlID(control), code),
                     static_cast<LPARAM>(control));
}

LRESULT NotifyParent(HWND control, NotifyHeader* header) {
  // Sender and id are filled in here; the rest of the header is up to the caller.
  header->hwndFrom = control;
  header->idFrom = GetDlgCtrlID(control);
  return SendMessage(GetParent(control), WM_NOTIFY, static_cast<WPARAM>(header->idFrom),
                     reinterpret_cast<LPARAM>(header));
}

}  // namespace ui
