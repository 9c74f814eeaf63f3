#include "survey_engine/core/traverse.h"

#include <algorithm>
#include <array>

#include "survey_engine/core/problem.h"

namespace survey_engine {

using geodesy::kPi;

namespace {

double Square(double value) { return value * value; }

struct Estimate {
  double value = 0, variance = 0;
};

std::optional<Estimate> MeanOf(const std::vector<Estimate>& estimates) {
  if (estimates.empty()) return std::nullopt;
  Estimate sum;
  for (const Estimate& estimate : estimates) sum.value += estimate.value, sum.variance += estimate.variance;
  const double count = static_cast<double>(estimates.size());
  return Estimate{sum.value / count, sum.variance / Square(count)};
}

std::optional<Estimate> MeanDirection(const std::vector<const Sight*>& sights, const Station& station,
                                      double distance) {
  std::optional<double> first;
  std::vector<Estimate> turned;  // from the first one: around north, directions have no mean of their own
  for (const Sight* sight : sights) {
    if (!sight->hz) continue;
    if (!first) first = sight->hz;
    turned.push_back(
        {Difference(*sight->hz - *first), DirectionVariance(*sight, station.precision, distance)});
  }
  auto mean = MeanOf(turned);
  if (mean) mean->value += *first;
  return mean;
}

struct Leg {
  double azimuth = 0, angleVariance = 0;
  double distance = 0, distanceVariance = 0;
  std::optional<double> rise;
  double riseVariance = 0;
  double East() const { return distance * std::sin(azimuth); }
  double North() const { return distance * std::cos(azimuth); }
};

using Vector3 = std::array<double, 3>;
using Matrix3 = std::array<Vector3, 3>;

// x of a x = b, a positive definite, by its first `size` rows.
Vector3 Solve(Matrix3 a, Vector3 b, int size) {
  for (int i = 0; i < size; ++i) {
    for (int row = i + 1; row < size; ++row) {
      const double factor = a[row][i] / a[i][i];
      for (int column = i; column < size; ++column) a[row][column] -= factor * a[i][column];
      b[row] -= factor * b[i];
    }
  }
  Vector3 x{};
  for (int i = size - 1; i >= 0; --i) {
    x[i] = b[i];
    for (int column = i + 1; column < size; ++column) x[i] -= a[i][column] * x[column];
    x[i] /= a[i][i];
  }
  return x;
}

class Traverse {
 public:
  Traverse(const std::vector<TraverseStation>& stations, TraverseAdjustment method)
      : stations_(stations), method_(method) {
    if (stations.empty()) throw Trouble(Problem::kNoSetups);
    if (!stations[0].isPlaced) throw Trouble(Problem::kNoStationPosition, 0);
    FindEnd();
    readingsAreAzimuths_ = std::all_of(stations.begin(), stations.end(),
                                       [](const auto& s) { return s.known.empty() && s.back.empty(); });
    MeasureLegs();
    CarryAzimuths();
    FindClosingAngle();
  }

  TraverseResult Compute() {
    const bool adjusts = method_ >= TraverseAdjustment::kCrandall;
    if (closingAngle_ && adjusts && method_ != TraverseAdjustment::kLeastSquares) {
      for (std::size_t i = 0; i < legs_.size(); ++i) {
        legs_[i].azimuth += *closingAngle_ * static_cast<double>(i + 1) / static_cast<double>(Count());
      }
    }
    const std::vector<Place> computed = Places();
    places_ = computed;
    TraverseResult result{.closingAngle = closingAngle_};
    for (const Leg& leg : legs_) {
      result.sumEast += std::abs(leg.East()), result.sumNorth += std::abs(leg.North());
      result.length += leg.distance;
    }
    const bool loop = isClosed_ && Distance(stations_[0].station.place, End()) < 1e-6;
    if (isClosed_) {
      result.misclosure = MisclosureOf(computed.back(), loop);
      if (adjusts) {
        SpreadPosition(*result.misclosure, result);
        if (result.misclosure->height) SpreadHeight(*result.misclosure->height, result.length);
        places_.back() = End();
      }
    }
    if (loop) result.area = Area();
    for (std::size_t i = 0; i < Count(); ++i) result.stations.push_back(StationAt(i, computed[i]));
    if (result.misclosure) {
      TraverseResult::At& end = result.stations.back();
      end.station.place = End();
      end.station.covariance = {};
      end.east = result.misclosure->east, end.north = result.misclosure->north;
      end.height = result.misclosure->height;
    }
    for (std::size_t i = Count(); i < stations_.size(); ++i) {
      result.stations.push_back({.station = stations_[i].station});
    }
    for (std::size_t i = 0; i < stations_.size(); ++i) OrientAt(i, &result);
    return result;
  }

