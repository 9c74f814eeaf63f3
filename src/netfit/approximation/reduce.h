// What a record's distance and zenith angle say without coordinates: with the given scale factors and
// refraction coefficients, on a sphere.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Between the verticals of both stations; a slope distance is reduced with the zenith angle of its record.
double HorizontalDistance(const Run& run, const Observation& record);

// From station to station, instrument and target heights included, for a distance that may be another's.
double TrigHeight(const Run& run, const Observation& record, double slopeDistance);
inline double TrigHeight(const Run& run, const Observation& record) {
  return TrigHeight(run, record, record.value[1] * run.settings.scale[record.set[1]]);
}

}  // namespace netfit
