#include "ui/windows/queue.h"

#include <algorithm>
#include <chrono>
#include <thread>
#include <utility>

#include "ui/windows/desktop.h"

namespace ui {

namespace {

int64_t RealMilliseconds() {
  using namespace std::chrono;
  return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

// Ends a thread's part in the window system: its windows go, whoever waits for them gets an answer.
struct QueueOwner {
  std::shared_ptr<ThreadQueue> queue;
  bool first = false;

  QueueOwner() : queue(std::make_shared<ThreadQueue>()) {
    Locked lock;
    static ThreadId last = 0;
    queue->id = ++last;
    first = queue->id == 1;
    TheDesktop().queues[queue->id] = queue;
  }
  ~QueueOwner() {
    std::vector<HWND> windows;
    if (!first) {  // with the first thread the process ends
      Locked lock;
      for (WindowRecord* window : TheDesktop().root.children) {
        if (window->queue == queue.get()) windows.push_back(window->handle);
      }
    }
    for (HWND window : windows) DestroyWindow(window);
    Locked lock;
    queue->closed = true;
    for (auto& message : queue->sent) {
      message->done = true;
      if (message->from) message->from->wake.notify_all();
    }
    queue->sent.clear();
    TheDesktop().queues.erase(queue->id);
  }
};

int64_t Now(const ThreadQueue& queue) { return queue.frontend ? queue.frontend->Now() : RealMilliseconds(); }

// Milliseconds to the next timer; -1: none.
int NextTimer(const ThreadQueue& queue) {
  int64_t next = -1;
  int64_t now = Now(queue);
  for (const TimerRecord& timer : queue.timers) {
    int64_t left = std::max<int64_t>(timer.due - now, 0);
    if (next < 0 || left < next) next = left;
  }
  return static_cast<int>(next);
}

bool HasWork(const ThreadQueue& queue) {
  return !queue.sent.empty() || !queue.posted.empty() || queue.quit || !queue.input.empty() ||
         queue.painting || NextTimer(queue) == 0;
}

// Handles what other threads have sent. Called without the lock.
void ServeSent(ThreadQueue& queue) {
  for (;;) {
    std::shared_ptr<SentMessage> message;
    {
      Locked lock;
      if (queue.sent.empty()) return;
      message = queue.sent.front();
      queue.sent.pop_front();
    }
    if (message->call) {
      message->call();
      continue;
    }
    const Msg& msg = message->msg;
    LRESULT result = CallWindow(msg.hwnd, msg.message, msg.wParam, msg.lParam);
    Locked lock;
    message->result = result;
    message->done = true;
    message->from->wake.notify_all();
  }
}

bool InRange(UINT message, UINT first, UINT last) {
  return (first == 0 && last == 0) || (message >= first && message <= last);
}

bool ForWindow(const Msg& msg, HWND window) {
  return window == 0 || msg.hwnd == window || IsChild(window, msg.hwnd);
}

bool TakePosted(ThreadQueue& queue, Msg& msg, bool remove, HWND window, UINT first, UINT last) {
  Locked lock;
  for (auto it = queue.posted.begin(); it != queue.posted.end(); ++it) {
    if (!InRange(it->message, first, last) || !ForWindow(*it, window)) continue;
    msg = *it;
    if (remove) queue.posted.erase(it);
    return true;
  }
  return false;
}

bool TakeTimer(ThreadQueue& queue, Msg& msg, bool remove, HWND window) {
  Locked lock;
  int64_t now = Now(queue);
  TimerRecord* due = nullptr;
  for (TimerRecord& timer : queue.timers) {
    if (timer.due <= now && (window == 0 || timer.window == window) && (!due || timer.due < due->due))
      due = &timer;
  }
  if (!due) return false;
  msg = {.hwnd = due->window, .message = WM_TIMER, .wParam = due->id, .time = now, .pt = queue.pos};
  if (remove) due->due = now + std::max<int64_t>(due->period, 1);
  return true;
}

// What a key types on a plain keyboard.
char16_t CharacterOf(UINT key, bool shift, bool capitals) {
  if (key >= 'A' && key <= 'Z') return static_cast<char16_t>(shift != capitals ? key : key + 32);
  if (key >= '0' && key <= '9') return shift ? u")!@#$%^&*("[key - '0'] : static_cast<char16_t>(key);
  if (key >= VK_NUMPAD0 && key <= VK_NUMPAD0 + 9) return static_cast<char16_t>('0' + key - VK_NUMPAD0);
  struct Pair {
    UINT key;
    char16_t plain, shifted;
  };
  static constexpr Pair kPairs[] = {
      {VK_BACK, 8, 8},          {VK_TAB, 9, 9},           {VK_RETURN, 13, 13},       {VK_ESCAPE, 27, 27},
      {VK_SPACE, ' ', ' '},     {VK_MULTIPLY, '*', '*'},  {VK_ADD, '+', '+'},        {VK_SUBTRACT, '-', '-'},
      {VK_DECIMAL, '.', '.'},   {VK_DIVIDE, '/', '/'},    {VK_OEM_1, ';', ':'},      {VK_OEM_PLUS, '=', '+'},
      {VK_OEM_COMMA, ',', '<'}, {VK_OEM_MINUS, '-', '_'}, {VK_OEM_PERIOD, '.', '>'}, {VK_OEM_2, '/', '?'},
      {VK_OEM_3, '`', '~'},     {VK_OEM_4, '[', '{'},     {VK_OEM_5, '\\', '|'},     {VK_OEM_6, ']', '}'},
      {VK_OEM_7, '\'', '"'},
  };
  for (const Pair& pair : kPairs) {
    if (pair.key == key) return shift ? pair.shifted : pair.plain;
  }
  return 0;
}

void HandleAsLoop(const MessageLoop::Filter* filter, const Msg& msg) {
  if (filter && *filter && (*filter)(msg)) return;
  TranslateMessage(msg);
  DispatchMessage(msg);
}

}  // namespace

struct LoopAccess {
  // Of the innermost loop that goes on. One that is done may still wait for the step of a test to return.
  static const MessageLoop::Filter* FilterOf(const MessageLoop* loop) {
    while (loop && loop->done_ && (*loop->done_)()) loop = loop->outer_;
    return loop ? &loop->filter_ : nullptr;
  }
};

Desktop& TheDesktop() {
  // Never destroyed: windows of other rooms' static objects may outlast this library's.
  static Desktop& desktop = *[] {
    auto* created = new Desktop;
    created->root.handle = created->windows.Add(&created->root);
    created->root.style = WS_VISIBLE | WS_CLIPCHILDREN;
    return created;
  }();
  return desktop;
}

ThreadQueue& ThisQueue() {
  thread_local QueueOwner owner;
  return *owner.queue;
}

void Wake(ThreadQueue& queue) {
  queue.wake.notify_all();
  if (queue.waiting && queue.frontend) queue.frontend->Wake();
}

void NeedPainting(ThreadQueue& queue) {
  if (!queue.painting.exchange(true) && &queue != &ThisQueue()) Wake(queue);
}

bool WaitForWork(ThreadQueue& queue, int milliseconds) {
  std::unique_lock lock(TheDesktop().mutex);
  auto ready = [&] { return HasWork(queue); };
  if (milliseconds < 0) {
    queue.wake.wait(lock, ready);
    return true;
  }
  return queue.wake.wait_for(lock, std::chrono::milliseconds(milliseconds), ready);
}

// ---- sending and posting

LRESULT SendMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  if (window == HWND_BROADCAST) {
    for (HWND receiver : ChildWindows(0)) SendMessage(receiver, message, wParam, lParam);
    return 1;
  }
  ThreadQueue& mine = ThisQueue();
  auto item = std::make_shared<SentMessage>();
  {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    if (!record || record->gone) return 0;
    if (record->queue && record->queue != &mine) {
      if (record->queue->closed) return 0;
      item->msg = {.hwnd = window, .message = message, .wParam = wParam, .lParam = lParam};
      item->from = mine.shared_from_this();
      record->queue->sent.push_back(item);
      Wake(*record->queue);
    }
  }
  if (!item->from) return CallWindow(window, message, wParam, lParam);
  for (;;) {
    ServeSent(mine);
    std::unique_lock lock(TheDesktop().mutex);
    mine.wake.wait(lock, [&] { return item->done || !mine.sent.empty(); });
    if (item->done) return item->result;
  }
}

bool PostMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  if (!record || !record->queue || record->queue->closed || record->gone) return false;
  record->queue->posted.push_back({.hwnd = window,
                                   .message = message,
                                   .wParam = wParam,
                                   .lParam = lParam,
                                   .time = Now(*record->queue),
                                   .pt = TheDesktop().mouse});
  Wake(*record->queue);
  return true;
}