 private:
  std::size_t Count() const { return legs_.size() + 1; }
  const Place& End() const { return stations_[legs_.size()].station.place; }

  // A leg is a forward sight, or a distance measured back.
  bool HasLeg(std::size_t i) const {
    const auto& back = stations_[i + 1].back;
    return !stations_[i].forward.empty() ||
           std::any_of(back.begin(), back.end(), [](const Sight* sight) { return sight->slope.has_value(); });
  }

  // The chain ends before the first station that no leg leads to.
  void FindEnd() {
    std::size_t count = 1;
    while (count < stations_.size() && HasLeg(count - 1)) ++count;
    const int last = static_cast<int>(stations_.size()) - 1;
    for (std::size_t i = count; i < stations_.size(); ++i) {
      if (stations_[i].isNew) throw Trouble(Problem::kNoForwardSight, static_cast<int>(count) - 1);
      if (!stations_[i].isPlaced) throw Trouble(Problem::kNoStationPosition, static_cast<int>(i));
    }
    legs_.resize(count - 1);
    isClosed_ =
        count > 1 && count == stations_.size() && stations_.back().isPlaced && !stations_.back().isNew;
    if (isClosed_ || method_ == TraverseAdjustment::kNone) return;
    throw Trouble(count < stations_.size() ? Problem::kEndNotReached : Problem::kNoEndPosition, last);
  }

  // What one end's sights say about the leg between them.
  struct Side {
    std::vector<Estimate> distances, rises;
    Side(const std::vector<const Sight*>& sights, const Station& station) {
      for (const Sight* sight : sights) {
        const auto reduced = sight->Reduce();
        if (!reduced) continue;
        const double sine = std::sin(*sight->zenith), cosine = std::cos(*sight->zenith);
        const double slope = SlopeVariance(*sight), zenith = ZenithVariance(*sight) * Square(*sight->slope);
        const SetupPrecision& setup = station.precision;
        distances.push_back({reduced->distance, Square(sine) * slope + Square(cosine) * zenith +
                                                    Square(setup.centring) +
                                                    Square(sight->precision.targetCentring)});
        if (const auto height = HeightDifference(station, *sight)) {
          rises.push_back({*height, Square(cosine) * slope + Square(sine) * zenith +
                                        Square(setup.instrumentHeight) + Square(sight->precision.rodHeight)});
        }
      }
    }
  };

  void MeasureLegs() {
    for (std::size_t i = 0; i < legs_.size(); ++i) {
      const Side there(stations_[i].forward, stations_[i].station);
      const Side back(stations_[i + 1].back, stations_[i + 1].station);
      std::vector<Estimate> distances, rises;
      if (const auto mean = MeanOf(there.distances)) distances.push_back(*mean);
      if (const auto mean = MeanOf(back.distances)) distances.push_back(*mean);
      if (const auto mean = MeanOf(there.rises)) rises.push_back(*mean);
      if (const auto mean = MeanOf(back.rises)) rises.push_back({-mean->value, mean->variance});
      const auto distance = MeanOf(distances), rise = MeanOf(rises);
      if (!distance) throw Trouble(Problem::kNoForwardSight, static_cast<int>(i));
      legs_[i].distance = distance->value, legs_[i].distanceVariance = distance->variance;
      if (rise) legs_[i].rise = rise->value, legs_[i].riseVariance = rise->variance;
    }
  }

