// Report of the approximate coordinates: what couldn't be computed and how well the known stations fit.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "netfit/approximation/heights.h"
#include "netfit/state.h"

namespace netfit {

struct KnownStationFit {
  std::vector<uint32_t> positions, heights;  // that the transformations rest on
  struct Difference {                        // known minus transformed
    std::optional<PlanePoint> plane;
    std::optional<double> height;
  };
  std::map<uint32_t, Difference> differences;
};

// False after a message when the report can't be written.
bool WriteApproximationReport(Run& run, const KnownStationFit& fit, const std::vector<Approximate>& stations);

}  // namespace netfit