void PostQuitMessage(int exitCode) { ThisQueue().quit = exitCode; }
ThreadId CurrentThread() { return ThisQueue().id; }

ThreadId WindowThread(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  return record && record->queue ? record->queue->id : 0;
}

bool PostToThread(ThreadId thread, std::function<void()> call) {
  Locked lock;
  auto found = TheDesktop().queues.find(thread);
  if (found == TheDesktop().queues.end()) return false;
  auto item = std::make_shared<SentMessage>();
  item->call = std::move(call);
  found->second->sent.push_back(item);
  Wake(*found->second);
  return true;
}

namespace {

struct Call {
  ThreadQueue& queue = ThisQueue();
  Call() { queue.calls.push_back(++queue.lastCall); }
  ~Call() {
    queue.calls.pop_back();
    if (!queue.gone.empty()) DeleteGone(queue);
  }
};

}  // namespace

LRESULT CallWindow(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  std::shared_ptr<HandlerLink> link;
  {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    if (!record || record->gone) return 0;
    link = record->front;
  }
  const Call call;
  while (link && !link->target) link = link->behind;
  return link ? link->target->OnMessage(message, wParam, lParam)
              : DefaultProc(window, message, wParam, lParam);
}

// Handlers may destroy further windows as they go.
void DeleteGone(ThreadQueue& queue) {
  auto free = [&](const auto& record) { return queue.calls.empty() || queue.calls.back() <= record->born; };
  for (;;) {
    const auto at = std::find_if(queue.gone.begin(), queue.gone.end(), free);
    if (at == queue.gone.end()) return;
    const std::unique_ptr<WindowRecord> record = std::move(*at);
    queue.gone.erase(at);
  }
}

