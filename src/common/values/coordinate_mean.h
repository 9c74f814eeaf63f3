// Comparing and averaging the coordinates of a point.
//
// Mean: weighted by the variances M0² Q of each position, its height apart. The result has the smallest M0
// and cofactors averaged with the same weights. Coordinates without cofactors count little and alike.
#pragma once

#include "common/values/weighted_mean.h"
#include "idl/survey_engine.h"

namespace common {

// A coordinate as numbers: positions and M0 in the units of its reference.
HRESULT ReadCoordinate(ISurveyCoordinate* coordinate, CoordinateValues* values);
HRESULT ReadAccuracy(IStdDevSurveyCoordinate* coordinate, CoordinateValues* values);  // M0 and the cofactors
// What M0 is multiplied by to follow a position. Among longitudes and latitudes it is in metres.
double AccuracyRatio(IHostSpatialReference* from, IHostSpatialReference* to);
// Without easting and northing a height alone is converted.
HRESULT ProjectCoordinate(IHostSpatialReference* from, IHostSpatialReference* to, CoordinateValues* values);
void ProjectAccuracy(IHostSpatialReference* from, IHostSpatialReference* to, CoordinateValues* values);
// Whether people have given it and it counts in the mean: what is computed of the point is averaged with it.
bool IsGivenInMean(IUnknown* coordinate);
// The whole circle of longitudes in their unit, for `WeightedMean`; 0 where positions are lengths.
double FullTurn(IHostSpatialReference* reference);
double FullTurnOf(IUnknown* coordinate);
// Writes `missing` for what isn't there. Goes on after a failure, and returns the first one.
HRESULT WriteCoordinate(const CoordinateValues& values, const VARIANT& missing, ISurveyCoordinate* target);

// Position (in the reference of `b`), M0 and cofactors, exactly.
HRESULT CompareSurveyCoordinates(ISurveyCoordinate* a, ISurveyCoordinate* b, bool* equal);
// The more precise one first; as CompareValues.
HRESULT CompareCoordinateM0(ISurveyCoordinate* a, ISurveyCoordinate* b, int* result);

// `project`: positions are brought into the target's reference first. What no coordinate has becomes VT_NULL;
// without coordinates all of the target is emptied.
HRESULT WeightedMeanCoordinate(IEnumSurveyCoordinate* coordinates, ISurveyCoordinate* target, bool project);
// How many have a position; fails when one can't be projected.
HRESULT CountProjectableCoordinates(IEnumSurveyCoordinate* coordinates, ISurveyCoordinate* target,
                                    int32_t* count);

}  // namespace common
