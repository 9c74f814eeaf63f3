/*
 * Writes a value as fields with signs and reads such text back. Format rounds to whole steps of
 * the last decimal and splits these from the last field up to the first; Parse adds up the fields
 * from first to last. Both set the minus aside and work on the size.
 */
#include "survey_editor/core/unit_text.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "common/values/number_text.h"
#include "os/text.h"

namespace survey_editor {
namespace {

constexpr double kWhole = 1e15;  // up to here a double holds any 15 digits as they were written

std::u16string Exponential(double value, const os::Locale& locale) {
  char text[32];
  std::snprintf(text, sizeof text, "%.3e", value);
  std::u16string result;
  for (const char* c = text; *c; ++c) {
    if (*c == '.') {
      result += locale.decimalSign;
    } else {
      result += static_cast<char16_t>(*c);
    }
  }
  return result;
}

}  // namespace

std::u16string UnitText::Format(double value, int decimals, const os::Locale& locale) const {
  // There must be at least one field, or this wraps around.
  const std::size_t last = fields.size() - 1;
  const double size = std::fabs(value), perMaster = fields[last].unitsPerMaster;
  decimals = std::clamp(decimals, 0, 15);
  while (decimals > 0 && size * perMaster * std::pow(10, decimals) >= kWhole) --decimals;
  const double scale = std::pow(10, decimals);

  const bool huge = size >= kWhole;
  double steps = huge ? 0 : std::round(size * perMaster * scale);  // of the last decimal
  // With seconds, two decimals and a circle of 360, 359.99999999 rounds to 129600000 steps, the
  // full circle, and becomes 0.
  if (size < fullCircle && steps >= std::round(fullCircle * perMaster * scale)) steps = 0;
  // What rounds to 0 gets no minus.
  const bool negative = value < 0 && (huge || steps > 0);

  std::vector<double> numbers(fields.size());
  // 123°27'24.44'' is 44444444 steps. Modulo 6000 leaves 2444, then 7407 modulo 60 leaves 27, and
  // 123 remains.
  for (std::size_t i = last; i > 0; --i) {
    const double carry = Ratio(i) * (i == last ? scale : 1);
    numbers[i] = std::fmod(steps, carry);
    steps = std::round((steps - numbers[i]) / carry);
  }
  numbers[0] = steps;
  // Comes after field 0 is set, because with a single field that is also the last one.
  numbers[last] /= scale;

  std::u16string text = negative ? u"-" : u"";
  for (std::size_t i = 0; i <= last; ++i) {
    if (i == 0 && huge) {
      text += Exponential(size, locale);
    } else {
      if (i > 0 && numbers[i] < 10) text += u'0';
      text += locale.FormatFixed(numbers[i], i == last ? decimals : 0);
    }
    text += fields[i].sign;
  }
  return text;
}

std::optional<double> UnitText::Parse(std::u16string_view text, const os::Locale& locale) const {
  text = os::Trim(text);
  const bool negative = text.starts_with(u'-');
  if (negative) text.remove_prefix(1);
  double value = 0;
  bool any = false, ended = false;  // by a fraction: who types minutes behind it means something else
  for (std::size_t i = 0; i < fields.size(); ++i) {
    // The blank in " m" is for the eye; typed text may lack it.
    const std::u16string_view sign = os::Trim(fields[i].sign);
    // If the sign is missing, this field takes the whole rest and later ones stay empty.
    const std::size_t end = sign.empty() ? std::u16string_view::npos : text.find(sign);
    const std::u16string_view piece = os::Trim(text.substr(0, end));
    text = end == std::u16string_view::npos ? u"" : text.substr(end + sign.size());
    if (piece.empty()) continue;
    const std::optional<double> number = common::ReadMeasure(piece, locale);
    // A field behind the first must stay below one unit of the field before it: 60 minutes are
    // refused. signbit also catches a second minus before a zero.
    if (!number || *number < 0 || std::signbit(*number) || (i > 0 && *number >= Ratio(i)) ||
        (ended && *number > 0))
      return std::nullopt;
    ended = ended || *number != std::floor(*number);
    value += *number / fields[i].unitsPerMaster;
    any = true;
  }
  if (!any || !os::Trim(text).empty()) return std::nullopt;
  return negative ? -value : value;
}

}  // namespace survey_editor
