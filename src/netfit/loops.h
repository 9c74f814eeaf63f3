// Closed loops of the network and their misclosures.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Appends the loops of GPS differences and height differences to `found`; the report lists those of
// directions and zenith angles, too.
bool ComputeLoops(Run& run, std::vector<Adjora::_LOOP_RESULT>& found);

}  // namespace netfit
