/*
 * Sets up a grid's columns and keys, and controls its open cell and its focus. AddColumn,
 * TellOfNumbers and StoreTypedCells prepare the grid; after that, StoreOpenCell or GiveUpOpenCell
 * ends an edit that HasOpenCell reports. The two KeepFocus functions answer a focus event by
 * overwriting the new row and column, which its arguments hold by reference.
 */
#include "common/controls/grid_columns.h"

#include "com/module.h"
#include "ui/windows/window.h"

namespace common {

void AddColumn(IUltraGrid* grid, const ColumnSpec& spec) {
  com::Ref<IGridColumn> column;
  com::Ref<ITextFormat> format;
  const HJustificationType side = spec.right ? hjRight : hjLeft;
  if (FAILED(com::CreateObject(CLSID_GridColumn, &column))) return;
  column->put_HeaderText(com::String(spec.text).get());
  column->put_HeaderJustification(side);
  column->put_Width(spec.width);
  // A column shows either pictures or formatted text: with pictures it gets no text format, and
  // `right` then affects only the header.
  if (spec.pictures) {
    column->put_ImageList(static_cast<int32_t>(spec.pictures));
    column->put_ImageJustification(hjCenter);
  } else if (SUCCEEDED(com::CreateObject(CLSID_TextFormat, &format))) {
    format->put_HJustification(side);
    column->putref_CellTextFormat(format);
  }
  if (spec.edit) column->putref_CellEditInfo(spec.edit);
  grid->AppendColumn(column, VARIANT_TRUE);
}

void TellOfNumbers(IUltraGrid* grid) {
  constexpr int32_t kSigns[] = {ui::VK_SUBTRACT, ui::VK_OEM_MINUS, ui::VK_DECIMAL, ui::VK_OEM_PERIOD,
                                ui::VK_OEM_COMMA};
  for (const int32_t key : kSigns) grid->AddKeyAccelerator(key, key, 0);
  for (int32_t digit = 0; digit < 10; ++digit) {
    // The key codes of the upper digits equal their characters, so '0' + 5 is the key 5. The
    // number pad has a range of its own.
    for (const int32_t first : {int32_t{u'0'}, int32_t{ui::VK_NUMPAD0}})
      grid->AddKeyAccelerator(first + digit, first + digit, 0);
  }
}

void StoreTypedCells(IUltraGrid* grid) {
  grid->put_AutoStoreCell(VARIANT_TRUE);
  if (const auto cells = com::Query<IRefusedCells>(grid)) cells->put_KeepRefusedCells(VARIANT_TRUE);
}

void GiveUpOpenCell(IUltraGrid* grid) {
  VARIANT_BOOL success = VARIANT_FALSE;
  // The first VARIANT_FALSE discards the typed text, where StoreOpenCell passes VARIANT_TRUE to
  // keep it.
  grid->StopEdit(VARIANT_FALSE, VARIANT_FALSE, &success);
}

bool HasOpenCell(IUltraGrid* grid) {
  VARIANT_BOOL edited = VARIANT_FALSE;
  // A null grid or a failed call counts as no open cell.
  return grid && SUCCEEDED(grid->IsBeingEdited(&edited)) && edited;
}

namespace {

// A refused text keeps the user in its form, but he may have gone on to another field, or scrolled it away.
void GoToRefusedCell(IUltraGrid* grid) {
  int32_t data = 0, row = 0, column = 0;
  if (FAILED(grid->get_RegionHwnd(crData, &data))) return;
  // The handle is that of the data region; its parent also contains the cell's editor, which the
  // focus check below has to cover.
  const ui::HWND window = ui::GetParent(static_cast<ui::HWND>(data));
  if (!ui::IsReachable(window)) return;
  ui::MessageBeep();
  // Focus that is already inside stays where it is, so the user can go on typing in the refused
  // cell.
  if (!ui::IsChild(window, ui::GetFocus())) ui::SetFocus(window);
  if (SUCCEEDED(grid->GetActiveCell(&row, &column))) grid->EnsureVisible(row, column);
}

}  // namespace

// False means that the text was refused and the cell is still in question, so the caller shouldn't
// go on. Without an open cell there is nothing to store, and the answer is true.
bool StoreOpenCell(IUltraGrid* grid) {
  VARIANT_BOOL stored = VARIANT_TRUE;
  if (!HasOpenCell(grid)) return true;
  // Has to be read before StopEdit, which can move the focus.
  const ui::HWND focus = ui::GetFocus();
  grid->StopEdit(VARIANT_TRUE, VARIANT_TRUE, &stored);
  if (!stored) {
    GoToRefusedCell(grid);
  } else if (ui::IsWindow(focus) && ui::GetFocus() != focus) {
    ui::SetFocus(focus);  // the grid takes it, also from a field that the user has gone to
  }
  return stored != VARIANT_FALSE;
}

// Puts the old row and column, arguments 1 and 2, in place of the new ones, so the active cell
// doesn't change.
void KeepFocus(const com::Arguments& arguments) {
  *static_cast<int32_t*>(arguments[3].byref) = arguments[1].lVal;
  *static_cast<int32_t*>(arguments[4].byref) = arguments[2].lVal;
}

void KeepFocusOnValues(const com::Arguments& arguments) {
  const int32_t oldRow = arguments[1].lVal;
  int32_t* const newRow = static_cast<int32_t*>(arguments[3].byref);
  int32_t* const newColumn = static_cast<int32_t*>(arguments[4].byref);
  // Only moves into column 0 are redirected.
  if (*newColumn != 0) return;
  // The event object may come directly or as a reference to another variant, which is unwrapped
  // here.
  const VARIANT& object =
      arguments[0].vt == (VT_BYREF | VT_VARIANT) ? *static_cast<VARIANT*>(arguments[0].byref) : arguments[0];
  const auto cause = object.vt == VT_UNKNOWN || object.vt == VT_DISPATCH
                         ? com::Query<IUltraGridUIEvent>(object.punkVal)
                         : nullptr;
  UIEventType type = uiePointer;
  // A key that leads to column 0 of the same row means going backwards, so the focus moves to the
  // row above: from row 3 to (2, 1). A click on column 0 of row 3 goes to (3, 1).
  if (cause && SUCCEEDED(cause->get_EventType(&type)) && type == uieKey && oldRow == *newRow) {
    if (oldRow == 0) return;  // Shift+Tab leaves a grid from its first cell only
    *newRow = oldRow - 1;
  }
  *newColumn = 1;
}

}  // namespace common
