#pragma once

#include <string>

#include "com/events.h"
#include "com/ref.h"
#include "idl/gridworks.h"
#include "ui/types.h"

namespace common {

struct ColumnSpec {
  std::u16string text;
  int width = -1;
  bool right = false;  // else left
  ui::HIMAGELIST pictures = 0;
  com::Ref<IGridCellEdit> edit = {};
};
void AddColumn(IUltraGrid* grid, const ColumnSpec& spec);

// The grid tells of keys that begin a number, before it types them: by their codes. For columns in which none
// can be typed, since something is chosen there.
void TellOfNumbers(IUltraGrid* grid);

// Of forms: what is typed is stored when its cell is left. What is refused stays there until it is mended, so
// rows tell why they refuse, or show it.
void StoreTypedCells(IUltraGrid* grid);
void GiveUpOpenCell(IUltraGrid* grid);
bool HasOpenCell(IUltraGrid* grid);
// What is being typed. False: it was refused, and the cell stays open.
bool StoreOpenCell(IUltraGrid* grid);

// On DISPID_IUltraGridEvents_BeforeChangeCellFocus: the focus stays in its cell.
void KeepFocus(const com::Arguments& arguments);
// For lists of properties, on the same event: the focus stays with the values,
// and a key that leaves one to the left goes to the one above.
void KeepFocusOnValues(const com::Arguments& arguments);

}  // namespace common
