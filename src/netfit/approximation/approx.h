// Approximate coordinates from the observations.
//
// Method: a figure is built in a plane of its own and fitted to the known stations by a similarity
// transformation; those that don't fit are left out. From there, and from known stations that the figure
// didn't reach, further ones are placed. Heights likewise, with a shift. Accuracy: that of the observations,
// growing with the number of stations in between.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Computes latitude, longitude and height of `run.stations`, as far as
// the observations reach, except known ones, and writes the report.
bool ComputeApproximations(Run& run);

}  // namespace netfit
