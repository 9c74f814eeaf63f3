/*
 * Lays out a control in its form and keeps the user's place in a grid while the rows are read
 * again. Keep must run before the reading and Restore after it, once a needed new row has been
 * added.
 */
#include "stationcraft/tool/station_page.h"

#include <algorithm>

namespace stationcraft {

void FillRest(ui::HWND form, int control) {
  const ui::Rect client = ui::GetClientRect(form), at = ui::GetRectInParent(ui::GetDlgItem(form, control));
  // The left margin is used on the right and at the bottom, too. At left 7 and top 30 in a form of
  // 300 by 200 the control ends at 293 and 193; it never gets smaller than 50 by 50.
  ui::MoveWindow(ui::GetDlgItem(form, control),
                 {at.left, at.top, std::max(client.right - at.left, at.left + 50),
                  std::max(client.bottom - at.left, at.top + 50)});
}

// One text for each column, so an index in the list is a column number.
static std::vector<std::u16string> TextsIn(IUltraGrid* grid, int32_t row) {
  std::vector<std::u16string> texts;
  com::Ref<IGridRow> its;
  int32_t columns = 0;
  if (FAILED(grid->get_Row(row, its.Out())) || FAILED(grid->get_ColumnCount(&columns))) return texts;
  for (int32_t column = 0; column < columns; ++column) {
    com::String text;
    its->get_Text(column, text.Out());
    texts.push_back(text.str());
  }
  return texts;
}

void GridPlace::Keep(IUltraGrid* grid, std::ptrdiff_t newRow, bool waits) {
  grid->GetTopLeftCell(&top_, &left_);
  grid->GetActiveCell(&row_, &column_);
  wasNew_ = row_ >= 0 && row_ == newRow;
  typed_.clear();
  if (waits && !wasNew_) typed_ = TextsIn(grid, row_);
}

void GridPlace::Restore(IUltraGrid* grid, std::ptrdiff_t rows) const {
  const auto last = static_cast<int32_t>(rows) - 1;
  if (row_ < 0 || last < 0) return;
  grid->SetTopLeftCell(std::min(top_, last), left_);
  // The new row is expected to be the last. Of 5 rows, a remembered row 7 becomes 4.
  grid->SetActiveCell(wasNew_ ? last : std::min(row_, last), column_, VARIANT_FALSE);
  const std::vector<std::u16string> now = typed_.empty() ? typed_ : TextsIn(grid, row_);
  const auto changed = std::ranges::mismatch(now, typed_).in1;
  if (changed != now.end())
    grid->SetActiveCell(row_, static_cast<int32_t>(changed - now.begin()), VARIANT_TRUE);
}

}  // namespace stationcraft
