/*
 * Finds out how many metres the units of a spatial reference have and reads positions through
 * these factors. `UnitsOf` comes first, and `ReadPlace` multiplies by what it found. A missing
 * value and a damaged one are told apart: the first is left out, the second is an error.
 */
#include "survey_engine/objects/coordinate_units.h"

#include <cmath>

#include "com/variant.h"
#include "common/values/values.h"

namespace survey_engine {

namespace {

// A unit that is missing, fails or answers with NaN, 0 or less gives `otherwise`, so that no
// position is divided by 0 when it is written back.
double Factor(IHostUnit* unit, double otherwise) {
  double factor = 0;
  return unit && SUCCEEDED(unit->get_Factor(&factor)) && factor > 0 ? factor : otherwise;
}

HRESULT ReadLength(ISurveyCoordinate* coordinate, HRESULT (ISurveyCoordinate::*get)(VARIANT*), double factor,
                   std::optional<double>* length) {
  com::Variant value;
  double number = 0;
  RETURN_IF_FAILED((coordinate->*get)(&value));
  if (common::IsMissing(value)) return S_OK;
  RETURN_IF_FAILED(common::ToDouble(value, &number));
  if (std::isnan(number)) return S_OK;
  // The limit is tested after the conversion: 4e11 in units of 3 m is 1.2e12 m and fails.
  if (std::abs(number * factor) > kLargestValue) return E_INVALIDARG;
  *length = number * factor;
  return S_OK;
}

}  // namespace

CoordinateUnits UnitsOf(IHostSpatialReference* reference) {
  CoordinateUnits units;
  if (com::Query<IHostGeographicCoordinateSystem>(reference)) units.geographic = true;
  const auto projected = com::Query<IHostProjectedCoordinateSystem>(reference);
  if (!projected) return units;
  com::Ref<IHostUnit> planar, height;
  if (SUCCEEDED(projected->get_CoordinateUnit(planar.Out()))) units.planar = Factor(planar, 1);
  reference->get_ZCoordinateUnit(height.Out());
  // Heights without a usable unit of their own are taken in the planar one: with a planar factor
  // of 0.3048 both become 0.3048.
  units.height = Factor(height, units.planar);
  return units;
}

HRESULT ReadPlace(ISurveyCoordinate* coordinate, const CoordinateUnits& units, Place* place) {
  std::optional<double> east, north, height;
  RETURN_IF_FAILED(ReadLength(coordinate, &ISurveyCoordinate::get_Easting, units.planar, &east));
  RETURN_IF_FAILED(ReadLength(coordinate, &ISurveyCoordinate::get_Northing, units.planar, &north));
  RETURN_IF_FAILED(ReadLength(coordinate, &ISurveyCoordinate::get_Height, units.height, &height));
  *place = {east.value_or(0), north.value_or(0), height};
  // A missing easting or northing stands as 0 in `place`, so the result has to be looked at. The
  // height is filled in even then, which `Input::HeightOf` relies on.
  return east && north ? S_OK : S_FALSE;
}

}  // namespace survey_engine