  void CarryAzimuths() {
    for (std::size_t i = 0; i < legs_.size(); ++i) {
      const int number = static_cast<int>(i);
      const TraverseStation& at = stations_[i];
      const auto forward = MeanDirection(at.forward, at.station, legs_[i].distance);
      if (!forward) throw Trouble(Problem::kNoForwardSight, number);
      Estimate zero;  // the azimuth of the instrument's zero
      if (!readingsAreAzimuths_ && i == 0) {
        const auto orientation = Orient(at.station, at.known);
        if (!orientation) throw Trouble(Problem::kNoOrientation, 0);
        zero = {orientation->value, orientation->variance};
      } else if (!readingsAreAzimuths_) {
        const auto back = MeanDirection(at.back, at.station, legs_[i - 1].distance);
        if (!back) throw Trouble(Problem::kNoBackSight, number);
        zero = {legs_[i - 1].azimuth + kPi - back->value, back->variance};
      }
      legs_[i].azimuth = zero.value + forward->value;
      legs_[i].angleVariance = zero.variance + forward->variance;
    }
  }

  void FindClosingAngle() {
    if (!isClosed_ || readingsAreAzimuths_) return;
    const TraverseStation& end = stations_.back();
    const auto known = Orient(end.station, end.known);
    const auto back = MeanDirection(end.back, end.station, legs_.back().distance);
    if (!known || !back) return;
    closingAngle_ = Difference(known->value - (legs_.back().azimuth + kPi - back->value));
    closingVariance_ = known->variance + back->variance;
  }

  std::vector<Place> Places() const {
    std::vector<Place> places{stations_[0].station.place};
    for (const Leg& leg : legs_) {
      const Place& last = places.back();
      Place next{last.east + leg.East(), last.north + leg.North(), std::nullopt};
      if (last.height && leg.rise) next.height = *last.height + *leg.rise;
      places.push_back(next);
    }
    return places;
  }

  TraverseResult::Misclosure MisclosureOf(const Place& computed, bool loop) const {
    TraverseResult::Misclosure f{.east = End().east - computed.east, .north = End().north - computed.north};
    if (End().height && computed.height) f.height = *End().height - *computed.height;
    const double azimuth = loop ? 0 : Azimuth(stations_[0].station.place, End());
    f.along = std::abs(f.east * std::sin(azimuth) + f.north * std::cos(azimuth));
    f.across = std::abs(f.east * std::cos(azimuth) - f.north * std::sin(azimuth));
    return f;
  }

  void SpreadPosition(const TraverseResult::Misclosure& f, const TraverseResult& sums) {
    if (method_ == TraverseAdjustment::kLeastSquares) return AdjustAll();
    double p = 0, q = 0;
    if (method_ == TraverseAdjustment::kCrandall) {
      double ee = 0, en = 0, nn = 0;
      for (const Leg& leg : legs_) {
        if (!(leg.distance > 0)) continue;
        ee += Square(leg.East()) / leg.distance, nn += Square(leg.North()) / leg.distance;
        en += leg.East() * leg.North() / leg.distance;
      }
      const double determinant = ee * nn - en * en;
      // Distances alone can't move a straight chain aside.
      if (!(determinant >= 1e-9 * Square(sums.length))) throw Trouble(Problem::kStraightTraverse);
      p = (f.east * nn - f.north * en) / determinant, q = (f.north * ee - f.east * en) / determinant;
    }
    double east = 0, north = 0;
    for (std::size_t i = 0; i < legs_.size(); ++i) {
      const Leg& leg = legs_[i];
      const double share = leg.distance / sums.length;
      if (method_ == TraverseAdjustment::kCrandall) {
        const double correction = leg.distance > 0 ? (p * leg.East() + q * leg.North()) / leg.distance : 0;
        east += correction * leg.East(), north += correction * leg.North();
      } else {
        const bool transit = method_ == TraverseAdjustment::kTransit;
        east += f.east * (transit && sums.sumEast > 0 ? std::abs(leg.East()) / sums.sumEast : share);
        north += f.north * (transit && sums.sumNorth > 0 ? std::abs(leg.North()) / sums.sumNorth : share);
      }
      places_[i + 1].east += east, places_[i + 1].north += north;
    }
  }

