// Values as people write them, with their units and maybe split into fields: "12.345 m", "123°27'24.44''".
//
//   value = field 0 / (units of field 0) + field 1 / (units of field 1) + ...
//
// Rounding happens once, in the last field, and is carried into the others: 59.999'' makes a minute.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "os/locale.h"

namespace survey_editor {

struct UnitField {
  std::u16string sign;        // behind the number, with the blank that separates them: " m"
  double unitsPerMaster = 1;  // 3600 for seconds of a value in degrees
};

struct UnitText {
  std::vector<UnitField> fields;
  // Of a value that repeats: one just below it that rounds up to it is written as 0. 0: it doesn't repeat.
  double fullCircle = 0;

  // Fewer decimals than asked for when a double has no more.
  std::u16string Format(double value, int decimals, const os::Locale& locale) const;
  // Missing fields count as 0, but not all of them; the last signs may be missing.
  std::optional<double> Parse(std::u16string_view text, const os::Locale& locale) const;

 private:
  double Ratio(std::size_t field) const {
    return fields[field].unitsPerMaster / fields[field - 1].unitsPerMaster;
  }
};

}  // namespace survey_editor
