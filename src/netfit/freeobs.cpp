/*
 * Reports this adjustment as not implemented and returns Error's result.
 */
#include "netfit/freeobs.h"

namespace netfit {

bool AdjustFreeObservations(Run& run) { return Error(run, "adjfreeobs", Text::NotImplemented); }

}  // namespace netfit
