// The rules that everything with a window relies on: who gets messages, in which order, and what is painted.
#include <gtest/gtest.h>

#include <thread>

#include "ui/drawing/canvas.h"
#include "ui/windows/driver.h"
#include "ui/windows/menu.h"

namespace ui {
namespace {

using Log = std::vector<std::string>;

// Writes down what happens to it, and does what a test wants on top.
class Probe : public Window {
 public:
  // Keeps a reference to the log, which must therefore outlive the probe.
  Probe(std::string name, Log& log) : name_(std::move(name)), log_(log) {}
  // Runs after the entry is written and before the message goes on. True ends the message there
  // with the answer 0; without a function the message simply goes on.
  std::function<bool(UINT message, WPARAM wParam, LPARAM lParam)> also;

  // Writes first and passes on last, so entries caused by nested messages follow the one that
  // caused them. Messages outside the switch go on without an entry.
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    switch (message) {
      case WM_CREATE:
        log_.push_back(name_ + " create");
        break;
      case WM_SIZE:
        log_.push_back(name_ + " size");
        break;
      case WM_SHOWWINDOW:
        log_.push_back(name_ + (wParam ? " show" : " hide"));
        break;
      case WM_DESTROY:
        log_.push_back(name_ + " destroy");
        break;
      case WM_KILLFOCUS:
        // wParam names the window that gets the focus. GetFocus must already agree with it here,
        // otherwise the entry ends in "too early" and the comparison of the log fails.
        log_.push_back(name_ + " loses focus" + (GetFocus() == wParam ? "" : " too early"));
        break;
      case WM_SETFOCUS:
        log_.push_back(name_ + " gets focus");
        break;
      case WM_LBUTTONDOWN:
        log_.push_back(name_ + " pressed");
        // Moves the focus from within the press, as a control would, so the focus entries stand
        // between "pressed" and "released".
        SetFocus(hwnd());
        break;
      case WM_LBUTTONUP:
        log_.push_back(name_ + " released");
        break;
      case WM_LBUTTONDBLCLK:
        log_.push_back(name_ + " double click");
        break;
      case WM_CHAR:
        // The cast is enough for the ASCII characters that the tests type.
        log_.push_back(name_ + " char " + static_cast<char>(wParam));
        break;
      case WM_USER:
        log_.push_back(name_ + " note " + std::to_string(wParam));
        break;
      default:
        break;
    }
    if (also && also(message, wParam, lParam)) return 0;
    return Next(message, wParam, lParam);
  }

 private:
  std::string name_;
  Log& log_;
};

// Gives each test a main window at (100, 100) with two children, everything painted and the log
// empty.
class WindowTest : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(main.Create({.text = u"Main",
                             .style = WS_POPUP | WS_CAPTION | WS_VISIBLE | WS_CLIPCHILDREN,
                             .rect = {100, 100, 500, 400},
                             .background = GetSysColorBrush(COLOR_BTNFACE)}));
    CreateParams fieldParams = Child({10, 10, 110, 40});
    fieldParams.id = kFieldId;
    ASSERT_TRUE(field.Create(fieldParams));
    ASSERT_TRUE(button.Create(Child({10, 60, 110, 90})));
    // Idle lets the messages and paintings of the creation run out. Only then is the log cleared,
    // so that none of them turn up in a test.
    driver.Idle();
    log.clear();
  }
  // The rectangle counts from the client area of main. CS_DBLCLKS is needed for the second press
  // to arrive as a double click.
  CreateParams Child(Rect rect) {
    return {.style = WS_CHILD | WS_VISIBLE,
            .rect = rect,
            .parent = main.hwnd(),
            .classStyle = CS_DBLCLKS,
            .background = GetSysColorBrush(COLOR_WINDOW)};
  }

  static constexpr int kFieldId = 42;
  // Members are destroyed from last to first, so the probes go while the log they write to and the
  // driver still exist.
  Driver driver;
  Log log;
  Probe main{"main", log}, field{"field", log}, button{"button", log};
};

