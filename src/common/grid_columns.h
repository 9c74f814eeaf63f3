/*
 * Describes a column by its heading, width, alignment and optional pictures or cell editor, for
 * appending to a grid.
 */
#pragma once

#include <string>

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

}  // namespace common
