// The four runs: which steps, in which order. Each writes
// its messages itself and returns false when a step failed.
#pragma once

#include "netfit/state.h"

namespace netfit {

bool RunAdjustment(Run& run);
bool RunInputCheck(Run& run);
bool RunApproximations(Run& run);
bool RunLoops(Run& run, CLoopResultsPtrArray& found);

}  // namespace netfit
