/*
 * Checks the angle types on their way in and copies readings or offsets from other objects. Both
 * Assign methods gather everything in a local and store it in one step, so a read that fails
 * halfway leaves the measurement as it was. The two copies are independent: taking over readings
 * keeps the offsets, and the other way round.
 */
#include "survey_engine/objects/polar_measurement.h"
#include "com/answer.h"

namespace survey_engine {

// A COM caller can pass any integer as the enum, so the range is checked. A refused type leaves
// the old one in place.
HRESULT PolarMeasurement::put_HzAngleType(voskSurveyHzAngleType type) {
  if (type < voskSurveyHzAngleUnknown || type > voskSurveyHzAngleCounterClockwise) return E_INVALIDARG;
  sight_.hzType = type;
  return S_OK;
}

HRESULT PolarMeasurement::get_HzAngleType(voskSurveyHzAngleType* type) {
  return com::Answer(sight_.hzType, type);
}

// The same rule as for the horizontal angle, with horizon as the last type.
HRESULT PolarMeasurement::put_VAngleType(voskSurveyVAngleType type) {
  if (type < voskSurveyVAngleUnknown || type > voskSurveyVAngleHorizon) return E_INVALIDARG;
  sight_.vType = type;
  return S_OK;
}

HRESULT PolarMeasurement::get_VAngleType(voskSurveyVAngleType* type) {
  return com::Answer(sight_.vType, type);
}

HRESULT PolarMeasurement::Assign(IPolarMeasurement* source) {
  using From = IPolarMeasurement;
  using Units = IPolarMeasurementUnitDef;
  if (!source) return E_INVALIDARG;
  Sight sight;
  RETURN_IF_FAILED(sight.hz.Take(source, &From::get_HzAngle));
  RETURN_IF_FAILED(sight.v.Take(source, &From::get_VAngle));
  RETURN_IF_FAILED(sight.slope.Take(source, &From::get_SlopeDistance));
  RETURN_IF_FAILED(sight.rodHeight.Take(source, &From::get_RodHeight));
  RETURN_IF_FAILED(sight.date.Take(source, &From::get_Date));
  RETURN_IF_FAILED(source->get_HzAngleType(&sight.hzType));
  RETURN_IF_FAILED(source->get_VAngleType(&sight.vType));
  // Numbers are copied unconverted, so their units have to come along: 100 gon would otherwise
  // count as 100 radians.
  const auto units = com::Query<Units>(source);
  sight.hzUnit = UnitOf(units.get(), &Units::get_HzAngleUnit);
  sight.vUnit = UnitOf(units.get(), &Units::get_VAngleUnit);
  sight.slopeUnit = UnitOf(units.get(), &Units::get_SlopeDistanceUnit);
  sight.rodHeightUnit = UnitOf(units.get(), &Units::get_RodHeightUnit);
  sight_ = std::move(sight);
  return S_OK;
}

HRESULT PolarMeasurement::Assign(IPolarMeasurementOffsets* source) {
  if (!source) return E_INVALIDARG;
  Offsets offsets;
  RETURN_IF_FAILED(offsets.up.Take(source, &IPolarMeasurementOffsets::get_OffsetUp));
  RETURN_IF_FAILED(offsets.right.Take(source, &IPolarMeasurementOffsets::get_OffsetRight));
  RETURN_IF_FAILED(offsets.along.Take(source, &IPolarMeasurementOffsets::get_OffsetAlong));
  offsets_ = std::move(offsets);
  return S_OK;
}

}  // namespace survey_engine
