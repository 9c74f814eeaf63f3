/*
 * Modal calls are taken from opening to answer: DoModal, MessageBox and TrackPopupMenu come back
 * only when they are over, so a test first hands the driver a step with Next. The step runs inside
 * the call, looks at what is open and ends it, and the lines after the call check the result. A
 * step must therefore be queued before the call that it answers. Where a box might fail to open,
 * StepsLeft shows whether its step was used. The fixture supplies the driver and a visible owner
 * window, which is disabled while a dialog or box is open above it.
 */
#include "ui/dialogs/dialog.h"

#include <gtest/gtest.h>

#include "ui/drawing/look.h"
#include "ui/windows/driver.h"
#include "ui/windows/menu.h"

namespace ui {
namespace {

constexpr int IDD_NAME = 101;
constexpr int IDD_FREE = 102;
constexpr int IDD_BROKEN = 103;
constexpr int kName = 11, kMetres = 12, kFeet = 13, kLocked = 14;

// To look at what a test has on the screen: BENCHWISE_PICTURES=/tmp ui_tests --gtest_filter=DialogTest.*
void Show(const Driver& driver, const std::string& name) { driver.Picture(name, driver.Active()); }

// The name goes into its field when the dialog opens and is read back only on IDOK, so after
// another end it still holds the old text. The object outlives its window and can be run again.
class NameDialog : public Dialog {
 public:
  explicit NameDialog(int id = IDD_NAME) : Dialog(id) {}
  std::u16string name = u"North";

