/*
 * Turns a cell's value into the text that an edit starts with, and the edited text back into a
 * value. Both directions go by one set of limits, read beforehand from the row's description of
 * the edit. An empty optional stands for failure on either way, so a caller can tell it from an
 * empty text.
 */
#include "gridworks/editors/cell_text.h"

#include "common/values/number_text.h"
#include "common/values/values.h"

namespace gridworks {

CellLimits CellLimits::Of(IGridCellEdit* edit) {
  CellLimits limits;
  const auto base = com::Query<IGridCellEditBase>(edit);
  // An object without the base interface leaves the defaults, a text of any length.
  if (!base) return limits;
  base->get_CtlSubType(&limits.kind);
  if (const auto text = com::Query<IGridCellEditText>(edit); text && limits.kind == ipeText)
    text->get_MaxLength(&limits.maxLength);
  if (const auto whole = com::Query<IGridCellEditInteger>(edit); whole && limits.kind == ipeInteger)
    whole->GetRange(&limits.min, &limits.max);
  if (const auto decimal = com::Query<IGridCellEditDecimal>(edit); decimal && limits.kind == ipeDecimal) {
    VARIANT_BOOL scientific = VARIANT_FALSE;
    decimal->get_Precision(&limits.precision);
    decimal->get_ScientificFormat(&scientific);
    limits.scientific = scientific != VARIANT_FALSE;
  }
  return limits;
}

std::optional<std::u16string> TextOfValue(const VARIANT& value, const CellLimits& limits) {
  // Comes before the limits, so a missing value opens an empty field for numbers too.
  if (common::IsMissing(value)) return u"";
  com::Variant converted(value);
  switch (limits.kind) {
    case ipeText: {
      if (FAILED(converted.ChangeType(VT_BSTR))) return std::nullopt;
      const std::u16string_view text = converted.Text();
      if (limits.maxLength >= 0 && std::ssize(text) > limits.maxLength) return std::nullopt;
      return std::u16string(text);
    }
    case ipeInteger: {
      if (FAILED(converted.ChangeType(VT_I4))) return std::nullopt;
      const int32_t number = converted.lVal;
      // A bound of another type than VT_I4 leaves its side open: with a minimum of 1 and no
      // maximum, 0 is refused and 5000 passes.
      if (limits.min.vt == VT_I4 && number < limits.min.lVal) return std::nullopt;
      if (limits.max.vt == VT_I4 && number > limits.max.lVal) return std::nullopt;
      if (FAILED(converted.ChangeType(VT_BSTR))) return std::nullopt;
      return std::u16string(converted.Text());
    }
    case ipeDecimal:
      if (FAILED(converted.ChangeType(VT_R8))) return std::nullopt;
      return common::FormatLocaleNumber(converted.dblVal, limits.precision, limits.scientific);
  }
  return std::nullopt;
}

// Checks the type alone. A number outside the range or a text over the length still converts here.
std::optional<com::Variant> ValueOfText(std::u16string_view text, const CellLimits& limits) {
  com::Variant value(text);
  switch (limits.kind) {
    case ipeText:
      return value;
    case ipeInteger:
      if (FAILED(value.ChangeType(VT_I4))) return std::nullopt;
      return value;
    case ipeDecimal: {
      if (text.empty()) return com::Variant::Null();
      const std::optional<double> number = common::ReadMeasure(text);
      if (!number) return std::nullopt;
      return com::Variant(*number);
    }
  }
  return std::nullopt;
}

}  // namespace gridworks
