// The input check before an adjustment. Everything is written to the run's report; findings are no failure.
#pragma once

#include "netfit/state.h"

namespace netfit {

void CheckConfiguration(Run& run);       // unknowns that the observations don't determine
void CheckObservations(const Run& run);  // repeated observations against each other
void CheckAgainstApproximations(const Run& run);
void CheckIdenticalObservations(const Run& run);
void CheckCoincidingStations(const Run& run);

}  // namespace netfit