TEST_F(WindowTest, LoserOfTheFocusSeesItsSuccessor) {
  SetFocus(field.hwnd());
  log.clear();
  HWND seen = 0;
  field.also = [&](UINT message, WPARAM wParam, LPARAM) {
    // Stays 0 unless the message and GetFocus name the same successor.
    if (message == WM_KILLFOCUS) seen = GetFocus() == wParam ? GetFocus() : 0;
    return false;
  };
  EXPECT_TRUE(SetFocus(button.hwnd()));
  EXPECT_EQ(seen, button.hwnd());
  EXPECT_EQ(log, (Log{"field loses focus", "button gets focus"}));
}

TEST_F(WindowTest, SunkenEdgesShowTheFocus) {
  Probe sunken("sunken", log);
  CreateParams params = Child({200, 10, 300, 40});
  params.exStyle = WS_EX_CLIENTEDGE;
  ASSERT_TRUE(sunken.Create(params));
  // The outermost pixel of the frame, outside the client area, so it is read from the screen.
  const Point edge = GetWindowRect(sunken.hwnd()).TopLeft();
  // Idle comes first, because the frame may be painted anew only after the focus has moved.
  auto color = [&] {
    driver.Idle();
    return GetPixel(ClientDC(0), edge);
  };
  const Color plain = color();
  SetFocus(sunken.hwnd());
  EXPECT_NE(color(), plain);
  SetFocus(field.hwnd());
  EXPECT_EQ(color(), plain);
}

TEST_F(WindowTest, EditorMayDestroyItselfWhileItLosesTheFocus) {
  // Destroy ends the window but not the object. The probe must still exist then, since its
  // OnMessage is running and goes on to Next.
  auto editor = std::make_unique<Probe>("editor", log);
  ASSERT_TRUE(editor->Create(Child({150, 10, 250, 40})));
  SetFocus(editor->hwnd());
  log.clear();
  editor->also = [&](UINT message, WPARAM, LPARAM) {
    if (message == WM_KILLFOCUS) editor->Destroy();
    return false;
  };
  driver.Click(button.hwnd());
  EXPECT_EQ(editor->hwnd(), 0u);
  EXPECT_EQ(GetFocus(), button.hwnd());
  // The editor goes away in the middle of the focus change, between its own entry and that of the
  // button. The button must get the focus all the same.
  EXPECT_EQ(log, (Log{"button pressed", "editor loses focus", "editor hide", "editor destroy",
                      "button gets focus", "button released"}));
}

TEST_F(WindowTest, FocusGoesToEnabledWindowsOnly) {
  EnableWindow(field.hwnd(), false);
  EXPECT_FALSE(SetFocus(field.hwnd()));
  ShowWindow(button.hwnd(), SW_HIDE);
  EXPECT_TRUE(SetFocus(button.hwnd())) << "windows that aren't shown yet can have it";
  EnableWindow(button.hwnd(), false);
  // Disabling the window that has the focus takes it away and gives it to nobody.
  EXPECT_EQ(GetFocus(), 0u);
  // The handle is kept because hwnd() is 0 after Destroy.
  const HWND gone = field.hwnd();
  field.Destroy();
  EXPECT_FALSE(SetFocus(gone));
}

TEST_F(WindowTest, WhatWasPutAwayDoesntGetTheFocusBack) {
  Window other;
  SetFocus(field.hwnd());
  // The new popup becomes active, so field is hidden while main is in the background. When main
  // comes back, field can't take the focus and main gets it itself.
  other.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {600, 100, 700, 200}});
  EXPECT_EQ(GetActiveWindow(), other.hwnd());
  ShowWindow(field.hwnd(), SW_HIDE);
  SetActiveWindow(main.hwnd());
  EXPECT_EQ(GetFocus(), main.hwnd());
}

