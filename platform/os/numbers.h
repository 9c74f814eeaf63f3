// Numbers for files, SQL and persistence: always with '.', whatever the user's locale. Numbers that people
// read or type go through Locale.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "os/export.h"

namespace os {

OS_EXPORT std::string NumberText(double value);              // shortest text that reads back equal
OS_EXPORT std::string NumberText(double value, int digits);  // that many significant digits, as "%.15g"
OS_EXPORT std::string FixedNumberText(double value, int decimals);  // as "%.3f"
OS_EXPORT std::u16string Digits(int64_t value);                     // for names ("P12") and short counts

// The whole text must be a number; blanks around it are allowed. No value: it isn't one, or out of range.
OS_EXPORT std::optional<double> ParseNumber(std::string_view text);
OS_EXPORT std::optional<double> ParseNumber(std::u16string_view text);
OS_EXPORT std::optional<int32_t> ParseInteger(std::string_view text);
OS_EXPORT std::optional<int32_t> ParseInteger(std::u16string_view text);

}  // namespace os
