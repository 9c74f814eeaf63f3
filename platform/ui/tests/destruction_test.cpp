// A parent may destroy a control, or itself, inside any notice of that control.
#include <gtest/gtest.h>

#include "ui/controls/controls.h"
#include "ui/controls/list_view.h"
#include "ui/controls/tab_control.h"
#include "ui/controls/tree_view.h"
#include "ui/windows/driver.h"

namespace ui {
namespace {

// A parent that counts the notices of its control and, at the chosen one, destroys either the
// control or itself. Notice 0 is the first after control is set; earlier ones pass through
// uncounted.
class Trap final : public Window {
 public:
  Trap(int notice, bool itself) : left_(notice), itself_(itself) {
    Create({.style = WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, .rect = {0, 0, 300, 200}});
  }
  // Destroys the window while the override of OnMessage still exists; in the base destructor it
  // would be gone.
  ~Trap() override { Destroy(); }
  HWND control = 0;
  bool sprung() const { return left_ < 0; }

 private:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    const bool notice = message == WM_COMMAND || message == WM_NOTIFY || message == WM_VSCROLL;
    // The count goes down before DestroyWindow is called, so notices sent during the destruction
    // find it at -1 or below and pass on. That also is what sprung() reads.
    if (!notice || !control || left_-- != 0) return Next(message, wParam, lParam);
    DestroyWindow(itself_ ? hwnd() : control);
    return 0;
  }
  int left_;
  bool itself_;
};

void Fill(HWND control) {
  const std::u16string name = GetClassName(control);
  if (name == u"ListBox" || name == u"ComboBox") {
    for (int i = 0; i < 12; ++i) Choices(control).Add(u"abc");
  } else if (name == u"SysTabControl32") {
    const TabItem tab{.text = u"abc"};
    for (int i = 0; i < 3; ++i) SendMessage(control, TCM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&tab));
  } else if (auto* list = FindHandler<ListView>(control)) {
    list->SetExtendedStyle(LVS_EX_CHECKBOXES);
    for (int i = 0; i < 2; ++i) list->InsertColumn(i, u"Name", 100);
    for (int i = 0; i < 9; ++i) list->InsertRow(i, u"abc");
  } else if (auto* tree = FindHandler<TreeView>(control)) {
    // The inner call inserts a root and returns it as the parent for the outer one: four roots
    // with a child each.
    for (int i = 0; i < 4; ++i) tree->Insert({.text = u"abc"}, tree->Insert({.text = u"abc"}));
  }
}

void Use(Driver& driver, HWND control) {
  // Input is cut into small steps, so that the control can vanish even between press, move and
  // release. The loop variables are captured by value because the steps run after the loops have
  // ended.
  std::vector<std::function<void()>> steps;
  for (Point at : {Point{40, 34}, Point{10, 34}, Point{99, 8}, Point{190, 90}}) {
    steps.push_back([&, at] { driver.Click(control, at); });
    steps.push_back([&, at] {
      // Lets time pass, so that the click of the previous step isn't taken for the first half of
      // this double click.
      driver.Advance(600);
      driver.DoubleClick(control, at);
    });
    steps.push_back([&, at] { driver.Press(control, at); });
    steps.push_back([&, at] { driver.MoveTo(control, at + Point{20, 20}); });
    steps.push_back([&] { driver.Release(); });
  }
  steps.push_back([&] { SetFocus(control); });
  for (UINT key : {VK_DOWN, VK_RIGHT, VK_F2, VK_RETURN, VK_F4, VK_DOWN, VK_RETURN, VK_SPACE, VK_BACK})
    steps.push_back([&, key] { driver.Key(key); });
  steps.push_back([&] { driver.Type(u"ab"); });
  // Comes last, since a disabled control takes no more input.
  steps.push_back([&] { EnableWindow(control, false); });
  for (const auto& step : steps) {
    if (IsWindow(control)) step();
  }
  // If the control vanished after a press, its release step was skipped and the button would still
  // be down.
  driver.Release();
}

struct Kind {
  const char16_t* name;
  uint32_t style;
};
class DestructionTest : public testing::TestWithParam<Kind> {};

TEST_P(DestructionTest, InsideAnyNotice) {
  Driver driver;
  bool more = true;
  // Each round builds everything anew and springs one notice later than a multiple of three when
  // the parent destroys itself: 0 and 1, then 3 and 4, then 6 and 7. It ends when a round has too
  // few notices to spring either trap.
  for (int notice = 0; more; notice += 3) {
    more = false;
    for (bool itself : {false, true}) {
      Trap trap(notice + itself, itself);
      const HWND control = CreateWindow({.base = GetParam().name,
                                         .text = u"7",
                                         .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | GetParam().style,
                                         .rect = {10, 10, 210, 110},
                                         .parent = trap.hwnd()});
      Fill(control);
      driver.Idle();
      // Set only after filling and idling, so that just the notices caused by input are counted.
      trap.control = control;
      Use(driver, control);
      // Destroying the parent takes the child along, so one check serves both cases. A trap that
      // didn't spring must leave the control alive.
      EXPECT_EQ(IsWindow(control), !trap.sprung()) << notice;
      EXPECT_EQ(GetCapture(), 0u) << notice;
      more |= trap.sprung();
    }
  }
}

// The styles make the controls send more notices, such as BS_NOTIFY for focus and double clicks,
// or allow more input, such as editing labels.
INSTANTIATE_TEST_SUITE_P(
    Controls, DestructionTest,
    testing::Values(Kind{u"Button", BS_NOTIFY}, Kind{u"Edit", ES_MULTILINE | WS_VSCROLL},
                    Kind{u"ListBox", LBS_NOTIFY | LBS_EXTENDEDSEL}, Kind{u"ComboBox", CBS_DROPDOWN},
                    Kind{u"ComboBox", CBS_DROPDOWNLIST}, Kind{u"SysListView32", LVS_EDITLABELS},
                    Kind{u"SysTreeView32", TVS_EDITLABELS | TVS_HASBUTTONS | TVS_LINESATROOT},
                    Kind{u"SysTabControl32", 0}, Kind{u"msctls_updown32", 0}, Kind{u"ScrollBar", SBS_VERT}));

}  // namespace
}  // namespace ui
