#include "survey_editor/explorer/detail_area.h"

#include <gtest/gtest.h>

#include "ui/windows/driver.h"

namespace survey_editor {
namespace {

TEST(DetailArea, ShowsTheFieldThatGetsTheFocus) {
  ui::Driver driver;
  ui::Window form;
  DetailArea area;
  const auto field = [&](ui::Point at) {
    return ui::CreateWindow({.base = u"Edit",
                             .style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_TABSTOP,
                             .rect = ui::Rect::At(at, {90, 20}),
                             .parent = form.hwnd()});
  };
  area.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {0, 0, 200, 150}});
  form.Create({.style = ui::WS_POPUP, .rect = {0, 0, 300, 300}});
  const ui::HWND near = field({10, 10}), far = field({200, 270});
  area.Hold(form.hwnd(), {300, 300});
  ui::ShowWindow(form.hwnd(), ui::SW_SHOW);
  for (const ui::HWND one : {far, near}) {
    ui::SetFocus(one);
    EXPECT_TRUE(
        ui::GetClientRect(area.hwnd()).Contains(ui::ScreenToClient(area.hwnd(), ui::GetWindowRect(one))));
  }
  area.GiveBack();
}

}  // namespace
}  // namespace survey_editor
