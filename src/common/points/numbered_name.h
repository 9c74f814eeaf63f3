// Names that count: "P100A" is followed by "P101A". Only the last run of digits is the number; without one it
// begins at 0. A double holds 15 digits exactly: of longer runs the first ones belong to the text in front,
// and the others keep their zeros.
#pragma once

#include <string>
#include <string_view>

namespace common {

struct NumberedName {
  std::u16string prefix;
  double number = 0;
  std::u16string postfix;
  int width = 0;  // least number of digits

  static NumberedName Split(std::u16string_view name);
  std::u16string Text() const;
  NumberedName Next(double increment) const;
};

// Below, at or above 0, as people count: "P9" comes before "P10".
int CompareNumbered(std::u16string_view a, std::u16string_view b);

}  // namespace common