 private:
  // True leaves the first focus to the dialog, which selects the text of the first field. A dialog
  // that sets the focus itself returns false, as Question does further down.
  bool OnInitDialog() override {
    SetDlgItemText(hwnd(), kName, name);
    SendMessage(Item(kMetres), BM_SETCHECK, BST_CHECKED);
    return true;
  }
  void OnCommand(int id, int code) override {
    // The field is read before the base class handles IDOK, because that ends the dialog and its
    // controls with it.
    if (id == IDOK) name = GetDlgItemText(hwnd(), kName);
    Dialog::OnCommand(id, code);
  }
};

class DialogTest : public testing::Test {
 protected:
  void SetUp() override {
    owner.Create({.text = u"Benchwise",
                  .style = WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_VISIBLE,
                  .rect = {200, 100, 1000, 700},
                  .background = GetSysColorBrush(COLOR_APPWORKSPACE)});
  }
  Driver driver;
  Window owner;
};

TEST_F(DialogTest, TypedTextIsTakenOverByEnter) {
  NameDialog dialog;
  driver.Next([&] {
    Show(driver, "dialog");
    EXPECT_NE(GetCursor(), LoadSystemCursor(IDC_WAIT));
    EXPECT_FALSE(IsWindowEnabled(owner.hwnd()));
    EXPECT_EQ(GetFocus(), driver.Control(kName));
    driver.Type(u"Harbour\n");  // replaces the text, which is selected
  });
  // Stays alive across DoModal: inside the step the cursor must be another one, and after the call
  // this one must be back.
  const WaitCursor wait;
  EXPECT_EQ(dialog.DoModal(owner.hwnd()), IDOK);
  EXPECT_EQ(GetCursor(), LoadSystemCursor(IDC_WAIT)) << "the work around it goes on";
  EXPECT_EQ(dialog.name, u"Harbour");
  EXPECT_TRUE(IsWindowEnabled(owner.hwnd()));
  EXPECT_EQ(driver.Active(), owner.hwnd());
}

TEST_F(DialogTest, Keyboard) {
  NameDialog dialog;
  auto checked = [&](int id) { return SendMessage(driver.Control(id), BM_GETCHECK) == BST_CHECKED; };
  driver.Next([&] {
    std::vector<int> order;
    // The focus is noted before each Tab, so the sixth entry shows the order starting again at
    // kName. kFeet is missing because a radio group is one stop, entered at its checked button.
    // The sixth Tab then leads to kMetres, from where the arrow key below moves on to kFeet.
    for (int i = 0; i < 6; ++i) {
      order.push_back(GetDlgCtrlID(GetFocus()));
      driver.Key(VK_TAB);
    }
    EXPECT_EQ(order, (std::vector<int>{kName, kMetres, kLocked, IDOK, IDCANCEL, kName}));
    driver.Key(VK_DOWN);
    EXPECT_TRUE(checked(kFeet)) << "arrows choose within a group";
    EXPECT_FALSE(checked(kMetres));
    driver.Key(VK_TAB, {VK_SHIFT});
    EXPECT_EQ(GetFocus(), driver.Control(kName));
    driver.Key('L', {VK_MENU});
    EXPECT_TRUE(checked(kLocked)) << "an access key presses its button";
    driver.Key('N', {VK_MENU});
    EXPECT_EQ(GetFocus(), driver.Control(kName)) << "a label's key leads to the field behind it";
    SetFocus(driver.Control(IDCANCEL));
    EXPECT_EQ(GetStyle(driver.Control(IDCANCEL)) & BS_TYPEMASK, uint32_t{BS_DEFPUSHBUTTON});
    EXPECT_EQ(GetStyle(driver.Control(IDOK)) & BS_TYPEMASK, uint32_t{BS_PUSHBUTTON});
    driver.Key(VK_RETURN);  // presses the button that has the focus
  });
  EXPECT_EQ(dialog.DoModal(owner.hwnd()), IDCANCEL);
}

// Many forms take a field over when it loses the focus; their buttons work with what was taken over.
TEST_F(DialogTest, AFieldIsLeftBeforeTheButtonActs) {
  class Committing final : public NameDialog {
   public:
    std::vector<int> codes;
    void OnCommand(int id, int code) override {
      // IDOK is noted whatever its code; from other controls only the loss of the focus counts.
      // The click must give kName first, then IDOK.
      if (code == int{EN_KILLFOCUS} || id == IDOK) codes.push_back(id);
      Dialog::OnCommand(id, code);
    }
  } dialog;
  driver.Next([&] { driver.Click(IDOK); });
  dialog.DoModal(owner.hwnd());
  EXPECT_EQ(dialog.codes, (std::vector<int>{kName, IDOK}));
}

TEST_F(DialogTest, EscapeAndTheCaptionCancel) {
  for (bool byKey : {true, false}) {
    NameDialog dialog;
    driver.Next([&] { byKey ? driver.Key(VK_ESCAPE) : driver.ClickCaptionButton(driver.Active(), HTCLOSE); });
    EXPECT_EQ(dialog.DoModal(owner.hwnd()), IDCANCEL);
  }
}

TEST_F(DialogTest, TheOwnerIsFreeHoweverADialogEnds) {
  NameDialog dialog;
  driver.Next([&] { driver.Key(VK_RETURN); });
  EXPECT_EQ(dialog.DoModal(owner.hwnd()), IDOK);
  // Destroyed from outside, without a command that ends it. The same object has just returned
  // IDOK, so a result kept from that run would show up here.
  driver.Next([&] { DestroyWindow(dialog.hwnd()); });
  EXPECT_EQ(dialog.DoModal(owner.hwnd()), IDCANCEL) << "not what ended it the last time";
  EXPECT_TRUE(IsWindowEnabled(owner.hwnd()));
  EXPECT_EQ(driver.Active(), owner.hwnd());
}

TEST_F(DialogTest, ABoxDuringAPressGetsTheMouse) {
  class Presses final : public Window {
   public:
    ~Presses() override { Destroy(); }
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
      if (message == WM_LBUTTONDOWN) {
        // The box opens while the button is down and the capture is here, so it must take the
        // mouse over before its own button can be clicked.
        SetCapture(hwnd());
        MessageBox(hwnd(), u"This point is locked.", u"Survey");
        SetCapture(hwnd());  // as fields do when they have taken the focus from one that had to ask
      }
      return Next(message, wParam, lParam);
    }
  } child;
  child.Create({.style = WS_CHILD | WS_VISIBLE, .rect = {10, 10, 50, 50}, .parent = owner.hwnd()});
  driver.Next([&] { driver.Click(IDOK); });
  driver.Click(child.hwnd());
  EXPECT_EQ(GetCapture(), 0u);
}

// A field may have to ask when it is left for another window.
class Asking final : public Window {
 public:
  ~Asking() override { Destroy(); }
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    // The flag is set before the box opens, because the box takes the focus too and another
    // WM_KILLFOCUS during it would open a second one.
    if (message == WM_KILLFOCUS && !std::exchange(asked, true))
      MessageBox(boxOwner, u"There is no such point.", u"Survey");
    return Next(message, wParam, lParam);
  }
  // True means silent. A test sets it to false after giving the field the focus, so that only the
  // loss under test asks.
  bool asked = true;
  HWND boxOwner = 0;
};

