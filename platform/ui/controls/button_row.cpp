/*
 * Turns mouse messages into the part under the mouse and the part held down, and tells the derived
 * class when one is pressed. A press counts if it ends on the part where it began, unless that
 * part acts at once.
 */
#include "ui/controls/button_row.h"

#include <utility>

namespace ui {

void ButtonRow::SetHot(int part) {
  if (part == hot_) return;
  hot_ = part;
  if (part >= 0) TrackMouseLeave(hwnd());  // else the row that the mouse has gone to would never be left
  Repaint();
  HotChanged();
}

LRESULT ButtonRow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_MOUSEMOVE:
      SetHot(PartAt(UnpackPoint(lParam)));
      return 0;
    case WM_MOUSELEAVE:
      SetHot(-1);
      return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: {
      const int part = PartAt(UnpackPoint(lParam));
      if (part < 0 || !CanPress(part)) return 0;
      if (ActsAtOnce(part)) {
        Pressed(part);
        return 0;
      }
      pressed_ = part;
      SetCapture(hwnd());
      Repaint();
      return 0;
    }
    case WM_LBUTTONUP: {
      // Emptied first, since ReleaseCapture sends WM_CAPTURECHANGED, which clears pressed_; the
      // copy is what gets compared below.
      const int pressed = std::exchange(pressed_, -1);
      if (GetCapture() == hwnd()) ReleaseCapture();
      Repaint();
      if (pressed >= 0 && pressed == PartAt(UnpackPoint(lParam))) Pressed(pressed);
      return 0;
    }
    case WM_CAPTURECHANGED:
      pressed_ = -1;
      Repaint();
      return 0;
    default:
      return Control::OnMessage(message, wParam, lParam);
  }
}

}  // namespace ui
