// Variance components: how much too good or too bad the precision of groups of observations was given.
//
// Method: each group's sum of weighted squared residuals over its redundancy (Foerstner 1979), repeated with
// the weights it leads to until the factors stay near 1.
#pragma once

#include "netfit/state.h"

namespace netfit {

void SetUpVarianceGroups(Run& run);

// Estimates every group's factor from the rows' residuals and redundancy and multiplies it into the group's
// total. Whether the factors of the chosen mode are still too far from 1.
bool EstimateVariances(Run& run);
// The estimates alone, from redundancy numbers that are at hand.
void SumVariances(Run& run);

// Divides the weights by the factors of their groups.
void RescaleWeights(Run& run);

}  // namespace netfit
