/*
 * Answers the messages that controls have in common, hands the rest to Next, and lets a parent
 * choose the brush behind a control.
 */
#include "ui/control.h"

namespace ui {

LRESULT Control::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_SETFONT:
      font_ = static_cast<HFONT>(wParam);
      Changed();
      if (lParam) Repaint();
      return 0;
    case WM_GETFONT:
      return font_;
    case WM_SETTEXT: {
      // Next stores the text first, so that Changed and Repaint work with the new one.
      LRESULT result = Next(message, wParam, lParam);
      Changed();
      Repaint();
      return result;
    }
    case WM_ENABLE:
      RepaintFrame();
      return 0;
    case WM_ERASEBKGND:
      return 1;  // painted whole
    default:
      return Next(message, wParam, lParam);
  }
}

void Control::FillBackground(HDC dc, const Rect& rect, UINT message) {
  HWND parent = ColorParent();
  auto brush = static_cast<HBRUSH>(SendMessage(parent ? parent : hwnd(), message, dc, hwnd()));
  FillRect(dc, rect, brush ? brush : GetSysColorBrush(COLOR_BTNFACE));
}

}  // namespace ui
