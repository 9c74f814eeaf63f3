// The quantities and units that exist on every computer.
#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "idl/unitbase.h"

namespace unitbase {

struct PredefinedQuantity {
  std::u16string_view typeId;
  int nameId;                              // of the base unit's name
  std::optional<double> cycleLength = {};  // in base units
};

struct PredefinedUnit {
  int32_t code;  // voskSurveyUnitbaseFactoryCodes
  std::u16string_view typeId;
  int nameId;
  double baseUnitsPerUnit;
  GUID id;
  double valueAtBaseOrigin = 0;
};

std::span<const PredefinedQuantity> PredefinedQuantities();
// Units of one quantity stand together, in the order in which users see them.
std::span<const PredefinedUnit> PredefinedUnits();
const PredefinedUnit* FindPredefinedUnit(int32_t code);
const PredefinedUnit* FindPredefinedUnit(const GUID& id);

// The unit that stored numbers mean, voskSurveySRCustom when it is none of ours. Hectopascal and millibar are
// the same: that is always the hectopascal.
int32_t RecogniseUnit(std::u16string_view typeId, double baseUnitsPerUnit, double valueAtBaseOrigin);

}  // namespace unitbase