TEST_F(DialogTest, ABoxNeverGetsBehindTheWindowThatIsLeft) {
  Asking field;
  field.Create({.style = WS_CHILD | WS_VISIBLE, .rect = {10, 10, 50, 50}, .parent = owner.hwnd()});
  SetFocus(field.hwnd());
  field.asked = false;
  driver.Next([&] {
    EXPECT_FALSE(IsWindowEnabled(owner.hwnd()));
    driver.Click(IDOK);
  });
  SetActiveWindow(0);  // as when another thread's window is clicked
  // If the box had never opened, the checks in the step would simply not have run; this line
  // notices that.
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_TRUE(IsWindowEnabled(owner.hwnd()));
}

// It calls back whoever leaves it.
class Clinging final : public Window {
 public:
  ~Clinging() override { Destroy(); }
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    const LRESULT result = Next(message, wParam, lParam);
    if (message == WM_KILLFOCUS) SetFocus(hwnd());
    return result;
  }
};

TEST_F(DialogTest, KeysGoIntoTheDialogWhateverAFieldBehindItRefuses) {
  Clinging field;
  NameDialog dialog;
  // A real edit field would take the text itself if it got the focus back, and the name would
  // still be North.
  field.Create(
      {.base = u"Edit", .style = WS_CHILD | WS_VISIBLE, .rect = {10, 10, 50, 50}, .parent = owner.hwnd()});
  SetFocus(field.hwnd());
  driver.Next([&] { driver.Type(u"Harbour\n"); });
  EXPECT_EQ(dialog.DoModal(owner.hwnd()), IDOK);
  EXPECT_EQ(dialog.name, u"Harbour");
}

// Who presses Enter hasn't said yes.
TEST_F(DialogTest, ABoxKeepsItsPreferredButtonWhateverAFieldBehindItRefuses) {
  Clinging field;
  field.Create({.style = WS_CHILD | WS_VISIBLE, .rect = {10, 10, 50, 50}, .parent = owner.hwnd()});
  SetFocus(field.hwnd());
  {
    const WaitCursor wait;
    // Y alone answers such a box, as MessageBoxes shows. It is pressed before the box exists; if
    // it got through, the result would be IDYES and the step queued below would be left over.
    InjectInput({.kind = Input::kKeyDown, .key = 'Y', .character = u'y'});
  }
  driver.Next([&] { driver.Key(VK_RETURN); });
  EXPECT_EQ(MessageBox(owner.hwnd(), u"Delete the survey?", u"Survey", MB_YESNO | MB_DEFBUTTON2), IDNO);
  EXPECT_EQ(driver.StepsLeft(), 0u) << "a key from before isn't the answer";
}

