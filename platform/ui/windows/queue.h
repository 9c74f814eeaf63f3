// Messages on their way to windows. Every thread that creates windows has a queue of its own.
//
// `SendMessage` returns when the window has handled the message; `PostMessage` puts it behind everything that
// is under way. A message to a window that is gone does nothing. A thread that waits for the answer of
// another thread's window serves what is sent to its own windows meanwhile.
//
// Mouse and keys become messages only when the thread asks for the next message: where they go is decided
// by the focus, the capture and the windows of that moment.
#pragma once

#include <functional>
#include <memory>

#include "ui/messages.h"
#include "ui/types.h"

namespace ui {

struct Msg {
  HWND hwnd = 0;
  UINT message = 0;
  WPARAM wParam = 0;
  LPARAM lParam = 0;
  int64_t time = 0;        // milliseconds
  Point pt;                // the mouse on the screen
  char16_t character = 0;  // what a key types, where the keyboard said it
};

UI_EXPORT LRESULT SendMessage(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
UI_EXPORT bool PostMessage(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
UI_EXPORT void PostQuitMessage(int exitCode);  // ends the loops of this thread

// Runs something on another thread, at its next look for messages; false when that thread is gone.
using ThreadId = uint32_t;
UI_EXPORT ThreadId CurrentThread();
UI_EXPORT ThreadId WindowThread(HWND window);  // 0: no such window
UI_EXPORT bool PostToThread(ThreadId thread, std::function<void()> call);

// ---- loops

// Whether a pressed button, a key, the wheel or the order to quit waits. For long work that wants to make
// room for it: unlike PeekMessage it only looks, so nothing that others sent runs in the middle of the work.
UI_EXPORT bool InputWaiting();

// The next message, if there is one: sent, posted, input, painting, timers, in this order. The filter (a
// window with its children, a range of messages) leaves others where they are.
UI_EXPORT bool PeekMessage(Msg& msg, bool remove = true, HWND window = 0, UINT first = 0, UINT last = 0);
// Waits until there may be something new. What it serves meanwhile can end the caller's loop.
UI_EXPORT void WaitMessage();
UI_EXPORT bool TranslateMessage(const Msg& msg);  // a key that types something posts WM_CHAR
UI_EXPORT LRESULT DispatchMessage(const Msg& msg);

// A message loop. Loops nest; input always goes through the innermost one.
class UI_EXPORT MessageLoop {
 public:
  // Sees each message first; true: handled, it goes no further.
  using Filter = std::function<bool(const Msg&)>;
  explicit MessageLoop(Filter filter = {});
  ~MessageLoop();
  MessageLoop(const MessageLoop&) = delete;
  MessageLoop& operator=(const MessageLoop&) = delete;

  // Until `done` answers true; false when the thread is told to quit, which outer loops then see as well.
  bool Run(const std::function<bool()>& done);
  // Until PostQuitMessage; its exit code.
  int Run();

 private:
  friend struct LoopAccess;
  Filter filter_;
  const std::function<bool()>* done_ = nullptr;
  MessageLoop* outer_;
  int waitCursors_;  // of the work around it: while it runs, the user isn't waiting
};
// Handles all that waits, as the innermost loop would; returns how many messages there were.
UI_EXPORT int HandlePendingMessages();

// ---- keyboard state, as of the last message taken from the queue

UI_EXPORT bool IsKeyDown(UINT key);
UI_EXPORT int GetKeyState(UINT key);  // negative: down; lowest bit: toggled
UI_EXPORT Point GetMessagePos();      // the mouse at the last message

// ---- time

// Milliseconds of the clock that drives timers.
UI_EXPORT int64_t TickCount();
// Shows what has been drawn, then waits: for pictures that flash.
UI_EXPORT void Pause(int milliseconds);

// WM_TIMER with `id` in wParam, again and again; setting it anew restarts it.
UI_EXPORT void SetTimer(HWND window, WPARAM id, int milliseconds);
UI_EXPORT bool KillTimer(HWND window, WPARAM id);
// Calls instead of a message, as long as the object lives.
class UI_EXPORT Timer {
 public:
  Timer() = default;
  ~Timer() { Stop(); }
  Timer(const Timer&) = delete;
  Timer& operator=(const Timer&) = delete;
  void Start(int milliseconds, std::function<void()> call);
  void Stop();
  bool Running() const { return id_ != 0; }

 private:
  WPARAM id_ = 0;
};

// ---- hooks of this thread, in force as long as the object lives; the last one installed is asked first

enum class HookKind {
  kGetMessage,  // a message taken from the queue; may be changed, or blanked by setting WM_NULL
  kMouse,       // a mouse message before its window gets it
  kCreate,      // a window is about to be created
  kDestroy,     // and destroyed
};
class UI_EXPORT Hook {
 public:
  // `msg.hwnd` is the window concerned. True: keeps a mouse message from the window and the other hooks.
  using Function = std::function<bool(Msg& msg)>;
  Hook() = default;
  Hook(HookKind kind, Function function) { Install(kind, std::move(function)); }
  ~Hook() { Remove(); }
  Hook(const Hook&) = delete;
  Hook& operator=(const Hook&) = delete;
  void Install(HookKind kind, Function function);
  void Remove();
  bool Installed() const { return installed_ != nullptr; }

 private:
  std::shared_ptr<Function> installed_;
};

// ---- the outside: a screen with a mouse and keys, or a test

struct Input {
  enum Kind { kMove, kPress, kRelease, kWheel, kKeyDown, kKeyUp } kind = kMove;
  Point point;                // on the screen
  UINT key = 0;               // VK_..., for presses VK_LBUTTON, VK_RBUTTON or VK_MBUTTON
  int distance = 0;           // wheel: 120 a notch, away from the user is positive
  char16_t character = 0;     // what the key types, 0: by the key and a plain keyboard
  bool whileWorking = false;  // under a wait cursor; InjectInput tells
};
UI_EXPORT void InjectInput(const Input& input);
// Again, and before everything that waits: a press that closed something was meant for what lies there.
UI_EXPORT void ReplayInput(const Input& input);

class Frontend {
 public:
  virtual ~Frontend() = default;
  virtual int64_t Now() = 0;  // milliseconds
  virtual void Sleep(int milliseconds) = 0;
  virtual void Present() = 0;  // show what has been drawn
  // The thread has nothing to do for so many milliseconds (-1: for ever). True when it has been served here;
  // otherwise the queue waits by itself.
  virtual bool Wait(int milliseconds) = 0;
  virtual void Wake() {}  // called from any thread when a message arrives for a waiting one
};
// The frontend belongs to the calling thread; null for none. Returns the one before.
UI_EXPORT Frontend* SetFrontend(Frontend* frontend);

}  // namespace ui
