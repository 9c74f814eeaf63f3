/*
 * Fills a grid with rows of result texts and tells which rows the user means. ResultTable keeps
 * its row objects in the order in which they were added, so the indices from Selected also apply
 * to rows(). Columns are sized from their titles first and then widened by the texts that arrive.
 * The free functions work on any grid, with or without a ResultTable.
 */
#include "common/tool_forms/result_table.h"

#include <algorithm>

#include "ui/drawing/gdi.h"
#include "ui/drawing/text.h"
#include "ui/windows/window.h"

namespace common {

namespace {

int WidthFor(std::u16string_view text) {
  constexpr int kBesideText = 14;
  return ui::MeasureText(ui::GetStockObject(ui::DEFAULT_GUI_FONT), text).cx + kBesideText;
}

}  // namespace

void ResultTable::Connect(IUltraGrid* grid) {
  grid_ = grid;
  if (!grid_) return;
  grid_->put_SelectionMode(smMultiRow);
  grid_->put_KeepFocusCell(VARIANT_TRUE);
  grid_->put_LeftColumnText(ltAutoNumber);
}

void ResultTable::SetColumns(std::vector<std::u16string> titles, int names) {
  // With the same titles, rows and widths that have grown stay untouched.
  if (!grid_ || titles == titles_) return;
  Clear();
  grid_->RemoveAllColumns();
  constexpr int kName = 100, kNumber = 85;
  for (const std::u16string& title : titles) {
    // The address gives the title's index. With `names` 1, title 0 is left-aligned and at least
    // 100 wide; the others are right-aligned and at least 85.
    const bool isName = &title - titles.data() < names;
    common::AddColumn(
        grid_,
        {.text = title, .width = std::max(isName ? kName : kNumber, WidthFor(title)), .right = !isName});
  }
  titles_ = std::move(titles);
}

// Coordinates in feet need more room than those in metres.
void ResultTable::Add(ResultRow::Content content) {
  com::Ref<ResultRow> row;
  com::Ref<IGridColumn> column;
  // Measured before `content` is moved into the row below. Columns grow but don't shrink: a text
  // 90 wide needs 104, so a column of 85 becomes 104.
  for (int32_t i = 0; grid_ && i < std::ssize(content.texts); ++i) {
    int32_t width = 0;
    const int needed = WidthFor(content.texts[i]);
    if (SUCCEEDED(grid_->get_Column(i, column.Out())) && column && SUCCEEDED(column->get_Width(&width)) &&
        width < needed)
      column->put_Width(needed);
  }
  if (!grid_ || FAILED(com::Create(&row, std::move(content)))) return;
  rows_.push_back(row);
  grid_->InsertRow(-1, row);
}

void ResultTable::Clear() {
  rows_.clear();
  if (grid_) grid_->Clear();
}

std::vector<int32_t> ResultTable::Selected() const {
  return SelectedRowsOf(grid_, static_cast<int32_t>(rows_.size()));
}

bool GoToRowAt(IUltraGrid* grid, ui::Point screen) {
  CtlRegionFlags region{};
  int32_t data = 0, row = -1, column = -1, count = 0;
  VARIANT_BOOL selected = VARIANT_FALSE;
  if (!grid || FAILED(grid->get_RegionHwnd(crData, &data)) || FAILED(grid->get_RowCount(&count)))
    return false;
  const ui::Point at = ui::ScreenToClient(ui::GetParent(static_cast<ui::HWND>(data)), screen);
  if (FAILED(grid->GetCellFromPos(at.x, at.y, &region, &row, &column)) || row < 0 || row >= count)
    return false;
  // A click within the selection keeps it, so a menu can act on several rows.
  if (SUCCEEDED(grid->RowSelected(row, &selected)) && selected) return true;
  // A cell that is being edited has to be stored before the active cell moves; if that fails, the
  // row isn't changed.
  if (!StoreOpenCell(grid)) return false;
  grid->SelectRow(-1, VARIANT_FALSE);
  // The column may be negative although the row is valid; the first one is taken then.
  grid->SetActiveCell(row, std::max(column, 0), VARIANT_FALSE);
  return true;
}

std::vector<int32_t> SelectedRowsOf(IUltraGrid* grid, int32_t count) {
  std::vector<int32_t> rows;
  int32_t active = -1, column = -1;
  if (!grid) return rows;
  for (int32_t row = 0; row < count; ++row) {
    VARIANT_BOOL selected = VARIANT_FALSE;
    if (SUCCEEDED(grid->RowSelected(row, &selected)) && selected) rows.push_back(row);
  }
  grid->GetActiveCell(&active, &column);
  // The active row counts only without a selection, and only within `count`: with 5 rows, an
  // active row of 5 gives an empty result.
  if (rows.empty() && active >= 0 && active < count) rows.push_back(active);
  return rows;
}

}  // namespace common
