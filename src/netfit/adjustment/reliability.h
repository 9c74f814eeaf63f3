// Tests of the observations and how well the network would reveal their errors.
//
// Method: B-method of testing (Baarda 1968). With e the residuals, P the weights and Q the cofactors of the
// adjusted observations, everything follows from P - PQP and Pe, for single observations and for those that
// belong together: known stations and GPS triplets. An observation that no other one controls has no test.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Fills the results of the rows and the tests of groups. False when the reduced normal matrix is singular.
bool TestObservations(Run& run);

}  // namespace netfit
