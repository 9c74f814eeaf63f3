/*
 * Turns the sights of one station into an orientation, new places and residuals. Orient averages
 * what the sights to known targets say, after CheckFaces has ruled out readings half a circle
 * apart. Its result goes into Locate, which carries the errors of station, orientation and sight
 * on to the target. Locate and Compare share HeightDifference, so heights follow the same rule in
 * both. Nothing is kept between calls.
 */
#include "survey_engine/core/tacheometry.h"

#include <utility>
#include <vector>

#include "survey_engine/core/problem.h"
#include "survey_engine/core/weighted_mean.h"

namespace survey_engine {

namespace {

// Compares each sight's orientation with those of all sights before it, so that the trouble can
// name both points. Sights without a direction or to the station's own place say nothing and are
// skipped.
void CheckFaces(const Station& station, std::span<const KnownSight> sights) {
  std::vector<std::pair<double, int>> orientations;
  for (const auto& [sight, target, point] : sights) {
    if (!sight->hz || !(Distance(station.place, target) > 0)) continue;
    const double own = Azimuth(station.place, target) - *sight->hz;
    for (const auto& [other, to] : orientations) {
      if (AreOpposite(own, other)) throw Trouble(Problem::kOpposite, 0, std::vector{to, point});
    }
    orientations.emplace_back(own, point);
  }
}

}  // namespace

std::optional<Orientation> Orient(const Station& station, std::span<const KnownSight> sights,
                                  std::optional<double> factor) {
  CheckFaces(station, sights);
  std::optional<double> first;
  WeightedMean mean;  // of the differences from the first, so that 359° and 1° have theirs at 0°
  for (const auto& [sight, target, point] : sights) {
    const double distance = Distance(station.place, target);
    if (!sight->hz || !(distance > 0)) continue;
    const double orientation = Azimuth(station.place, target) - *sight->hz;
    if (!first) first = orientation;
    mean.Add(Difference(orientation - *first), DirectionVariance(*sight, station.precision, distance));
  }
  // Must come before the mean is read, which is empty here as well.
  if (!first) return std::nullopt;
  return Orientation{.value = FullCircle(*first + mean.value()),
                     .variance = factor.value_or(mean.Factor()) * mean.variance()};
}

std::optional<double> HeightDifference(const Station& station, const Sight& sight,
                                       std::optional<double> distance) {
  const auto reduced = sight.Reduce();
  const auto rise = reduced    ? std::optional(reduced->rise)
                    : distance ? sight.RiseAt(*distance)
                               : std::nullopt;
  if (!rise || !station.instrumentHeight || !sight.rodHeight) return std::nullopt;
  return *station.instrumentHeight + *rise - *sight.rodHeight;
}

Target Locate(const Station& station, const Orientation& orientation, const Sight& sight) {
  // Neither this nor the direction below is tested: callers have to rule out sights that lack
  // them.
  const Reduced reduced = *sight.Reduce();
  const double azimuth = orientation.value + *sight.hz, sine = std::sin(azimuth), cosine = std::cos(azimuth);
  const double east = reduced.distance * sine, north = reduced.distance * cosine;
  Target target{.place = {station.place.east + east, station.place.north + north, std::nullopt}};

  // By the orientation, the direction, the slope distance and the zenith angle: the last two move the target
  // along the sight and in height.
  const Covariance& from = station.covariance;
  const double turn = orientation.variance + ReadingVariance(sight, reduced.distance);
  const double slope = SlopeVariance(sight), zenith = ZenithVariance(sight);
  const double sz = std::sin(*sight.zenith), cz = std::cos(*sight.zenith), s = *sight.slope;
  // From distance = s sin z and height = s cos z. Longer slopes raise both, but a larger zenith
  // angle lowers the height while it lengthens an upward sight, hence the minus in `both`. For a
  // level sight of 100 m and a zenith deviation of 0.00001, `rise` is 1e-6, which is 1 mm.
  const double along = sz * sz * slope + s * s * cz * cz * zenith;
  const double rise = cz * cz * slope + s * s * sz * sz * zenith;
  const double both = sz * cz * slope - s * s * sz * cz * zenith;
  const double centring = station.precision.centring * station.precision.centring +
                          sight.precision.targetCentring * sight.precision.targetCentring;
  Covariance& c = target.covariance;
  // A turn by t moves the target by north * t in easting and by -east * t in northing. The signs
  // of the mixed terms follow from that.
  c.ee = from.ee + north * north * turn + 2 * north * orientation.withEast + sine * sine * along + centring;
  c.nn = from.nn + east * east * turn - 2 * east * orientation.withNorth + cosine * cosine * along + centring;
  c.en = from.en - east * north * turn + north * orientation.withNorth - east * orientation.withEast +
         sine * cosine * along;

  const auto height = HeightDifference(station, sight);
  // Without a height, hh, eh and nh stay 0, which here means unknown and not exact.
  if (!station.place.height || !height) return target;
  target.place.height = *station.place.height + *height;
  c.hh = from.hh + rise + station.precision.instrumentHeight * station.precision.instrumentHeight +
         sight.precision.rodHeight * sight.precision.rodHeight;
  c.eh = from.eh + sine * both;
  c.nh = from.nh + cosine * both;
  return target;
}

// Each residual stays empty when the sight or the places lack what it needs.
Residuals Compare(const Station& station, double orientation, const Sight& sight, const Place& target) {
  Residuals residuals;
  if (sight.hz && Distance(station.place, target) > 0) {
    residuals.hz = Difference(orientation + *sight.hz - Azimuth(station.place, target));
  }
  const auto height = HeightDifference(station, sight, Distance(station.place, target));
  if (height && station.place.height && target.height) {
    residuals.height = *height - (*target.height - *station.place.height);
  }
  const auto reduced = sight.Reduce();
  if (!reduced) return residuals;
  residuals.horizontal = reduced->distance - Distance(station.place, target);
  const double sine = std::sin(*sight.zenith), cosine = std::cos(*sight.zenith);
  if (residuals.height) {
    // The horizontal and height residuals projected onto the sight: at a zenith angle of 60°,
    // 0.010 and 0.020 give 0.0187.
    residuals.slope = sine * *residuals.horizontal + cosine * *residuals.height;
  } else if (sine > 0) {
    // Without heights the zenith angle is taken as exact: at 30°, 0.010 across becomes 0.020 along
    // the slope. A vertical sight would divide by zero and gets no residual.
    residuals.slope = *residuals.horizontal / sine;
  }
  return residuals;
}

}  // namespace survey_engine
