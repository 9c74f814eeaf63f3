#pragma once

#include "stationwork/computations/stations.h"

namespace stationwork {

// Of a computation that has results: the two points between which measurements contradict each other or known
// coordinates most, by more than measuring explains. It may also be the height at the end of a traverse, or a
// point that measurements place twice.
std::u16string WhatContradicts(const Stations& stations, ComputationKind kind, bool positionOnly);

}  // namespace stationwork
