// Points that lie elsewhere than people believe.
#pragma once

#include "stationwork/computations/stations.h"

namespace stationwork {

// Once the coordinates are stored. A point with a given or constructed coordinate gets a second one by a
// sight without its mark, by a free station, or as what an adjustment doesn't hold. Their mean counts then,
// and a given one without accuracy has no weight in it. So does one that was measured in another computation;
// that is told when both can't be the same point. Of the points that move this is the one that moves most.
// `mayMoveBack`: once others are computed that place it, too.
std::u16string WhatHasMoved(const Stations& stations, ComputationKind kind, ISurveyObject* computation,
                            bool* mayMoveBack);

}  // namespace stationwork
