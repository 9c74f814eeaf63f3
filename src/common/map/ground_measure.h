#pragma once

#include "common/values/weighted_mean.h"
#include "idl/host_spatial_reference.h"

namespace common {

// Lengths on the ground, in metres, near positions in some spatial reference. Between longitudes and
// latitudes on a sphere of 6371007 m (that of the earth's area), which is 0.5% off at most.
struct GroundMeasure {
  double metres = 1;    // a unit of a projected reference
  double radians = 0;   // a unit of a geographic one; 0: it is projected
  double mercator = 0;  // the earth's radius in Web Mercator, whose units shrink to the poles; 0: another one

  double Distance(double x0, double y0, double x1, double y1) const;
  double MetresPerUnit(double y) const;  // along x, as a map's scale takes it
  // Half the size of a box around a place at `y` that surely holds all that lies within `distance`.
  void Reach(double distance, double y, double* dx, double* dy) const;
};

// E_FAIL: the reference has no unit; a unit then counts as a metre.
HRESULT GetGroundMeasure(IHostSpatialReference* reference, GroundMeasure* measure);

// Metres from which people are told that a point lies elsewhere than they believe. Less is what measuring and
// rounding leave.
inline constexpr double kWorthTelling = 0.01;

// In metres, along the ground and in height, as far as both have these.
double DistanceBetween(const CoordinateValues& a, const CoordinateValues& b,
                       IHostSpatialReference* reference);

}  // namespace common
