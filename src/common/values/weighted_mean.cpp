/*
 * Keeps running means of coordinates, one for each component and each cofactor. Add turns the
 * cofactors into variances with the coordinate's M0, takes the weights from them and feeds the
 * means. Result divides the averaged variances by the square of the smallest M0 added, which makes
 * them cofactors again.
 */
#include "common/values/weighted_mean.h"

#include <algorithm>
#include <cmath>

namespace common {

namespace {

enum { kXX, kXY, kXZ, kYY, kYZ, kZZ };
constexpr double kUnknown = 1e20;    // variance of what has none, and weight of what has no error
constexpr double kLargestM0 = 1e10;  // its square is that

double WeightOf(std::optional<double> variance) {
  const double value = variance.value_or(kUnknown);
  // A variance of 0 or below can't be inverted and gets the weight 1e20.
  return value > 0 ? 1 / value : kUnknown;
}

std::optional<double> Both(std::optional<double> a, std::optional<double> b) {
  return a && b ? std::optional(*a + *b) : std::nullopt;
}

}  // namespace

void WeightedMean::Add(const CoordinateValues& coordinate) {
  const bool hasM0 = coordinate.m0 && *coordinate.m0 > 0;
  const double m0 = hasM0 ? std::min(*coordinate.m0, kLargestM0) : 1;
  if (hasM0) smallestM0_ = std::min(smallestM0_.value_or(m0), m0);
  std::array<std::optional<double>, 6> variances = coordinate.cofactors;
  for (auto& variance : variances) {
    // Covariances may be negative, hence a limit on both sides.
    if (variance) *variance = std::clamp(*variance * m0 * m0, -kUnknown, kUnknown);
  }
  const double plane = WeightOf(Both(variances[kXX], variances[kYY]));
  const double up = WeightOf(variances[kZZ]);
  const double xz = WeightOf(Both(variances[kXX], variances[kZZ]));
  const double yz = WeightOf(Both(variances[kYY], variances[kZZ]));

  if (coordinate.easting && coordinate.northing) {
    double easting = *coordinate.easting;
    // With a turn of 360 and a mean of 179, -179 is 358 away; the remainder 2 makes it 181, so
    // equal weights give 180 and not 0.
    if (const auto before = easting_.Get(); before && turn_ > 0 && std::abs(easting - *before) > turn_ / 2) {
      easting = *before + std::remainder(easting - *before, turn_);
      isTurned_ = true;
    }
    easting_.Add(plane, easting);
    northing_.Add(plane, *coordinate.northing);
  }
  if (coordinate.height) height_.Add(up, *coordinate.height);
  const double weights[6] = {plane, plane, xz, plane, yz, up};
  for (int i = 0; i < 6; ++i) {
    if (variances[i]) variances_[i].Add(weights[i], *variances[i]);
  }
}

CoordinateValues WeightedMean::Result() const {
  CoordinateValues mean;
  const double m0 = smallestM0_.value_or(1);
  mean.m0 = smallestM0_;
  mean.easting = easting_.Get();
  // Brings a mean beyond the date line back: 181 becomes -179.
  if (isTurned_) *mean.easting = std::remainder(*mean.easting, turn_);
  mean.northing = northing_.Get();
  mean.height = height_.Get();
  for (int i = 0; i < 6; ++i) {
    mean.cofactors[i] = variances_[i].Get();
    if (!mean.cofactors[i]) continue;
    *mean.cofactors[i] /= m0 * m0;
    mean.m0 = m0;  // without it they tell nothing
  }
  return mean;
}

}  // namespace common
