// The numbers of polar measurements: the fields that keep them, in databases and in data sets, and how to
// read them from any measurement. Offsets are in the unit of distances.
#pragma once

#include "idl/stationwork.h"
#include "idl/survey_engine.h"

namespace common {

template <class Source>
struct PolarField {
  int32_t field;  // voskSurveyTacmoMeasurementFieldID
  HRESULT (Source::*get)(VARIANT*);
  HRESULT (IPolarMeasurementUnitDef::*unit)(IUnitbase**);
};

inline constexpr PolarField<IPolarMeasurement> kPolarReadings[] = {
    {voskSurveyTacmoMeasurementHzAngle, &IPolarMeasurement::get_HzAngle,
     &IPolarMeasurementUnitDef::get_HzAngleUnit},
    {voskSurveyTacmoMeasurementVAngle, &IPolarMeasurement::get_VAngle,
     &IPolarMeasurementUnitDef::get_VAngleUnit},
    {voskSurveyTacmoMeasurementSlopeDistance, &IPolarMeasurement::get_SlopeDistance,
     &IPolarMeasurementUnitDef::get_SlopeDistanceUnit},
    {voskSurveyTacmoMeasurementRodHeight, &IPolarMeasurement::get_RodHeight,
     &IPolarMeasurementUnitDef::get_RodHeightUnit}};

// `Source`: ITacmoMeasurementOffset or IPolarMeasurementOffsets.
template <class Source>
inline constexpr PolarField<Source> kPolarOffsets[] = {
    {voskSurveyTacmoMeasurementOffsetUp, &Source::get_OffsetUp,
     &IPolarMeasurementUnitDef::get_SlopeDistanceUnit},
    {voskSurveyTacmoMeasurementOffsetRight, &Source::get_OffsetRight,
     &IPolarMeasurementUnitDef::get_SlopeDistanceUnit},
    {voskSurveyTacmoMeasurementOffsetAlong, &Source::get_OffsetAlong,
     &IPolarMeasurementUnitDef::get_SlopeDistanceUnit}};

}  // namespace common
