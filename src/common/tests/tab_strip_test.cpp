#include "common/controls/tab_strip.h"

#include <gtest/gtest.h>

#include "ui/drawing/look.h"
#include "ui/windows/driver.h"

namespace common {
namespace {

struct Owner : TabSelectionCallback {
  bool OnSelectTab(ui::HWND, int index) override {
    asked.push_back(index);
    return allow;
  }
  std::vector<int> asked;
  bool allow = true;
};

TEST(TabStripTest, OwnerDecidesAboutTheSelection) {
  ui::Driver driver;
  ui::Window pane;
  pane.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE,
               .rect = {0, 0, 320, 60},
               .background = ui::GetSysColorBrush(ui::COLOR_BTNFACE)});
  Owner owner;
  OwnerDrawnTabStrip strip(&owner);
  strip.Create({.style = ui::WS_CHILD | ui::WS_VISIBLE, .rect = {0, 1, 320, 21}, .parent = pane.hwnd()});
  for (const char16_t* text : {u"&General", u"Coordinate &Manager", u"Report"}) strip.AddTab(text);
  EXPECT_EQ(strip.GetCurSel(), -1);
  EXPECT_EQ(strip.SetCurSel(1), 1);
  driver.Idle();
  driver.Picture("tab_strip", pane.hwnd());

  const ui::Rect client = ui::GetClientRect(strip.hwnd());
  const auto first = strip.TabShape(0, client), second = strip.TabShape(1, client);
  EXPECT_EQ(first[3].x - second[0].x, 10) << "neighbours share a slant";
  driver.Click(strip.hwnd(), {second[1].x + 5, 5});
  EXPECT_EQ(owner.asked, (std::vector<int>{1})) << "the selected tab asks nobody";
  const int objects = ui::CountObjects();
  owner.allow = false;
  driver.Click(strip.hwnd(), {10, 15});
  EXPECT_EQ(strip.GetCurSel(), 1);
  owner.allow = true;
  driver.Click(strip.hwnd(), {strip.TabShape(2, client)[0].x + 12, 10});
  EXPECT_EQ(strip.GetCurSel(), 2);
  EXPECT_EQ(strip.SetCurSel(5), -1);
  EXPECT_EQ(strip.GetCurSel(), 2);
  EXPECT_EQ(strip.GetTabMnemonic(1), u'M');
  EXPECT_EQ(strip.GetTabMnemonic(2), 0);
  driver.Idle();
  EXPECT_EQ(ui::CountObjects(), objects) << "painting leaves nothing behind";
}

}  // namespace
}  // namespace common