void ForgetWindow(ThreadQueue& queue, HWND window) {
  std::erase_if(queue.posted, [&](const Msg& msg) { return msg.hwnd == window; });
  std::erase_if(queue.timers, [&](const TimerRecord& timer) { return timer.window == window; });
}

// ---- taking messages

bool PeekMessage(Msg& msg, bool remove, HWND window, UINT first, UINT last) {
  ThreadQueue& queue = ThisQueue();
  auto found = [&]() -> bool {
    ServeSent(queue);
    if (TakePosted(queue, msg, remove, window, first, last)) return true;
    if (queue.quit && window == 0 && InRange(WM_QUIT, first, last)) {
      msg = {.message = WM_QUIT, .wParam = static_cast<WPARAM>(*queue.quit)};
      if (remove) queue.quit.reset();
      return true;
    }
    while (std::optional<Msg> input = NextInput(queue, first, last)) {
      if (remove && ForWindow(*input, window)) {
        msg = *input;
        return true;
      }
      // Where the input went is decided now, so it waits as a message.
      {
        Locked lock;
        queue.posted.push_back(*input);
      }
      if (ForWindow(*input, window)) {
        msg = *input;
        return true;
      }
    }
    ServeSent(queue);
    if (InRange(WM_PAINT, first, last)) {
      HWND dirty = NextToPaint(queue);
      if (dirty && (window == 0 || dirty == window || IsChild(window, dirty))) {
        msg = {.hwnd = dirty, .message = WM_PAINT};
        return true;
      }
    }
    return InRange(WM_TIMER, first, last) && TakeTimer(queue, msg, remove, window);
  };
  if (!found()) return false;
  if (remove) {
    if (msg.message != WM_QUIT && msg.message != WM_PAINT) queue.pos = msg.pt;
    // Keys belong to an open menu, whatever they mean in the window behind it.
    const bool isKey = msg.message >= WM_KEYFIRST && msg.message <= WM_KEYLAST;
    if (!isKey || !IsMenuOpen()) RunHooks(queue, HookKind::kGetMessage, msg);
  }
  return true;
}

