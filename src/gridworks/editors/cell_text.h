// Between a cell's value and the text that the user edits.
#pragma once

#include <optional>
#include <string>

#include "com/variant.h"
#include "idl/gridworks.h"

namespace gridworks {

struct CellLimits {
  InPlaceEditCtlSubType kind = ipeText;
  int32_t maxLength = -1;  // of texts; -1: any
  com::Variant min, max;   // of whole numbers, where they are VT_I4
  int32_t precision = -1;  // decimals; -1: as many as it takes
  bool scientific = false;

  static CellLimits Of(IGridCellEdit* edit);
};

// Nothing when the value doesn't keep to the limits: then the cell isn't edited.
std::optional<std::u16string> TextOfValue(const VARIANT& value, const CellLimits& limits);
// Nothing when the text is no such value. An empty text is no number but VT_NULL, a missing one, for
// decimals.
std::optional<com::Variant> ValueOfText(std::u16string_view text, const CellLimits& limits);

}  // namespace gridworks
