// The linearised observation equations.
//
// Coordinates are solved as displacements in a station's horizon: metres north, east, up. A coefficient is
// the change of the row's computed value by a metre; for distances, the relative change.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Fills `geometry`, `design` and `constraints` from the current unknowns.
void FillDesign(Run& run);

}  // namespace netfit