// Nothing there waits for the release then.
TEST_F(DialogTest, ABoxBetweenTwoWindowsGetsTheMouse) {
  Asking field;
  Window tools;
  field.Create({.style = WS_CHILD | WS_VISIBLE, .rect = {10, 10, 50, 50}, .parent = owner.hwnd()});
  tools.Create({.style = WS_POPUP | WS_CAPTION | WS_VISIBLE, .rect = {1050, 100, 1300, 300}});
  const HWND button = CreateWindow(
      {.base = u"Button", .style = WS_CHILD | WS_VISIBLE, .rect = {10, 10, 90, 40}, .parent = tools.hwnd()});
  const Rect place = GetWindowRect(tools.hwnd());
  field.boxOwner = field.hwnd();
  // First the button in the tool window, then its caption: y = -10 lies above the client area.
  // Either press takes the focus from the field, whose box opens before the click is over.
  for (const auto& [window, at] : {std::pair(button, Point{5, 5}), {tools.hwnd(), Point{60, -10}}}) {
    SetFocus(field.hwnd());
    field.asked = false;
    driver.Next([&] { driver.Click(IDOK); });
    driver.Click(window, at);
    EXPECT_TRUE(field.asked);
    EXPECT_EQ(GetCapture(), 0u);
    // If the press on the caption still counted as held, the window would be dragged along with
    // the mouse.
    driver.MoveTo(owner.hwnd(), {300, 300});
    EXPECT_EQ(GetWindowRect(tools.hwnd()), place);
  }
}