// What is typed into a field is taken over when the field loses the focus; the button's action must find it
// done.
TEST_F(WindowTest, APressMovesTheFocusBeforeTheClick) {
  SetFocus(field.hwnd());
  log.clear();
  driver.Click(button.hwnd());
  EXPECT_EQ(log, (Log{"button pressed", "field loses focus", "button gets focus", "button released"}));
}

TEST_F(WindowTest, PostedMessagesWaitForFocusChangesUnderWay) {
  SetFocus(field.hwnd());
  log.clear();
  field.also = [&](UINT message, WPARAM, LPARAM) {
    if (message == WM_KILLFOCUS) {
      // Posted before the other is sent, yet it arrives last: SendMessage is answered at once,
      // within the focus change, while the posted one waits until Idle.
      PostMessage(main.hwnd(), WM_USER, 2);
      SendMessage(main.hwnd(), WM_USER, 1);
    }
    return false;
  };
  SetFocus(button.hwnd());
  driver.Idle();
  EXPECT_EQ(log, (Log{"field loses focus", "main note 1", "button gets focus", "main note 2"}));
}

TEST_F(WindowTest, MouseMessages) {
  driver.DoubleClick(field.hwnd(), {5, 5});
  // The second press arrives as a double click in place of "pressed", and it is followed by a
  // release of its own.
  EXPECT_EQ(log, (Log{"field pressed", "main loses focus", "field gets focus", "field released",
                      "field double click", "field released"}));
  SetCapture(field.hwnd());
  Point at;
  field.also = [&](UINT message, WPARAM, LPARAM lParam) {
    if (message == WM_MOUSEMOVE) at = UnpackPoint(lParam);
    return false;
  };
  // The origin of main lies 10 to the left of and above field, which starts at (10, 10), so field
  // sees (-10, -10). Read as unsigned, these would become large positive numbers.
  driver.MoveTo(main.hwnd(), {0, 0});
  EXPECT_EQ(at, (Point{-10, -10})) << "the capture gets signed coordinates";
  ReleaseCapture();

  EnableWindow(field.hwnd(), false);
  log.clear();
  // (15, 15) lies inside field, which covers (10, 10) to (110, 40).
  driver.Click(main.hwnd(), {15, 15});
  EXPECT_EQ(log.front(), "main pressed") << "the mouse goes through a disabled child";
}

TEST_F(WindowTest, KeysBecomeCharacters) {
  SetFocus(field.hwnd());
  log.clear();
  driver.Type(u"aB");
  // Shift and 7 give & on an American keyboard.
  driver.Key('7', {VK_SHIFT});
  EXPECT_EQ(log, (Log{"field char a", "field char B", "field char &"}));
  log.clear();
  driver.Key('C', {VK_CONTROL});
  // Control and C give the character 3, as C is the third letter.
  EXPECT_EQ(log, (Log{"field char \x03"}));
}

TEST_F(WindowTest, LifeOfAWindow) {
  Probe outer("outer", log), inner("inner", log);
  ASSERT_TRUE(outer.Create(Child({200, 10, 300, 110})));
  ASSERT_TRUE(inner.Create({.style = WS_CHILD | WS_VISIBLE, .rect = {5, 5, 50, 50}, .parent = outer.hwnd()}));
  // A window that is created visible hears of its creation, its size and then its showing.
  EXPECT_EQ(log,
            (Log{"outer create", "outer size", "outer show", "inner create", "inner size", "inner show"}));
  log.clear();
  const HWND gone = inner.hwnd();
  // The check sits in the handler because it is about the moment when the parent is told: its
  // child must still be there.
  outer.also = [&](UINT message, WPARAM, LPARAM) {
    if (message == WM_DESTROY) {
      EXPECT_TRUE(IsWindow(gone)) << "children still exist";
    }
    return false;
  };
  outer.Destroy();
  // Only the window that is destroyed is told that it hides. Its child gets just the destroy
  // message, after the parent.
  EXPECT_EQ(log, (Log{"outer hide", "outer destroy", "inner destroy"}));

  // From here on the handle is stale. Calls with it must do nothing and answer with 0, false or
  // something empty.
  EXPECT_EQ(SendMessage(gone, WM_USER), 0);
  EXPECT_FALSE(PostMessage(gone, WM_USER));
  SetWindowText(gone, u"x");
  EXPECT_EQ(GetWindowText(gone), u"");
  EXPECT_TRUE(GetWindowRect(gone).Empty());
  EXPECT_FALSE(DestroyWindow(gone));
}

