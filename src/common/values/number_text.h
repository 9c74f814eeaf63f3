// Numbers as lists, pages and reports show them.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "idl/types.h"
#include "os/locale.h"

namespace common {

// What people have measured: "12,345" is no number where the comma groups, since who types millimetres means
// 12.345.
std::optional<double> ReadMeasure(std::u16string_view text, const os::Locale& locale = os::UserLocale());

// With the user's decimal sign. Below 0 decimals: as many as the value needs. `allowExponent` shows small
// values that the decimals would round away as "4,000e-004".
std::u16string FormatLocaleNumber(double value, int decimals, bool allowExponent = false);

// Always with a point; up to `threshold` (VT_R8, else 1e-20) a
// value is 0. Large and tiny ones get an exponent.
std::u16string FormatNumberWithZeroThreshold(double value, const VARIANT& threshold, int decimals);

// "4.000e-004": always a point, three digits of exponent at least.
std::string ExponentNumberText(double value, int decimals);

}  // namespace common
