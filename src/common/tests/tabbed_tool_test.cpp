#include "common/tool_forms/tabbed_tool.h"

#include <gtest/gtest.h>

#include "ui/windows/driver.h"

namespace common {
namespace {

struct Page final : ui::Window, TabPage {
  ~Page() override { Destroy(); }
  ui::HWND OpenIn(ui::HWND parent) override {
    Create({.base = u"Edit", .style = ui::WS_CHILD, .parent = parent});
    return hwnd();
  }
  ui::Size LeastSize() const override { return size; }
  void Enter() override { ++entered; }
  bool Leave() override { return leaves; }
  bool FocusContext() override { return ui::SetFocus(hwnd()); }
  bool PressAccessKey(char16_t key) override { return key == own; }
  ui::Size size;
  char16_t own = 0;
  int entered = 0;
  bool leaves = true;
};

TEST(TabbedTool, PagesDecideWhetherTheyAreLeft) {
  ui::Driver driver;
  Page general, first, second;
  TabbedTool form, inner;
  general.size = {200, 100};
  first.size = {150, 180};
  first.own = u'N';
  inner.Add(u"&Overview", &first);
  inner.Add(u"&Details", &second);
  form.Add(u"&General", &general);
  form.Add(u"&Measurements", &inner);
  ASSERT_TRUE(form.Open(0));
  ui::ShowWindow(form.hwnd(), ui::SW_SHOW);
  ui::MoveWindow(form.hwnd(), {0, 0, 300, 200});
  EXPECT_EQ(form.LeastSize().cx, 200);
  EXPECT_EQ(form.LeastSize().cy, 180 + 2 * 20);
  EXPECT_TRUE(ui::IsWindowVisible(general.hwnd()));
  EXPECT_FALSE(ui::IsWindowVisible(first.hwnd()));

  general.leaves = false;
  EXPECT_FALSE(form.PressAccessKey(u'M'));
  EXPECT_TRUE(ui::IsWindowVisible(general.hwnd()));
  general.leaves = true;
  EXPECT_TRUE(form.PressAccessKey(u'M'));
  EXPECT_TRUE(ui::IsWindowVisible(first.hwnd()));
  EXPECT_EQ(ui::GetFocus(), first.hwnd());
  EXPECT_TRUE(form.PressAccessKey(u'N')) << "the page's own";
  EXPECT_TRUE(form.PressAccessKey(u'D')) << "a tab inside";
  EXPECT_EQ(ui::GetFocus(), second.hwnd());
  EXPECT_FALSE(form.PressAccessKey(u'X'));
  EXPECT_EQ(ui::GetRectInParent(second.hwnd()), (ui::Rect{0, 20, 300, 180}));
  second.leaves = false;
  EXPECT_FALSE(form.Select(0)) << "it is in sight inside";
  EXPECT_EQ(general.entered, 1);
}

}  // namespace
}  // namespace common