TEST_F(WindowTest, HandlersStepInAndOutInAnyOrder) {
  Probe first("first", log), second("second", log);
  // The handler attached last gets a message first, so the order is second, first and then field
  // itself.
  first.Attach(field.hwnd());
  second.Attach(field.hwnd());
  first.also = [&](UINT message, WPARAM, LPARAM) {
    // Detaches while its own OnMessage is running. Next must still find the way to field for note
    // 1; note 2 then passes by first.
    if (message == WM_USER) first.Detach();  // and the message still reaches those behind
    return false;
  };
  SendMessage(field.hwnd(), WM_USER, 1);
  SendMessage(field.hwnd(), WM_USER, 2);
  EXPECT_EQ(log, (Log{"second note 1", "first note 1", "field note 1", "second note 2", "field note 2"}));
}

TEST_F(WindowTest, MovingToAnotherParentKeepsTheWindow) {
  Probe parking("parking", log), pane("pane", log);
  ASSERT_TRUE(parking.Create({.style = WS_CHILD, .rect = {0, 0, 10, 10}}));  // without a parent, never shown
  ASSERT_TRUE(
      pane.Create({.style = WS_CHILD | WS_VISIBLE, .rect = {0, 0, 50, 20}, .parent = parking.hwnd()}));
  // The pane has WS_VISIBLE, but a window shows only if its parents do too.
  EXPECT_FALSE(IsWindowVisible(pane.hwnd()));
  EXPECT_EQ(SetParent(pane.hwnd(), main.hwnd()), parking.hwnd());
  // The former parent must not take the pane along, since it no longer belongs to it.
  parking.Destroy();
  EXPECT_TRUE(IsWindowVisible(pane.hwnd()));
  // (2, 2) lies in the pane but outside field, which starts at (10, 10).
  EXPECT_EQ(WindowFromPoint(ClientToScreen(main.hwnd(), Point{2, 2})), pane.hwnd());
}

// As forms of servers that are taken into a window of ours.
TEST_F(WindowTest, AnActiveWindowThatBecomesAChildKeepsTheFocusOnly) {
  // This field hides the one of the fixture.
  Probe form("form", log), field("field", log);
  ASSERT_TRUE(form.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 50, 20}}));
  ASSERT_TRUE(field.Create({.style = WS_CHILD | WS_VISIBLE, .rect = {0, 0, 50, 20}, .parent = form.hwnd()}));
  SetFocus(field.hwnd());
  ASSERT_EQ(GetActiveWindow(), form.hwnd());
  // As a child the form can't be active any more, so the activation goes to main, the top-level
  // window around it. The focus is a matter of its own and stays where it was.
  SetParent(form.hwnd(), main.hwnd());
  EXPECT_EQ(GetActiveWindow(), main.hwnd());
  EXPECT_EQ(GetFocus(), field.hwnd());
}

