// Where rows and columns lie. Coordinates are those of the data region, rows and columns are counted as the
// user sees them, and -1 is none. Nothing here takes longer for more rows.
#pragma once

#include <cstdint>
#include <vector>

#include "ui/types.h"

namespace gridworks {

inline constexpr int32_t kSmallestSize = 6;  // of rows, headers and columns

struct GridLayout {
  std::vector<int32_t> widths;  // of the visible columns
  int32_t rowHeight = 17;
  int32_t rowCount = 0;
  int32_t topRow = 0;
  int32_t firstColumn = 0;  // further left: scrolled out
  ui::Size room;            // of the data region

  int32_t ColumnCount() const { return static_cast<int32_t>(widths.size()); }
  bool IsCell(int32_t row, int32_t column) const {
    return row >= 0 && row < rowCount && column >= 0 && column < ColumnCount();
  }

  int32_t RowTop(int32_t row) const;
  int32_t ColumnLeft(int32_t column) const;  // negative when scrolled out
  ui::Rect CellRect(int32_t row, int32_t column) const;
  bool Shows(const ui::Rect& cell) const { return !cell.Intersect(ui::Rect::At({}, room)).Empty(); }

  int32_t RowAt(int32_t y) const;
  int32_t ColumnAt(int32_t x) const;

  int32_t RowsThatFit() const { return room.cy / rowHeight; }
  // The last ones that are shown whole. A row or column that doesn't fit at all counts as shown when it is
  // the first, so that bringing it into view ends there.
  int32_t LastRow() const;
  int32_t LastColumn() const;

  // In pixels, as the horizontal scroll bar counts.
  int32_t TotalWidth() const;
  int32_t ScrollOf(int32_t column) const;
  int32_t ColumnAtScroll(int32_t position) const;  // the first whose left edge lies there or further right

  // The first row and column that bring a cell into view with as little scrolling as possible.
  ui::Point ScrolledTo(int32_t row, int32_t column) const;
};

// The row border that the pointer is near enough to drag: that below the k-th row from the top; 0: none.
int32_t RowBorderAt(int32_t y, int32_t rowHeight);

// Widths that fill `room` in the proportions of the present ones; what rounding leaves goes to the last.
std::vector<int32_t> FitWidths(const std::vector<int32_t>& widths, int32_t room);

// Below the field, or above it where there is more room.
ui::Rect PlaceDropList(const ui::Rect& field, int32_t height, const ui::Rect& workArea);

}  // namespace gridworks
