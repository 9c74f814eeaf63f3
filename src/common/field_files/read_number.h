// Numbers as field files have them.
#pragma once

#include <optional>
#include <string_view>

namespace common {

// The number at the start of a value, with a point or the user's decimal sign. A unit may stand behind it. No
// value: it is no number, or one of which only a part would be read.
std::optional<double> ReadNumber(std::u16string_view value, std::u16string_view decimalSign);

}  // namespace common