  void SpreadHeight(double missing, double length) {
    double done = 0;
    for (std::size_t i = 0; i < legs_.size(); ++i) {
      done += legs_[i].distance;
      *places_[i + 1].height += missing * done / length;
    }
  }

  // How the place of station j and, in the third row, the orientation of the end move with each angle and
  // distance. The closing angle, the last one, has no leg.
  Vector3 ByAngle(std::size_t i, std::size_t j) const {
    if (i == legs_.size()) return {0, 0, 1};
    if (i >= j) return {0, 0, 1};
    const std::size_t end = readingsAreAzimuths_ ? i + 1 : j;
    return {places_[end].north - places_[i].north, -(places_[end].east - places_[i].east), 1};
  }
  Vector3 ByDistance(std::size_t i, std::size_t j) const {
    if (i >= j) return {};
    const double azimuth = Azimuth(places_[i], places_[i + 1]);
    return {std::sin(azimuth), std::cos(azimuth), 0};
  }

  template <class Visit>  // visit(derivatives of the end, of station j, variance)
  void ForEachObservation(std::size_t j, Visit visit) const {
    const std::size_t end = legs_.size();
    for (std::size_t i = 0; i < end; ++i) {
      visit(ByAngle(i, end), ByAngle(i, j), legs_[i].angleVariance);
      visit(ByDistance(i, end), ByDistance(i, j), legs_[i].distanceVariance);
    }
    if (closingAngle_) visit(ByAngle(end, end), ByAngle(end, j), closingVariance_);
  }

  int Conditions() const { return closingAngle_ ? 3 : 2; }

  Matrix3 ConditionMatrix() const {
    Matrix3 matrix{};
    ForEachObservation(0, [&](const Vector3& end, const Vector3&, double variance) {
      for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) matrix[row][column] += end[row] * variance * end[column];
      }
    });
    return matrix;
  }

  Vector3 Missing() const {
    return {End().east - places_.back().east, End().north - places_.back().north, closingAngle_.value_or(0)};
  }

  // Corrections of all angles and distances, repeated until the derivatives belong to the adjusted places.
  void AdjustAll() {
    std::vector<double> angles(legs_.size() + 1), distances(legs_.size());
    for (int round = 0; round < 20; ++round) {
      Vector3 missing = Missing();
      for (std::size_t i = 0; i < legs_.size(); ++i) {
        const Vector3 a = ByAngle(i, legs_.size()), d = ByDistance(i, legs_.size());
        for (int row = 0; row < 2; ++row) missing[row] += a[row] * angles[i] + d[row] * distances[i];
      }
      const Vector3 k = Solve(ConditionMatrix(), missing, Conditions());
      double largest = 0;
      const auto correct = [&](const Vector3& by, double variance, double* correction) {
        const double now = variance * (by[0] * k[0] + by[1] * k[1] + by[2] * k[2]);
        const double change = now - *correction;
        *correction = now;
        return std::abs(change);
      };
      for (std::size_t i = 0; i < legs_.size(); ++i) {
        largest = std::max(largest, legs_[i].distance * correct(ByAngle(i, legs_.size()),
                                                                legs_[i].angleVariance, &angles[i]));
        largest =
            std::max(largest, correct(ByDistance(i, legs_.size()), legs_[i].distanceVariance, &distances[i]));
      }
      if (!std::isfinite(largest)) break;
      MoveBy(angles, distances);
      if (largest < 1e-7) return;
    }
    throw Trouble(Problem::kNotConverging);
  }

