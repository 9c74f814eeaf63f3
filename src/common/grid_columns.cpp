/*
 * Builds one grid column from a plain description and appends it. The cells show either pictures,
 * centred, or text aligned like the heading, and get an editor when one is given.
 */
#include "common/grid_columns.h"

#include "com/module.h"

namespace common {

void AddColumn(IUltraGrid* grid, const ColumnSpec& spec) {
  com::Ref<IGridColumn> column;
  com::Ref<ITextFormat> format;
  const HJustificationType side = spec.right ? hjRight : hjLeft;
  // Nothing has touched the grid yet, so it stays as it was.
  if (FAILED(com::CreateObject(CLSID_GridColumn, &column))) return;
  column->put_HeaderText(com::String(spec.text).get());
  column->put_HeaderJustification(side);
  column->put_Width(spec.width);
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

}  // namespace common
