#include "survey_engine/core/station_fit.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <set>
#include <vector>

#include "survey_engine/core/network.h"
#include "survey_engine/core/problem.h"
#include "survey_engine/core/weighted_mean.h"

namespace survey_engine {

namespace {

// Mean of what the targets' heights say, weighted by distance, zenith angle and rod. Beside sights with
// distances, one without is meant for its direction, as to a spire: its rod is that of the sight before.
void FitHeight(std::span<const KnownSight> sights, bool withDistances,
               std::span<const KnownHeight> benchmarks, Station* station) {
  if (!station->instrumentHeight) return;
  WeightedMean mean;
  const auto add = [&](const Sight& sight, double height, double distance, bool isMeasured) {
    const double cosine = std::cos(*sight.zenith);
    const double variance = (isMeasured ? Square(cosine) * SlopeVariance(sight) : 0) +
                            Square(distance) * ZenithVariance(sight) + Square(sight.precision.rodHeight);
    mean.Add(height + *sight.rodHeight - (isMeasured ? sight.Reduce()->rise : *sight.RiseAt(distance)) -
                 *station->instrumentHeight,
             variance);
  };
  for (const auto& [sight, height] : benchmarks) {
    if (sight->slope && sight->rodHeight) add(*sight, height, sight->Reduce()->distance, true);
  }
  const bool anyMeasured =
      withDistances && (!mean.isEmpty() || std::ranges::any_of(sights, [](const KnownSight& known) {
        return known.target.height && known.sight->slope && known.sight->rodHeight;
      }));
  for (const auto& [sight, target, point] : sights) {
    if (!target.height || !sight->zenith || !sight->rodHeight) continue;
    const bool isMeasured = withDistances && sight->slope;
    if (!anyMeasured || isMeasured) add(*sight, *target.height, Distance(station->place, target), isMeasured);
  }
  // Lists without heights have 0 for all points. So has control on the floor of a building, where it fits.
  const bool areAllAtZero =
      std::ranges::all_of(sights, [](const auto& known) { return known.target.height.value_or(0) == 0; }) &&
      std::ranges::all_of(benchmarks, [](const auto& known) { return known.height == 0; });
  if (mean.isEmpty() || (areAllAtZero && mean.Factor() > Square(10))) return;
  station->place.height = mean.value();
  station->covariance.hh = mean.Factor() * mean.variance() + Square(station->precision.instrumentHeight);
}

// The weights and the influence of the place, as the head of this file's header tells.
void AddPlace(std::span<const KnownSight> sights, const Station& station, Orientation* orientation) {
  double weights = 0, east = 0, north = 0;
  for (const auto& [sight, target, point] : sights) {
    const double distance = Distance(station.place, target);
    if (!sight->hz || !(distance > 0)) continue;
    const double weight = 1 / DirectionVariance(*sight, station.precision, distance);
    weights += weight;
    east -= weight * (target.north - station.place.north) / Square(distance);
    north += weight * (target.east - station.place.east) / Square(distance);
  }
  east /= weights;
  north /= weights;
  const Covariance& c = station.covariance;
  orientation->withEast = east * c.ee + north * c.en;
  orientation->withNorth = east * c.en + north * c.nn;
  orientation->variance += east * orientation->withEast + north * orientation->withNorth;
}

// Beyond what the station needs. Both faces of a target check each other alone.
int RedundancyOf(const Network& network) {
  std::set<int> directions, distances;
  for (const NetworkSight& entry : network.sights) {
    if (entry.sight.hz) directions.insert(entry.to);
    if (entry.sight.slope) distances.insert(entry.to);
  }
  return static_cast<int>(directions.size() + distances.size()) - 3;
}

bool Fits(const Network& network) {
  try {
    return Adjust(network).rejectedSights.empty();
  } catch (const Trouble&) {
    return false;
  }
}

// Known points may lie aside as reflectors do: by `deviations` in each direction, one for each sight. The
// test is strict, or a slip of a decimetre would pass for 2 cm.
Network WithDeviations(Network network, const std::vector<double>& deviations) {
  network.alpha = 3e-5;  // 4.2 deviations
  for (std::size_t i = 0; i < deviations.size(); ++i) {
    double& centring = network.sights[i].sight.precision.targetCentring;
    centring = std::hypot(centring, deviations[i]);
  }
  return network;
}

// One wrong sight makes others look wrong, too: those count without which the rest fits. All do when too
// little is left to tell. `numbers` has the caller's of the network's sights.
std::vector<int> FindWrong(Network network, NetworkResult found, std::vector<int> numbers, bool* areFound) {
  std::vector<int> rejected, wrong;
  for (const auto& each : found.rejectedSights) rejected.push_back(numbers[each.sight]);
  while (!found.rejectedSights.empty()) {
    const int worst = found.rejectedSights.front().sight;
    wrong.push_back(numbers[worst]);
    numbers.erase(numbers.begin() + worst);
    network.sights.erase(network.sights.begin() + worst);
    try {
      found = Adjust(network);
    } catch (const Trouble&) {
      return rejected;
    }
    if (RedundancyOf(network) < 1) return rejected;
  }
  *areFound = true;
  return wrong;
}

// With few points, the rest may fit without another one as well. Then any of them may be wrong.
std::vector<int> FindOutliers(const Network& network, const NetworkResult& found,
                              const std::vector<int>& numbers, bool* areFound) {
  constexpr std::size_t kFew = 30;  // each takes an adjustment of its own
  if (found.rejectedSights.empty()) return {};
  std::vector<int> wrong = FindWrong(network, found, numbers, areFound);
  std::set<int> named;
  for (std::size_t i = 0; i < numbers.size(); ++i) {
    if (std::ranges::find(wrong, numbers[i]) != wrong.end()) named.insert(network.sights[i].to);
  }
  if ((*areFound && named.size() > 1) || network.points.size() > kFew) return wrong;
  for (std::size_t i = 0; i < numbers.size(); ++i) {
    const int target = network.sights[i].to;
    if (!named.insert(target).second) continue;
    Network rest = network;
    std::erase_if(rest.sights, [&](const NetworkSight& sight) { return sight.to == target; });
    if (!Fits(rest)) continue;
    wrong.push_back(numbers[i]);
    *areFound = false;
  }
  return wrong;
}

}  // namespace

StationFit FitStation(const Station& station, std::span<const KnownSight> sights, bool withDistances,
                      std::span<const KnownHeight> benchmarks, std::span<const double> deviations) {
  // The stated accuracy is the instrument's. Control is often known to a centimetre only, so what doesn't fit
  // exceeds twice the usual 3.3 deviations.
  Network network{.planeOnly = true, .alpha = 1e-10};
  network.points.push_back({.name = station.name});
  std::vector<int> numbers;   // of the sights in the network
  std::vector<double> aside;  // the deviations of their targets
  for (std::size_t i = 0; i < sights.size(); ++i) {
    Sight sight = *sights[i].sight;
    if (!withDistances) sight.slope.reset();
    if (!sight.hz && !sight.slope) continue;
    // One that is measured in both faces is one point, or a resection finds no three different ones.
    const auto known = std::find_if(network.points.begin() + 1, network.points.end(), [&](const auto& point) {
      return !(Distance(point.place, sights[i].target) > 0);
    });
    const int target = static_cast<int>(known - network.points.begin());
    if (known == network.points.end()) {
      network.points.push_back({.role = NetworkPoint::Role::kFixed, .place = sights[i].target});
    }
    network.sights.push_back({.to = target, .sight = sight, .setup = station.precision});
    numbers.push_back(static_cast<int>(i));
    aside.push_back(deviations.empty() ? 0 : deviations[i]);
  }
  if (network.sights.size() < (withDistances ? 2 : 3)) throw Trouble(Problem::kNoPlace, 0);
  StationFit fit{.station = station};
  NetworkResult placed, found;
  Network tested = network, weighted = network;
  try {
    placed = found = Adjust(network);
    if (!found.rejectedSights.empty() && std::ranges::max(aside) > 0) {
      tested = WithDeviations(network, aside);
      found = Adjust(tested);
      // The sights to a point share its error: who repeats them doesn't know better where it lies.
      const double sets = static_cast<double>(network.sights.size()) / (network.points.size() - 1.0);
      for (double& deviation : aside) deviation *= std::sqrt(sets);
      weighted = WithDeviations(network, aside);
      placed = Adjust(weighted);
    }
  } catch (Trouble& trouble) {
    if (std::ranges::any_of(sights, [](const KnownSight& known) { return known.sight->isTurned; })) {
      fit.station.place = Approximate(network)[0];  // as if directions had no ends
      (void)Orient(fit.station, sights);            // tells those that contradict each other by half a circle
    }
    const auto name = [&](int* point) {
      const auto sight = std::ranges::find(network.sights, *point, &NetworkSight::to);
      *point = sights[numbers[sight - network.sights.begin()]].point;
    };
    if (trouble.problem == Problem::kMisplaced) name(&trouble.point);
    if (trouble.problem == Problem::kWrongSight) name(&trouble.targets[0]);
    throw;
  }
  fit.station.place = placed.points[0].place;
  fit.station.covariance = placed.points[0].covariance;
  std::vector<KnownSight> known;
  for (std::size_t i = 0; i < numbers.size(); ++i)
    known.push_back({&weighted.sights[i].sight, sights[numbers[i]].target, sights[numbers[i]].point});
  const auto orientation = Orient(fit.station, known, placed.Factor());
  if (!orientation) throw Trouble(Problem::kNoOrientation, 0);
  fit.orientation = *orientation;
  AddPlace(known, fit.station, &fit.orientation);
  FitHeight(sights, withDistances, benchmarks, &fit.station);
  fit.outliers = FindOutliers(tested, found, numbers, &fit.areOutliersFound);
  if (!fit.outliers.empty()) {
    std::ranges::fill(aside, 0.02 / std::numbers::sqrt2);
    fit.fitsOrdinaryControl = Fits(WithDeviations(network, aside));
  }
  return fit;
}

}  // namespace survey_engine
