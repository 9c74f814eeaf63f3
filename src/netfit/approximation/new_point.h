// A new point in the plane from all that was measured between it and points in place.
//
// Method: a construction from the least that fixes it, then least squares with everything, directions in
// radians and distances relatively taken as equally precise. Errors of the points in place thus average out
// instead of growing from point to point.
#pragma once

#include "netfit/approximation/plane.h"

namespace netfit {

struct PointSights {
  std::vector<Sight> rays;  // bearings from points in place
  std::vector<std::vector<Sight>>
      rounds;  // readings at the new point, each round with an orientation of its own
  std::vector<Sight> distances;
};

struct NewPoint {
  PlanePoint point;
  double variance;  // of the position, for sights of variance 1
};
// None when two places fit equally well.
std::optional<NewPoint> FindPoint(const PointSights& sights);

}  // namespace netfit
