// The one line of text in which a unit is stored where only texts fit:
//
//   SCALARREF[BASE["Length","Meter",nocycles],"Kilometer",1000.0,0.0]
//   SCALARREF[BASE["Angle","Radian",6.283185307179586],"Degree",0.017453292519943295,0.0]
//
// In this order: type ID of the quantity, its base unit, its cycle length; the unit's name, base units per
// unit, value at the base's origin. A quote inside a name is doubled. Numbers have a '.' in every locale, no
// exponent, and read back to the same bits. The unit's ID isn't stored.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace unitbase {

struct UnitText {
  std::u16string typeId;
  std::u16string baseName;
  std::optional<double> cycleLength;
  std::u16string name;
  double baseUnitsPerUnit = 1;
  double valueAtBaseOrigin = 0;
};

std::u16string FormatUnitText(const UnitText& unit);

// Skips whatever stands between the parts. Older texts, whose quotes weren't doubled, are read as far as they
// make sense.
std::optional<UnitText> ParseUnitText(std::u16string_view text);

}  // namespace unitbase
