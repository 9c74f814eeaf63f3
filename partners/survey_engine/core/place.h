// Places in the plane and directions between them. Lengths are metres; azimuths radians, clockwise from grid
// north.
#pragma once

#include <cmath>
#include <numbers>
#include <optional>

namespace survey_engine {

struct Place {
  double east = 0, north = 0;
  std::optional<double> height;
};

inline double Square(double value) { return value * value; }

inline double Distance(const Place& a, const Place& b) {
  return std::hypot(b.east - a.east, b.north - a.north);
}

inline double Azimuth(const Place& from, const Place& to) {
  return std::atan2(to.east - from.east, to.north - from.north);
}

// As a direction is written, [0, 2 pi), and as a difference of two, (-pi, pi].
inline double FullCircle(double angle) {
  constexpr double kCircle = 2 * std::numbers::pi;
  const double inside = angle - kCircle * std::floor(angle / kCircle);
  return inside < kCircle ? inside : 0;
}
inline double Difference(double angle) {
  const double full = FullCircle(angle);
  return full > std::numbers::pi ? full - 2 * std::numbers::pi : full;
}

// Whether two directions are half a circle apart, as readings in both faces are. Near targets may be some
// centimetres off.
inline bool AreOpposite(double a, double b) { return std::abs(Difference(a - b)) > std::numbers::pi - 0.03; }

}  // namespace survey_engine
