// Which points have a neighbour, on plain numbers.
//
// The points lie in strips from south to north, in each from west to east, so that a question looks at the
// few that are near however many there are.
#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <vector>

namespace markcraft {

struct NearPoint {
  double x = 0, y = 0;
  double height = std::numeric_limits<double>::quiet_NaN();  // NaN: none
  double scale = 1;  // of horizontal limits, where the plane is stretched
  // Who it is; a point is no neighbour of its own. Numbers of points are unique in one dataset only.
  const void* dataset = nullptr;
  int32_t id = -1;
};

struct NearLimits {
  double horizontal = 0;           // the distance itself is near, too
  std::optional<double> vertical;  // a point without height has no neighbour then
};

class NearPoints {
 public:
  NearPoints(std::vector<NearPoint> points, const NearLimits& limits);
  bool HasNeighbour(const NearPoint& point) const;

 private:
  double StripOf(double y) const;
  bool AreNear(const NearPoint& a, const NearPoint& b) const;

  std::vector<std::vector<NearPoint>> strips_;
  NearLimits limits_;
  double south_ = 0, height_ = 1;  // of the first strip, and of each
};

}  // namespace markcraft
