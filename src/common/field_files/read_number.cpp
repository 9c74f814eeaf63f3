/*
 * Reads numbers from the text of field files and watches the decimals of a column. ReadNumber has
 * NumberLength copy the number into a plain form with a point, lets GoesOn judge the rest of the
 * text, and parses the copy only if nothing behind it belongs to the number. Decimals works on the
 * raw text instead, since zeros at the end are lost in a parsed value.
 */
#include "common/field_files/read_number.h"

#include <algorithm>

#include "os/numbers.h"
#include "os/text.h"

namespace common {
namespace {

// Digits as in "1.5e-3", each sign of the file's turned into a point. Zero when it doesn't begin with a
// number.
std::size_t NumberLength(std::u16string_view text, std::u16string_view decimalSign, std::string* plain) {
  std::size_t at = 0;
  const auto digits = [&] {
    const std::size_t start = at;
    for (; at < text.size() && text[at] >= u'0' && text[at] <= u'9'; ++at)
      *plain += static_cast<char>(text[at]);
    return at - start;
  };
  if (at < text.size() && (text[at] == u'+' || text[at] == u'-')) {
    if (text[at] == u'-') *plain += '-';
    ++at;
  }
  std::size_t count = digits();
  // At most one sign is taken, the point first. With a comma as decimal sign "1,5" becomes "1.5",
  // ",5" becomes "0.5" and "5," becomes "5.0".
  for (const std::u16string_view sign : {std::u16string_view(u"."), decimalSign}) {
    if (sign.empty() || !text.substr(at).starts_with(sign)) continue;
    at += sign.size();
    if (count == 0) *plain += '0';
    *plain += '.';
    const std::size_t decimals = digits();
    if (decimals == 0) *plain += '0';
    count += decimals;
    break;
  }
  // A sign alone, such as ".", has put "0.0" into the copy by now; the length of 0 tells the
  // caller to ignore it.
  if (count == 0) return 0;
  if (at < text.size() && (text[at] == u'e' || text[at] == u'E')) {
    std::size_t digit = at + 1;
    if (digit < text.size() && (text[digit] == u'+' || text[digit] == u'-')) ++digit;
    // An "e" without digits behind it isn't an exponent: of "12e" two characters are read, and the
    // "e" is left as a unit.
    if (digit < text.size() && os::IsDigit(text[digit])) {
      *plain += 'e';
      if (text[digit - 1] == u'-') *plain += '-';
      at = digit;
      digits();
    }
  }
  return at;
}

// What stands behind a number belongs to it: "1.234,5", "1 234", "9° 30'", "1.5D+03", "100-", "9.5 W". Units
// and remarks don't.
bool GoesOn(std::u16string_view rest) {
  const std::u16string_view word = os::Trim(rest);
  if (rest.starts_with(u'-') || rest.starts_with(u'+')) return true;
  if (word.size() == 1 && std::u16string_view(u"SsWw").find(word[0]) != word.npos) return true;
  if (rest.starts_with(u'D') || rest.starts_with(u'd')) {
    // The digit may stand right behind the letter or behind one sign: "D3" and "D+03" go on, a "D"
    // alone doesn't.
    const std::size_t exponent = rest.find_first_not_of(u"+-", 1);
    if (exponent <= 2 && exponent < rest.size() && os::IsDigit(rest[exponent])) return true;
  }
  bool inRemark = false;
  for (std::size_t i = 0; i < rest.size(); ++i) {
    // Behind a letter, digits count only right after a point or comma: "m2" passes as a unit, but
    // "m 1.5" holds another number.
    const bool isDecimal = i > 0 && (rest[i - 1] == u'.' || rest[i - 1] == u',');
    if (os::IsDigit(rest[i]) && (!inRemark || isDecimal)) return true;
    inRemark |= os::IsLetter(rest[i]);
  }
  return false;
}

}  // namespace

std::optional<double> ReadNumber(std::u16string_view value, std::u16string_view decimalSign) {
  value = os::Trim(value);
  std::string plain;
  const std::size_t length = NumberLength(value, decimalSign, &plain);
  if (length == 0 || GoesOn(value.substr(length))) return {};
  return os::ParseNumber(plain);
}

// The last point or comma counts, so "1.234,5" has one decimal. Spaces, letters and exponents make
// it 0.
std::size_t CountDecimals(std::u16string_view value) {
  const std::size_t point = value.find_last_of(u".,");
  const bool isNumber = value.find_first_not_of(u"+-.,0123456789") == value.npos;
  return point == value.npos || !isNumber ? 0 : value.size() - point - 1;
}

bool Decimals::Add(std::u16string_view number) {
  const std::size_t own = CountDecimals(number);
  // Compared before this number changes the state. After 1.50, a 12.3 is short; after 1.25 it
  // isn't, as no zero at the end has shown that the column keeps them. A 10 shows nothing, having
  // no decimals.
  const bool isShort = keepsZeros_ && own < least_;
  least_ = std::min(least_, own);
  keepsZeros_ |= own > 0 && number.ends_with(u'0');
  return isShort;
}

}  // namespace common
