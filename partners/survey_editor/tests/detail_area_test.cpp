/*
 * Checks how an area of 200 by 150 scrolls a form of 300 by 600 so that the field with the focus
 * can be seen. The tests put fields on the form, move the focus by call or by mouse, and ask Place
 * where the field now lies in the area. Since fields keep their place on the form, a changed
 * result means that the area has scrolled.
 */
#include "survey_editor/explorer/detail_area.h"

#include <gtest/gtest.h>

#include "ui/controls/controls.h"
#include "ui/windows/driver.h"

namespace survey_editor {
namespace {

struct DetailAreaTest : testing::Test {
  DetailAreaTest() {
    area.Create(
        {.style = ui::WS_POPUP | ui::WS_VISIBLE | ui::WS_HSCROLL | ui::WS_VSCROLL, .rect = {0, 0, 200, 150}});
    form.Create({.style = ui::WS_POPUP, .rect = {0, 0, 300, 600}});
    area.Hold(form.hwnd(), {300, 600});
    ui::ShowWindow(form.hwnd(), ui::SW_SHOW);
  }
  // Members go in reverse order, so the area would be destroyed before the form whose window it
  // holds; the window is given back first.
  ~DetailAreaTest() override { area.GiveBack(); }

  ui::HWND Field(const ui::Rect& rect) {
    return ui::CreateWindow({.base = u"Edit",
                             .style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_TABSTOP,
                             .rect = rect,
                             .parent = form.hwnd()});
  }
  ui::Rect Place(ui::HWND field) { return ui::ScreenToClient(area.hwnd(), ui::GetWindowRect(field)); }

  ui::Driver driver;
  ui::Window form;
  DetailArea area;
};

TEST_F(DetailAreaTest, ShowsTheFieldWithTheFocus) {
  // One field lies at the lower right, out of sight in both directions, the other at the upper
  // left, so the area has to scroll there and back. Each must also stay in sight while the area
  // shrinks and grows.
  for (const ui::HWND field : {Field({200, 570, 290, 590}), Field({10, 10, 100, 30})}) {
    ui::SetFocus(field);
    for (const ui::Size size : {ui::Size{200, 150}, {130, 80}, {200, 150}}) {
      ui::MoveWindow(area.hwnd(), ui::Rect::At({}, size));
      EXPECT_TRUE(ui::GetClientRect(area.hwnd()).Contains(Place(field))) << size.cx;
    }
  }
  // The last field begins at 10; scrolling just far enough for it could leave the form shifted by
  // up to 10.
  EXPECT_EQ(Place(form.hwnd()).left, 0) << "with its label";
}

// A grid, for example: keys begin at its head, the mouse where it was pressed.
TEST_F(DetailAreaTest, ShowsTheBeginningOfWhatIsLarger) {
  // 400 high, the field can't fit into the area, so its upper left corner is all that can be asked
  // for.
  const ui::HWND large = Field({10, 100, 290, 500}), last = Field({10, 570, 100, 590});
  ui::SetFocus(last);
  ui::SetFocus(large);
  EXPECT_TRUE(ui::GetClientRect(area.hwnd()).Contains(Place(large).TopLeft()));
  ui::SetFocus(last);
  const ui::Rect before = Place(large);
  // 390 down the field is 490 on the form, in sight together with the last field at 570.
  driver.Click(large, {50, 390});
  EXPECT_EQ(ui::GetFocus(), large);
  EXPECT_EQ(Place(large), before);
}

// Else it moves away while it is pressed, and nothing happens.
TEST_F(DetailAreaTest, WhatIsHalfInSightCanBeClicked) {
  const ui::HWND box = ui::CreateWindow({.base = u"Button",
                                         .style = ui::WS_CHILD | ui::WS_VISIBLE | ui::BS_AUTOCHECKBOX,
                                         .rect = {10, 125, 100, 141},
                                         .parent = form.hwnd()});
  // The box must really be cut off, or the click would prove nothing.
  ASSERT_FALSE(ui::GetClientRect(area.hwnd()).Contains(Place(box)));
  driver.Click(box, {5, 7});
  EXPECT_TRUE(ui::IsChecked(box));
}

// With the tabs and fields above it.
TEST_F(DetailAreaTest, LeavesALargeFieldThatBeginsInSight) {
  // The large field begins at 50, below the first one, so there is no need to scroll.
  const ui::HWND first = Field({10, 10, 100, 30}), large = Field({10, 50, 290, 500});
  ui::SetFocus(first);
  ui::SetFocus(large);
  EXPECT_TRUE(ui::GetClientRect(area.hwnd()).Contains(Place(first)));
}

// As grids do, whose menus are for the row under the pointer.
struct Clicked : ui::Window {
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
    if (message == ui::WM_RBUTTONDOWN) ui::SetFocus(hwnd());
    return Next(message, wParam, lParam);
  }
};

TEST_F(DetailAreaTest, StaysUnderThePointerWhenAMenuIsAskedFor) {
  Clicked grid;
  grid.Create({.style = ui::WS_CHILD | ui::WS_VISIBLE, .rect = {10, 70, 190, 190}, .parent = form.hwnd()});
  const ui::Rect before = Place(grid.hwnd());
  // It ends at 190 in an area 150 high, so the focus alone could be a reason to scroll.
  ASSERT_FALSE(ui::GetClientRect(area.hwnd()).Contains(before));
  driver.RightClick(grid.hwnd(), {50, 40});
  EXPECT_EQ(ui::GetFocus(), grid.hwnd());
  EXPECT_EQ(Place(grid.hwnd()), before);
}

}  // namespace
}  // namespace survey_editor
