/*
 * Finds out whether a point has another within the limits, without comparing all pairs. The
 * constructor sorts the points into strips by y, ordered by x within each; HasNeighbour visits the
 * strips its reach touches and leaves exact distances and heights to AreNear.
 */
#include "markcraft/doubles/near_points.h"

#include <algorithm>
#include <cmath>

namespace markcraft {

namespace {

// Typed and projected numbers have rounding in their last digits, which decides about "just near" otherwise.
constexpr double kRounding = 1e-7;

}  // namespace

NearPoints::NearPoints(std::vector<NearPoint> points, const NearLimits& limits) : limits_(limits) {
  std::erase_if(points, [](const NearPoint& point) { return !std::isfinite(point.x + point.y); });
  if (points.empty()) return;
  const auto [lowest, highest] = std::ranges::minmax(points, {}, &NearPoint::y);
  const double even = (highest.y - lowest.y) / std::sqrt(static_cast<double>(points.size()));
  south_ = lowest.y;
  // A strip is at least as high as the limit, so that few are visited, and high enough to keep
  // their number near the square root of the point count: 10,000 points over 5,000 m get strips of
  // 50 m.
  height_ = std::max({limits.horizontal + kRounding, even, kRounding});
  strips_.resize(static_cast<std::size_t>(StripOf(highest.y)) + 1);
  for (const NearPoint& point : points) strips_[StripOf(point.y)].push_back(point);
  for (std::vector<NearPoint>& strip : strips_) std::ranges::sort(strip, {}, &NearPoint::x);
}

double NearPoints::StripOf(double y) const { return std::floor((y - south_) / height_); }

bool NearPoints::AreNear(const NearPoint& a, const NearPoint& b) const {
  if (a.id == b.id && a.dataset == b.dataset) return false;
  if (std::hypot(a.x - b.x, a.y - b.y) > limits_.horizontal * a.scale + kRounding) return false;
  return !limits_.vertical || std::abs(a.height - b.height) <= *limits_.vertical + kRounding;
}

bool NearPoints::HasNeighbour(const NearPoint& point) const {
  const double reach = limits_.horizontal * point.scale + kRounding;
  if (strips_.empty() || !std::isfinite(point.x + point.y)) return false;
  // Clamped as doubles before indexing, since the reach may extend beyond the first or last strip.
  const double last = std::min(StripOf(point.y + reach), static_cast<double>(strips_.size() - 1));
  for (double strip = std::max(StripOf(point.y - reach), 0.0); strip <= last; ++strip) {
    const std::vector<NearPoint>& points = strips_[strip];
    auto other = std::ranges::lower_bound(points, point.x - reach, {}, &NearPoint::x);
    for (; other != points.end() && other->x <= point.x + reach; ++other) {
      if (AreNear(point, *other)) return true;
    }
  }
  return false;
}

}  // namespace markcraft
