/*
 * Paints the column titles, lets borders be dragged and spreads the columns over the grid's width.
 * Handle passes a press through GripAt to the grid's sizer, which gets the moves until the
 * release. FitColumns notes in fitted_ what each column wanted and what it got, and its next run
 * compares that with the present widths to tell its own work from changes made elsewhere.
 */
#include "gridworks/regions/header_region.h"

#include <algorithm>

#include "gridworks/ultra_grid.h"

namespace gridworks {

namespace {

constexpr int32_t kColumnGrip = 2;  // pixels on both sides of a border

}  // namespace

// If every column still has the width of the last fitting, the wanted widths come from fitted_ and
// not from the present ones. Say columns that wanted 100 and 300 were fitted to 50 and 150: a
// wider grid starts from 100 and 300 again. If one column was changed or added, the present widths
// of all become the wanted ones.
void HeaderRegion::FitColumns() {
  if (!grid_.settings().autoFillArea || grid_.columns().empty()) return;
  const int32_t left = grid_.settings().leftColumnVisible ? grid_.settings().leftColumnWidth : 0;
  const int32_t room = ui::GetClientRect(grid_.hwnd()).right - left;
  const std::vector<GridColumnEntry> columns = grid_.columns();
  std::vector<int32_t> wanted = grid_.Layout().widths;
  const bool untouched = std::all_of(columns.begin(), columns.end(), [&](const GridColumnEntry& entry) {
    const auto before = fitted_.find(entry.id);
    return before != fitted_.end() && before->second.width == grid_.ColumnWidth(entry.column);
  });
  for (std::size_t i = 0; untouched && i < std::min(columns.size(), wanted.size()); ++i)
    wanted[i] = fitted_[columns[i].id].wanted;
  fitted_.clear();
  const std::vector<int32_t> widths = FitWidths(wanted, room);
  for (std::size_t i = 0; i < std::min(columns.size(), widths.size()); ++i) {
    columns[i].column->put_Width(widths[i]);
    // The width is read back, since a column need not take exactly what it was given; noting
    // widths[i] instead could make an untouched column look changed next time.
    fitted_[columns[i].id] = {grid_.ColumnWidth(columns[i].column), wanted[i]};
  }
}

void HeaderRegion::RepaintColumn(int32_t column) {
  const GridLayout layout = grid_.Layout();
  // Only left and right are taken from the cell in the top row; top and bottom are those of the
  // header itself.
  ui::Rect cell = layout.CellRect(layout.topRow, column);
  cell.top = 0;
  cell.bottom = ui::GetClientRect(hwnd()).bottom;
  if (column >= layout.firstColumn) ui::InvalidateRect(hwnd(), &cell);
}

void HeaderRegion::Draw(ui::Canvas& canvas, const ui::Rect& part) {
  const ui::Rect client = ui::GetClientRect(hwnd());
  const AppearanceType appearance = grid_.settings().appearance;
  const ui::Color text =
      ui::GetSysColor(grid_.settings().enabled ? ui::COLOR_WINDOWTEXT : ui::COLOR_GRAYTEXT);
  const std::vector<GridColumnEntry> columns = grid_.columns();
  ui::Rect cell{0, 0, 0, client.bottom};
  for (auto i = static_cast<std::size_t>(grid_.Layout().firstColumn);
       i < columns.size() && cell.right < client.right; ++i) {
    IGridColumn* column = columns[i].column;
    cell.left = cell.right;
    cell.right += grid_.ColumnWidth(column);
    // Skipped only after cell.right has moved on, as the next column starts there.
    if (cell.Intersect(part).Empty()) continue;
    DrawHeaderCell(canvas, cell, appearance, false);
    const com::String title = TextOf([&](BSTR* out) { column->get_HeaderText(out); });
    if (title.empty()) continue;
    HJustificationType justification = hjLeft;
    column->get_HeaderJustification(&justification);
    const uint32_t align = justification == hjRight    ? ui::DT_RIGHT
                           : justification == hjCenter ? ui::DT_CENTER
                                                       : ui::DT_LEFT;
    canvas.TextColor(text).Text(
        title, {cell.left + kCellMargin, cell.top, cell.right - kCellMargin, cell.bottom - 1},
        align | ui::DT_SINGLELINE | ui::DT_VCENTER | ui::DT_NOPREFIX | ui::DT_END_ELLIPSIS);
  }
  cell = {cell.right, 0, client.right, client.bottom};
  if (!cell.Empty()) {
    // One pixel too wide, so that the line at the right of a header cell falls outside the window.
    DrawHeaderCell(canvas, {cell.left, cell.top, cell.right + 1, cell.bottom}, appearance, false);
  }
}

std::pair<Grip, int32_t> HeaderRegion::GripAt(ui::Point at) const {
  const GridSettings& settings = grid_.settings();
  if (settings.resizeHeader && std::abs(ui::GetClientRect(hwnd()).bottom - at.y) <= kColumnGrip)
    return {Grip::kHeaderHeight, 0};
  if (!settings.resizeColumns) return {Grip::kNone, 0};
  const GridLayout layout = grid_.Layout();
  // The last border first: a column that was made as narrow as possible can be widened again.
  for (int32_t column = layout.ColumnCount() - 1; column >= layout.firstColumn; --column) {
    // A border belongs to the column on its left; at 100 it is gripped from 98 to 102. If the
    // column after it has width 0, both borders lie at 100 and the higher index is found first.
    if (std::abs(layout.ColumnLeft(column + 1) - at.x) <= kColumnGrip) return {Grip::kColumnWidth, column};
  }
  return {Grip::kNone, 0};
}

ui::LRESULT HeaderRegion::Handle(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const ui::Point at = ui::UnpackPoint(lParam);
  switch (message) {
    case ui::WM_MOUSEMOVE:
      if (grid_.sizer().Active()) {
        grid_.sizer().Move(ui::ClientToScreen(hwnd(), at));
      } else {
        Sizer::ShowPointer(GripAt(at).first);
      }
      return 0;
    case ui::WM_SETCURSOR:
      return 1;  // by WM_MOUSEMOVE
    case ui::WM_LBUTTONDOWN:
      Region::Handle(message, wParam, lParam);  // an edit ends before sizes change
      // Ending an edit can bring client code into play, so the window may be gone by now.
      if (const auto [grip, column] = GripAt(at); hwnd() && grip != Grip::kNone) {
        ui::SetCapture(hwnd());
        grid_.sizer().Start(grip, column, ui::ClientToScreen(hwnd(), at));
      }
      return 0;
    case ui::WM_LBUTTONUP:
      // Before the capture goes, because WM_CAPTURECHANGED cancels a sizer that is still active.
      grid_.sizer().End(ui::ClientToScreen(hwnd(), at));
      if (Captured()) ui::ReleaseCapture();
      return 0;
    case ui::WM_LBUTTONDBLCLK:
      return 0;
    default:
      return Region::Handle(message, wParam, lParam);
  }
}

}  // namespace gridworks
