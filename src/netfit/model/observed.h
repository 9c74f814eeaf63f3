// What the observations would be at the current coordinates.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Sets `observed` from the record's readings, reduced to what the row is about.
void TakeReading(const Run& run, Row& row);

// Fills `computed` and `residual` (observed minus computed) of every row, in the units of the design matrix:
// distances as relative changes, coordinates in metres. Needs the geometry that FillDesign leaves.
void FillObserved(Run& run);

// How much higher than the instrument a target stands, by a slope distance and the record's zenith angle:
// with the earth's curvature and the given refraction, without instrument and target heights.
double RiseOf(const Run& run, const Observation& record, double slopeDistance);

// The refraction coefficient and scale factor of a set: estimated or given.
double RefractionOf(const Run& run, uint16_t set);
double ScaleOf(const Run& run, uint16_t set);

}  // namespace netfit
