// Precision of the observations before the adjustment, and their weights.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Fills `sd` of every row and `weights`; needs the geometry that FillDesign leaves. With `holdKnown` the
// known coordinates of a constrained network are held instead of weighted. False when a GPS record can't be
// weighted.
bool FillWeights(Run& run, bool holdKnown);

}  // namespace netfit
