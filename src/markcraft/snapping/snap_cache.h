// The points around the pointer, so that snapping needn't ask the database at each move.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace markcraft {

struct SnapPoint {
  double x = 0, y = 0;
  int32_t id = -1;
  std::size_t source = 0;  // whose point it is
  bool isEdited = false;   // its workspace is
};

struct SnapRegion {
  double x = 0, y = 0, half = -1;  // a square about its centre
  // Whether all that a snap there can reach lies inside.
  bool Covers(double atX, double atY, double tolerance) const;
};

// Nearer than the tolerance: one that is edited, if there is any, since tools can't use others. Null: none.
const SnapPoint* NearestPoint(const std::vector<SnapPoint>& points, double x, double y, double tolerance);

// How large the region is: at least, after one that held too many points, and when the pointer has left one.
// It grows again, since the next place may be less crowded.
inline double LeastHalf(double tolerance) { return 2 * tolerance; }
inline double SmallerHalf(double half, double tolerance) { return std::max(half / 4, LeastHalf(tolerance)); }
inline double NextHalf(double half, double tolerance) {
  const double largest = 50 * tolerance;
  return half > 0 ? std::clamp(half * 1.5, LeastHalf(tolerance), largest) : largest;
}

}  // namespace markcraft
