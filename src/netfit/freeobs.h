// Stations that hang on a single record: computed from it after the network, on which they have no influence.
#pragma once

#include "netfit/state.h"

namespace netfit {

bool AdjustFreeObservations(Run& run);

}  // namespace netfit
