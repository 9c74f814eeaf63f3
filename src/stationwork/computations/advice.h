// What people hear about a computation that lacks something, and what they can do about it. Empty: nothing.
#pragma once

#include <string>

#include "stationwork/computations/stations.h"

namespace stationwork {

// Of one that the engine has found incomplete.
std::u16string HowToComplete(const Stations& stations, ComputationKind kind, ComputationParts* parts);

// Of any other: a known point or direction that was left out, or the value that has cost points their
// heights.
std::u16string WhatWasLeftOut(const Stations& stations, ComputationKind kind, ComputationParts* parts,
                              bool positionOnly);

// Of a valid one: the points that nothing places, since their sights lack a distance or an angle.
std::u16string WhatHasNoPlace(const Stations& stations, ComputationParts* parts);

}  // namespace stationwork
