// What a grid shows, for tests.
#pragma once

#include <algorithm>
#include <string>

#include "com/ref.h"
#include "com/text.h"
#include "idl/gridworks.h"
#include "os/text.h"

namespace gridworks::testing {

// All cells, columns by "|", a line for each row. `marksRed`: "!" behind red ones.
inline std::string TextOf(IUltraGrid* grid, int32_t columns = 99, bool marksRed = false) {
  std::string rows;
  int32_t rowCount = 0, count = 0;
  if (!grid) return "no grid";
  grid->get_RowCount(&rowCount);
  grid->get_ColumnCount(&count);
  for (int32_t i = 0; i < rowCount; ++i) {
    com::Ref<IGridRow> row;
    grid->get_Row(i, row.Out());
    for (int32_t column = 0; column < std::min(count, columns); ++column) {
      com::String text;
      uint32_t color = 0;
      row->get_Text(column, text.Out());
      if (marksRed) row->get_TextColor(column, &color);
      rows += (column ? "|" : "") + os::ToUtf8(text.view()) + (color == 0x0000E6 ? "!" : "");
    }
    rows += '\n';
  }
  return rows;
}

}  // namespace gridworks::testing
