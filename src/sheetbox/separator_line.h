// The etched line above the buttons of a sheet.
#pragma once

#include "ui/drawing/canvas.h"
#include "ui/windows/window.h"

namespace sheetbox {

class SeparatorLine final : public ui::Window {
 private:
  // A shadow line in row 0 over a highlight line in row 1 looks engraved, so the window has to be
  // two pixels high, as kSeparatorHeight makes it.
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
    if (message != ui::WM_PAINT) return Next(message, wParam, lParam);
    ui::PaintDC dc(hwnd());
    ui::Canvas canvas(dc);
    const int width = ui::GetClientRect(hwnd()).Width();
    canvas.Line({0, 0}, {width - 1, 0}, ui::GetSysColor(ui::COLOR_BTNSHADOW));
    canvas.Line({0, 1}, {width, 1}, ui::GetSysColor(ui::COLOR_BTNHIGHLIGHT));
    return 0;
  }
};

}  // namespace sheetbox
