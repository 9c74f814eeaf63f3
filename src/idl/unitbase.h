// Units of measure.
#pragma once

#include "com/types.h"

// Predefined codes run from 0 to 23, so the count of 24 includes the unknown unit. Lengths are not
// one block: the US survey foot is 23, and a range check from 1 to 12 misses it.
enum voskSurveyUnitbaseFactoryCodes : int32_t {
  voskSurveySRUnknown = 0,
  voskSurveySRLengthMillimeter = 1,
  voskSurveySRLengthCentimeter = 2,
  voskSurveySRLengthMeter = 3,
  voskSurveySRLengthKilometer = 4,
  voskSurveySRLengthInch = 5,
  voskSurveySRLengthFoot = 6,
  voskSurveySRLengthYard = 7,
  voskSurveySRLengthMile = 8,
  voskSurveySRLengthNauticalMile = 9,
  voskSurveySRLengthRod = 10,
  voskSurveySRLengthChain = 11,
  voskSurveySRLengthLink = 12,
  voskSurveySRSurveyAngleRadians = 13,
  voskSurveySRSurveyAngleDegree = 14,
  voskSurveySRSurveyAngleGon = 15,
  voskSurveySRTemperatureCentigrade = 16,
  voskSurveySRTemperatureFahrenheit = 17,
  voskSurveySRPressureHectopascal = 18,
  voskSurveySRPressurePascal = 19,
  voskSurveySRPressureMillibar = 20,
  voskSurveySRPressureBar = 21,
  voskSurveySRPressureMmOfMercury = 22,
  voskSurveySRLengthUSSurveyFoot = 23,
  voskSurveySRPredefinedCount = 24,
  voskSurveySRCustom = 1000,  // matches no predefined unit
};

// Equal to E_SDB_DUPLICATEOBJECTNAME; which one is meant depends on the interface called.
inline constexpr HRESULT E_SR_UNKNOWN = MakeResult(0x80040200);
