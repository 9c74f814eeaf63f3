#pragma once

#include "stationwork/computations/stations.h"

namespace stationwork {

// Of a computation that has results: the two points between which measurements contradict each other or known
// coordinates most, by more than measuring explains. Of a traverse it may be the height at its end.
std::u16string WhatContradicts(const Stations& stations, ComputationKind kind, bool positionOnly);

}  // namespace stationwork
