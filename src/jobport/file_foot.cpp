/*
 * Decides how long a foot is under a given reference, and passes on lengths that are no foot
 * unchanged.
 */
#include "jobport/file_foot.h"

#include <cmath>

#include "com/ref.h"
#include "common/values/spatial_units.h"

namespace jobport {
namespace {

// The two feet differ by about 6e-7 m, so this tolerance takes both and still refuses a metre.
bool IsFoot(double metres) { return std::fabs(metres - 0.3048) < 1e-5; }

}  // namespace

double FootOf(IHostSpatialReference* reference, double otherwise) {
  const bool planar = static_cast<bool>(com::Query<IHostProjectedCoordinateSystem>(reference));
  const double metres = planar ? common::PlanarUnitFactor(reference) : 1;
  return IsFoot(metres) ? metres : otherwise;
}

double LengthOf(IHostSpatialReference* reference, double chosen) {
  return IsFoot(chosen) ? FootOf(reference, chosen) : chosen;
}

}  // namespace jobport
