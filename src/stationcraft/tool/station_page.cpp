#include "stationcraft/tool/station_page.h"

#include <algorithm>

namespace stationcraft {

void FillRest(ui::HWND form, int control) {
  const ui::Rect client = ui::GetClientRect(form), at = ui::GetRectInParent(ui::GetDlgItem(form, control));
  ui::MoveWindow(ui::GetDlgItem(form, control),
                 {at.left, at.top, std::max(client.right - at.left, at.left + 50),
                  std::max(client.bottom - at.left, at.top + 50)});
}

}  // namespace stationcraft
