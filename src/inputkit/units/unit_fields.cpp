/*
 * Takes a value's text apart into one text per unit, puts such texts together again, and divides a
 * width among the fields. It works on plain strings and numbers, without windows or state.
 * Splitting drops the units and joining adds them, except where a text already contains its own.
 */
#include "inputkit/units/unit_fields.h"

#include <algorithm>

#include "os/text.h"

namespace inputkit {

std::vector<std::u16string> SplitByUnits(std::u16string_view text, std::span<const std::u16string> units) {
  std::vector<std::u16string> texts;
  for (const std::u16string& unit : units) {
    // Without a unit the rest is the field's.
    const std::size_t end = unit.empty() ? text.size() : text.find(unit);
    if (end == text.npos) break;
    // Text made only of blanks up to the unit gives an empty field, because the start is held back
    // to the unit.
    const std::size_t start = std::min(text.find_first_not_of(u' '), end);
    texts.emplace_back(text.substr(start, end - start));
    text.remove_prefix(end + unit.size());
  }
  return texts;
}

// Most programs write 30'15" or 30′15″, word processors 30’15” or, in German, 30‘15“; all look like 30'15''.
static std::u16string WithTwoApostrophes(std::u16string_view text) {
  std::u16string plain;
  for (const char16_t c : text) {
    if (std::u16string_view(u"\"\u2033\u201D\u201C").find(c) != std::u16string_view::npos) {
      plain += u"''";
    } else {
      plain += std::u16string_view(u"\u2032\u2019\u2018").find(c) != std::u16string_view::npos ? u'\'' : c;
    }
  }
  return plain;
}

std::u16string JoinWithUnits(std::span<const std::u16string> texts, std::span<const std::u16string> units) {
  // Quotes are rewritten only for formats that have seconds; other units may need them as they
  // are.
  const bool hasSeconds =
      std::ranges::any_of(units, [](const auto& unit) { return os::Trim(unit) == u"''"; });
  std::u16string joined;
  bool any = false, closed = false;
  for (std::size_t i = 0; i < texts.size() && i < units.size(); ++i) {
    const std::u16string text = hasSeconds ? WithTwoApostrophes(texts[i]) : texts[i];
    any = any || !text.empty();
    if (closed && text.empty()) continue;
    closed = !units[i].empty() && text.find(os::Trim(units[i])) != std::u16string::npos;
    joined += text;
    if (!closed) joined += units[i];
  }
  return any ? joined : std::u16string();
}

bool GoesBeyondUnit(std::u16string_view text, std::u16string_view unit) {
  const std::u16string_view sign = os::Trim(unit);
  const std::size_t at = sign.empty() ? text.npos : text.find(sign);
  return at != text.npos && !os::Trim(text.substr(at + sign.size())).empty();
}

std::vector<FieldPlace> PlaceFields(std::span<const FieldPlace> needed, int width) {
  int boxes = 0, units = 0;
  for (const FieldPlace& field : needed) {
    boxes += field.box;
    units += field.unit;
  }
  std::vector<FieldPlace> places(needed.begin(), needed.end());
  int room = std::max(width - units, 0), left = 0;
  for (FieldPlace& place : places) {
    // Since room and need both shrink, the last box takes all that is left: 161 for needs of 20,
    // 20 and 40 gives 40, 40 and 81.
    const int box = boxes > 0 ? room * place.box / boxes : 0;  // what rounding leaves goes to the next ones
    room -= box;
    boxes -= place.box;
    place.left = left;
    place.box = box;
    left += box + place.unit;
  }
  return places;
}

}  // namespace inputkit
