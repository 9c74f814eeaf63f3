// Closed loops of the network and their misclosures.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Finds the loops of GPS differences, directions, height differences and zenith angles, each kind by itself,
// and writes them to the run's report. `found` gets those of GPS and height differences.
void ComputeLoops(const Run& run, CLoopResultsPtrArray& found);

}  // namespace netfit
