// What the window system keeps: the windows, their classes and the queues of all threads. Internal to this
// room.
//
// One lock guards it. It is held while tables are read or changed, never while a window handles a message:
// whatever was looked up before a message is sent has to be looked up again after it.
#pragma once

#include <array>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "ui/handle_table.h"
#include "ui/windows/queue.h"
#include "ui/windows/window.h"

namespace ui {

struct ThreadQueue;

// One handler in the row of a window. A handler that is removed keeps its way to those behind it, since it
// may be in the middle of a message.
struct HandlerLink {
  HWND window = 0;
  Window* target = nullptr;  // null: removed
  std::shared_ptr<HandlerLink> behind;
};

struct ScrollBarState {
  int32_t min = 0;
  int32_t max = 100;
  int32_t page = 0;
  int32_t pos = 0;
  int32_t trackPos = 0;
  bool needed = true;  // there is something to scroll, or the bar stays without it
};

struct WindowRecord {
  HWND handle = 0;
  ThreadQueue* queue = nullptr;
  WindowRecord* parent = nullptr;  // the desktop for top-level windows
  HWND owner = 0;
  std::vector<WindowRecord*> children;  // from the top
  uint32_t style = 0;
  uint32_t exStyle = 0;
  int32_t id = 0;
  std::u16string text;
  std::u16string className;
  Rect rect;  // in the parent's client area
  uint32_t classStyle = 0;
  HBRUSH background = 0;
  HCURSOR cursor = 0;
  std::array<ScrollBarState, 2> bars;  // by SB_HORZ, SB_VERT

  Region update;  // client coordinates
  uint32_t validations = 0;
  bool erase = false;  // part of `update` needs its background first
  bool frameDirty = false;
  bool redraw = true;  // WM_SETREDRAW
  bool captionActive = false;
  HWND lastFocus = 0;  // of a top-level window: the focus when it was last active

  std::shared_ptr<HandlerLink> front;
  std::vector<std::unique_ptr<Window>> owned;  // handlers that live as long as the window
  uint64_t born = 0;                           // by the queue's count of messages
  bool destroying = false;
  bool gone = false;

  bool Visible() const { return (style & WS_VISIBLE) != 0; }
  bool TopLevel() const;
};

struct SentMessage {
  Msg msg;
  std::function<void()> call;  // in place of a message; nobody waits for it
  std::shared_ptr<ThreadQueue> from;
  LRESULT result = 0;
  bool done = false;
};

struct TimerRecord {
  HWND window;  // 0: `call`
  WPARAM id;
  int64_t period;
  int64_t due;
  std::function<void()> call;
};

// Takes the mouse while a part of a frame is being dragged or held; no window gets it then.
class MouseTracker {
 public:
  virtual ~MouseTracker() = default;
  virtual void OnMouse(const Input& input) = 0;
  virtual void OnCancel() {}
};

struct ThreadQueue : std::enable_shared_from_this<ThreadQueue> {
  ThreadId id = 0;
  std::condition_variable_any wake;
  std::deque<std::shared_ptr<SentMessage>> sent;
  std::deque<Msg> posted;
  std::deque<Input> input;
  std::vector<TimerRecord> timers;
  std::optional<int> quit;
  std::atomic<bool> painting = false;  // some window may need painting
  bool waiting = false;
  bool closed = false;

  // Messages being handled, by their numbers. A window that goes meanwhile is kept, with its handlers, until
  // those have returned that may know it: its own, its children's, and whatever called them.
  std::vector<uint64_t> calls;
  uint64_t lastCall = 0;
  std::vector<std::unique_ptr<WindowRecord>> gone;

  HWND focus = 0;
  std::atomic<HWND> active = 0;  // other threads look at these two
  std::atomic<HWND> capture = 0;
  HWND leaveWatch = 0;
  std::shared_ptr<MouseTracker> tracker;
  bool asksHelp = false;  // after the caption's "?": the next press names the control
  std::array<uint8_t, 256> keys{};
  Point pos;
  HCURSOR cursor = 0;
  std::atomic<int> waitCursors = 0;  // whoever brings input looks at it

  HWND clickWindow = 0;  // for double clicks
  UINT clickButton = 0;
  int64_t clickTime = 0;
  Point clickPos;

