// Windows of two threads on one screen.
#include <gtest/gtest.h>

#include <semaphore>
#include <thread>

#include "ui/drawing/canvas.h"
#include "ui/windows/driver.h"

namespace ui {
namespace {

// Puts windows of two threads on one desktop and checks what they share: pixels, activation, the
// mouse, the keys and the front end. The second thread creates its window and tells through a
// semaphore or an atomic that it is ready, and the first one waits for that before it interferes.
// A thread that sits in MessageLoop::Run is ended by posting PostQuitMessage to it, since quitting
// concerns the thread that calls it. Results written by the second thread without a lock are read
// after join.
constexpr CreateParams kLog{.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 200, 100}};

TEST(ThreadsTest, DrawingStopsAtAWindowThatCameOver) {
  Driver driver;
  // The two semaphores fix the order: the thread gets its DCs, then the other window comes up and
  // is painted, and only then does the thread draw. The DC is thus older than the window it has to
  // stop at.
  std::binary_semaphore drawing(0), covered(0);
  std::vector<Color> seen;
  std::thread thread([&] {
    Window log;
    log.Create(kLog);
    ClientDC dc(log.hwnd()), screen(0);
    drawing.release();
    covered.acquire();
    FillSolid(dc, GetClientRect(log.hwnd()), Rgb(255, 0, 0));
    // The other window covers x from 50 up to but not including 120. So 49 and 120 are the last
    // red pixels beside it, while 50 and 119 are its own first and last columns.
    for (int x : {49, 50, 119, 120}) seen.push_back(GetPixel(screen, {x, 50}));
  });
  drawing.acquire();
  Window over;
  over.Create(
      {.style = WS_POPUP | WS_VISIBLE, .rect = {50, 0, 120, 100}, .background = GetStockObject(WHITE_BRUSH)});
  driver.Idle();
  covered.release();
  thread.join();
  const Color red = Rgb(255, 0, 0), white = Rgb(255, 255, 255);
  EXPECT_EQ(seen, (std::vector<Color>{red, white, white, red}));
}

TEST(ThreadsTest, WhatComesFreeIsPaintedByAThreadAtRest) {
  Driver driver;
  // Serves as the sign that the log is ready as well as the address for the quit. It is set after
  // the pending messages are handled, so the first painting is over by then.
  std::atomic<ThreadId> painter = 0;
  std::thread thread([&] {
    Window log;
    log.Create({.style = kLog.style, .rect = kLog.rect, .background = GetStockObject(WHITE_BRUSH)});
    HandlePendingMessages();
    painter = CurrentThread();
    MessageLoop().Run();
  });
  while (!painter) std::this_thread::yield();
  Window over;
  over.Create({.style = WS_POPUP | WS_VISIBLE, .rect = kLog.rect, .background = GetStockObject(BLACK_BRUSH)});
  driver.Idle();
  auto seen = [] { return GetPixel(ClientDC(0), {50, 50}); };
  EXPECT_EQ(seen(), Rgb(0, 0, 0));
  std::this_thread::sleep_for(std::chrono::milliseconds(20));  // until the other one waits
  over.Destroy();
  // The white can only come from the log's brush. Its thread sits in Run, so it must have been
  // woken to paint.
  EXPECT_TRUE(driver.WaitFor([&] { return seen() == Rgb(255, 255, 255); }));
  PostToThread(painter, [] { PostQuitMessage(0); });
  thread.join();
}

TEST(ThreadsTest, TheKeyboardComesBackWhenAThreadCloses) {
  Driver driver;
  Window main;
  main.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {300, 0, 400, 100}});
  // The new window takes the activation from main. It is destroyed at the end of the lambda, so
  // after join the activation has to find its way back to the first thread.
  std::thread thread([] {
    Window log;
    log.Create(kLog);
    EXPECT_EQ(GetActiveWindow(), log.hwnd());
  });
  thread.join();
  driver.Idle();
  EXPECT_EQ(GetActiveWindow(), main.hwnd());
  EXPECT_EQ(GetFocus(), main.hwnd());
}

// Somebody drags while the program is still busy, so that nothing has taken the mouse yet.
TEST(ThreadsTest, AReleaseGoesToTheThreadThatWasPressedOn) {
  // Takes the capture only when it handles the press, not when the press is injected.
  struct Map : Window {
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
      if (message == WM_LBUTTONDOWN) SetCapture(hwnd());
      released |= message == WM_LBUTTONUP;
      return Next(message, wParam, lParam);
    }
    bool released = false;
  };
  Driver driver;
  Map map;
  map.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {300, 0, 400, 100}});
  std::atomic<ThreadId> other = 0;
  std::thread thread([&] {
    Window log;
    log.Create(kLog);
    other = CurrentThread();
    MessageLoop().Run();
  });
  while (!other) std::this_thread::yield();
  // Both inputs are injected before this thread handles any message. The release at x = 100 lies
  // over the log, and no capture exists yet, but it has to follow the press at x = 350 to the map.
  InjectInput({.kind = Input::kPress, .point = {350, 50}, .key = VK_LBUTTON});
  InjectInput({.kind = Input::kRelease, .point = {100, 50}, .key = VK_LBUTTON});
  driver.Idle();
  EXPECT_TRUE(map.released);
  PostToThread(other, [] { PostQuitMessage(0); });
  thread.join();
}