  void MoveBy(const std::vector<double>& angles, const std::vector<double>& distances) {
    double turned = 0;
    for (std::size_t i = 0; i < legs_.size(); ++i) {
      turned = readingsAreAzimuths_ ? angles[i] : turned + angles[i];
      const double azimuth = legs_[i].azimuth + turned, distance = legs_[i].distance + distances[i];
      places_[i + 1].east = places_[i].east + distance * std::sin(azimuth);
      places_[i + 1].north = places_[i].north + distance * std::cos(azimuth);
    }
  }

  double Area() const {
    double twice = 0;
    for (std::size_t i = 0; i + 1 < places_.size(); ++i) {
      const Place &a = places_[i], &b = places_[i + 1], &origin = places_[0];
      twice += (a.east - origin.east) * (b.north - origin.north) -
               (b.east - origin.east) * (a.north - origin.north);
    }
    return std::abs(twice) / 2;
  }

  TraverseResult::At StationAt(std::size_t i, const Place& computed) const {
    TraverseResult::At at{.station = stations_[i].station};
    at.station.place = places_[i];
    at.east = places_[i].east - computed.east, at.north = places_[i].north - computed.north;
    if (places_[i].height && computed.height) at.height = *places_[i].height - *computed.height;
    if (i > 0) at.station.covariance = CovarianceAt(i);
    return at;
  }

  Covariance CovarianceAt(std::size_t j) const {
    const bool held = isClosed_ && method_ >= TraverseAdjustment::kCrandall;
    Covariance c;
    Vector3 withEast{}, withNorth{};  // of the place with the conditions
    ForEachObservation(j, [&](const Vector3& end, const Vector3& at, double variance) {
      c.ee += at[0] * variance * at[0], c.en += at[0] * variance * at[1], c.nn += at[1] * variance * at[1];
      for (int row = 0; row < 3; ++row) {
        withEast[row] += end[row] * variance * at[0], withNorth[row] += end[row] * variance * at[1];
      }
    });
    double heights = 0, allHeights = 0;
    for (std::size_t i = 0; i < legs_.size(); ++i) {
      allHeights += legs_[i].riseVariance;
      if (i < j) heights += legs_[i].riseVariance;
    }
    c.hh = heights;
    if (!held) return c;

    const Matrix3 matrix = ConditionMatrix();
    const Vector3 east = Solve(matrix, withEast, Conditions()),
                  north = Solve(matrix, withNorth, Conditions());
    for (int row = 0; row < Conditions(); ++row) {
      c.ee -= withEast[row] * east[row], c.nn -= withNorth[row] * north[row],
          c.en -= withEast[row] * north[row];
    }
    if (End().height && allHeights > 0) c.hh -= heights * heights / allHeights;
    return c;
  }

  // With the known directions, else by the back sight to the adjusted station.
  void OrientAt(std::size_t i, TraverseResult* result) const {
    TraverseResult::At& at = result->stations[i];
    at.isOriented = readingsAreAzimuths_;
    if (at.isOriented) return;
    if (const auto known = Orient(at.station, stations_[i].known)) {
      at.orientation = *known;
      at.isOriented = true;
    } else if (i > 0) {
      const Place& previous = result->stations[i - 1].station.place;
      const auto back = MeanDirection(stations_[i].back, at.station, Distance(at.station.place, previous));
      if (!back) return;
      at.orientation = {FullCircle(Azimuth(at.station.place, previous) - back->value), back->variance};
      at.isOriented = true;
    }
  }

  const std::vector<TraverseStation>& stations_;
  const TraverseAdjustment method_;
  std::vector<Leg> legs_;
  std::vector<Place> places_;  // of the stations that legs lead to
  bool isClosed_ = false;      // the last of them has a known place
  bool readingsAreAzimuths_ = false;
  std::optional<double> closingAngle_;
  double closingVariance_ = 0;
};

}  // namespace

TraverseResult ComputeTraverse(const std::vector<TraverseStation>& stations, TraverseAdjustment method) {
  return Traverse(stations, method).Compute();
}

}  // namespace survey_engine
