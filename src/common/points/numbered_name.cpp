/*
 * Takes a name apart around its last run of digits, counts on, and puts it together again;
 * separately, it orders names by the numbers in them. Split, Next and Text are used in this order,
 * and Next works on a copy. CompareNumbered doesn't go through Split: it walks both names run by
 * run, so digits anywhere in them count as numbers.
 */
#include "common/points/numbered_name.h"

#include <algorithm>
#include <cmath>

#include "os/locale.h"
#include "os/numbers.h"
#include "os/text.h"

namespace common {

namespace {

constexpr std::size_t kExactDigits = 15;

// Takes the characters in front that are digits, or those that aren't.
std::u16string_view TakeRun(std::u16string_view* text, bool digits) {
  std::size_t length = 0;
  while (length < text->size() && os::IsDigit((*text)[length]) == digits) ++length;
  const std::u16string_view run = text->substr(0, length);
  text->remove_prefix(length);
  return run;
}

}  // namespace

NumberedName NumberedName::Split(std::u16string_view name) {
  std::size_t end = name.size();
  while (end > 0 && !os::IsDigit(name[end - 1])) --end;
  // The whole name becomes the prefix and the number stays 0, so "P" with an increment of 1 is
  // followed by "P1".
  if (end == 0) return {.prefix = std::u16string(name)};
  std::size_t start = end;
  while (start > 0 && os::IsDigit(name[start - 1])) --start;
  const bool isLong = end - start > kExactDigits;
  // Of the 17 digits in "12345678901234567" the first two go to the prefix, and 345678901234567 is
  // the number. The width of 15 restores zeros that would otherwise vanish between prefix and
  // number.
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
  // The sign goes in after the padding, so that the zeros stand between it and the number.
  if (number < 0 && digits != "0") digits.insert(0, 1, '-');
  return prefix + os::FromUtf8(digits) + postfix;
}

NumberedName NumberedName::Next(double increment) const {
  NumberedName next = *this;
  next.number += increment;
  return next;
}

int CompareNumbered(std::u16string_view a, std::u16string_view b) {
  const os::Locale& locale = os::UserLocale();
  const std::u16string_view wholeA = a, wholeB = b;
  // Both names start with a text run, which is empty if a name begins with a digit. So the runs
  // compared are always of the same kind.
  for (bool digits = false; !a.empty() && !b.empty(); digits = !digits) {
    std::u16string_view runA = TakeRun(&a, digits), runB = TakeRun(&b, digits);
    if (digits) {
      // A run of nothing but zeros has no other character to find; the minimum then removes it
      // whole.
      for (auto* run : {&runA, &runB})
        run->remove_prefix(std::min(run->find_first_not_of(u'0'), run->size()));
      // Without leading zeros the longer number is the greater one, and at equal length the order
      // of the characters is that of the numbers. Nothing is converted, so a run of any length
      // works.
      if (runA.size() != runB.size()) return runA.size() < runB.size() ? -1 : 1;
    }
    if (const int order = digits ? runA.compare(runB) : locale.Compare(runA, runB)) return order;
  }
  if (a.empty() != b.empty()) return a.empty() ? -1 : 1;
  // "P01" and "P1" are equal up to here. The whole names then decide, zeros included.
  return locale.Compare(wholeA, wholeB);
}

}  // namespace common