// The computation log comes up while somebody holds Alt.
TEST(ThreadsTest, AKeyIsReleasedThoughAnotherThreadHasTheKeysByThen) {
  Driver driver;
  Window form;
  form.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {300, 0, 400, 100}});
  SetActiveWindow(form.hwnd());
  driver.KeyDown(VK_MENU);
  EXPECT_TRUE(IsKeyDown(VK_MENU));
  std::atomic<ThreadId> other = 0;
  std::thread thread([&] {
    Window log;
    log.Create(kLog);
    SetActiveWindow(log.hwnd());
    // Set after the activation, so that the key can't be released before the log has taken over.
    other = CurrentThread();
    MessageLoop().Run();
  });
  while (!other) std::this_thread::yield();
  driver.KeyUp(VK_MENU);
  EXPECT_FALSE(IsKeyDown(VK_MENU));
  PostToThread(other, [] { PostQuitMessage(0); });
  thread.join();
}

// Both threads paint, move and ask at full speed; what is left must be what a fresh painting shows.
TEST(ThreadsTest, PaintSideBySide) {
  Driver driver;
  // Both flags are used twice. ready says first that the list is at work, then, back at false,
  // that its last painting is done. end stops the work, and its return to false lets the thread
  // go.
  std::atomic<bool> ready = false, end = false;
  std::atomic<HWND> other = 0;
  std::thread thread([&] {
    Window log;
    log.Create({.base = u"ListBox", .style = kLog.style | WS_VSCROLL, .rect = kLog.rect});
    other = log.hwnd();
    // Does at least 200 rounds, even if the first thread is done sooner.
    for (int i = 0; !end || i < 200; ++i) {
      SendMessage(log.hwnd(), LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(u"Traverse computed"));
      // From i = 1 on the index lies past the last entry, since the list was emptied at 0: at i =
      // 5 it holds five entries, 0 to 4.
      SendMessage(log.hwnd(), LB_SETTOPINDEX, static_cast<WPARAM>(i));
      HandlePendingMessages();
      ready = true;
      if (i % 100 == 0) SendMessage(log.hwnd(), LB_RESETCONTENT);
    }
    InvalidateRect(log.hwnd());
    HandlePendingMessages();
    ready = false;
    while (end) HandlePendingMessages();
  });
  while (!ready) std::this_thread::yield();
  Window over;
  over.Create(
      {.base = u"Edit", .text = u"Station 4711", .style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 80, 30}});
  for (int i = 0; i < 300; ++i) {
    MoveWindow(over.hwnd(), Rect::At({i % 150, i % 60}, {80, 30}));
    // Hides at even multiples of 7 and shows at odd ones: hidden at 14, back at 21. The last
    // multiple, 294, hides the window, so it must be shown again after the loop.
    if (i % 7 == 0) ShowWindow(over.hwnd(), i % 2 ? SW_SHOW : SW_HIDE);
    driver.Idle();
  }
  ShowWindow(over.hwnd(), SW_SHOWNA);
  end = true;
  while (ready) driver.Idle();
  // Idle finishes the painting of this thread, and the answer to WM_NULL shows that the other one
  // is serving messages. That is why the other thread keeps handling them until end is false.
  auto picture = [&] {
    driver.Idle();
    SendMessage(other, WM_NULL);
    return GetBitmap(DesktopBitmap())->pixels;
  };
  const auto left = picture();
  for (HWND window : {other.load(), over.hwnd()}) {
    RedrawWindow(window, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME);
    SendMessage(window, WM_PAINT);
  }
  const auto fresh = picture();
  end = false;
  thread.join();
  EXPECT_EQ(left, fresh);
}

// A screen that shows what is new when it is woken.
class Screen final : public Frontend {
 public:
  Screen() : before_(SetFrontend(this)) {}
  ~Screen() override { SetFrontend(before_); }
  std::binary_semaphore resting{0};
  bool shown = false, late = false;

 private:
  int64_t Now() override { return 0; }
  void Sleep(int) override {}
  void Present() override { shown |= !TakeDamage(DesktopBitmap()).Empty(); }
  // Reports that the screen rests, then blocks until Wake or for a minute, after which late ends
  // the test. The semaphore counts, so a Wake that comes before the wait isn't lost.
  bool Wait(int) override {
    if (shown) return true;
    resting.release();
    late = !woken_.try_acquire_for(std::chrono::minutes(1));
    return true;
  }
  void Wake() override { woken_.release(); }
  Frontend* before_;
  std::counting_semaphore<> woken_{0};
};

TEST(ThreadsTest, WhatAThreadDrawsIsShownWhileTheScreenRests) {
  // Clears what earlier drawing has left, or the first Present would set shown before the thread
  // has drawn.
  TakeDamage(DesktopBitmap());
  Screen screen;
  std::binary_semaphore end(0);
  std::thread thread([&] {
    // The window is created only once the loop has come to rest, so its drawing has to wake the
    // screen.
    screen.resting.acquire();
    Window log;
    log.Create({.style = kLog.style, .rect = kLog.rect, .background = GetStockObject(WHITE_BRUSH)});
    HandlePendingMessages();
    Pause(1);
    // Keeps the window alive until the result is checked.
    end.acquire();
  });
  MessageLoop().Run([&] { return screen.shown || screen.late; });
  EXPECT_TRUE(screen.shown);
  end.release();
  thread.join();
}

}  // namespace
}  // namespace ui
