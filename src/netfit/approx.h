// Approximate coordinates from the observations.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Computes latitude, longitude and height of `run.stations` and writes the report.
bool ComputeApproximations(Run& run);

}  // namespace netfit
