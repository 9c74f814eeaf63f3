// A value's text in fields, each followed by its unit: "12°30'15''" is 12, 30 and 15 with °, ' and ''.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace inputkit {

// The texts in front of the units, without leading blanks; fewer than there are units when one is missing.
std::vector<std::u16string> SplitByUnits(std::u16string_view text, std::span<const std::u16string> units);
// Empty when all texts are. A text that brings its unit, or those of the fields behind it, is taken as it is.
std::u16string JoinWithUnits(std::span<const std::u16string> texts, std::span<const std::u16string> units);

// Whether a field's text brings those of the fields behind it.
bool GoesBeyondUnit(std::u16string_view text, std::u16string_view unit);

struct FieldPlace {
  int left = 0;
  int box = 0;  // widths
  int unit = 0;
};

// Boxes share in their proportions what the units leave of the width, more or less than they need.
std::vector<FieldPlace> PlaceFields(std::span<const FieldPlace> needed, int width);

}  // namespace inputkit
