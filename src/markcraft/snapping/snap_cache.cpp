#include "markcraft/snapping/snap_cache.h"

#include <cmath>

namespace markcraft {

bool SnapRegion::Covers(double atX, double atY, double tolerance) const {
  return std::max(std::abs(atX - x), std::abs(atY - y)) + tolerance <= half;
}

const SnapPoint* NearestPoint(const std::vector<SnapPoint>& points, double x, double y, double tolerance) {
  const SnapPoint* nearest = nullptr;
  for (const SnapPoint& point : points) {
    const double distance = std::hypot(point.x - x, point.y - y);
    if (distance >= tolerance) continue;
    tolerance = distance;
    nearest = &point;
  }
  return nearest;
}

}  // namespace markcraft
