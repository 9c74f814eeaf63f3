// Tests of GPS triplets that show what earth-centred components hide.
#pragma once

#include "netfit/algebra/dense.h"
#include "netfit/state.h"

namespace netfit {

// The triplet's test in the horizon of its first station: north, east, up. `np` and `weighted` are the
// triplet's part of P - PQP and of the weighted residuals.
TripletTest TestComponents(const Run& run, uint32_t row, const Matrix3& np, const Vector3& weighted);

// Height and horizontal networks take the missing coordinates from the input. Warns of the stations whose
// approximate ones the GPS differences contradict.
void WarnOfApproximations(const Run& run);

}  // namespace netfit