// Rubber-band drawing goes across all windows, and the second drawing removes the first.
TEST_F(WindowTest, DrawingTwiceByExclusionRestoresTheScreen) {
  // A copy, since the bitmap of the desktop changes with the drawing.
  const Bitmap before = *GetBitmap(DesktopBitmap());
  auto draw = [&] {
    ClientDC screen(0);
    Canvas canvas(screen);
    // The mode stores NOT (screen XOR pen), which undoes itself. A screen bit 1 with a pen bit 0
    // becomes NOT 1 = 0, and the second time NOT 0 = 1 again.
    canvas.Mode(R2_NOTXORPEN).NoBrush().Pen(Rgb(200, 30, 30));
    Polyline(canvas, std::vector<Point>{{50, 50}, {180, 170}, {300, 120}, {600, 450}});
    Ellipse(canvas, {90, 90, 230, 200});
    canvas.Text(u"45.50 m", {100, 105, 300, 140});
  };
  draw();
  EXPECT_NE(GetBitmap(DesktopBitmap())->pixels, before.pixels);
  // Nothing may be painted anew between the drawings, or the second would leave its lines there
  // instead of removing the first.
  driver.Idle();
  draw();
  EXPECT_EQ(GetBitmap(DesktopBitmap())->pixels, before.pixels);
}

TEST_F(WindowTest, PaintingIsClippedAndRepaired) {
  // The mask drops the highest byte, which isn't part of the colour.
  auto colorAt = [&](Point at) { return GetBitmap(DesktopBitmap())->Row(at.y)[at.x] & 0xFFFFFF; };
  // The middle of field, which is 100 wide and 30 high.
  const Point inField = ClientToScreen(field.hwnd(), Point{50, 15});
  Window cover;
  ASSERT_TRUE(cover.Create({.style = WS_POPUP | WS_VISIBLE,
                            .rect = Rect::At(inField, {20, 20}),
                            .parent = main.hwnd(),
                            .background = GetStockObject(BLACK_BRUSH)}));
  driver.Idle();
  EXPECT_EQ(colorAt(inField), 0u);
  InvalidateRect(main.hwnd());
  // field needs its own call, as main has WS_CLIPCHILDREN and leaves its children out when it
  // paints.
  InvalidateRect(field.hwnd());
  driver.Idle();
  EXPECT_EQ(colorAt(inField), 0u) << "what lies below doesn't show through";
  // Far outside main, which ends at (500, 400), so the desktop lies below the cover from here on.
  MoveWindow(cover.hwnd(), Rect::At({700, 700}, {20, 20}));
  driver.Idle();
  EXPECT_EQ(colorAt(inField), 0xFFFFFFu);
  cover.Destroy();
  // Checked without Idle, so the background must be back when Destroy returns.
  EXPECT_EQ(colorAt({705, 705}), GetSysColor(COLOR_BACKGROUND));
}

TEST_F(WindowTest, InputGoesThroughTheInnermostLoop) {
  Log steps;
  // Runs a loop that takes all key presses for itself and ends with Escape. done belongs to one
  // call, so an Escape ends only the loop that received it.
  auto modal = [&](std::string name, std::function<void()> inside) {
    bool done = false;
    MessageLoop loop([&, name](const Msg& msg) {
      if (msg.message != WM_KEYDOWN) return false;
      steps.push_back(name + " key");
      if (msg.wParam == VK_ESCAPE) done = true;
      return true;
    });
    if (inside) inside();
    EXPECT_TRUE(loop.Run([&] { return done; }));
    steps.push_back(name + " ends");
  };
  button.also = [&](UINT message, WPARAM, LPARAM) {  // a second loop starts inside a handler of the first
    if (message == WM_LBUTTONUP) modal("inner", {});
    return false;
  };
  // This step is still inside Click when the next two run, because the release starts the inner
  // loop. B and the first Escape therefore go to that loop. Only when it has ended does Click
  // return, and the last Escape is left for the outer one.
  driver.Next([&] {
    driver.Key('A');
    driver.Click(button.hwnd());
    steps.push_back("click returns");
  });
  driver.Next([&] { driver.Key('B'); });
  driver.Next([&] { driver.Key(VK_ESCAPE); });
  driver.Next([&] { driver.Key(VK_ESCAPE); });
  modal("outer", {});
  EXPECT_EQ(steps, (Log{"outer key", "inner key", "inner key", "inner ends", "click returns", "outer key",
                        "outer ends"}));
}

