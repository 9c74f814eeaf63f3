#include "stationcraft/tool/station_page.h"

#include <algorithm>

namespace stationcraft {

void FillRest(ui::HWND form, int control) {
  const ui::Rect client = ui::GetClientRect(form), at = ui::GetRectInParent(ui::GetDlgItem(form, control));
  ui::MoveWindow(ui::GetDlgItem(form, control),
                 {at.left, at.top, std::max(client.right - at.left, at.left + 50),
                  std::max(client.bottom - at.left, at.top + 50)});
}

void GridPlace::Keep(IUltraGrid* grid, std::ptrdiff_t newRow) {
  int32_t left = 0;
  grid->GetTopLeftCell(&top_, &left);
  grid->GetActiveCell(&row_, &column_);
  wasNew_ = row_ >= 0 && row_ == newRow;
}

void GridPlace::Restore(IUltraGrid* grid, std::ptrdiff_t rows) const {
  const auto last = static_cast<int32_t>(rows) - 1;
  if (row_ < 0 || last < 0) return;
  grid->SetTopLeftCell(std::min(top_, last), 0);
  grid->SetActiveCell(wasNew_ ? last : std::min(row_, last), column_, VARIANT_FALSE);
}

}  // namespace stationcraft
