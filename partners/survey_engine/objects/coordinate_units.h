// The units that coordinates are kept in.
#pragma once

#include "idl/survey_engine.h"
#include "survey_engine/core/place.h"

namespace survey_engine {

// Metres per unit. Without a reference, and in unknown systems, coordinates are metres.
struct CoordinateUnits {
  double planar = 1, height = 1;
  bool geographic = false;  // longitudes and latitudes: nothing is computed with them
};

// In metres or radians. What lies beyond stands for "no value" in other programs, or is damaged.
inline constexpr double kLargestValue = 1e12;

CoordinateUnits UnitsOf(IHostSpatialReference* reference);

// The position in metres. S_FALSE: it has none. What isn't a number is missing (the host's points keep
// missing heights so); values above the largest fail with E_INVALIDARG.
HRESULT ReadPlace(ISurveyCoordinate* coordinate, const CoordinateUnits& units, Place* place);

}  // namespace survey_engine
