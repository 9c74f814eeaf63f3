/*
 * Turns the covariance of a position into ellipse axes by the closed form for the eigenvalues of a
 * 2×2 matrix, once the cofactors are scaled to map units. AngularScale provides that scale where
 * map units are angles.
 */
#include "markcraft/renderer/error_ellipse.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace markcraft {

std::optional<Ellipse> ErrorEllipse(const Accuracy& accuracy, AxisScale scale) {
  if (!(accuracy.qxx >= 0) || !(accuracy.qyy >= 0) || !std::isfinite(accuracy.qxy)) return std::nullopt;
  // A covariance can't exceed this. With qxx 4 and qyy 9 the limit is 6, so a qxy of 7 becomes 6,
  // and at scale 1 the minor axis shrinks to 0.
  const double limit = std::sqrt(accuracy.qxx * accuracy.qyy);
  const double xx = accuracy.qxx * scale.east * scale.east;
  const double yy = accuracy.qyy * scale.north * scale.north;
  const double xy = std::clamp(accuracy.qxy, -limit, limit) * scale.east * scale.north;
  const double spread = std::hypot(xx - yy, 2 * xy);
  const double m0 = accuracy.m0 > 0 ? accuracy.m0 : 1;
  return Ellipse{m0 * std::sqrt((xx + yy + spread) / 2), m0 * std::sqrt(std::max(xx + yy - spread, 0.0) / 2),
                 std::atan2(2 * xy, xx - yy) / 2};
}

// The quarter of a meridian by the series in the third flattening n.
AngularScale::AngularScale(double halfCircle, double semiMajorAxis, double flattening)
    : halfCircle_(halfCircle), eccentricity_((2 - flattening) * flattening) {
  const double n = flattening / (2 - flattening), n2 = n * n;
  const double quarter = semiMajorAxis * std::numbers::pi / 2 * (1 + n2 / 4 + n2 * n2 / 64) / (1 + n);
  perMetre_ = halfCircle / 2 / quarter;
}

std::optional<AxisScale> AngularScale::At(double latitude) const {
  constexpr double kNearPole = 0.1;
  const double pole = halfCircle_ / 2;
  // The cosine below goes to 0 at the pole. In degrees, latitudes closer than 9 to 90 are refused.
  if (std::abs(std::abs(latitude) - pole) < kNearPole * pole) return std::nullopt;
  const double angle = latitude * std::numbers::pi / halfCircle_, sine = std::sin(angle);
  return AxisScale{perMetre_ * std::sqrt(1 - sine * sine * eccentricity_) / std::cos(angle), perMetre_};
}

}  // namespace markcraft
