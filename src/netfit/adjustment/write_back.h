// Results into the caller's records, after a successful run.
#pragma once

#include "netfit/state.h"

namespace netfit {

void WriteResults(const Run& run, Adjora::_STATISTICS& statistics);

// Of an approximate-coordinates run, also into the set-up, from which the next adjustment starts.
void WriteApproximations(const Run& run, Setup& setup);

}  // namespace netfit
