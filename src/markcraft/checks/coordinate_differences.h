// How far the coordinates of a point lie from the one that counts, in metres.
#pragma once

#include <optional>

#include "common/values/weighted_mean.h"

namespace markcraft {

// In metres. A limit that isn't set isn't checked.
struct DifferenceLimits {
  std::optional<double> horizontal, vertical;
};

// How long the units of a spatial reference are at a place.
struct MetresPerUnit {
  double east = 1, north = 1, up = 1;
  double turn = 0;  // the whole circle of longitudes in their unit
};

// What isn't known of both has no difference. East and north are checked one by one; the limit itself is
// within.
struct Difference {
  std::optional<double> east, north, up;
  bool eastExceeds = false, northExceeds = false, upExceeds = false;

  bool Exceeds() const { return eastExceeds || northExceeds || upExceeds; }
};

// Both in the same reference.
Difference Compare(const common::CoordinateValues& reference, const common::CoordinateValues& other,
                   const MetresPerUnit& units, const DifferenceLimits& limits);

}  // namespace markcraft
