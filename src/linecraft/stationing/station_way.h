// The way that stations lie along, as it is picked from features: the pieces between linked vertices.
#pragma once

#include <cstdint>
#include <optional>
#include <span>

namespace linecraft {

// Of a feature's line: the survey points that its ends are linked to; 0: none.
struct Piece {
  int32_t from = 0, to = 0;
};

// The pieces around the clicked one, up to the next linked vertex on each side. Where there is none on a
// side, its point is 0 and the pieces don't make a way.
struct Stretch {
  std::size_t first = 0, last = 0;
  int32_t from = 0, to = 0;
  bool IsWay() const { return from > 0 && to > 0; }
};
Stretch FindStretch(std::span<const Piece> pieces, std::size_t clicked);

// Where a stretch joins a way. None of a closed way, and none that runs against it.
enum class Joint { kNone, kFront, kBack };
Joint JointOf(const Stretch& stretch, int32_t wayFrom, int32_t wayTo);

enum class WayKind { kNone, kStraight, kArc, kPolyline };

}  // namespace linecraft
