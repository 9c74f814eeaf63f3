// The place of a station from sights to known points: a resection from directions alone, a free station from
// directions and distances.
//
// The network adjustment finds the place with its covariance C. With the directions' weights p and the change
// a = (-dN, dE) / D² of each azimuth by the station's place, h = sum(p a) / sum(p), the orientation has the
// variance 1 / sum(p) + h C h' and the covariance h C with the place, as the solution of all unknowns at once
// would give.
#pragma once

#include <vector>

#include "survey_engine/core/tacheometry.h"

namespace survey_engine {

struct StationFit {
  Station station;
  Orientation orientation;
  std::vector<int> outliers;         // sights that the tests reject, by number
  bool areOutliersFound = false;     // else one of them is, which can't be told
  bool fitsOrdinaryControl = false;  // there would be none if that was known to 2 cm only
};

// A benchmark whose place nobody knows.
struct KnownHeight {
  const Sight* sight;
  double height;
};

// Known points count as exact as long as the sights fit them, else with the `deviations` of their places in
// each direction, one for each sight.
//
// The heights of the targets give the station's, and those of `benchmarks` with a measured distance. Throws
// Trouble about point 0, the station; of a misplaced target (Problem::kMisplaced) about that, by the caller's
// number.
StationFit FitStation(const Station& station, std::span<const KnownSight> sights, bool withDistances,
                      std::span<const KnownHeight> benchmarks = {}, std::span<const double> deviations = {});

}  // namespace survey_engine
