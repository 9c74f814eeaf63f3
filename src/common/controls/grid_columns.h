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

// For lists of properties, on DISPID_IUltraGridEvents_BeforeChangeCellFocus: the focus stays with the values,
// and a key that leaves one to the left goes to the one above.
void KeepFocusOnValues(const com::Arguments& arguments);

}  // namespace common
