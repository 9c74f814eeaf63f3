// The real thing once: a dialog in a window of an X server, used through that server.
#include "ui/windows/presenter.h"

#include <gtest/gtest.h>

#include <csignal>
#include <thread>

#include "ui/dialogs/dialog.h"
#include "ui/windows/clipboard.h"

// Last.
#include "ui/testing/x_server.h"

namespace ui {
namespace {

// Drives the user interface through a real X server: XServer starts one for the test, Hand plays
// the user or another program from outside, and OpenPresenter puts the program's window there. The
// order matters, since the presenter needs a server to open on and, being declared after it, is
// destroyed before it. What Hand does arrives some time later, so the tests wait for a visible
// effect before they go on, either in timers that run inside a modal loop or with Within. Timers
// named patience end modal loops from inside.
constexpr int IDD_NAME = 101, kName = 11;

class NameDialog : public Dialog {
 public:
  NameDialog() : Dialog(IDD_NAME) {}
  std::u16string name;

 private:
  // The field is read before the base class gets the command, so name is filled by the time
  // DoModal returns IDOK. With another id it stays as it was.
  void OnCommand(int id, int code) override {
    if (id == IDOK) name = GetDlgItemText(hwnd(), kName);
    Dialog::OnCommand(id, code);
  }
};

TEST(PresenterTest, DialogInARealWindow) {
  XServer server;
  Hand hand;
  ASSERT_TRUE(hand.ready()) << "Xvfb is needed (tools/install-packages)";
  std::string reason;
  std::unique_ptr<Frontend> presenter = OpenPresenter(u"Benchwise", &reason);
  ASSERT_TRUE(presenter) << reason;

  NameDialog dialog;
  auto middle = [&](int id) { return GetWindowRect(dialog.Item(id)).Center(); };
  int step = 0;
  Timer timer;
  // A tick does at most one step, and only when the effect it waits for is there. Otherwise it
  // returns early, step stays the same and the next tick looks again 60 ms later.
  timer.Start(60, [&] {
    const HWND edit = dialog.Item(kName);
    switch (step) {
      case 0: {
        const Rect frame = GetWindowRect(dialog.hwnd());
        const unsigned long shown = hand.Pixel({frame.left + 5, frame.bottom - 5});
        if (shown != 0xF0F0F0) return;  // until the picture is there
        hand.Click(middle(kName));
        break;
      }
      case 1:
        if (GetFocus() != edit) return;
        hand.Type("pier7");
        break;
      case 2:
        if (GetWindowText(edit) != u"pier7") return;
        hand.Click(middle(IDOK));
        break;
      default:
        return;
    }
    ++step;
  });
  Timer patience;
  // After a minute the dialog ends with IDCANCEL, so a lost click fails the test and names the
  // step instead of leaving DoModal waiting.
  patience.Start(60'000, [&] { dialog.EndDialog(IDCANCEL); });
  EXPECT_EQ(dialog.DoModal(0), IDOK) << "stopped at step " << step;
  EXPECT_EQ(dialog.name, u"pier7");
}

// Polls for about a minute, 6000 rounds of 10 ms, and stops early once the condition holds. The
// condition is evaluated once more for the result, so it should have no side effects. With
// answering false this thread handles no messages meanwhile, and the condition has to come true
// without them.
template <class Condition>
bool Within(Condition condition, bool answering = true) {
  for (int i = 0; i < 6000 && !condition(); ++i) {
    if (answering) HandlePendingMessages();
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  return condition();
}

TEST(PresenterTest, TheScreenIsAsLargeAsTheWindow) {
  XServer server("1280x800x24");
  Hand hand;
  ASSERT_TRUE(hand.ready());
  const std::unique_ptr<Frontend> presenter = OpenPresenter(u"Benchwise");
  ASSERT_TRUE(presenter);
  // 8 less than the screen's width of 1280 and 40 less than its height of 800.
  EXPECT_EQ(GetWorkArea(), Rect(0, 0, 1272, 760));
  // The second size is wider but lower than the first, so one direction grows while the other
  // shrinks.
  for (const Size size : {Size{900, 600}, {1100, 500}}) {
    hand.Resize(size);
    EXPECT_TRUE(Within([&] { return GetWorkArea().GetSize() == size; })) << size.cx;
  }
}

// The program had been closed, or nothing happened.
TEST(PresenterTest, AltF4ClosesTheWindowInFront) {
  XServer server;
  Hand hand;
  ASSERT_TRUE(hand.ready());
  const std::unique_ptr<Frontend> presenter = OpenPresenter(u"Benchwise");
  ASSERT_TRUE(presenter);
  Window main;
  main.Create({.style = WS_POPUP | WS_VISIBLE | WS_SYSMENU, .rect = {0, 0, 300, 200}});
  NameDialog dialog;
  Timer keys, patience;
  // The first tick holds Alt. A later one asks to close only after IsKeyDown shows that the
  // program has seen the key, so the request comes while Alt is down.
  keys.Start(100, [&] { IsKeyDown(VK_MENU) ? hand.AskToClose() : hand.HoldAlt(); });
  // IDOK here, because IDCANCEL is the result that counts as success.
  patience.Start(60'000, [&] { dialog.EndDialog(IDOK); });
  EXPECT_EQ(dialog.DoModal(main.hwnd()), IDCANCEL);
  EXPECT_TRUE(IsWindow(main.hwnd()));
}

// As when the user logs out: each dialog in front is cancelled, then the program is asked to close.
TEST(PresenterTest, ASignalEndsAProgramWithOpenDialogs) {
  XServer server;
  Hand hand;
  ASSERT_TRUE(hand.ready());
  const std::unique_ptr<Frontend> presenter = OpenPresenter(u"Benchwise");
  ASSERT_TRUE(presenter);
  // Quits with 7 when asked to close, which tells this end from the one by patience, whose code is
  // 0.
  struct Main final : Window {
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
      if (message != WM_CLOSE) return Next(message, wParam, lParam);
      PostQuitMessage(7);
      return 0;
    }
  } main;
  main.Create({.style = WS_POPUP | WS_VISIBLE | WS_SYSMENU, .rect = {0, 0, 300, 200}});
  int32_t answer = 0, result = 0;
  Timer question, signal, patience;
  // Opens the box from within the dialog's loop, so that one lies above the other. The timer stops
  // first, as the box runs a loop of its own in which it would fire again.
  question.Start(1, [&] {
    question.Stop();
    answer = MessageBox(0, u"Delete the survey?", u"Survey", MB_YESNO);
  });
  signal.Start(100, [&] {
    signal.Stop();
    std::raise(SIGTERM);
  });
  patience.Start(60'000, [] { PostQuitMessage(0); });
  // The box is nested in this call, so answer is set before DoModal returns.
  result = NameDialog().DoModal(main.hwnd());
  EXPECT_EQ(MessageLoop().Run(), 7);
  EXPECT_EQ(answer, IDNO);
  EXPECT_EQ(result, IDCANCEL);
}

TEST(PresenterTest, ASignalAsksADialogOnce) {
  XServer server;
  Hand hand;
  ASSERT_TRUE(hand.ready());
  const std::unique_ptr<Frontend> presenter = OpenPresenter(u"Benchwise");
  ASSERT_TRUE(presenter);
  struct Careful final : Dialog {
    Careful() : Dialog(IDD_NAME) {}
    int questions = 0;
    // Asks before it gives way to a cancel, and stays open without a Yes. From the fifth cancel
    // on, ++questions < 5 is false and the dialog closes unasked, so repeated cancelling comes to
    // an end.
    void OnCommand(int id, int code) override {
      if (id == IDCANCEL && ++questions < 5 && MessageBox(hwnd(), u"Forget it?", u"Name", MB_YESNO) != IDYES)
        return;
      Dialog::OnCommand(id, code);
    }
  } dialog;
  Window main;
  main.Create({.style = WS_POPUP | WS_VISIBLE | WS_SYSMENU, .rect = {0, 0, 300, 200}});
  Timer signal, patience;
  signal.Start(100, [&] {
    signal.Stop();
    std::raise(SIGTERM);
  });
  int quiet = 0;
  // Counts ticks in a row where the question has been asked and the dialog is in front again; an
  // open box sets the count back to 0. Ten of them, about a second, show that no second question
  // follows.
  patience.Start(100, [&] {
    quiet = dialog.questions > 0 && GetActiveWindow() == dialog.hwnd() ? quiet + 1 : 0;
    if (quiet == 10) dialog.EndDialog(IDOK);
  });
  EXPECT_EQ(dialog.DoModal(main.hwnd()), IDOK);
  EXPECT_EQ(dialog.questions, 1);
}

// The application computes and looks at no messages.
TEST(PresenterTest, ShowsAndListensWhileTheApplicationWorks) {
  XServer server;
  Hand hand, other;
  ASSERT_TRUE(hand.ready());
  const std::unique_ptr<Frontend> presenter = OpenPresenter(u"Benchwise");
  ASSERT_TRUE(presenter);
  Window log;
  log.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {100, 100, 300, 200}});
  HandlePendingMessages();
  const auto within = [](auto condition) { return Within(condition, false); };
  {
    // The rectangle is in the window's own coordinates. The window starts at (100, 100), so the
    // pixel (150, 150) looked at below is its (50, 50), inside the black part.
    const ClientDC dc(log.hwnd());
    FillRect(dc, {0, 0, 200, 100}, GetStockObject(BLACK_BRUSH));
  }
  EXPECT_TRUE(within([&] { return hand.Find() && hand.Pixel({150, 150}) == 0; }));
  hand.Click({150, 150});
  EXPECT_TRUE(within([] { return GetCursorPos() == Point{150, 150}; }));

  // Lend runs on its own thread, since this one has to go on polling the clipboard.
  std::thread program([&] { other.Lend("Bring the tripod"); });
  EXPECT_TRUE(within([] { return GetClipboardText() == u"Bring the tripod"; }));
  program.join();
}

TEST(PresenterTest, TextOfAnotherProgramStaysBesideWhatIsAdded) {
  XServer server;
  Hand hand, other;
  ASSERT_TRUE(hand.ready());
  const std::unique_ptr<Frontend> presenter = OpenPresenter(u"Benchwise");
  ASSERT_TRUE(presenter);
  const UINT layer = RegisterClipboardFormat(u"Layer");
  std::thread program([&] { other.Lend("Bring the tripod"); });
  // The other program's text must be there before the layer is added, or the order under test
  // would be left to chance.
  ASSERT_TRUE(Within([&] { return hand.IsSomethingCopied(); }));
  AddClipboardData(layer, {1});
  EXPECT_EQ(GetClipboardText(), u"Bring the tripod");
  EXPECT_TRUE(HasClipboardData(layer));
  program.join();
}

}  // namespace
}  // namespace ui
