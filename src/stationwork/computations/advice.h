// What people hear about a computation that lacks something, and what they can do about it. Empty: nothing.
#pragma once

#include <string>

#include "stationwork/computations/stations.h"

namespace stationwork {

// Of one that the engine has found incomplete.
std::u16string HowToComplete(const Stations& stations, ComputationKind kind, ComputationParts* parts);

// Of a valid one: a known point or direction that was left out, or the value that has cost points their
// heights.
std::u16string WhatWasLeftOut(const Stations& stations, ComputationKind kind, ComputationParts* parts,
                              bool positionOnly);

// Of a valid one whose coordinates are stored. A point with a given or constructed coordinate gets a second
// one by a sight without its mark, by a free station, or as what an adjustment doesn't hold. Their mean
// counts then, and a given one without accuracy has no weight in it. So does one that was measured in another
// computation; that is told when both can't be the same point. Of the points that move this is the one that
// moves most.
std::u16string WhatHasMoved(const Stations& stations, ComputationKind kind, ISurveyObject* computation);

}  // namespace stationwork
