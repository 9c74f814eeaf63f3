// The order in which stations are eliminated, which decides how much of the normal matrix fills up.
//
// Method: minimum degree on the quotient graph of the stations with approximate degrees (Amestoy, Davis and
// Duff 1996), then a postorder of the elimination tree, so that stations with the same neighbours follow each
// other.
#pragma once

#include "netfit/state.h"

namespace netfit {

// `neighbours` by node from 0, in both directions, without repetitions. Returns the nodes, first eliminated
// first.
std::vector<uint32_t> MinimumDegreeOrder(std::vector<std::vector<uint32_t>> neighbours);

// Brings the active stations of the run into such an order.
void OrderStations(Run& run);

}  // namespace netfit