  std::vector<std::pair<HookKind, std::weak_ptr<Hook::Function>>> hooks;
  MessageLoop* loop = nullptr;
  Frontend* frontend = nullptr;
};

// Somebody draws on a window.
struct OpenContext {
  HDC dc;
  HWND window;
  bool client;
  const ThreadQueue* queue;
};

struct Desktop {
  std::recursive_mutex mutex;
  HandleTable<WindowRecord> windows;
  WindowRecord root;
  std::map<std::u16string, WindowClass> classes;  // by lower-case name
  std::map<ThreadId, std::shared_ptr<ThreadQueue>> queues;
  std::weak_ptr<ThreadQueue> foreground;    // the thread that gets the keys
  std::weak_ptr<ThreadQueue> pressed;       // that got a press, and gets the mouse until the release
  std::map<UINT, std::set<ThreadId>> held;  // keys that are down, and who has been told
  std::vector<OpenContext> contexts;
  Point mouse;
  int beeps = 0;
};

Desktop& TheDesktop();
ThreadQueue& ThisQueue();

// The lock for a scope, with the usual look-ups.
class Locked {
 public:
  Locked() : lock_(TheDesktop().mutex) {}
  WindowRecord* Find(HWND window) const {
    Desktop& desktop = TheDesktop();
    return window == desktop.root.handle ? &desktop.root : desktop.windows.Find(window);
  }
  void Unlock() { lock_.unlock(); }

 private:
  std::unique_lock<std::recursive_mutex> lock_;
};

inline bool WindowRecord::TopLevel() const { return parent == &TheDesktop().root; }

// ---- queue.cpp
void Wake(ThreadQueue& queue);
void NeedPainting(ThreadQueue& queue);  // some window of the thread does
LRESULT CallWindow(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
void DeleteGone(ThreadQueue& queue);
bool RunHooks(ThreadQueue& queue, HookKind kind, Msg& msg);  // true: kept
void ForgetWindow(ThreadQueue& queue, HWND window);          // its messages and timers
bool HasScreen();                                            // some thread has a frontend
bool WaitForWork(ThreadQueue& queue, int milliseconds);      // -1: for ever; is there any

// ---- input.cpp
// The next message of the waiting input within a range of messages.
std::optional<Msg> NextInput(ThreadQueue& queue, UINT first, UINT last);
// Takes waiting input out, so that it reaches no window; false when there is none of the kind.
bool TakeWaiting(const std::function<bool(const Input&)>& chosen);
void SetTracker(std::shared_ptr<MouseTracker> tracker);  // null: releases the mouse
HWND WindowAt(Point screen, int* hitTest);               // a disabled top-level window gives HTERROR

// ---- window.cpp; under the lock
Rect ClientInParent(const WindowRecord& window);  // in the coordinates of `rect`
Point ScreenOrigin(const WindowRecord& window);   // of the client area
Rect ScreenRect(const WindowRecord& window);
Rect ScreenClient(const WindowRecord& window);
bool ReallyVisible(const WindowRecord& window);

// ---- menu.cpp
bool IsMenuOpen();  // on this thread

// ---- frame.cpp
struct Insets {
  int left = 0, top = 0, right = 0, bottom = 0;
};
Insets FrameInsets(uint32_t style, uint32_t exStyle);
bool BarShown(const WindowRecord& window, int bar);
void PaintFrame(HWND window);
int HitFrame(const WindowRecord& window, Point screen);
void PressFrame(HWND window, int hitTest, Point screen);  // WM_NCLBUTTONDOWN

// ---- painting.cpp
// What is seen of a window, on the screen; of its client area without children that it spares when `client`.
Region VisibleRegion(const WindowRecord& window, bool client);
void InvalidateDeep(WindowRecord& window, const Region& screen);  // with all that lies in it
// Windows moved, came or went: what other threads are drawing at this moment mustn't run over them.
void LayoutChanged();
// For a thread without a frontend: whoever has one shows what has been drawn.
void PresentElsewhere();
void Expose(WindowRecord& parent, const Region& screen);  // what a window above has left
HWND NextToPaint(ThreadQueue& queue);
// Paints all windows of this thread that wait for it. Dialogs and menus do it when they have closed: they
// would seem to wait for an answer while the work goes on that they began.
void UpdateScreen();

// ---- focus.cpp
bool Activate(HWND topLevel, uint32_t how);  // WA_...
void PassActivationOn(HWND window);          // which was active and has become a child; the focus stays
void LeaveWindow(
    HWND window);  // before it is hidden, disabled or destroyed: moves focus, activation, capture on

}  // namespace ui
