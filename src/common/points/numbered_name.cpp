#include "common/points/numbered_name.h"

#include <algorithm>
#include <cmath>

#include "os/numbers.h"
#include "os/text.h"

namespace common {

namespace {

constexpr std::size_t kExactDigits = 15;

}  // namespace

NumberedName NumberedName::Split(std::u16string_view name) {
  std::size_t end = name.size();
  while (end > 0 && !os::IsDigit(name[end - 1])) --end;
  if (end == 0) return {.prefix = std::u16string(name)};
  std::size_t start = end;
  while (start > 0 && os::IsDigit(name[start - 1])) --start;
  const bool isLong = end - start > kExactDigits;
  if (isLong) start = end - kExactDigits;
  return {.prefix = std::u16string(name.substr(0, start)),
          .number = os::ParseNumber(name.substr(start, end - start)).value_or(0),
          .postfix = std::u16string(name.substr(end)),
          .width = isLong ? static_cast<int>(kExactDigits) : 0};
}

std::u16string NumberedName::Text() const {
  std::string digits = os::FixedNumberText(std::fabs(number), 0);
  const auto full = static_cast<std::size_t>(width);
  if (digits.size() < full) digits.insert(0, full - digits.size(), '0');
  if (number < 0 && digits != "0") digits.insert(0, 1, '-');
  return prefix + os::FromUtf8(digits) + postfix;
}

NumberedName NumberedName::Next(double increment) const {
  NumberedName next = *this;
  next.number += increment;
  return next;
}

}  // namespace common
