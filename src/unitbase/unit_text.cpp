/*
 * Turns a unit into one line of text and back. ParseUnitText runs Parse twice at most, first
 * taking two quotes in a row as one inside a name, then taking the next quote as the end of the
 * name. Parse walks through the text with a Reader, whose position moves forward until a part is
 * missing and then stays at the failed state.
 */
#include "unitbase/unit_text.h"

#include <charconv>
#include <cmath>

namespace unitbase {

namespace {

constexpr std::u16string_view kNoCycles = u"nocycles";

std::u16string NumberText(double value) {
  char digits[400];  // the smallest number needs 326
  // Without a precision, to_chars writes the fewest digits that read back to the same double. 1000
  // comes out without a point, hence the ending added below.
  char* end = std::to_chars(digits, digits + sizeof digits, value, std::chars_format::fixed).ptr;
  std::u16string text(digits, end);
  if (text.find(u'.') == text.npos) text += u".0";
  return text;
}

std::u16string Quoted(std::u16string_view name) {
  std::u16string text = u"\"";
  for (const char16_t character : name) text.append(character == u'"' ? 2 : 1, character);
  return text += u'"';
}

// The number that a text starts with.
std::optional<double> LeadingNumber(std::u16string_view text) {
  const std::size_t start = text.find_first_not_of(u" \t\r\n");
  if (start == text.npos) return {};
  // from_chars takes a minus but no plus.
  text.remove_prefix(start + (text[start] == u'+' ? 1 : 0));
  std::string digits;
  for (const char16_t character : text) {
    // Narrowing could turn other characters into digits: U+0130 would become 0.
    if (character > 0x7E) break;
    digits += static_cast<char>(character);
  }
  double value = 0;
  const auto read = std::from_chars(digits.data(), digits.data() + digits.size(), value);
  // from_chars also reads nan and inf, which are refused here.
  if (read.ec != std::errc() || !std::isfinite(value)) return {};
  return value;
}

// Goes from one part to the next. After a part that isn't there, nothing more is found.
class Reader {
 public:
  Reader(std::u16string_view text, bool quotesDoubled) : text_(text), quotesDoubled_(quotesDoubled) {}

  bool ok() const { return at_ != text_.npos; }

  // What stands before the next `mark`, which is passed over.
  std::u16string_view Until(std::u16string_view mark) {
    if (!ok()) return {};
    const std::size_t found = text_.find(mark, at_);
    // When the mark is missing, nothing is returned, not the rest of the text.
    const std::u16string_view passed = text_.substr(at_, found == text_.npos ? 0 : found - at_);
    at_ = found == text_.npos ? found : found + mark.size();
    return passed;
  }

  std::u16string Name() {
    Until(u"\"");
    std::u16string name(Until(u"\""));
    // A quote right after the closing one belongs to the name: "5""" gives 5".
    while (quotesDoubled_ && ok() && at_ < text_.size() && text_[at_] == u'"') {
      ++at_;
      name += u'"';
      name += Until(u"\"");
    }
    return name;
  }

 private:
  std::u16string_view text_;
  bool quotesDoubled_;
  std::size_t at_ = 0;
};

std::optional<UnitText> Parse(std::u16string_view text, bool quotesDoubled) {
  Reader reader(text, quotesDoubled);
  UnitText unit;
  for (const auto* mark : {u"SCALARREF", u"[", u"BASE", u"["}) reader.Until(mark);
  unit.typeId = reader.Name();
  reader.Until(u",");
  unit.baseName = reader.Name();
  reader.Until(u",");
  const std::u16string_view cycle = reader.Until(u"]");
  unit.name = reader.Name();
  reader.Until(u",");
  const auto factor = LeadingNumber(reader.Until(u","));
  const auto origin = LeadingNumber(reader.Until(u"]"));
  // One check at the end is enough, as the reader never recovers from a missing part.
  if (!reader.ok() || !factor || !origin) return {};
  unit.baseUnitsPerUnit = *factor;
  unit.valueAtBaseOrigin = *origin;
  // The word wins over a number: 7 nocycles has no cycle.
  if (cycle.find(kNoCycles) == cycle.npos) {
    unit.cycleLength = LeadingNumber(cycle);
    if (!unit.cycleLength) return {};
  }
  return unit;
}

}  // namespace

std::u16string FormatUnitText(const UnitText& unit) {
  return u"SCALARREF[BASE[" + Quoted(unit.typeId) + u"," + Quoted(unit.baseName) + u"," +
         (unit.cycleLength ? NumberText(*unit.cycleLength) : std::u16string(kNoCycles)) + u"]," +
         Quoted(unit.name) + u"," + NumberText(unit.baseUnitsPerUnit) + u"," +
         NumberText(unit.valueAtBaseOrigin) + u"]";
}

std::optional<UnitText> ParseUnitText(std::u16string_view text) {
  auto unit = Parse(text, true);
  // With "5"",5.0,0.0] at the end, the first try takes the two quotes as one, looks for another
  // and finds none. The second ends the name at 5 and skips the spare quote on its way to the
  // comma.
  return unit ? unit : Parse(text, false);
}

}  // namespace unitbase
