/*
 * Paints one header cell over the whole client area and offers mouse moves to the accelerators;
 * the first press of a button ends here, before Region::Handle could move the focus to the grid.
 */
#include "gridworks/regions/corner_region.h"

#include "gridworks/ultra_grid.h"

namespace gridworks {

void CornerRegion::Draw(ui::Canvas& canvas, const ui::Rect&) {
  DrawHeaderCell(canvas, ui::GetClientRect(hwnd()), grid_.settings().appearance, false);
}

ui::LRESULT CornerRegion::Handle(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  switch (message) {
    case ui::WM_MOUSEMOVE:
      Sizer::ShowPointer(Grip::kNone);
      OfferMove(wParam, ui::UnpackPoint(lParam));
      return 0;
    case ui::WM_LBUTTONDOWN:
    case ui::WM_MBUTTONDOWN:
    case ui::WM_RBUTTONDOWN:
      return 1;  // no focus
    default:
      return Region::Handle(message, wParam, lParam);
  }
}

}  // namespace gridworks