TEST_F(WindowTest, ThreadsServeEachOtherWhileTheyWait) {
  HWND other = 0;
  std::atomic<bool> ready = false, end = false;
  std::thread thread([&] {
    // The thread gets a log of its own, as the one of the fixture has no lock.
    Log ignored;
    Probe window("other", ignored);
    window.also = [&](UINT message, WPARAM wParam, LPARAM) {
      // Asks back while the first thread waits for the answer.
      if (message == WM_USER) SendMessage(main.hwnd(), WM_USER, wParam + 1);
      return message == WM_USER;
    };
    window.Create({.style = WS_POPUP, .rect = {0, 0, 10, 10}});
    // Written before ready is set, so the first thread may read it once it sees ready.
    other = window.hwnd();
    ready = true;
    MessageLoop loop;
    while (!end) {
      if (HandlePendingMessages() == 0) std::this_thread::yield();
    }
  });
  while (!ready) std::this_thread::yield();
  // The 1 goes to the other thread, which sends 2 back to main. This thread must handle that while
  // it still waits for its own answer, or both would wait forever.
  SendMessage(other, WM_USER, 1);
  EXPECT_EQ(log, (Log{"main note 2"}));
  EXPECT_FALSE(SetFocus(other)) << "the focus belongs to a thread";
  end = true;
  thread.join();
  EXPECT_FALSE(IsWindow(other)) << "a thread takes its windows along";
  EXPECT_EQ(SendMessage(other, WM_USER, 1), 0);
}

TEST_F(WindowTest, TimersFollowTheClock) {
  int ticks = 0, calls = 0;
  main.also = [&](UINT message, WPARAM wParam, LPARAM) {
    // Takes timer 7 out of the way. ++ticks is above 0 here, so the condition is true for its
    // messages.
    return message == WM_TIMER && wParam == 7 && ++ticks;
  };
  SetTimer(main.hwnd(), 7, 100);
  Timer timer;
  timer.Start(250, [&] { ++calls; });
  // At 100, 200, 300, 400 and 500 the first timer is due, at 250 and 500 the second, which makes 5
  // and 2.
  driver.Advance(500);
  EXPECT_EQ(ticks, 5);
  EXPECT_EQ(calls, 2);
  KillTimer(main.hwnd(), 7);
  timer.Stop();
  driver.Advance(500);
  EXPECT_EQ(ticks, 5);
  EXPECT_EQ(calls, 2);
}

TEST_F(WindowTest, ScrollBarsOfAWindow) {
  Probe list("list", log);
  CreateParams params = Child({200, 10, 300, 210});
  params.style |= WS_VSCROLL;
  ASSERT_TRUE(list.Create(params));
  // The width beside the bar, used below to hit the bar and to see it go.
  const int with = GetClientRect(list.hwnd()).Width();
  // The last position still shows a full page: 99 - 10 + 1 = 90. The 95 is cut down to that, and
  // the call returns what holds.
  EXPECT_EQ(SetScrollInfo(list.hwnd(), SB_VERT, {.min = 0, .max = 99, .page = 10, .pos = 95}), 90);
  std::vector<int> codes;
  list.also = [&](UINT message, WPARAM wParam, LPARAM) {
    if (message == WM_VSCROLL) codes.push_back(LowWord(wParam));
    return false;
  };
  // with + 5 lies to the right of the client area, in the bar, and 195 of 200 is near its lower
  // end, where the arrow is.
  driver.Press(list.hwnd(), {with + 5, 195});
  driver.Advance(kKeyboardDelayMs + 60);  // held, it repeats
  driver.Release();
  // One line for the press, two for the repeats during the wait, and the end when the button is
  // released.
  EXPECT_EQ(codes, (std::vector<int>{SB_LINEDOWN, SB_LINEDOWN, SB_LINEDOWN, SB_ENDSCROLL}));
  // The six lines from 0 to 5 fit on a page of 10.
  SetScrollInfo(list.hwnd(), SB_VERT, {.min = 0, .max = 5, .page = 10});
  EXPECT_GT(GetClientRect(list.hwnd()).Width(), with) << "with nothing to scroll the bar goes";
}

