/*
 * Answers each check with a not-implemented message through Error; the first two functions return
 * its result, the other three drop it and return nothing.
 */
#include "netfit/inputcheck.h"

namespace netfit {

bool CheckConfiguration(Run& run) { return Error(run, "checkdesign", Text::NotImplemented); }

bool CheckObservations(Run& run) { return Error(run, "checkinputobs", Text::NotImplemented); }

void CheckAgainstApproximations(Run& run) { Error(run, "checkobsapprox", Text::NotImplemented); }

void CheckIdenticalObservations(Run& run) { Error(run, "checkidentobs", Text::NotImplemented); }

void CheckCoincidingStations(Run& run) { Error(run, "checkcoincide", Text::NotImplemented); }

}  // namespace netfit
