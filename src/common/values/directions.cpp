/*
 * Turns coordinate differences and mathematical angles into azimuths by subtracting the angle from
 * a quarter circle and folding the result into one turn.
 */
#include "common/values/directions.h"

#include <cmath>
#include <numbers>

namespace common {

using std::numbers::pi;

double AzimuthFromCoordinates(double x1, double y1, double x2, double y2) {
  double azimuth = pi / 2 - std::atan2(y2 - y1, x2 - x1);
  if (azimuth < 0) azimuth += 2 * pi;
  return azimuth < 2 * pi ? azimuth : 0;  // a hair west of north rounds up to the full circle
}

double MathAngleToAzimuth(double angle) {
  const double azimuth = std::fmod(pi / 2 - angle, 2 * pi);
  if (azimuth <= -pi) return azimuth + 2 * pi;
  return azimuth > pi ? azimuth - 2 * pi : azimuth;
}

double MathAngleToAzimuthGons(double angle) {
  // 100 gives 0 and is returned as 400; 250 gives -150 and so 250.
  const double azimuth = std::fmod(100 - std::fmod(angle, 400), 400);
  return azimuth <= 0 ? azimuth + 400 : azimuth;
}

}  // namespace common
