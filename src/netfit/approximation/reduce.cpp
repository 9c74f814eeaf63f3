/*
 * Derives horizontal distances and station-to-station height differences from single records, by
 * their scales, refraction coefficients and heights of instrument and target.
 */
#include "netfit/approximation/reduce.h"

#include <cmath>

#include "netfit/model/observed.h"

namespace netfit {

using geodesy::kEarthRadius;
using geodesy::kPi;

double HorizontalDistance(const Run& run, const Observation& record) {
  const double slope =
      record.value[1] * run.settings.scale[record.Has(1, Kind::Distance) ? record.set[1] : 0];
  if (!record.IsUsed(2, Kind::ZenithAngle)) return slope;
  const double zenith = record.value[2] > kPi ? 2 * kPi - record.value[2] : record.value[2];  // second face
  const double k = run.settings.refraction[record.set[2]];
  // With k = 0 and a slope of 0.002 earth radii, the zenith angle is lessened by 0.001 rad before
  // the sine.
  return slope * std::sin(zenith - (1 - k) * slope / (2 * kEarthRadius));
}

double TrigHeight(const Run& run, const Observation& record, double slope) {
  return RiseOf(run, record, slope) + record.instrumentHeight - record.targetHeight;
}

}  // namespace netfit
