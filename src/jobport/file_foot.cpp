#include "jobport/file_foot.h"

#include <cmath>

#include "com/ref.h"
#include "common/values/spatial_units.h"

namespace jobport {

double FootOf(IHostSpatialReference* reference) {
  if (!com::Query<IHostProjectedCoordinateSystem>(reference)) return 0;
  const double metres = common::PlanarUnitFactor(reference);
  return std::fabs(metres - 0.3048) < 1e-5 ? metres : 0;
}

}  // namespace jobport
