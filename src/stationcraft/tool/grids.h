/*
 * Describes one grid column as plain data whose defaults a caller overrides before passing it to
 * AddColumn.
 */
#pragma once

#include <string>

#include "com/ref.h"
#include "idl/gridworks.h"
#include "ui/types.h"

namespace stationcraft {

struct ColumnSpec {
  std::u16string text;
  int width = -1;
  bool right = false;
  ui::HIMAGELIST pictures = 0;
  com::Ref<IGridCellEdit> edit = {};
};
void AddColumn(IUltraGrid* grid, const ColumnSpec& spec);

}  // namespace stationcraft