// Each bar takes room from the other direction, and setting one lays out anew from within.
TEST_F(WindowTest, ScrollBarsFitTheirContent) {
  constexpr Size kContent{300, 200};
  const int bar = GetSystemMetrics(SM_CXVSCROLL);
  // The sizes lie just at the limits of the 300 by 200 content. A height of 200 + bar still has
  // room for 200 beside a horizontal bar, but 199 + bar is one short, so the vertical bar comes
  // too.
  const struct {
    int width, height;
    bool horizontal, vertical;
  } cases[] = {{300, 200, false, false},
               {299, 200 + bar, true, false},
               {299, 199 + bar, true, true},
               {300 + bar, 199, false, true},
               {299 + bar, 199, true, true}};
  Probe view("view", log);
  // Setting a bar changes the client area, which can bring another WM_SIZE while this one is being
  // handled.
  view.also = [&](UINT message, WPARAM, LPARAM) {
    if (message == WM_SIZE) FitScrollBars(view.hwnd(), kContent, {});
    return false;
  };
  CreateParams params = Child({});
  params.style |= WS_HSCROLL | WS_VSCROLL;
  ASSERT_TRUE(view.Create(params));
  // Goes from each size to each other one, so bars left over from the size before must not
  // influence the result.
  for (const auto& before : cases) {
    for (const auto& now : cases) {
      for (const auto& each : {before, now}) MoveWindow(view.hwnd(), {0, 0, each.width, each.height});
      const Rect client = GetClientRect(view.hwnd());
      EXPECT_EQ(client.Width(), now.width - (now.vertical ? bar : 0)) << before.width << " to " << now.width;
      EXPECT_EQ(client.Height(), now.height - (now.horizontal ? bar : 0));
    }
  }
}

TEST(RectTest, ComesIntoView) {
  const Rect area{0, 20, 800, 600};
  // Moved by 100 to the left and 100 up, with its size kept.
  EXPECT_EQ(FitInto({700, 500, 900, 700}, area), (Rect{600, 400, 800, 600}));
  // Too large in both directions, it keeps its size of 1050 by 700 and starts at the upper left
  // corner of the area: 0 + 1050 and 20 + 700.
  EXPECT_EQ(FitInto({-50, 0, 1000, 700}, area), (Rect{0, 20, 1050, 720}));
}

// The user makes the program's window smaller and larger again.
TEST_F(WindowTest, StaysOnAScreenOfAnotherSize) {
  const Size before = GetWorkArea().GetSize();
  Window dialog, report;
  const uint32_t style = WS_POPUP | WS_CAPTION | WS_VISIBLE;
  const HBRUSH ground = GetSysColorBrush(COLOR_WINDOW);
  dialog.Create(
      {.style = style, .rect = {1200, 700, 1500, 900}, .parent = main.hwnd(), .background = ground});
  report.Create({.style = style | WS_THICKFRAME,
                 .rect = {100, 10, 1000, 990},
                 .parent = main.hwnd(),
                 .background = ground});
  driver.Idle();
  const std::vector<uint32_t> whole = GetBitmap(DesktopBitmap())->pixels;
  // Runs inside the menu's loop below. The resizing is only noted there, and the windows follow
  // later.
  driver.Next([&] {
    ResizeScreen({800, 500});
    EXPECT_EQ(GetWindowRect(dialog.hwnd()).left, 1200) << "nothing moves in the middle of other work";
  });
  Menu menu;
  menu.Append(u"Undo", 1);
  EXPECT_EQ(TrackPopupMenu(menu, {1000, 600}, main.hwnd()), 0) << "an open menu ends";
  driver.Idle();
  const Rect screen{0, 0, 800, 500};
  EXPECT_EQ(GetWorkArea(), screen);
  // 300 by 200 large, the dialog is only moved until its right and lower edges meet those of the
  // screen: 800 - 300 = 500 and 500 - 200 = 300.
  EXPECT_EQ(GetWindowRect(dialog.hwnd()), Rect(500, 300, 800, 500));
  // The report has WS_THICKFRAME and is larger than the screen, so it is made to fit rather than
  // only moved.
  EXPECT_EQ(GetWindowRect(report.hwnd()), screen);
  ResizeScreen(before);
  driver.Idle();
  // This pixel lay outside the small screen, so it must have been painted anew.
  EXPECT_EQ(GetBitmap(DesktopBitmap())->Row(990)[1590] & 0xFFFFFF, GetSysColor(COLOR_BACKGROUND));
  // Both windows go back to their old places by hand, so that the picture can be compared with the
  // first one.
  MoveWindow(dialog.hwnd(), {1200, 700, 1500, 900});
  MoveWindow(report.hwnd(), {100, 10, 1000, 990});
  driver.Idle();
  EXPECT_EQ(GetBitmap(DesktopBitmap())->pixels, whole);
}