void WaitMessage() {
  ThreadQueue& queue = ThisQueue();
  int milliseconds;
  {
    Locked lock;
    if (HasWork(queue)) return;
    milliseconds = NextTimer(queue);
    queue.waiting = true;
  }
  bool served = false;
  if (queue.frontend) {
    queue.frontend->Present();
    served = queue.frontend->Wait(milliseconds);
  } else {
    PresentElsewhere();
  }
  if (!served) WaitForWork(queue, milliseconds);
  Locked lock;
  queue.waiting = false;
}

bool TranslateMessage(const Msg& msg) {
  if (msg.message != WM_KEYDOWN && msg.message != WM_SYSKEYDOWN) return false;
  const UINT key = static_cast<UINT>(msg.wParam);
  const bool control = IsKeyDown(VK_CONTROL);
  const bool alt = IsKeyDown(VK_MENU);
  char16_t character = msg.character;
  if (!character) character = CharacterOf(key, IsKeyDown(VK_SHIFT), GetKeyState(VK_CAPITAL) & 1);
  if (control && !alt) {
    if (key >= 'A' && key <= 'Z') {
      character = static_cast<char16_t>(key - 'A' + 1);
    } else if (key == VK_RETURN) {
      character = '\n';
    } else if (key == VK_BACK) {
      character = 127;
    } else if (key != VK_SPACE && key != VK_ESCAPE) {
      return false;
    }
  }
  if (!character) return false;
  return PostMessage(msg.hwnd, msg.message == WM_KEYDOWN ? WM_CHAR : WM_SYSCHAR, character, msg.lParam);
}

static bool IsPress(UINT message) {
  return message >= WM_LBUTTONDOWN && message <= WM_MBUTTONDBLCLK && message != WM_LBUTTONUP &&
         message != WM_RBUTTONUP && message != WM_MBUTTONUP;
}
static bool IsButtonDown() { return IsKeyDown(VK_LBUTTON) || IsKeyDown(VK_RBUTTON) || IsKeyDown(VK_MBUTTON); }

LRESULT DispatchMessage(const Msg& msg) {
  if (msg.message == WM_TIMER && msg.hwnd == 0) {
    std::function<void()> call;
    {
      Locked lock;
      for (const TimerRecord& timer : ThisQueue().timers) {
        if (timer.window == 0 && timer.id == msg.wParam) call = timer.call;
      }
    }
    if (call) call();
    return 0;
  }
  if (msg.message != WM_PAINT) {
    const LRESULT result = CallWindow(msg.hwnd, msg.message, msg.wParam, msg.lParam);
    // A dialog that came up with the press, as when a field was left for it, has got the release. The pressed
    // window would wait for it.
    if (IsPress(msg.message) && !IsButtonDown() && GetCapture() == msg.hwnd) ReleaseCapture();
    return result;
  }

  // A handler that paints nothing would be asked again and again.
  auto validations = [&] {
    Locked lock;
    WindowRecord* record = lock.Find(msg.hwnd);
    return record ? record->validations : 0;
  };
  const uint32_t before = validations();
  LRESULT result = CallWindow(msg.hwnd, msg.message, msg.wParam, msg.lParam);
  if (validations() == before) ValidateRect(msg.hwnd);
  return result;
}

MessageLoop::MessageLoop(Filter filter)
    : filter_(std::move(filter)),
      outer_(std::exchange(ThisQueue().loop, this)),
      waitCursors_(ThisQueue().waitCursors.exchange(0)) {}

MessageLoop::~MessageLoop() {
  ThisQueue().loop = outer_;
  ThisQueue().waitCursors += waitCursors_;
}

