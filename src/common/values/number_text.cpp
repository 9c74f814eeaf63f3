/*
 * Reads measured numbers and writes numbers as text, with fixed decimals or with an exponent. Both
 * formatting functions choose the form by the size of the value and share ExponentNumberText,
 * whose point FormatLocaleNumber then replaces by the user's sign.
 */
#include "common/values/number_text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "os/locale.h"
#include "os/numbers.h"
#include "os/text.h"

namespace common {

std::optional<double> ReadMeasure(std::u16string_view text, const os::Locale& locale) {
  const std::size_t sign = text.find_first_of(u".,");
  // Text with two or more signs, such as "1,234.5", goes on to the locale's own parser.
  const bool isOnlySign = sign != text.npos && sign == text.find_last_of(u".,");
  if (isOnlySign && text.substr(sign, 1) == locale.groupSign) return std::nullopt;
  return locale.ParseNumber(text);
}

std::string ExponentNumberText(double value, int decimals) {
  char buffer[400];
  const auto end = std::to_chars(buffer, std::end(buffer), value, std::chars_format::scientific,
                                 std::clamp(decimals, 0, 350))
                       .ptr;
  std::string text(buffer, end);
  const std::size_t digits = text.find('e') + 2;  // behind the exponent's sign
  // "4.000e-04" gets one zero and becomes "4.000e-004". Infinity and NaN have no 'e': npos + 2
  // wraps to 1, and nothing is inserted.
  if (digits >= 2 && text.size() < digits + 3) text.insert(digits, digits + 3 - text.size(), '0');
  return text;
}

std::u16string FormatLocaleNumber(double value, int decimals, bool allowExponent) {
  const os::Locale& user = os::UserLocale();
  if (decimals < 0) return user.FormatNumber(value);
  // At 3 decimals the limit is 0.001, so 0.0004 gets an exponent.
  const bool exponent =
      allowExponent && decimals > 0 && value != 0 && std::fabs(value) <= 1 / std::pow(10.0, decimals);
  if (!exponent) return user.FormatFixed(value, decimals);
  std::u16string text = os::FromUtf8(ExponentNumberText(value, decimals));
  if (const std::size_t point = text.find(u'.'); point != std::u16string::npos) {
    text.replace(point, 1, user.decimalSign);
  }
  return text;
}

std::u16string FormatNumberWithZeroThreshold(double value, const VARIANT& threshold, int decimals) {
  const double size = std::fabs(value);
  // This also drops the minus sign of a tiny negative value.
  if (size <= (threshold.vt == VT_R8 ? threshold.dblVal : 1e-20)) value = 0;
  decimals = std::max(decimals, 0);
  const bool exponent = value != 0 && (size >= 1e9 || size <= 1e-6);
  return os::FromUtf8(exponent ? ExponentNumberText(value, decimals) : os::FixedNumberText(value, decimals));
}

}  // namespace common
