// From mouse and keys to messages: who gets them is decided when they are taken from the queue.
//
//   mouse:  tracker | capture | window under the pointer: hook, WM_SETCURSOR, WM_MOUSEACTIVATE,
//           WM_PARENTNOTIFY, the message
//   keys:   the window with the focus, else the active one
#include <algorithm>
#include <utility>

#include "ui/drawing/look.h"
#include "ui/windows/desktop.h"

namespace ui {

namespace {

// The windows at a point that may take the mouse, the innermost and uppermost first.
void Candidates(const WindowRecord& parent, Point screen, std::vector<HWND>& out) {
  for (const WindowRecord* child : parent.children) {
    if (!child->Visible() || !ScreenRect(*child).Contains(screen)) continue;
    // A disabled child is passed over, but a disabled top-level window ends the search: it hides
    // what lies below, and MouseMessage answers a press on it with CallAttention.
    if (child->style & WS_DISABLED) {
      if (!child->TopLevel()) continue;  // the mouse goes through to what lies below
      out.push_back(child->handle);
      return;
    }
    // Children come before their parent, and only for a point in its client area; on the frame the
    // window itself is meant. The loop goes on to windows further down, which WindowAt needs when
    // an upper one calls itself transparent.
    if (ScreenClient(*child).Contains(screen)) Candidates(*child, screen, out);
    out.push_back(child->handle);
  }
}

// Reads the queue's own key table, which changes as input is taken out. So the flags fit the
// message being made, not what is held down at this moment.
UINT KeyFlags(const ThreadQueue& queue) {
  UINT flags = 0;
  auto add = [&](UINT key, UINT flag) {
    if (queue.keys[key] & 0x80) flags |= flag;
  };
  add(VK_LBUTTON, MK_LBUTTON);
  add(VK_RBUTTON, MK_RBUTTON);
  add(VK_MBUTTON, MK_MBUTTON);
  add(VK_SHIFT, MK_SHIFT);
  add(VK_CONTROL, MK_CONTROL);
  return flags;
}

// Bit 0x80 says that the key is down, bit 1 flips with each new press but not with repeats. Two
// presses with their releases take a key from 0 through 0x81, 0x01 and 0x80 back to 0.
void SetKey(ThreadQueue& queue, UINT key, bool down) {
  if (key >= queue.keys.size()) return;
  uint8_t& state = queue.keys[key];
  if (down && !(state & 0x80)) state ^= 1;
  state = static_cast<uint8_t>(down ? state | 0x80 : state & ~0x80);
}

// Each button's messages follow one another: down, up, double click. So 1 is added here for a
// release, and MouseMessage adds 2 for a double click.
UINT ButtonMessage(const Input& input) {
  switch (input.kind) {
    case Input::kMove:
      return WM_MOUSEMOVE;
    case Input::kWheel:
      return WM_MOUSEWHEEL;
    default: {
      UINT down = input.key == VK_LBUTTON   ? WM_LBUTTONDOWN
                  : input.key == VK_RBUTTON ? WM_RBUTTONDOWN
                                            : WM_MBUTTONDOWN;
      return input.kind == Input::kPress ? down : down + 1;
    }
  }
}

// True: this press follows another one closely enough. A third press starts anew.
bool IsDoubleClick(ThreadQueue& queue, HWND window, const Input& input, int64_t now) {
  const Point moved = input.point - queue.clickPos;
  const bool twice = queue.clickWindow == window && queue.clickButton == input.key &&
                     now - queue.clickTime <= kDoubleClickMs &&
                     std::abs(moved.x) <= GetSystemMetrics(SM_CXDOUBLECLK) / 2 &&
                     std::abs(moved.y) <= GetSystemMetrics(SM_CYDOUBLECLK) / 2;
  // After a pair the window is forgotten, so the next press finds no partner and begins a new
  // pair.
  queue.clickWindow = twice ? 0 : window;
  queue.clickButton = input.key;
  queue.clickTime = now;
  queue.clickPos = input.point;
  return twice;
}

// Somebody pressed on a window that waits for a dialog of its own: the dialog shows itself.
void CallAttention(HWND disabled) {
  MessageBeep();
  for (HWND window : ChildWindows(0)) {
    HWND owner = GetOwner(window);
    while (owner && owner != disabled) owner = GetOwner(owner);
    if (owner && IsReachable(window)) {
      SetActiveWindow(window);
      return;
    }
  }
}

void SendHelp(HWND window, Point screen) {
  HelpInfo info{.id = GetDlgCtrlID(window), .hwnd = window, .mouse = screen};
  SendMessage(window, WM_HELP, 0, reinterpret_cast<LPARAM>(&info));
}

// Goes up from the pressed window to the top one, which is the last to hear of it. A press on the
// top window itself tells nobody.
void TellParents(HWND pressed, HWND top, UINT message) {
  for (HWND window = pressed; window && window != top;) {
    window = GetParent(window);
    SendMessage(window, WM_PARENTNOTIFY, message);
  }
}

// An empty result means that the input was used up here, and NextInput goes on to the next.
// Position and key state are set before anything can return, so they are right even when a tracker
// takes the input.
std::optional<Msg> MouseMessage(ThreadQueue& queue, const Input& input) {
  const int64_t now = TickCount();
  queue.pos = input.point;
  const bool press = input.kind == Input::kPress;
  if (press || input.kind == Input::kRelease) SetKey(queue, input.key, press);

  // The copy keeps the tracker alive during the call, in which it may well remove itself from the
  // queue.
  if (std::shared_ptr<MouseTracker> tracker = queue.tracker) {
    tracker->OnMouse(input);
    return std::nullopt;
  }

  UINT message = ButtonMessage(input);
  int hit = HTCLIENT;
  // The wheel ignores the capture and goes to the window under the pointer.
  const bool captured = queue.capture != 0 && message != WM_MOUSEWHEEL;
  HWND target = captured ? queue.capture.load() : WindowAt(input.point, &hit);
  // The watch is cleared as the message is posted, so a window hears once and must ask again. This
  // comes before the test for a missing target, as leaving for no window at all is leaving, too.
  if (queue.leaveWatch && queue.leaveWatch != target) {
    PostMessage(std::exchange(queue.leaveWatch, 0), WM_MOUSELEAVE);
  }
  if (!target) return std::nullopt;
  // WindowAt reports a disabled window in this way.
  if (!captured && hit == HTERROR) {
    SetCursor(LoadSystemCursor(IDC_ARROW));
    if (press) CallAttention(target);
    return std::nullopt;
  }
  // InjectInput picked this queue when the input arrived. If another thread's window is there by
  // now, the input is handed on to its queue.
  if (!captured && WindowThread(target) != queue.id) {  // it came up only now
    Locked lock;
    WindowRecord* record = lock.Find(target);
    if (record && record->queue) {
      record->queue->input.push_back(input);
      Wake(*record->queue);
    }
    return std::nullopt;
  }
  // In help mode the press asks instead of acting. A press on a frame just ends the mode.
  if (queue.asksHelp && press) {
    queue.asksHelp = false;
    SetCursor(LoadSystemCursor(IDC_ARROW));
    if (hit == HTCLIENT) SendHelp(target, input.point);
    return std::nullopt;
  }

  const bool client = hit == HTCLIENT;
  bool doubles = false;
  if (press) {
    Locked lock;
    WindowRecord* record = lock.Find(target);
    const bool wanted = record && (!client || (record->classStyle & CS_DBLCLKS));
    // IsDoubleClick must come first: it also records the press, which the short circuit would skip
    // for windows that don't want double clicks.
    doubles = IsDoubleClick(queue, target, input, now) && wanted;
  }
  if (doubles) message += 2;
  Msg msg{.hwnd = target, .message = message, .time = now, .pt = input.point};
  if (message == WM_MOUSEWHEEL) {
    msg.wParam = MakeLong(static_cast<int>(KeyFlags(queue)), input.distance);
    msg.lParam = PackPoint(input.point);
  } else if (client) {
    msg.wParam = KeyFlags(queue);
    msg.lParam = PackPoint(ScreenToClient(target, input.point));
  } else {
    // The messages for the frame have the same order as those for the client area, so moving the
    // base is enough: 0x201 becomes 0xA1. They carry the hit code and screen coordinates.
    msg.message = message - WM_MOUSEMOVE + WM_NCMOUSEMOVE;
    msg.wParam = static_cast<WPARAM>(hit);
    msg.lParam = PackPoint(input.point);
  }
  if (RunHooks(queue, HookKind::kMouse, msg)) return std::nullopt;
  // Captured input skips all this: the holder has the mouse whatever lies under it, so there is no
  // pointer to choose and nothing to activate.
  if (!captured && message != WM_MOUSEWHEEL) {
    const LPARAM what = static_cast<LPARAM>(MakeLong(hit, static_cast<int>(message)));
    if (!queue.asksHelp) SendMessage(target, WM_SETCURSOR, target, what);
    HWND top = GetTopLevel(target);
    if (press && top != GetActiveWindow()) {
      // The target decides for its top-level window. Activation happens before the press is
      // delivered, and the two answers that eat it drop the press altogether.
      const LRESULT how = SendMessage(target, WM_MOUSEACTIVATE, top, what);
      if (how == MA_ACTIVATE || how == MA_ACTIVATEANDEAT) Activate(top, WA_CLICKACTIVE);
      if (how == MA_ACTIVATEANDEAT || how == MA_NOACTIVATEANDEAT) return std::nullopt;
    }
    if (press) TellParents(target, top, message);
  }
  return msg;
}

std::optional<Msg> KeyMessage(ThreadQueue& queue, const Input& input) {
  const bool down = input.kind == Input::kKeyDown;
  // Read before SetKey overwrites it; it tells a repeat from a first press.
  const bool wasDown = input.key < 256 && (queue.keys[input.key] & 0x80);
  SetKey(queue, input.key, down);
  if (queue.tracker && down && input.key == VK_ESCAPE) {
    // The tracker is taken out of the queue before it is told, and this copy keeps it alive until
    // then. The Escape is used up.
    const std::shared_ptr<MouseTracker> tracker = queue.tracker;
    SetTracker(nullptr);
    tracker->OnCancel();
    return std::nullopt;
  }
  if (queue.asksHelp && down && input.key == VK_ESCAPE) {
    queue.asksHelp = false;
    return std::nullopt;
  }
  const bool alt = (queue.keys[VK_MENU] & 0x80) != 0;
  const bool control = (queue.keys[VK_CONTROL] & 0x80) != 0;
  // Ctrl with Alt is typing on the third level, not a system key. Alt has a test of its own
  // because at its release SetKey has already cleared it in the table.
  const bool system = (alt && !control) || input.key == VK_F10 || (input.key == VK_MENU && !control);
  static constexpr UINT kExtended[] = {VK_PRIOR, VK_NEXT,  VK_END,  VK_HOME,   VK_LEFT,
                                       VK_UP,    VK_RIGHT, VK_DOWN, VK_INSERT, VK_DELETE};
  // The low part is a repeat count of 1. A held Alt+Left that repeats gives 0x61000001: bit 24 for
  // the extended key, 29 for Alt, 30 for already down; bit 31 would mark a release.
  uint32_t bits = 1;
  if (std::find(std::begin(kExtended), std::end(kExtended), input.key) != std::end(kExtended))
    bits |= 1u << 24;
  if (alt) bits |= 1u << 29;
  if (wasDown) bits |= 1u << 30;
  if (!down) bits |= 1u << 31;
  UINT message = down ? WM_KEYDOWN : WM_KEYUP;
  if (system) message += WM_SYSKEYDOWN - WM_KEYDOWN;
  return Msg{.hwnd = queue.focus ? queue.focus : queue.active.load(),
             .message = message,
             .wParam = input.key,
             .lParam = static_cast<LPARAM>(bits),
             .time = TickCount(),
             .pt = queue.pos,
             .character = input.character};
}

}  // namespace

// Whoever was told that a key is down hears of its release, too, though another thread may have the keys by
// then: else it would stay down for him.
static void TellHolders(Desktop& desktop, const ThreadQueue& receiver, const Input& input) {
  if (input.kind == Input::kKeyDown) desktop.held[input.key].insert(receiver.id);
  if (input.kind != Input::kKeyUp) return;
  // Taking the set out empties it, so each release is told once. The receiver is left out since
  // InjectInput queues the input for it anyway, and threads that have ended are no longer found by
  // their id.
  for (const ThreadId id : std::exchange(desktop.held[input.key], {})) {
    const auto holder = desktop.queues.find(id);
    if (id == receiver.id || holder == desktop.queues.end()) continue;
    holder->second->input.push_back(input);
    Wake(*holder->second);
  }
}

// Chooses the thread. Keys go to the foreground; the mouse goes to the thread that got the last
// press until a release, then to the foreground if it has a capture or tracker, else to the
// uppermost window at the point.
void InjectInput(const Input& input) {
  Locked lock;
  Desktop& desktop = TheDesktop();
  std::shared_ptr<ThreadQueue> queue = desktop.foreground.lock();
  if (input.kind != Input::kKeyDown && input.kind != Input::kKeyUp) {
    desktop.mouse = input.point;
    const std::shared_ptr<ThreadQueue> pressed = desktop.pressed.lock();
    if (pressed && input.kind != Input::kPress) {
      queue = pressed;
    } else if (!queue || (!queue->capture && !queue->tracker)) {
      for (const WindowRecord* window : desktop.root.children) {
        if (!window->Visible() || !ScreenRect(*window).Contains(input.point)) continue;
        queue = window->queue->shared_from_this();
        break;
      }
    }
  }
  for (const auto& [id, other] : desktop.queues) {  // nobody has the keys: the thread with the screen
    if (!queue && other->frontend) queue = other;
  }
  if (!queue) queue = ThisQueue().shared_from_this();
  TellHolders(desktop, *queue, input);
  if (input.kind == Input::kPress) desktop.pressed = queue;
  if (input.kind == Input::kRelease) desktop.pressed.reset();
  // Moves in a row become one, so a busy thread doesn't have to work through a trail of them. Only
  // the last entry is replaced, so the order around presses and keys stays.
  if (input.kind == Input::kMove && !queue->input.empty() && queue->input.back().kind == Input::kMove) {
    queue->input.back() = input;
  } else {
    queue->input.push_back(input);
    queue->input.back().whileWorking = queue->waitCursors > 0;
  }
  Wake(*queue);
}

// Goes to the front, so it is taken before anything that has arrived since. The choice of thread
// and the list of key holders aren't touched.
void ReplayInput(const Input& input) {
  Locked lock;
  ThisQueue().input.push_front(input);
}

// The predicate runs under the lock for each waiting input; every one it accepts is thrown away.
bool TakeWaiting(const std::function<bool(const Input&)>& chosen) {
  ThreadQueue& queue = ThisQueue();
  Locked lock;
  return std::erase_if(queue.input, chosen) > 0;
}

// Moves and releases don't count, so a long job isn't broken off just because the pointer passes.
bool InputWaiting() {
  const ThreadQueue& queue = ThisQueue();
  Locked lock;
  return queue.quit || std::any_of(queue.input.begin(), queue.input.end(), [](const Input& input) {
           return input.kind == Input::kPress || input.kind == Input::kWheel || input.kind == Input::kKeyDown;
         });
}

// Two zeros let everything through. Otherwise whole kinds are picked, keys or mouse, as the exact
// message is only known once the input has been taken and worked on.
std::optional<Msg> NextInput(ThreadQueue& queue, UINT first, UINT last) {
  const bool any = first == 0 && last == 0;
  const bool keys = any || (first <= WM_KEYLAST && last >= WM_KEYFIRST);
  const bool mouse =
      any || (first <= WM_MOUSELAST && last >= WM_MOUSEFIRST) || (first <= 0xA9 && last >= 0xA0);
  // Repeats until an input yields a message or none is left. The lock is gone before KeyMessage
  // and MouseMessage run, since they call into windows.
  for (;;) {
    Input input;
    {
      Locked lock;
      auto wanted = std::find_if(queue.input.begin(), queue.input.end(), [&](const Input& waiting) {
        return waiting.kind == Input::kKeyDown || waiting.kind == Input::kKeyUp ? keys : mouse;
      });
      if (wanted == queue.input.end()) return std::nullopt;
      input = *wanted;
      queue.input.erase(wanted);
    }
    const bool key = input.kind == Input::kKeyDown || input.kind == Input::kKeyUp;
    if (std::optional<Msg> msg = key ? KeyMessage(queue, input) : MouseMessage(queue, input)) return msg;
  }
}

// The former tracker isn't told; whoever breaks one off calls OnCancel himself, as KeyMessage
// does.
void SetTracker(std::shared_ptr<MouseTracker> tracker) {
  Locked lock;
  ThisQueue().tracker.swap(tracker);  // the former one goes after the lock
}

// Gathers under the lock but asks without it, because the windows' own code answers and may
// destroy others on the list. Gives HTERROR with a disabled window and HTNOWHERE with 0 if none
// takes the point.
HWND WindowAt(Point screen, int* hitTest) {
  std::vector<HWND> candidates;
  {
    Locked lock;
    Candidates(TheDesktop().root, screen, candidates);
  }
  for (HWND window : candidates) {
    *hitTest = HTERROR;
    if (!IsWindow(window)) continue;
    if (!IsWindowEnabled(window)) return window;
    *hitTest = static_cast<int>(SendMessage(window, WM_NCHITTEST, 0, PackPoint(screen)));
    if (*hitTest != HTTRANSPARENT) return window;
  }
  *hitTest = HTNOWHERE;
  return 0;
}

HWND WindowFromPoint(Point screen) {
  int hit;
  return WindowAt(screen, &hit);
}

// ---- mouse pointer

Point GetCursorPos() {
  Locked lock;
  return TheDesktop().mouse;
}

HCURSOR SetCursor(HCURSOR cursor) {
  ThreadQueue& queue = ThisQueue();
  return std::exchange(queue.cursor, cursor);
}

// The wait pointer only covers the one that was set, which comes back when the last WaitCursor
// ends.
HCURSOR GetCursor() {
  ThreadQueue& queue = ThisQueue();
  return queue.waitCursors > 0 ? LoadSystemCursor(IDC_WAIT) : queue.cursor;
}

// Counted, so they can be nested. Each must end on the thread where it began, since both ends use
// that thread's queue.
WaitCursor::WaitCursor() {
  ThreadQueue& queue = ThisQueue();
  ++queue.waitCursors;
  if (queue.frontend) queue.frontend->Present();
}
WaitCursor::~WaitCursor() { --ThisQueue().waitCursors; }

void TrackMouseLeave(HWND window) { ThisQueue().leaveWatch = window; }

// Only a window of the calling thread can have the capture; for others nothing changes. The loser
// is told after the exchange, so GetCapture already names the new holder.
void SetCapture(HWND window) {
  ThreadQueue& queue = ThisQueue();
  if (!IsWindow(window) || WindowThread(window) != queue.id) return;
  HWND loser = queue.capture.exchange(window);
  if (loser && loser != window) SendMessage(loser, WM_CAPTURECHANGED, 0, static_cast<LPARAM>(window));
}

void ReleaseCapture() {
  // Cleared before the message, so a handler that releases once more finds nothing and sends
  // nothing.
  HWND loser = ThisQueue().capture.exchange(0);
  if (loser) SendMessage(loser, WM_CAPTURECHANGED);
}

HWND GetCapture() { return ThisQueue().capture; }

void MessageBeep(uint32_t) {
  Locked lock;
  ++TheDesktop().beeps;
}

}  // namespace ui
