// Points that lie elsewhere than people believe.
#pragma once

#include "stationwork/computations/stations.h"

namespace stationwork {

// Once the coordinates are stored. A point with a given or constructed coordinate gets a second one by a
// sight without its mark, by a free station, or as what an adjustment doesn't hold. Their mean counts then: a
// given one without accuracy has no weight in it, one with an accuracy holds the point back from where it was
// measured. One that was measured in another computation counts, too; that is told when both can't be the
// same point. The worst of these points is named. `mayMoveBack`: once others are computed that place it, too.
// `contradict` becomes true when it lies between two places, one of which has to go.
std::u16string WhatHasMoved(const Stations& stations, ComputationKind kind, ISurveyObject* computation,
                            bool* mayMoveBack, bool* contradict);

}  // namespace stationwork
