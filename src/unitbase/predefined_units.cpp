/*
 * Keeps the built-in quantities and units in two constant tables and answers queries by scanning
 * them. A unit refers to its quantity by type ID, and its factor counts that quantity's base unit.
 * Callers get spans and pointers into the tables, which live as long as the library is loaded, so
 * nothing has to be freed. RecogniseUnit goes the other way, from stored numbers back to a code.
 */
#include "unitbase/predefined_units.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "unitbase/resource_ids.h"

namespace unitbase {

namespace {

constexpr std::u16string_view kLength = u"Length", kAngle = u"Angle", kTemperature = u"Temperature",
                              kPressure = u"Pressure";
// Shared by the cycle and the angle factors, so that a cycle comes to 360 in degrees and 400 in
// gons.
constexpr double kCircle = 2 * std::numbers::pi;

// The base units behind the factors below: meter, radian, degree Celsius and millibar. Only angles
// have a cycle.
constexpr PredefinedQuantity kQuantities[] = {
    {kLength, IDS_BASE_METER},
    {kAngle, IDS_BASE_RADIAN, kCircle},
    {kTemperature, IDS_BASE_CELSIUS},
    {kPressure, IDS_BASE_MILLIBAR},
};

// Rod, chain and link count in US survey feet of 1200/3937 m. Stored units are recognised by these very
// numbers: don't add digits.
constexpr PredefinedUnit kUnits[] = {
    {voskSurveySRLengthMillimeter, kLength, IDS_MILLIMETER, 0.001,
     "{E0A5607B-1737-47CB-AA05-C6E447A2FCFB}"_guid},
    {voskSurveySRLengthCentimeter, kLength, IDS_CENTIMETER, 0.01,
     "{8BDA41F9-E913-4B06-90D8-035106C6E05C}"_guid},
    {voskSurveySRLengthMeter, kLength, IDS_METER, 1, "{67CBDEC8-152F-414D-B37A-1E9F6B3CCE4C}"_guid},
    {voskSurveySRLengthKilometer, kLength, IDS_KILOMETER, 1000,
     "{A9265598-E315-44A8-A821-35D5525006BE}"_guid},
    {voskSurveySRLengthUSSurveyFoot, kLength, IDS_US_SURVEY_FOOT, 0.3048006096012192,
     "{676F4E6A-4F85-4F5E-B19E-F85B5E5E765E}"_guid},
    {voskSurveySRLengthInch, kLength, IDS_INCH, 0.0254, "{8EEA9AA2-257A-4899-8A5C-8E19541CFAD1}"_guid},
    {voskSurveySRLengthFoot, kLength, IDS_FOOT, 0.3048, "{9215E272-276F-4A15-84AE-EA1419717727}"_guid},
    {voskSurveySRLengthYard, kLength, IDS_YARD, 0.9144, "{228A0EF8-588C-4E78-801D-659E82326A00}"_guid},
    {voskSurveySRLengthMile, kLength, IDS_MILE, 1609.344, "{708B5321-8D61-4725-9252-958625CDBC04}"_guid},
    {voskSurveySRLengthNauticalMile, kLength, IDS_NAUTICAL_MILE, 1852,
     "{9E061EC4-64DC-433E-BD4E-FC58DA7108F0}"_guid},
    {voskSurveySRLengthRod, kLength, IDS_ROD, 5.02921005842012,
     "{62C60329-6C98-423B-B960-6108CDBFB106}"_guid},
    {voskSurveySRLengthChain, kLength, IDS_CHAIN, 20.116840234,
     "{5FD569FC-2B84-40DA-8EFD-6A00D48D0D5F}"_guid},
    {voskSurveySRLengthLink, kLength, IDS_LINK, 0.20116840234, "{76C7C657-5448-4AFA-840C-5CC5E940C719}"_guid},

    {voskSurveySRSurveyAngleRadians, kAngle, IDS_RADIANS, 1, "{A2CF16E9-3E2E-42F9-8A8F-3C5CD572379E}"_guid},
    {voskSurveySRSurveyAngleDegree, kAngle, IDS_DEGREE, kCircle / 360,
     "{F24DB0DD-2008-47E9-AF26-6F87654066DD}"_guid},
    {voskSurveySRSurveyAngleGon, kAngle, IDS_GON, kCircle / 400,
     "{E9A46142-69AC-4FA7-9848-BBC4BA9BAED7}"_guid},

    {voskSurveySRTemperatureCentigrade, kTemperature, IDS_CENTIGRADE, 1,
     "{8E971731-FF44-4AD1-8223-D119E948FB37}"_guid},
    {voskSurveySRTemperatureFahrenheit, kTemperature, IDS_FAHRENHEIT, 5.0 / 9,
     "{8D94902B-7891-4923-9616-64237847275D}"_guid, 32},

    {voskSurveySRPressureHectopascal, kPressure, IDS_HECTOPASCAL, 1,
     "{FFB97D7F-7FA5-4A2C-96B6-870141882471}"_guid},
    {voskSurveySRPressurePascal, kPressure, IDS_PASCAL, 0.01, "{67F18F75-2251-4CFE-A30E-B5EBC2FF7183}"_guid},
    {voskSurveySRPressureMillibar, kPressure, IDS_MILLIBAR, 1, "{B186895D-D4F5-465D-B83D-45F4248CF551}"_guid},
    {voskSurveySRPressureBar, kPressure, IDS_BAR, 1000, "{BB7BE1A2-59B7-4DF1-A5C5-8C58B8E9DC8E}"_guid},
    {voskSurveySRPressureMmOfMercury, kPressure, IDS_MM_OF_MERCURY, 1.33322,
     "{5439C0AB-DA74-4ACF-99C0-D8764D6E4FD3}"_guid},
};

// The first match counts, which makes the order of kUnits matter where two units have the same
// numbers: hectopascal stands before millibar.
template <class Condition>
const PredefinedUnit* Find(Condition condition) {
  const auto* found = std::find_if(std::begin(kUnits), std::end(kUnits), condition);
  return found == std::end(kUnits) ? nullptr : found;
}

// Factors without an end in decimals come back from older texts with their last digits cut.
bool IsFactor(const PredefinedUnit& unit, double stored) {
  // Leaves room for 13 decimals: a degree stored as 0.0174532925199 is off by about 4.3e-14 and
  // still passes, one cut to 12 decimals doesn't.
  constexpr double kCut = 5e-14;
  // Off by about 4.4e-5, far more than kCut allows, so it is matched by value.
  constexpr double kFahrenheitInOldTexts = 0.5556;
  switch (unit.code) {
    case voskSurveySRTemperatureFahrenheit:
      if (stored == kFahrenheitInOldTexts) return true;
      [[fallthrough]];
    case voskSurveySRSurveyAngleDegree:
    case voskSurveySRSurveyAngleGon:
      return std::abs(stored - unit.baseUnitsPerUnit) <= kCut;
    // Other factors must match exactly: a length of 0.30481 is a custom unit, not a foot.
    default:
      return stored == unit.baseUnitsPerUnit;
  }
}

}  // namespace

std::span<const PredefinedQuantity> PredefinedQuantities() { return kQuantities; }

std::span<const PredefinedUnit> PredefinedUnits() { return kUnits; }

// Codes are searched for, not used as an index, so the table can stand in display order; unknown
// codes give null.
const PredefinedUnit* FindPredefinedUnit(int32_t code) {
  return Find([&](const PredefinedUnit& unit) { return unit.code == code; });
}

const PredefinedUnit* FindPredefinedUnit(const GUID& id) {
  return Find([&](const PredefinedUnit& unit) { return unit.id == id; });
}

int32_t RecogniseUnit(std::u16string_view typeId, double baseUnitsPerUnit, double valueAtBaseOrigin) {
  const PredefinedUnit* found = Find([&](const PredefinedUnit& unit) {
    return unit.typeId == typeId && unit.valueAtBaseOrigin == valueAtBaseOrigin &&
           IsFactor(unit, baseUnitsPerUnit);
  });
  return found ? found->code : voskSurveySRCustom;
}

}  // namespace unitbase
