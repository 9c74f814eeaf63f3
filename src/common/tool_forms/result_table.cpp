#include "common/tool_forms/result_table.h"

#include <algorithm>

#include "ui/drawing/gdi.h"
#include "ui/drawing/text.h"
#include "ui/windows/window.h"

namespace common {

void ResultTable::Connect(IUltraGrid* grid) {
  grid_ = grid;
  if (!grid_) return;
  grid_->put_SelectionMode(smMultiRow);
  grid_->put_KeepFocusCell(VARIANT_TRUE);
  grid_->put_LeftColumnText(ltAutoNumber);
}

void ResultTable::SetColumns(std::vector<std::u16string> titles, int names) {
  if (!grid_ || titles == titles_) return;
  Clear();
  grid_->RemoveAllColumns();
  constexpr int kName = 100, kNumber = 85, kBesideTitle = 14;
  for (const std::u16string& title : titles) {
    const bool isName = &title - titles.data() < names;
    const int needed = ui::MeasureText(ui::GetStockObject(ui::DEFAULT_GUI_FONT), title).cx + kBesideTitle;
    common::AddColumn(grid_,
                      {.text = title, .width = std::max(isName ? kName : kNumber, needed), .right = !isName});
  }
  titles_ = std::move(titles);
}

void ResultTable::Add(ResultRow::Content content) {
  com::Ref<ResultRow> row;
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
  if (SUCCEEDED(grid->RowSelected(row, &selected)) && selected) return true;
  if (!StoreOpenCell(grid)) return false;
  grid->SelectRow(-1, VARIANT_FALSE);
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
  if (rows.empty() && active >= 0 && active < count) rows.push_back(active);
  return rows;
}

}  // namespace common
