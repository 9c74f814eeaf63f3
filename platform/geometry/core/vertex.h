// Positions and vertices, the numbers that everything here is made of.
#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <numbers>

#if defined(GEOMETRY_BUILDING)
#define GEOMETRY_EXPORT __attribute__((visibility("default")))
#else
#define GEOMETRY_EXPORT
#endif

namespace geometry {

inline constexpr double kPi = std::numbers::pi;
inline constexpr double kMissing = std::numeric_limits<double>::quiet_NaN();

struct Vec {
  double x = 0, y = 0;

  friend Vec operator+(Vec a, Vec b) { return {a.x + b.x, a.y + b.y}; }
  friend Vec operator-(Vec a, Vec b) { return {a.x - b.x, a.y - b.y}; }
  friend Vec operator*(Vec a, double factor) { return {a.x * factor, a.y * factor}; }
  friend bool operator==(Vec, Vec) = default;
};
inline double Dot(Vec a, Vec b) { return a.x * b.x + a.y * b.y; }
inline double Cross(Vec a, Vec b) { return a.x * b.y - a.y * b.x; }  // positive when b lies left of a
inline double Norm(Vec a) { return std::hypot(a.x, a.y); }
inline double AngleOf(Vec a) { return std::atan2(a.y, a.x); }
inline Vec Direction(double angle) { return {std::cos(angle), std::sin(angle)}; }
inline Vec LeftOf(Vec a) { return {-a.y, a.x}; }

// Into [0, 2 pi).
inline double FoldAngle(double angle) {
  const double folded = std::fmod(angle, 2 * kPi);
  return folded < 0 ? folded + 2 * kPi : folded;
}

struct Vertex {
  double x = kMissing, y = kMissing;
  double z = kMissing;  // height; NaN: none
  int32_t id = 0;       // 0: none

  Vec at() const { return {x, y}; }
  void MoveTo(Vec to) {
    x = to.x;
    y = to.y;
  }
  bool IsEmpty() const { return std::isnan(x) || std::isnan(y); }
};

// How near two computed positions must be to count as one: rounding of coordinates of this size, and a
// billionth of what is being looked at.
inline double Tolerance(Vec at, double size) {
  return 16 * std::numeric_limits<double>::epsilon() * (std::abs(at.x) + std::abs(at.y)) + 1e-10 * size;
}

}  // namespace geometry
