#include "jobport/file_foot.h"

#include <cmath>

#include "com/ref.h"
#include "common/values/spatial_units.h"
#include "jobport/core/job.h"

namespace jobport {

double FootOf(IHostSpatialReference* reference) {
  const bool planar = static_cast<bool>(com::Query<IHostProjectedCoordinateSystem>(reference));
  const double metres = planar ? common::PlanarUnitFactor(reference) : 1;
  return std::fabs(metres - 0.3048) < 1e-5 ? metres : kUSSurveyFoot;
}

}  // namespace jobport