// The user turns to another program, which the window of the desktop tells from its own thread.
TEST_F(WindowTest, MenusCloseWhenAnotherThreadWantsIt) {
  // The step runs once the menu's loop is going and posts ReleaseCapture to this thread. Without
  // its capture the menu closes, and 0 means that nothing was chosen.
  driver.Next([] { PostToThread(CurrentThread(), ReleaseCapture); });
  Menu menu;
  menu.Append(u"Undo", 1);
  EXPECT_EQ(TrackPopupMenu(menu, {200, 200}, main.hwnd()), 0);
  EXPECT_TRUE(OpenMenuTexts().empty());
}

TEST_F(WindowTest, HooksSeeMessagesFirst) {
  std::vector<HWND> created;
  // Returns false, so the creation goes on. The windows of the fixture are older than the hook and
  // don't appear in the list.
  Hook create(HookKind::kCreate, [&](Msg& msg) {
    created.push_back(msg.hwnd);
    return false;
  });
  // True swallows the press on field, and with it the focus change that the press would bring.
  // Only the release is left in the log.
  Hook mouse(HookKind::kMouse,
             [&](Msg& msg) { return msg.message == WM_LBUTTONDOWN && msg.hwnd == field.hwnd(); });
  // Changes the message itself and lets it go on, so main receives WM_NULL and writes no note.
  Hook taken(HookKind::kGetMessage, [&](Msg& msg) {
    if (msg.message == WM_USER) msg.message = WM_NULL;
    return false;
  });
  Window window;
  ASSERT_TRUE(window.Create(Child({0, 0, 5, 5})));
  EXPECT_EQ(created, (std::vector<HWND>{window.hwnd()}));
  driver.Click(field.hwnd());
  PostMessage(main.hwnd(), WM_USER);
  driver.Idle();
  EXPECT_EQ(log, (Log{"field released"}));
}

TEST_F(WindowTest, HelpAndContextMenuGoUp) {
  int id = 0;
  Point where;
  // field doesn't answer either message, so both go up to main. The id still names the window
  // where the help began.
  main.also = [&](UINT message, WPARAM, LPARAM lParam) {
    if (message == WM_HELP) id = reinterpret_cast<HelpInfo*>(lParam)->id;
    if (message == WM_CONTEXTMENU) where = UnpackPoint(lParam);
    return false;
  };
  SetFocus(field.hwnd());
  driver.Key(VK_F1);
  EXPECT_EQ(id, kFieldId);
  driver.RightClick(field.hwnd(), {3, 4});
  // The message carries a point of the screen, not of the window that was clicked.
  EXPECT_EQ(where, ClientToScreen(field.hwnd(), Point{3, 4}));
}

}  // namespace
}  // namespace ui
