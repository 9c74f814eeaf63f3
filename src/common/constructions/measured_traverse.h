// A stored traverse as it was measured, for forms and reports: both must tell the same closure.
#pragma once

#include "com/ref.h"
#include "common/constructions/constructions.h"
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

// In the traverse's survey. Nothing if the traverse itself has placed its end: it would close on that always.
std::optional<Vec> KnownEndOf(ICOGOTraverse* traverse);
// Nothing without legs, or when start or end have no known place.
std::optional<TraverseClosure> ClosureOf(ICOGOTraverse* traverse, const std::vector<TraverseLeg>& legs);

// The backsight at the start of a traverse with angles, or the foresight at its end: a direction that is
// given to a point. As long as nobody gives another one, it is what the points' places say. Radians.
struct TraverseSight {
  com::Ref<ISurveyPoint> target;
  com::Ref<ISimpleMeasurement> measurement;
  std::optional<double> azimuth;  // between the places, as it would have to be given
  std::optional<double> aside;    // how far the given one is turned against it
  // Whether one of the two points has got another place since the direction was given, or taken from them.
  bool hasMoved = false;

  // Whether the direction is as the places have it, or was before the survey's rotation changed by `turned`.
  bool IsFromPoints(double turned = 0) const;
};
TraverseSight ReadSight(ICOGOTraverse* traverse, bool back);

}  // namespace common
