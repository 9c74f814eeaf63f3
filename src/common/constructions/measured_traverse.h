// A stored traverse as it was measured, for forms and reports: both must tell the same closure.
#pragma once

#include "common/values/traverse_closure.h"
#include "idl/fieldstore.h"
#include "idl/linework.h"

namespace common {

// Typing goes on at a new leg, which is none as long as it has no direction.
bool IsBlankLeg(ICOGOTraverseMeasurement* leg);

// The legs on the way to the end point, without sideshots. One that lacks its numbers ends the way: those
// before it are given, and `complete` is false but for a blank last one.
//
// Angles are carried on from the backsight's given direction, which an adjustment doesn't change.
struct MeasuredTraverse {
  std::vector<TraverseLeg> legs;
  bool complete = true;
};
MeasuredTraverse ReadMeasuredTraverse(ICOGOTraverse* traverse);

// Nothing without legs, or when start or end have no place in the traverse's survey.
std::optional<TraverseClosure> ClosureOf(ICOGOTraverse* traverse, const std::vector<TraverseLeg>& legs);

}  // namespace common
