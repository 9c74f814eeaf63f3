/*
 * Computes nothing: raises the not-implemented error and returns its result.
 */
#include "netfit/approx.h"

namespace netfit {

bool ComputeApproximations(Run& run) { return Error(run, "approxcomp", Text::NotImplemented); }

}  // namespace netfit
