/*
 * Tells whether a square still serves a pointer position, and picks the point to snap to.
 */
#include "markcraft/snapping/snap_cache.h"

#include <cmath>
#include <utility>

namespace markcraft {

bool SnapRegion::Covers(double atX, double atY, double tolerance) const {
  return std::max(std::abs(atX - x), std::abs(atY - y)) + tolerance <= half;
}

const SnapPoint* NearestPoint(const std::vector<SnapPoint>& points, double x, double y, double tolerance) {
  const SnapPoint* nearest = nullptr;
  std::pair best(true, tolerance);  // of another workspace, distance
  for (const SnapPoint& point : points) {
    // False sorts before true: with a tolerance of 2 an edited point at 1.9 beats another at 0.1.
    const std::pair rank(!point.isEdited, std::hypot(point.x - x, point.y - y));
    if (rank.second >= tolerance || rank >= best) continue;
    best = rank;
    nearest = &point;
  }
  return nearest;
}

}  // namespace markcraft
