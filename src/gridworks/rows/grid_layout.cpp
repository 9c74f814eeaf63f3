/*
 * Converts between cells and pixels from nothing but the values in GridLayout. Rows share one
 * height and are found by division, columns by adding up widths from the left. rowHeight must be
 * above zero, since it is a divisor here.
 */
#include "gridworks/rows/grid_layout.h"

#include <algorithm>
#include <numeric>

namespace gridworks {

namespace {

constexpr int32_t kBorderGrip = 3;  // pixels on both sides of a border

// The limit of a billion leaves room to add a cell's size without overflowing int32_t.
int32_t Narrow(int64_t value) {
  return static_cast<int32_t>(std::clamp<int64_t>(value, -1'000'000'000, 1'000'000'000));
}

}  // namespace

int32_t GridLayout::RowTop(int32_t row) const { return Narrow((int64_t{row} - topRow) * rowHeight); }

int32_t GridLayout::ScrollOf(int32_t column) const {
  const auto count = std::clamp(column, 0, ColumnCount());
  return Narrow(std::accumulate(widths.begin(), widths.begin() + count, int64_t{0}));
}

int32_t GridLayout::TotalWidth() const { return ScrollOf(ColumnCount()); }

int32_t GridLayout::ColumnLeft(int32_t column) const { return ScrollOf(column) - ScrollOf(firstColumn); }

ui::Rect GridLayout::CellRect(int32_t row, int32_t column) const {
  if (column < 0 || column >= ColumnCount()) return {};
  return ui::Rect::At({ColumnLeft(column), RowTop(row)}, {widths[column], rowHeight});
}

int32_t GridLayout::RowAt(int32_t y) const {
  // Division rounds towards zero: -5 / 17 is 0, so a point just above the region would otherwise
  // hit the top row.
  if (y < 0) return -1;
  const int64_t row = int64_t{topRow} + y / rowHeight;
  return row < rowCount ? static_cast<int32_t>(row) : -1;
}

int32_t GridLayout::ColumnAt(int32_t x) const {
  int64_t right = 0;
  for (int32_t column = firstColumn; x >= 0 && column < ColumnCount(); ++column) {
    right += widths[column];
    if (x < right) return column;
  }
  return -1;
}

int32_t GridLayout::LastRow() const {
  if (rowCount == 0) return -1;
  return static_cast<int32_t>(
      std::min<int64_t>(rowCount - 1, int64_t{topRow} + std::max(1, RowsThatFit()) - 1));
}

int32_t GridLayout::LastColumn() const {
  if (widths.empty()) return -1;
  int32_t column = firstColumn;
  int64_t right = 0;
  for (; column < ColumnCount(); ++column) {
    right += widths[column];
    if (right > room.cx) break;
  }
  // With widths 50, 50, 50 and a room of 120 the loop stops at column 2, and the answer is 1.
  return std::max(firstColumn, column - 1);
}

int32_t GridLayout::ColumnAtScroll(int32_t position) const {
  int64_t left = 0;
  for (int32_t column = 0; column < ColumnCount(); ++column) {
    if (left >= position) return column;
    left += widths[column];
  }
  return std::max(0, ColumnCount() - 1);
}

ui::Point GridLayout::ScrolledTo(int32_t row, int32_t column) const {
  GridLayout moved = *this;
  if (row < topRow) {
    moved.topRow = row;
  } else {
    // With topRow 10 and LastRow() 19, row 22 moves the top to 13.
    moved.topRow += std::max(0, row - LastRow());
  }
  moved.firstColumn = std::min(firstColumn, column);
  while (moved.firstColumn < column && moved.LastColumn() < column) ++moved.firstColumn;
  return {moved.firstColumn, moved.topRow};
}

int32_t RowBorderAt(int32_t y, int32_t rowHeight) {
  if (y <= kBorderGrip) return 0;
  const int32_t border = (y + kBorderGrip) / rowHeight;
  // With rows of 17 pixels, y = 32 gives border 35 / 17 = 2 at 34, which is near enough; y = 25
  // gives border 1 at 17, 8 pixels off, so none.
  return y - border * rowHeight < kBorderGrip ? border : 0;
}

std::vector<int32_t> FitWidths(const std::vector<int32_t>& widths, int32_t room) {
  std::vector<int32_t> fitted = widths;
  const int64_t total = std::accumulate(widths.begin(), widths.end(), int64_t{0});
  if (total <= 0) return fitted;
  int64_t used = 0;
  // Widths 10, 10, 10 in a room of 100 become 33 each; the last then gets the 1 that is left.
  for (int32_t& width : fitted) used += width = static_cast<int32_t>(int64_t{width} * room / total);
  fitted.back() += static_cast<int32_t>(room - used);
  return fitted;
}

ui::Rect PlaceDropList(const ui::Rect& field, int32_t height, const ui::Rect& workArea) {
  const int32_t below = std::min(workArea.bottom - field.bottom, height);
  const int32_t above = std::min(field.top - workArea.top, height);
  // Both are capped at `height`, so a list that fits below stays there, however much room is
  // above.
  const int32_t top = below < above ? field.top - height : field.bottom;
  return ui::Rect::At({field.left, top}, {field.Width(), height});
}

}  // namespace gridworks
