// What part of the table is seen: layout, scrolling, places.
#include "gridworks/ultra_grid.h"

namespace gridworks {

namespace {

constexpr int32_t kWheelRows = 3;  // for a notch
constexpr int32_t kWidestColumn = 20'000;

}  // namespace

// The width starts at -1, so a column that fails without writing one, or that answers a negative
// one, gets the default from the settings. Zero is kept, and 25'000 is cut to 20'000; the default
// passes the same limits.
int32_t UltraGrid::ColumnWidth(IGridColumn* column) const {
  int32_t width = -1;
  column->get_Width(&width);
  return std::clamp(width < 0 ? settings_.defaultColumnWidth : width, 0, kWidestColumn);
}

GridLayout UltraGrid::Layout() const {
  GridLayout layout;
  // The loop needs its own copy: get_Width can run client code, and a change to visible_ meanwhile
  // would invalidate the iterators.
  const std::vector<GridColumnEntry> columns = visible_;  // they are the client's
  for (const GridColumnEntry& entry : columns) layout.widths.push_back(ColumnWidth(entry.column));
  layout.rowHeight = settings_.rowHeight;
  layout.rowCount = rows_.Count();
  layout.topRow = topRow_;
  // Columns may have gone since firstColumn_ was set. The column count itself, one past the last,
  // is still allowed here.
  layout.firstColumn = std::min(firstColumn_, layout.ColumnCount());
  layout.room = ui::GetClientRect(data_.hwnd()).GetSize();
  return layout;
}

// ---- scrolling

void UltraGrid::UpdateScrollBars() {
  if (!data_.hwnd()) return;
  // The limits for topRow_ come from this first layout. With 100 rows of which 10 fit, a topRow_
  // of 95 goes back to 90; with fewer rows than fit it becomes 0. Counting at least one fitting
  // row keeps topRow_ below the row count in a very low window.
  GridLayout layout = Layout();
  // Nothing stays empty that rows and columns could fill.
  topRow_ = std::clamp(topRow_, 0, std::max(0, layout.rowCount - std::max(1, layout.RowsThatFit())));
  firstColumn_ = std::min(firstColumn_, layout.ColumnAtScroll(layout.TotalWidth() - layout.room.cx));
  // This bar counts pixels while firstColumn_ counts columns, so ScrollOf converts. The maximum is
  // inclusive, hence the total less one.
  ui::SetScrollInfo(hwnd(), ui::SB_HORZ,
                    {.max = std::max(0, layout.TotalWidth() - 1),
                     .page = layout.room.cx,
                     .pos = layout.ScrollOf(firstColumn_)});
  layout = Layout();  // a bar that came or went has changed the room
  // This bar counts rows. With 100 rows and a page of 10 its last position is 99 - 10 + 1 = 90,
  // the same limit that topRow_ got above.
  ui::SetScrollInfo(hwnd(), ui::SB_VERT,
                    {.max = layout.rowCount - 1, .page = layout.RowsThatFit(), .pos = topRow_});
}

// Takes the wished place as it is, lets UpdateScrollBars limit it, and only then compares with the
// old one. A line up from row 0 asks for -1, ends at 0 again and repaints nothing.
void UltraGrid::ScrollTo(int32_t row, int32_t column) {
  const int32_t top = topRow_, first = firstColumn_;
  topRow_ = row;
  firstColumn_ = column;
  UpdateScrollBars();
  if (topRow_ == top && firstColumn_ == first) return;
  data_.HideTip();
  // Rows move the left column along with the data, columns move the header. The editor is placed
  // last, when the new position is settled.
  Repaint(crData | (topRow_ != top ? crLeftColumn : 0) | (firstColumn_ != first ? crHeader : 0));
  editing_.PlaceEditor();
}

void UltraGrid::OnScroll(int bar, ui::UINT code) {
  ui::SetFocus(hwnd());
  // Taking the focus can run handlers that destroy the window, so it is checked only now. The two
  // codes come when the thumb is let go or the scrolling ends; tracking has already moved the grid
  // by then.
  if (!hwnd() || code == ui::SB_THUMBPOSITION || code == ui::SB_ENDSCROLL) return;
  const GridLayout layout = Layout();
  // The position is read from the bar because the scroll message carries only 16 bits of it.
  const int32_t track = ui::GetScrollInfo(hwnd(), bar).trackPos;
  if (bar == ui::SB_VERT) {
    const int32_t page = std::max(1, layout.RowsThatFit());
    int32_t row = topRow_;
    if (code == ui::SB_LINEUP || code == ui::SB_TOP) row -= 1;
    if (code == ui::SB_LINEDOWN || code == ui::SB_BOTTOM) row += 1;
    if (code == ui::SB_PAGEUP) row -= page;
    if (code == ui::SB_PAGEDOWN) row += page;
    if (code == ui::SB_THUMBTRACK) row = track;
    return ScrollTo(row, firstColumn_);
  }
  int32_t column = firstColumn_;
  const int32_t position = layout.ScrollOf(column);
  if (code == ui::SB_LINELEFT || code == ui::SB_LEFT) column -= 1;
  if (code == ui::SB_LINERIGHT || code == ui::SB_RIGHT) column += 1;
  if (code == ui::SB_PAGELEFT) column = layout.ColumnAtScroll(position - layout.room.cx);
  // Goes on by at least one column, even when the first one fills the whole room by itself.
  if (code == ui::SB_PAGERIGHT)
    column = std::max(column + 1, layout.ColumnAtScroll(position + layout.room.cx) - 1);
  if (code == ui::SB_THUMBTRACK) column = layout.ColumnAtScroll(track);
  // The column needs its lower limit here, since UpdateScrollBars bounds firstColumn_ only from
  // above. Without columns both limits are 0.
  ScrollTo(topRow_, std::clamp(column, 0, std::max(0, layout.ColumnCount() - 1)));
}

void UltraGrid::OnWheel(int distance) {
  // A notch is 120, positive when the wheel turns away from the user. So 240 makes 2 steps: 6 rows
  // up, or with Shift 2 columns to the left.
  const int32_t steps = distance / 120;
  if (ui::IsKeyDown(ui::VK_SHIFT)) {
    ScrollTo(topRow_, std::max(0, firstColumn_ - steps));
  } else {
    ScrollTo(topRow_ - steps * kWheelRows, firstColumn_);
  }
}

HRESULT UltraGrid::GetTopLeftCell(int32_t* row, int32_t* column) {
  if (!row || !column) return E_POINTER;
  *row = topRow_;
  *column = firstColumn_;
  return S_OK;
}

HRESULT UltraGrid::SetTopLeftCell(int32_t row, int32_t column) {
  if (row == -1) row = topRow_;
  if (column == -1) column = firstColumn_;
  if (!IsCell({row, column})) return E_INVALIDARG;
  // Success doesn't promise that the cell is at the top left: ScrollTo still keeps the last page
  // full. Of 100 rows with 10 fitting, row 95 leaves row 90 on top.
  return com::Guard([&] { ScrollTo(row, column); });
}

HRESULT UltraGrid::EnsureVisible(int32_t row, int32_t column) {
  // With -1 the current first row or column stands in, so a caller can ask for one direction only.
  if (row == -1) row = topRow_;
  if (column == -1) column = firstColumn_;
  if (!IsCell({row, column})) return E_INVALIDARG;
  return com::Guard([&] {
    const ui::Point first = Layout().ScrolledTo(row, column);
    ScrollTo(first.y, first.x);
  });
}

// ---- repainting

HRESULT UltraGrid::Refresh() {
  // Keeps the grid alive to the end, even if client code called on the way lets go of its last
  // reference.
  const com::Ref<IUltraGrid> keep(this);
  return com::Guard([&] {
    if (hwnd()) header_.FitColumns();
    UpdateScrollBars();
    Repaint(crHeader | crLeftColumn | crUpperLeftCorner | crData);
    editing_.PlaceEditor();
  });
}

HRESULT UltraGrid::RefreshEx(int32_t regions, int32_t left, int32_t top, int32_t right, int32_t bottom) {
  return com::Guard([&] {
    const GridLayout layout = Layout();
    // Only -1 at both ends means the whole direction. A -1 at one end alone means from the first
    // or up to the last one shown.
    const bool allColumns = left == -1 && right == -1, allRows = top == -1 && bottom == -1;
    // Only what is shown needs repainting.
    const int32_t lastRow = layout.LastRow() + 1, lastColumn = layout.LastColumn() + 1;
    // With rows 0 to 9 shown, a request for row 50 gives 50 to 10, and the loops below do nothing.
    const int32_t fromColumn = std::max(left, layout.firstColumn), fromRow = std::max(top, layout.topRow);
    const int32_t toColumn = right == -1 ? lastColumn : std::min(right, lastColumn);
    const int32_t toRow = bottom == -1 ? lastRow : std::min(bottom, lastRow);
    if (regions & crUpperLeftCorner) corner_.Repaint();
    if ((regions & crHeader) && allColumns) header_.Repaint();
    if ((regions & crLeftColumn) && allRows) left_.Repaint();
    if ((regions & crData) && allColumns && allRows) data_.Repaint();
    if ((regions & crHeader) && !allColumns) {
      for (int32_t column = fromColumn; column <= toColumn; ++column) header_.RepaintColumn(column);
    }
    if ((regions & crLeftColumn) && !allRows) {
      for (int32_t row = fromRow; row <= toRow; ++row) left_.RepaintRow(row);
    }
    if (!(regions & crData) || (allColumns && allRows)) return;
    for (int32_t row = fromRow; row <= toRow; ++row) {
      if (allColumns) data_.RepaintRow(row);
      // The check of allColumns keeps single cells out when RepaintRow has already covered the
      // row.
      for (int32_t column = fromColumn; !allColumns && column <= toColumn; ++column)
        data_.RepaintCell(row, column);
    }
  });
}

// ---- places

HRESULT UltraGrid::GetCellFromPos(int32_t x, int32_t y, CtlRegionFlags* region, int32_t* row,
                                  int32_t* column) {
  if (!region || !row || !column) return E_POINTER;
  // Each region is a window of its own, so the point goes through screen coordinates to reach the
  // region's.
  const ui::Point screen = ui::ClientToScreen(hwnd(), ui::Point{x, y});
  const GridLayout layout = Layout();
  *row = *column = -1;
  *region = static_cast<CtlRegionFlags>(-1);
  if (data_.ContainsScreen(screen)) {
    const ui::Point at = ui::ScreenToClient(data_.hwnd(), screen);
    *region = crData;
    *row = layout.RowAt(at.y);
    *column = layout.ColumnAt(at.x);
    return S_OK;
  }
  // Over other regions the call fails, with region, row and column left at -1. In the left column
  // the column is 0, or -1 where there is no row.
  if (!left_.ContainsScreen(screen)) return E_NOTIMPL;
  *region = crLeftColumn;
  *row = layout.RowAt(ui::ScreenToClient(left_.hwnd(), screen).y);
  *column = *row < 0 ? -1 : 0;
  return S_OK;
}

HRESULT UltraGrid::get_RegionHwnd(CtlRegionFlags region, int32_t* window) {
  if (!window) return E_POINTER;
  // The regions are flags, but exactly one is expected here; a combination matches none and is
  // refused. The casts give the branches a common type.
  const Region* wanted = region == crHeader            ? static_cast<Region*>(&header_)
                         : region == crLeftColumn      ? static_cast<Region*>(&left_)
                         : region == crUpperLeftCorner ? static_cast<Region*>(&corner_)
                         : region == crData            ? static_cast<Region*>(&data_)
                                                       : nullptr;
  *window = 0;
  if (!wanted) return E_INVALIDARG;
  *window = static_cast<int32_t>(wanted->hwnd());
  return *window ? S_OK : E_FAIL;
}

HRESULT UltraGrid::GetTextExtent(BSTR text, int32_t* width, int32_t* height) {
  if (!width || !height) return E_POINTER;
  // No text measures 0 by 0, without even the height of a line.
  const ui::Size size = com::View(text).empty() ? ui::Size{} : ui::MeasureText(font(), com::View(text));
  *width = size.cx;
  *height = size.cy;
  return S_OK;
}

}  // namespace gridworks
