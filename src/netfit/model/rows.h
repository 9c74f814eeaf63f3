// The scalar observations of a run, from the records.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Makes a row of every element that can be used in this dimension, switches the others off with a warning per
// case, and lists the active stations and known stations.
void BuildRows(Run& run);

}  // namespace netfit
