// What the observations would be at the current coordinates.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Sets `observed` from the record's readings, reduced to what the row is about.
void TakeReading(const Run& run, Row& row);

// Fills `computed` and `residual` (observed minus computed) of every row, in the units of the design matrix:
// distances as relative changes, coordinates in metres. Needs the geometry that FillDesign leaves.
void FillObserved(Run& run);

// The refraction coefficient and scale factor of a set: estimated or given.
double RefractionOf(const Run& run, uint16_t set);
double ScaleOf(const Run& run, uint16_t set);

}  // namespace netfit
