// What describes an arc: two of its sizes, unlike each other, at most one of them an angle.
#pragma once

#include "common/constructions/constructions.h"

namespace linecraft {

using common::ArcSize;

constexpr bool IsAngle(ArcSize size) { return size == ArcSize::kAngle || size == ArcSize::kHalfAngle; }
constexpr bool MayStandTogether(ArcSize a, ArcSize b) { return a != b && !(IsAngle(a) && IsAngle(b)); }

// The text that tells why there is no arc with both values, the first of which has just been given; 0: there
// is one. Lengths are in one unit. Angles fit to everything.
int FaultOf(ArcSize given, double value, ArcSize other, double otherValue);

}  // namespace linecraft
