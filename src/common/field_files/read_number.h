// Numbers as field files have them.
#pragma once

#include <optional>
#include <string_view>

namespace common {

// The number at the start of a value, with a point or the user's decimal sign. A unit may stand behind it. No
// value: it is no number, or one of which only a part would be read.
std::optional<double> ReadNumber(std::u16string_view value, std::u16string_view decimalSign);

std::size_t CountDecimals(std::u16string_view value);  // 0 also where it is no number

// The numbers of a column, as long as they have as many decimals each time: 1.50. What is left of one where a
// file breaks off looks like a number, too, but has less.
class Decimals {
 public:
  // Whether this one has less than all before.
  bool Add(std::u16string_view number);

 private:
  std::size_t least_ = -1;
  bool keepsZeros_ = false;
};

}  // namespace common
