// The adjustment: solution, precision and tests of a prepared run.
//
// Method: Gauss-Newton. Units: coordinates are corrected in metres, other unknowns in their own unit, scale
// factors relatively. Residuals come from the last linear step, not from the updated coordinates: latitudes
// in radians resolve a nanometre only, which isn't enough for the tests of tightly held stations.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Design matrix, weights and computed observations at the current unknowns.
bool Linearise(Run& run);

// Forms and factorises the normal equations. Returns the unknowns that
// observations and known coordinates leave open, each judged with those
// before it taken out; only when there is none can the equations be solved.
std::vector<uint32_t> FactoriseNormal(Run& run);

// Solves by repeated linearisation until the corrections are small, estimates
// variance components if asked, and computes precision, reliability and test
// values. A design is only factorised. Every failure has its message.
bool Adjust(Run& run);

// What an unknown that nothing determines stands for: "Singularity in height of station P".
std::string DescribeSingular(const Run& run, uint32_t unknown);

// Whether precision rests on the estimated variance factor, as the settings have it.
bool UsesEstimatedFactor(const Run& run);

// For networks whose known coordinates are to keep their values: the solution that holds them, and its
// precision. The residuals and tests stay those of Adjust.
bool HoldKnownStations(Run& run);

// Turns residuals and other relative values of distances into metres and `computed` into the adjusted
// observation. Once per run, at its end.
void FinishObservations(Run& run);

}  // namespace netfit
