/*
 * Brings instrument readings to one form and tells how much they scatter. ToSight converts the
 * angles first and then moves the sight from the reflector to the target point, since the offsets
 * need a zenith angle already folded into 0 to pi. Reduce and RiseAt turn the result into plane
 * distances and height differences. The variance functions put a floor under the instrument's
 * deviations, so that weights stay finite.
 */
#include "survey_engine/core/sight.h"

#include <algorithm>
#include <cmath>

#include "survey_engine/core/place.h"

namespace survey_engine {

using geodesy::kEarthRadius;
using geodesy::kPi;

namespace {

// The smallest deviations that count, radians and metres, far below every instrument's.
constexpr double kExactAngle = 1e-8, kExactDistance = 1e-6;

// The result may leave the range 0 to pi; ToSight folds it back.
double ZenithOf(double vertical, ZenithKind kind) {
  switch (kind) {
    case ZenithKind::kHorizon:
      return kPi / 2 - vertical;
    case ZenithKind::kNadir:
      return kPi - vertical;
    default:
      return vertical;
  }
}

// From the reflector to the target point.
void ApplyOffsets(const Reading& reading, Sight* sight) {
  if (reading.right == 0 && reading.along == 0 && reading.up == 0) return;
  if (!sight->slope) {
    // What the offsets turn can't be known without the distance.
    if (reading.right != 0) sight->hz.reset();
    sight->zenith.reset();
    return;
  }
  const double ahead = *sight->slope * std::sin(*sight->zenith) + reading.along;
  const double up = *sight->slope * std::cos(*sight->zenith) + reading.up;
  const double distance = std::hypot(ahead, reading.right);
  // With 10 m ahead and 0.1 m to the right, the direction grows by about 0.01.
  if (sight->hz) *sight->hz += std::atan2(reading.right, ahead);
  sight->zenith = std::atan2(distance, up);
  sight->slope = std::hypot(distance, up);
}

}  // namespace

Sight ToSight(const Reading& reading, const SightPrecision& precision) {
  Sight sight{.rodHeight = reading.rodHeight, .precision = precision};
  if (reading.counterClockwise) sight.hzSign = -1;
  if (reading.hz) sight.hz = sight.hzSign * *reading.hz;
  if (reading.vertical) {
    if (reading.kind != ZenithKind::kZenith) sight.zenithSign = -1;
    sight.zenith = FullCircle(ZenithOf(*reading.vertical, reading.kind));
    if (*sight.zenith > kPi) {
      // A zenith angle of 300 degrees becomes 60 and the direction turns by half a circle. The
      // sign flips because a growing reading now means a shrinking zenith angle.
      sight.zenith = 2 * kPi - *sight.zenith;
      sight.zenithSign *= -1;
      if (sight.hz) *sight.hz += kPi;
    }
    sight.slope = reading.slope;
    // The negated comparison catches NaN too. The slope goes with the zenith angle because Reduce
    // reads the angle wherever there is a slope.
    if (!(std::sin(*sight.zenith) > 1e-6)) sight.zenith = sight.slope = std::nullopt;
  }
  ApplyOffsets(reading, &sight);
  if (sight.hz) sight.hz = FullCircle(*sight.hz);
  return sight;
}

std::optional<Reduced> Sight::Reduce() const {
  if (!slope) return std::nullopt;
  const double x = *slope * std::cos(*zenith), y = *slope * std::sin(*zenith);
  return Reduced{y - x * y * (2 - kRefraction) / (2 * kEarthRadius) + horizontalCorrection,
                 x + y * y * (1 - kRefraction) / (2 * kEarthRadius)};
}

std::optional<double> Sight::RiseAt(double distance) const {
  if (!zenith) return std::nullopt;
  // The height over the plane distance; the term with 2 - k below makes up for that distance being
  // slightly shorter than the sight's own horizontal part.
  const double x = distance / std::tan(*zenith);
  return x + (x * x * (2 - kRefraction) + distance * distance * (1 - kRefraction)) / (2 * kEarthRadius);
}

double ReadingVariance(const Sight& sight, double distance) {
  const double relative = sight.precision.hzPerDistance;
  return Square(std::max(sight.precision.hz + (distance > 0 ? relative / distance : 0), kExactAngle));
}

double DirectionVariance(const Sight& sight, const SetupPrecision& setup, double distance) {
  // Centring counts as an angle: 1 mm over 100 m is 1e-5. The distance must not be 0 here.
  return ReadingVariance(sight, distance) +
         (Square(setup.centring) + Square(sight.precision.targetCentring)) / Square(distance);
}

double SlopeVariance(const Sight& sight) {
  const double relative = sight.precision.slopePpm * 1e-6;
  return Square(std::max(sight.precision.slope + relative * sight.slope.value_or(0), kExactDistance));
}

double ZenithVariance(const Sight& sight) {
  // Without a slope this is 0, and the part that depends on distance drops out.
  const double distance = sight.slope.value_or(0) * std::sin(sight.zenith.value_or(0));
  const double relative = sight.precision.zenithPerDistance;
  return Square(std::max(sight.precision.zenith + (distance > 0 ? relative / distance : 0), kExactAngle));
}

}  // namespace survey_engine
