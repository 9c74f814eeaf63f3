// Directions. An azimuth starts at grid north and runs clockwise, a mathematical angle starts at +x (east)
// and runs counter-clockwise. Radians where not said otherwise; 400 gons are a circle.
#pragma once

namespace common {

// In [0, 2 pi). Equal points give pi/2.
double AzimuthFromCoordinates(double x1, double y1, double x2, double y2);
inline double AzimuthFromCoordinatePairs(const double (&from)[2], const double (&to)[2]) {
  return AzimuthFromCoordinates(from[0], from[1], to[0], to[1]);
}

// Both ways; in (-pi, pi].
double MathAngleToAzimuth(double angle);
// Both ways; in (0, 400]. Keeps NaN.
double MathAngleToAzimuthGons(double angle);

inline constexpr double kGonsPerRadian = 63.66197723675813;

}  // namespace common
