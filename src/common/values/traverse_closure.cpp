/*
 * Carries azimuths from leg to leg, and subtracts the legs from the known offsets to find the gap
 * that is left.
 */
#include "common/values/traverse_closure.h"

#include <cmath>
#include <numbers>

namespace common {

// Adding pi looks back along the leg before: from azimuth 0, an angle of pi/2 gives 3 pi/2.
std::vector<double> CarryAzimuths(double first, std::span<const double> angles) {
  std::vector<double> azimuths = {first};
  for (const double angle : angles)
    azimuths.push_back(std::fmod(azimuths.back() + std::numbers::pi + angle, 2 * std::numbers::pi));
  return azimuths;
}

TraverseClosure CloseTraverse(std::span<const TraverseLeg> legs, double eastToEnd, double northToEnd) {
  constexpr double kClosed = 1e-10;
  TraverseClosure closure = {.east = eastToEnd, .north = northToEnd};
  for (const TraverseLeg& leg : legs) {
    closure.east -= std::sin(leg.azimuth) * leg.distance;
    closure.north -= std::cos(leg.azimuth) * leg.distance;
    closure.length += leg.distance + leg.bend;
  }
  closure.distance = std::hypot(closure.east, closure.north);
  // With east as the first argument, 0 is north and angles grow clockwise.
  closure.direction = std::atan2(closure.east, closure.north);
  if (closure.direction < 0) closure.direction += 2 * std::numbers::pi;
  // A gap within kClosed counts as none, so rounding doesn't produce a huge ratio.
  if (closure.distance > kClosed && closure.length != 0) closure.ratio = closure.length / closure.distance;
  return closure;
}

}  // namespace common
