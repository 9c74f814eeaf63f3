// The input check before an adjustment. Everything is written to the run's report.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Each returns false after a message when it can't be done; findings are no failure.
bool CheckConfiguration(Run& run);  // unknowns that the observations don't determine
bool CheckObservations(Run& run);   // repeated observations against each other
void CheckAgainstApproximations(Run& run);
void CheckIdenticalObservations(Run& run);
void CheckCoincidingStations(Run& run);

}  // namespace netfit
