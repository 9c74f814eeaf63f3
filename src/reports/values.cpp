/*
 * Turns raw variants into texts for a report and into SI numbers for its calculations.
 * Values::Init has to run first: it gives the converter its editor and fetches the units that
 * Length, Angle and Direction pass on. Text and Deviation fall back to plainer texts when a
 * conversion or format fails, and the free functions treat a missing value as a case of its own,
 * not as an error.
 */
#include "reports/values.h"

#include <cmath>
#include <numbers>

#include "common/values/number_text.h"
#include "common/values/spatial_units.h"
#include "common/values/values.h"

namespace reports {

CoordinateUnits UnitsOf(IHostSpatialReference* reference) {
  CoordinateUnits units;
  // Only a geographic reference changes the kind; otherwise it stays that of projected
  // coordinates.
  if (com::Query<IHostGeographicCoordinateSystem>(reference)) units.kind = voskSurveyUOMGCSCoordinate;
  common::CreateUnitOfMeasureReference(reference, false, &units.planar);
  common::CreateUnitOfMeasureReference(reference, true, &units.height);
  return units;
}

HRESULT Values::Init(ISurveyEditor* editor) {
  converter_.SetSurveyEditor(editor);
  converter_.GetUnitFromSI(voskSurveyUOMAngle, &angle_);
  converter_.GetUnitFromSI(voskSurveyUOMDirection, &direction_);
  converter_.GetUnitFromSI(voskSurveyUOMLength, &length_);
  return angle_ && direction_ && length_ ? S_OK : E_UNEXPECTED;
}

com::Variant Values::Text(IUnitbase* unit, int32_t kind, const VARIANT& value) {
  com::Variant text(value);
  // Null has to come through unchanged, so that Group::Add can still leave the element out with
  // kUnlessNull.
  if (value.vt == VT_NULL) return text;
  if (value.vt == VT_EMPTY) return com::Variant(u"");
  if (kind < 0 || FAILED(converter_.FormatInUIUnit(unit, kind, &text, -1))) text.ChangeType(VT_BSTR);
  return text;
}

com::Variant Values::Deviation(IUnitbase* unit, int32_t kind, const VARIANT& value) {
  com::Variant shown(value);
  com::Ref<IUOMFormat> format;
  com::String text;
  // Each step needs the one before: dblVal is read only after the conversion, and the format only
  // once it was found.
  if (FAILED(converter_.ConvertToUIUnit(unit, kind, &shown)) ||
      FAILED(converter_.GetUnitFormat(kind, &format)) ||
      FAILED(common::WithDecimalsFor(shown.dblVal, format)->ToString(shown.dblVal, -1, text.Out())))
    return Text(unit, kind, value);
  return com::Variant(text.str());
}

std::optional<double> Values::InSI(IUnitbase* unit, int32_t kind, const VARIANT& value) {
  com::Variant converted(value);
  // The number is taken straight from dblVal, so a result of another type counts as none.
  if (common::IsMissing(value) || FAILED(converter_.ConvertToSIUnit(unit, kind, &converted)) ||
      converted.vt != VT_R8)
    return std::nullopt;
  return converted.dblVal;
}

com::Variant Decimals(const VARIANT& value, int decimals, const VARIANT& otherwise) {
  double number = 0;
  if (common::IsMissing(value) || FAILED(common::ToDouble(value, &number))) return com::Variant(otherwise);
  // With 2 decimals the bound is 0.005: -0.004 becomes 0, while -0.006 stays and is rounded to
  // -0.01.
  if (std::abs(number) < std::pow(10, -decimals) / 2) number = 0;  // "-0.00" would puzzle people
  return com::Variant(common::FormatLocaleNumber(number, decimals));
}

com::Variant ToVariant(std::optional<double> number) {
  return number ? com::Variant(*number) : com::Variant();
}

bool Exceeds(const VARIANT& value, const VARIANT& limit) {
  double found = 0, highest = 0;
  // Both numbers are filled before they are compared, by the order of the tests. A value equal to
  // its limit doesn't exceed it.
  return !common::IsMissing(value) && !common::IsMissing(limit) &&
         SUCCEEDED(common::ToDouble(value, &found)) && SUCCEEDED(common::ToDouble(limit, &highest)) &&
         found > highest;
}

double FullCircle(double radians) {
  constexpr double kCircle = 2 * std::numbers::pi;
  // fmod keeps the sign: 7 gives about 0.717, but -1 stays -1 and needs a full circle added, which
  // makes about 5.283.
  const double folded = std::fmod(radians, kCircle);
  const double positive = folded < 0 ? folded + kCircle : folded;
  return positive < kCircle ? positive : 0;  // a hair below 0 rounds up to the whole circle
}

}  // namespace reports
