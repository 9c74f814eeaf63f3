// Precision of the observations before the adjustment, and their weights.
//
// Method: each observation's constant and distance-dependent terms, with the centring and height errors of
// instrument and target propagated into it. Weights are inverse variances in the units of the design matrix:
// 1/rad², 1/m², and for distances the square of length over standard deviation. GPS triplets with
// correlations have a 3 x 3 block.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Fills `sd` of every row and `weights`; needs the geometry that FillDesign leaves. With `holdKnown` the
// known coordinates of a constrained network are held instead of weighted. False when a GPS record can't be
// weighted.
bool FillWeights(Run& run, bool holdKnown);

}  // namespace netfit
