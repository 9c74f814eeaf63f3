#include "markcraft/doubles/near_points.h"

#include <algorithm>
#include <cmath>

namespace markcraft {

namespace {

// Typed and projected numbers have rounding in their last digits, which decides about "just near" otherwise.
constexpr double kRounding = 1e-7;

}  // namespace

NearPoints::NearPoints(std::vector<NearPoint> points, const NearLimits& limits)
    : points_(std::move(points)), limits_(limits) {
  std::erase_if(points_, [](const NearPoint& point) { return !std::isfinite(point.x + point.y); });
  if (points_.empty()) return;
  const auto [lowest, highest] = std::ranges::minmax(points_, {}, &NearPoint::y);
  const double even = (highest.y - lowest.y) / std::sqrt(static_cast<double>(points_.size()));
  height_ = std::max({limits.horizontal + kRounding, even, kRounding});
  std::ranges::sort(points_, [&](const NearPoint& a, const NearPoint& b) {
    return std::pair(StripOf(a.y), a.x) < std::pair(StripOf(b.y), b.x);
  });
}

double NearPoints::StripOf(double y) const { return std::floor(y / height_); }

bool NearPoints::AreNear(const NearPoint& a, const NearPoint& b) const {
  if (a.id == b.id && a.dataset == b.dataset) return false;
  if (std::hypot(a.x - b.x, a.y - b.y) > limits_.horizontal + kRounding) return false;
  return !limits_.vertical || std::abs(a.height - b.height) <= *limits_.vertical + kRounding;
}

bool NearPoints::HasNeighbour(const NearPoint& point) const {
  const double reach = limits_.horizontal + kRounding;
  if (!std::isfinite(point.x + point.y)) return false;
  const double first = StripOf(point.y - reach), last = StripOf(point.y + reach);
  for (int i = 0; i < 3 && first + i <= last; ++i) {  // a strip is at least as high as the reach
    const double strip = first + i;
    auto other = std::ranges::lower_bound(points_, std::pair(strip, point.x - reach), {},
                                          [&](const NearPoint& p) { return std::pair(StripOf(p.y), p.x); });
    for (; other != points_.end() && StripOf(other->y) == strip && other->x <= point.x + reach; ++other) {
      if (AreNear(point, *other)) return true;
    }
  }
  return false;
}

}  // namespace markcraft