// Something that has waited may have to ask while a menu is open.
TEST_F(DialogTest, ABoxAboveAMenuGetsTheMouse) {
  Menu menu;
  menu.Append(u"Delete", 1);
  // The outer step runs while the menu is open, and queues the inner one before it opens the box,
  // since that call blocks as well. The menu must then end with 0, no choice, as its only item has
  // the id 1.
  driver.Next([&] {
    driver.Next([&] { driver.Click(IDOK); });
    MessageBox(owner.hwnd(), u"There is no such point.", u"Survey");
  });
  EXPECT_EQ(TrackPopupMenu(menu, {200, 200}, owner.hwnd(), TPM_RETURNCMD), 0);
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

// Also while the dialog itself is hidden, as when it is being set up.
TEST_F(DialogTest, TabEntersPagesInside) {
  Window page;
  Dialog dialog(IDD_NAME);
  ASSERT_TRUE(dialog.Open(owner.hwnd()));
  // WS_EX_CONTROLPARENT lets the search for the next stop go into the page, which is no stop
  // itself. The page was created after the template's controls, so its field follows IDCANCEL.
  page.Create({.style = WS_CHILD | WS_VISIBLE, .exStyle = WS_EX_CONTROLPARENT, .parent = dialog.hwnd()});
  const HWND field =
      CreateWindow({.base = u"Edit", .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP, .parent = page.hwnd()});
  EXPECT_EQ(GetNextDlgTabItem(dialog.hwnd(), dialog.Item(IDCANCEL)), field);
  SetFocus(field);
  EnableWindow(page.hwnd(), false);
  EXPECT_EQ(GetFocus(), 0u) << "a disabled page takes no text";
  EXPECT_EQ(GetNextDlgTabItem(dialog.hwnd(), dialog.Item(IDCANCEL)), dialog.Item(kName));
}

TEST_F(DialogTest, TabEntersPagesInATabControl) {
  Window page;
  Dialog dialog(IDD_NAME);
  ASSERT_TRUE(dialog.Open(owner.hwnd()));
  const HWND tabs = CreateWindow(
      {.base = u"SysTabControl32", .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP, .parent = dialog.hwnd()});
  page.Create({.style = WS_CHILD | WS_VISIBLE, .exStyle = WS_EX_CONTROLPARENT, .parent = tabs});
  const HWND field =
      CreateWindow({.base = u"Edit", .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP, .parent = page.hwnd()});
  EXPECT_EQ(GetNextDlgTabItem(dialog.hwnd(), tabs), field);
  EXPECT_EQ(GetNextDlgTabItem(dialog.hwnd(), field), dialog.Item(kName));
  EXPECT_EQ(GetNextDlgTabItem(dialog.hwnd(), field, true), tabs);
  // Disabled or hidden, the tab control takes the page inside it out of the order too. It is
  // restored in between, so that each check has one cause.
  EnableWindow(tabs, false);
  EXPECT_EQ(GetNextDlgTabItem(dialog.hwnd(), dialog.Item(IDCANCEL)), dialog.Item(kName));
  EnableWindow(tabs, true);
  ShowWindow(tabs, SW_HIDE);
  EXPECT_EQ(GetNextDlgTabItem(dialog.hwnd(), dialog.Item(IDCANCEL)), dialog.Item(kName));
  ShowWindow(tabs, SW_SHOW);
  ShowWindow(page.hwnd(), SW_HIDE);
  EXPECT_EQ(GetNextDlgTabItem(dialog.hwnd(), tabs), dialog.Item(kName));
}

TEST_F(DialogTest, MessageBoxes) {
  driver.Next([&] {
    Show(driver, "message");
    EXPECT_EQ(driver.Text(), u"Delete the survey?");
    EXPECT_EQ(GetFocus(), driver.Control(IDNO));
    driver.Key('Y');
  });
  EXPECT_EQ(
      MessageBox(owner.hwnd(), u"Delete the survey?", u"Survey", MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2),
      IDYES);
  // With Yes and No only, Escape stands for No; in the long box below, which has just OK, it
  // stands for OK.
  driver.Next([&] { driver.Key(VK_ESCAPE); });
  EXPECT_EQ(MessageBox(owner.hwnd(), u"Delete the survey?", u"Survey", MB_YESNO), IDNO);
  driver.Next([&] {
    Show(driver, "message_long");
    driver.Key(VK_ESCAPE);
  });
  std::u16string text = u"The following points have no coordinates and were left out of the adjustment:\n";
  for (int i = 0; i < 12; ++i) text += u"P" + std::u16string(1, u'A' + i) + u", ";
  text += u"and others. Add coordinates to them, or exclude their measurements, and compute again.";
  EXPECT_EQ(MessageBox(owner.hwnd(), text, u"Adjustment", MB_ICONWARNING), IDOK);
}

TEST_F(DialogTest, WhatIsPressedBeforeABoxOpensIsNoAnswer) {
  InjectInput({.kind = Input::kKeyDown, .key = VK_RETURN});
  driver.Answer(IDNO);
  EXPECT_EQ(MessageBox(owner.hwnd(), u"Delete the survey?", u"Survey", MB_YESNO), IDNO);
}

TEST_F(DialogTest, WhoWaitsForADialogHasNotAnsweredIt) {
  NameDialog dialog;
  {
    const WaitCursor wait;
    // The letter is kept and replaces the selected North, but the Enter behind it is dropped.
    // Otherwise the dialog would have ended with IDOK before the step could look at it.
    InjectInput({.kind = Input::kKeyDown, .key = 'S', .character = u'S'});
    InjectInput({.kind = Input::kKeyDown, .key = VK_RETURN});
  }
  driver.Next([&] {
    EXPECT_EQ(GetDlgItemText(dialog.hwnd(), kName), u"S") << "typed ahead for its field";
    driver.Key(VK_ESCAPE);
  });
  EXPECT_EQ(dialog.DoModal(owner.hwnd()), IDCANCEL);
}

TEST_F(DialogTest, ButtonsTakeNoBlankFromBeforeTheyWereSeen) {
  struct Question : Dialog {
    Question() : Dialog(IDD_NAME) {}
    bool OnInitDialog() override {
      // With the focus on OK, a blank pressed and released would push it. Returning false keeps
      // the focus there.
      SetFocus(Item(IDOK));
      return false;
    }
  } question;
  {
    const WaitCursor wait;
    InjectInput({.kind = Input::kKeyDown, .key = VK_SPACE, .character = u' '});
    InjectInput({.kind = Input::kKeyUp, .key = VK_SPACE});
  }
  driver.Next([&] { driver.Key(VK_ESCAPE); });
  EXPECT_EQ(question.DoModal(owner.hwnd()), IDCANCEL);
}

// The work that was asked for may hold the thread for long.
TEST_F(DialogTest, AnAnsweredBoxIsGoneAtOnce) {
  driver.Next([] { InjectInput({.kind = Input::kKeyDown, .key = VK_RETURN}); });
  EXPECT_EQ(MessageBox(owner.hwnd(), u"Delete the survey?", u"Survey", MB_YESNO), IDYES);
  // An empty update region means that the place where the box stood was painted again before
  // MessageBox returned.
  EXPECT_TRUE(GetUpdateRegion(owner.hwnd()).Empty());
}

TEST_F(DialogTest, MessageBoxesShowAnyText) {
  // The list has 301 lines, and the other text a word of 500 letters that can't be broken at a
  // blank. Either way the box must stay in the work area with its button inside, while Text still
  // gives the whole message.
  std::u16string list = u"Left out:";
  for (int i = 0; i < 300; ++i) list += u"\nPoint 4711";
  for (const std::u16string& text : {list, u"Can't write /" + std::u16string(500, u'w')}) {
    driver.Next([&] {
      const HWND box = driver.Active();
      EXPECT_EQ(driver.Text(), text);
      EXPECT_TRUE(GetWorkArea().Contains(GetWindowRect(box)));
      EXPECT_TRUE(GetClientRect(box).Contains(GetRectInParent(driver.Control(IDOK))));
      EXPECT_GT(GetWindowRect(box).Height(), 200) << "a long word goes on in the next line";
      driver.Key(VK_RETURN);
    });
    EXPECT_EQ(MessageBox(owner.hwnd(), text, u"Adjustment"), IDOK);
  }
}

TEST_F(DialogTest, WhatIsMissingIsNamed) {
  for (int id : {999, IDD_BROKEN}) {
    NameDialog dialog(id);
    driver.Next([&] {
      EXPECT_NE(driver.Text().find(id == 999 ? u"999" : u"31"), std::u16string::npos);
      driver.Key(VK_RETURN);
    });
    EXPECT_EQ(dialog.DoModal(owner.hwnd()), -1);
    EXPECT_FALSE(dialog.Open(owner.hwnd()));
  }
}

TEST(DialogWithoutScreenTest, NobodyIsAsked) {
  // There is no fixture here, hence no driver. Neither 0 nor -1 is the id of a button, so a caller
  // can tell them from an answer.
  EXPECT_EQ(MessageBox(0, u"Delete the survey?", u"Survey", MB_YESNO), 0);
  EXPECT_EQ(NameDialog().DoModal(0), -1);
}

TEST_F(DialogTest, ControlsWithoutAPlaceGetOne) {
  Dialog dialog(IDD_FREE);
  ASSERT_TRUE(dialog.Open(owner.hwnd()));
  ShowWindow(dialog.hwnd(), SW_SHOW);
  driver.Idle();
  Show(driver, "free");
  const Rect client = GetClientRect(dialog.hwnd());
  const std::vector<HWND> controls = ChildWindows(dialog.hwnd());
  for (HWND control : controls) {
    const Rect place = GetRectInParent(control);
    EXPECT_TRUE(client.Contains(place)) << GetDlgCtrlID(control);
    // A group box may overlap the fields it frames. The type bits alone don't identify one, since
    // other classes use the same bits differently, so the dialog code is asked as well.
    const bool group = (GetStyle(control) & BS_TYPEMASK) == BS_GROUPBOX &&
                       SendMessage(control, WM_GETDLGCODE) == DLGC_STATIC;
    for (HWND other : controls) {
      if (other != control && !group && GetClassName(other) == u"Edit") {
        EXPECT_TRUE(GetRectInParent(other).Intersect(place).Empty())
            << GetDlgCtrlID(control) << " " << GetDlgCtrlID(other);
      }
    }
  }
}

TEST_F(DialogTest, DamagedTemplatesAreRefused) {
  const std::span<const uint8_t> whole = os::ModuleResources().Entry(os::ResourceKind::Dialog, IDD_NAME);
  // If the whole template weren't readable, the loop below would prove nothing. It tries each
  // shorter length, from 0 to one byte less than the whole.
  ASSERT_TRUE(ReadDialogTemplate(whole));
  for (std::size_t size = 0; size < whole.size(); ++size) EXPECT_FALSE(ReadDialogTemplate(whole.first(size)));
}

}  // namespace
}  // namespace ui
