/*
 * Tells whether two sizes can belong to one arc, by the limits a circle sets: the chord is shorter
 * than its arc, no chord exceeds the diameter, no arc the circumference.
 */
#include "linecraft/curves/curve_sizes.h"

#include "linecraft/resource_ids.h"

namespace linecraft {

int FaultOf(ArcSize given, double value, ArcSize other, double otherValue) {
  constexpr double kCircle = 2 * std::numbers::pi;
  using enum ArcSize;
  if (given == kArc && other == kChord) return value > otherValue ? 0 : IDS_ARC_ABOVE_CHORD;
  // Equality, a full circle, passes. With radius 1, an arc of 7 fails against about 6.28.
  if (given == kArc && other == kRadius) return value <= kCircle * otherValue ? 0 : IDS_ARC_BELOW_CIRCLE;
  if (given == kChord && other == kArc) return value < otherValue ? 0 : IDS_CHORD_BELOW_ARC;
  if (given == kChord && other == kRadius) return value <= 2 * otherValue ? 0 : IDS_CHORD_WITHIN_CIRCLE;
  if (given == kRadius && other == kArc) return kCircle * value >= otherValue ? 0 : IDS_RADIUS_ABOVE_ARC;
  if (given == kRadius && other == kChord) return 2 * value >= otherValue ? 0 : IDS_RADIUS_ABOVE_CHORD;
  return 0;
}

}  // namespace linecraft