bool MessageLoop::Run(const std::function<bool()>& done) {
  done_ = &done;
  bool quit = false;
  for (Msg msg; !quit && !done();) {
    if (!PeekMessage(msg)) {
      if (!done()) WaitMessage();  // what other threads sent may have ended it
    } else if (msg.message == WM_QUIT) {
      PostQuitMessage(static_cast<int>(msg.wParam));
      quit = true;
    } else {
      HandleAsLoop(&filter_, msg);
    }
  }
  done_ = nullptr;
  return !quit;
}

int MessageLoop::Run() {
  Run([] { return false; });
  int code = ThisQueue().quit.value_or(0);
  ThisQueue().quit.reset();
  return code;
}

int HandlePendingMessages() {
  ThreadQueue& queue = ThisQueue();
  int count = 0;
  for (Msg msg; !queue.quit && PeekMessage(msg); ++count) HandleAsLoop(LoopAccess::FilterOf(queue.loop), msg);
  return count;
}

// ---- state of the last message

bool IsKeyDown(UINT key) { return key < 256 && (ThisQueue().keys[key] & 0x80); }

int GetKeyState(UINT key) {
  if (key >= 256) return 0;
  uint8_t state = ThisQueue().keys[key];
  return (state & 0x80 ? -128 : 0) | (state & 1);
}

Point GetMessagePos() { return ThisQueue().pos; }

// ---- time

int64_t TickCount() { return Now(ThisQueue()); }

void Pause(int milliseconds) {
  Frontend* frontend = ThisQueue().frontend;
  if (frontend) {
    frontend->Present();
    frontend->Sleep(milliseconds);
  } else {
    PresentElsewhere();
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
  }
}

void SetTimer(HWND window, WPARAM id, int milliseconds) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  if (!record || !record->queue || record->gone) return;
  ThreadQueue& queue = *record->queue;
  std::erase_if(queue.timers,
                [&](const TimerRecord& timer) { return timer.window == window && timer.id == id; });
  queue.timers.push_back({window, id, milliseconds, Now(queue) + milliseconds, {}});
  Wake(queue);
}

bool KillTimer(HWND window, WPARAM id) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  if (!record || !record->queue) return false;
  return std::erase_if(record->queue->timers, [&](const TimerRecord& timer) {
           return timer.window == window && timer.id == id;
         }) > 0;
}

void Timer::Start(int milliseconds, std::function<void()> call) {
  Stop();
  static std::atomic<WPARAM> last = 0;
  id_ = ++last;
  ThreadQueue& queue = ThisQueue();
  Locked lock;
  queue.timers.push_back({0, id_, milliseconds, Now(queue) + milliseconds, std::move(call)});
}

void Timer::Stop() {
  if (!id_) return;
  Locked lock;
  std::erase_if(ThisQueue().timers,
                [&](const TimerRecord& timer) { return timer.window == 0 && timer.id == id_; });
  id_ = 0;
}

// ---- hooks

void Hook::Install(HookKind kind, Function function) {
  installed_ = std::make_shared<Function>(std::move(function));
  ThisQueue().hooks.emplace_back(kind, installed_);
}

void Hook::Remove() { installed_.reset(); }

bool RunHooks(ThreadQueue& queue, HookKind kind, Msg& msg) {
  std::erase_if(queue.hooks, [](const auto& hook) { return hook.second.expired(); });
  auto hooks = queue.hooks;  // they may come and go while they run
  for (auto hook = hooks.rbegin(); hook != hooks.rend(); ++hook) {
    if (hook->first != kind) continue;
    std::shared_ptr<Hook::Function> function = hook->second.lock();
    if (function && (*function)(msg)) return true;
  }
  return false;
}

// ---- the outside

bool HasScreen() {
  Locked lock;
  const auto& queues = TheDesktop().queues;
  return std::any_of(queues.begin(), queues.end(),
                     [](const auto& queue) { return queue.second->frontend != nullptr; });
}

Frontend* SetFrontend(Frontend* frontend) {
  Locked lock;
  return std::exchange(ThisQueue().frontend, frontend);
}

}  // namespace ui
