// Shifts from one datum to another with parameters that people enter.
//
// Geocentric methods go through earth-centred coordinates and are exact both ways. The two by Molodensky
// follow the standard formulas (US DMA TR 8350.2) and are turned round by iteration, so that there and back
// gives the same point. The grid methods need installed grids; without one they fail instead of shifting by
// nothing.
#pragma once

#include <span>

#include "geometry/core/crs.h"

namespace geometry {

enum class ShiftMethod {
  kGeocentric,
  kMolodensky,
  kAbridgedMolodensky,
  kPositionVector,
  kCoordinateFrame,
  kNadcon,
  kHarn,
  kLongitudeRotation,
};

struct DatumShift {
  ShiftMethod method = ShiftMethod::kGeocentric;
  double dx = 0, dy = 0, dz = 0;  // metres
  double rx = 0, ry = 0, rz = 0;  // radians; kCoordinateFrame turns the axes, kPositionVector the point
  double scale = 0;               // parts per million

  // Longitudes and latitudes in radians from each system's own meridian, heights in metres (NaN stays). The
  // points are in `from` and get into `to` whichever way the parameters are used. False: a point has no
  // image.
  GEOMETRY_EXPORT bool Apply(bool forward, const Crs& from, const Crs& to, std::span<Vertex> points) const;
};

}  // namespace geometry
