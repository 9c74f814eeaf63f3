/*
 * Computes a chain of stations from the sights between neighbours and, where it ends at a known
 * place, spreads what is missing there. The constructor finds how far the chain reaches, averages
 * the legs, carries the azimuth along them and compares it at the end, each step building on the
 * one before. Compute then places the stations, adjusts them by the chosen method, and derives
 * accuracies and orientations from the adjusted places. The legs and places are shared state that
 * it changes on the way, so one object serves one computation.
 */
#include "survey_engine/core/traverse.h"

#include <algorithm>

#include "survey_engine/core/matrix3.h"
#include "survey_engine/core/problem.h"

namespace survey_engine {

using geodesy::kPi;

namespace {

struct Estimate {
  double value = 0, variance = 0;
};

// Unweighted, with the variance of a mean of independent values: two of variance 4 give (4 + 4) /
// 2² = 2. An empty list gives nothing, not a division by zero.
std::optional<Estimate> MeanOf(const std::vector<Estimate>& estimates) {
  if (estimates.empty()) return std::nullopt;
  Estimate sum;
  for (const Estimate& estimate : estimates) {
    sum.value += estimate.value;
    sum.variance += estimate.variance;
  }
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
  // May leave the circle: 359° and 1° give 360°. Callers only use it in sines, cosines and
  // functions that reduce angles.
  if (mean) mean->value += *first;
  return mean;
}

// From one station to the next. `angleVariance` is that of the angle at the leg's start alone;
// what the azimuth inherits from earlier legs is added in OpenChain.
struct Leg {
  double azimuth = 0, angleVariance = 0;
  double distance = 0, distanceVariance = 0;
  std::optional<double> rise;
  double riseVariance = 0;

  double East() const { return distance * std::sin(azimuth); }
  double North() const { return distance * std::cos(azimuth); }
};

// How easting, northing and azimuth at the end of a stiff line follow those at its start.
Matrix3 Swing(const Place& from, const Place& to) {
  // A turn by t at the start moves the end by the northing difference times t in easting, and by
  // minus the easting difference times t in northing. Over 100 m due north, 0.0001 moves it 1 cm
  // east.
  return {{{1, 0, to.north - from.north}, {0, 1, from.east - to.east}, {0, 0, 1}}};
}

class Traverse {
 public:
  Traverse(const std::vector<TraverseStation>& stations, TraverseAdjustment method)
      : stations_(stations), method_(method) {
    if (stations.empty()) throw Trouble(Problem::kNoSetups);
    if (!stations[0].isPlaced) throw Trouble(Problem::kNoStationPosition, 0);
    // Comes first, as it sets the number of legs that all later steps run over.
    FindEnd();
    // When no station has a sight to orient by, the readings themselves are taken as azimuths,
    // with the zero at north.
    readingsAreAzimuths_ = std::all_of(stations.begin(), stations.end(),
                                       [](const auto& s) { return s.known.empty() && s.back.empty(); });
    MeasureLegs();
    CarryAzimuths();
    FindClosingAngle();
  }

  TraverseResult Compute() {
    // Relies on the order of the enumeration: methods from kCrandall on adjust, those before it
    // only compute.
    const bool adjusts = method_ >= TraverseAdjustment::kCrandall;
    // Each station's angle takes an equal share, and a leg has the shares of all angles up to its
    // start. With three legs, four angles and 8" missing, the legs turn by 2", 4" and 6"; the last
    // 2" belong to the end. Least squares is left out because AdjustAll treats the closing angle
    // as a condition of its own.
    if (closingAngle_ && adjusts && method_ != TraverseAdjustment::kLeastSquares) {
      for (std::size_t i = 0; i < legs_.size(); ++i) {
        legs_[i].azimuth += *closingAngle_ * static_cast<double>(i + 1) / static_cast<double>(Count());
      }
    }
    // Kept apart from `places_`, which the adjustment moves: the misclosure and the stations'
    // corrections refer to these.
    const std::vector<Place> computed = Places();
    places_ = computed;
    TraverseResult result{.closingAngle = closingAngle_};
    // SpreadPosition and SpreadHeight divide by these sums, so they must be complete before.
    // Absolute values keep the legs of a loop from cancelling each other.
    for (const Leg& leg : legs_) {
      result.sumEast += std::abs(leg.East());
      result.sumNorth += std::abs(leg.North());
      result.length += leg.distance;
    }
    const bool loop = isClosed_ && Distance(stations_[0].station.place, End()) < 1e-6;
    if (isClosed_) {
      result.misclosure = MisclosureOf(computed.back(), loop);
      if (adjusts) {
        SpreadPosition(*result.misclosure, result);
        if (result.misclosure->height) SpreadHeight(*result.misclosure->height, result.length);
        // The spread shares add up to this but for rounding. Setting it makes the end exact.
        places_.back() = End();
      }
    }
    if (loop) result.area = Area();
    for (std::size_t i = 0; i < Count(); ++i) result.stations.push_back(StationAt(i, computed[i]));
    AddAccuracy(&result.stations);
    // The end of a closed chain is reported at its known place and free of error, with the
    // misclosure as its correction, even when the method adjusts nothing.
    if (result.misclosure) {
      TraverseResult::At& end = result.stations.back();
      end.station.place = End();
      end.station.covariance = {};
      end.east = result.misclosure->east;
      end.north = result.misclosure->north;
      end.height = result.misclosure->height;
    }
    // Stations that the chain doesn't reach keep their given places; FindEnd has made sure that
    // they have some.
    for (std::size_t i = Count(); i < stations_.size(); ++i) {
      result.stations.push_back({.station = stations_[i].station});
    }
    // Comes last, as a back sight needs the final place of the station before, too.
    for (std::size_t i = 0; i < stations_.size(); ++i) OrientAt(i, &result);
    return result;
  }

 private:
  std::size_t Count() const { return legs_.size() + 1; }
  const Place& End() const { return stations_[legs_.size()].station.place; }

  // A leg is a forward sight, or a distance measured back.
  bool HasLeg(std::size_t i) const {
    // Station i + 1 must exist, which FindEnd tests before it asks.
    const auto& back = stations_[i + 1].back;
    return !stations_[i].forward.empty() ||
           std::any_of(back.begin(), back.end(), [](const Sight* sight) { return sight->slope.has_value(); });
  }

  // The chain ends before the first station that no leg leads to.
  void FindEnd() {
    std::size_t count = 1;
    while (count < stations_.size() && HasLeg(count - 1)) ++count;
    const int last = static_cast<int>(stations_.size()) - 1;
    // Stations beyond the chain must be known. For a new one, the trouble is about the last
    // station reached, where the sight onwards is missing.
    for (std::size_t i = count; i < stations_.size(); ++i) {
      if (stations_[i].isNew) throw Trouble(Problem::kNoForwardSight, static_cast<int>(count) - 1);
      if (!stations_[i].isPlaced) throw Trouble(Problem::kNoStationPosition, static_cast<int>(i));
    }
    legs_.resize(count - 1);
    isClosed_ =
        count > 1 && count == stations_.size() && stations_.back().isPlaced && !stations_.back().isNew;
    // Only the plain computation may end in the open; adjusting needs a known end to adjust to.
    if (isClosed_ || method_ == TraverseAdjustment::kNone) return;
    if (stations_.size() == 1) {  // the start is no end: there is nothing to adjust yet
      if (stations_[0].known.empty()) throw Trouble(Problem::kNoOrientation, 0);
      return;
    }
    throw Trouble(count < stations_.size() ? Problem::kEndNotReached : Problem::kNoEndPosition, last);
  }

  // What one end's sights say about the leg between them.
  struct Side {
    std::vector<Estimate> distances, rises;
    Side(const std::vector<const Sight*>& sights, const Station& station) {
      for (const Sight* sight : sights) {
        const auto reduced = sight->Reduce();
        // Sights without a distance say nothing here. Their directions are used by MeanDirection.
        if (!reduced) continue;
        const double sine = std::sin(*sight->zenith), cosine = std::cos(*sight->zenith);
        const double slope = SlopeVariance(*sight), zenith = ZenithVariance(*sight) * Square(*sight->slope);
        const SetupPrecision& setup = station.precision;
        // The same propagation as in Locate. `zenith` already contains the squared slope distance.
        distances.push_back({reduced->distance, Square(sine) * slope + Square(cosine) * zenith +
                                                    Square(setup.centring) +
                                                    Square(sight->precision.targetCentring)});
        // Needs the heights of instrument and rod, so there may be fewer rises than distances.
        if (const auto height = HeightDifference(station, *sight)) {
          rises.push_back({*height, Square(cosine) * slope + Square(sine) * zenith +
                                        Square(setup.instrumentHeight) + Square(sight->precision.rodHeight)});
        }
      }
    }
  };

  // Averages each end's sights first, then the two ends, so that both count the same however many
  // sights they have: one distance measured back weighs as much as three forward ones together.
  void MeasureLegs() {
    for (std::size_t i = 0; i < legs_.size(); ++i) {
      const Side there(stations_[i].forward, stations_[i].station);
      const Side back(stations_[i + 1].back, stations_[i + 1].station);
      std::vector<Estimate> distances, rises;
      if (const auto mean = MeanOf(there.distances)) distances.push_back(*mean);
      if (const auto mean = MeanOf(back.distances)) distances.push_back(*mean);
      if (const auto mean = MeanOf(there.rises)) rises.push_back(*mean);
      // Seen from the other end, the rise has the opposite sign: 2.01 there and -1.99 back give
      // 2.00.
      if (const auto mean = MeanOf(back.rises)) rises.push_back({-mean->value, mean->variance});
      const auto distance = MeanOf(distances), rise = MeanOf(rises);
      // Written so that a distance that isn't a number fails, too. Later steps divide by it.
      if (!distance || !(distance->value > 0)) throw Trouble(Problem::kNoForwardSight, static_cast<int>(i));
      legs_[i].distance = distance->value;
      legs_[i].distanceVariance = distance->variance;
      if (!rise) continue;
      legs_[i].rise = rise->value;
      legs_[i].riseVariance = rise->variance;
    }
  }

  // Each leg needs the azimuth of the one before, so the order matters. With azimuths as readings,
  // `zero` stays 0 and no leg depends on another.
  void CarryAzimuths() {
    for (std::size_t i = 0; i < legs_.size(); ++i) {
      const int number = static_cast<int>(i);
      const TraverseStation& at = stations_[i];
      const auto forward = MeanDirection(at.forward, at.station, legs_[i].distance);
      if (!forward) throw Trouble(Problem::kNoForwardSight, number);
      Estimate zero;  // the azimuth of the instrument's zero
      if (!readingsAreAzimuths_ && i == 0) {
        const auto orientation = OrientByKnown(0, at.station);
        if (!orientation) throw Trouble(Problem::kNoOrientation, 0);
        zero = {orientation->value, orientation->variance};
      } else if (!readingsAreAzimuths_) {
        const auto back = MeanDirection(at.back, at.station, legs_[i - 1].distance);
        if (!back) throw Trouble(Problem::kNoBackSight, number);
        // The back sight points along the last leg reversed. If that has the azimuth 30° and the
        // readings are 10° back and 100° forward, the zero is at 200° and the next leg at 300°.
        // The variance leaves out the last leg's own, which OpenChain carries along.
        zero = {legs_[i - 1].azimuth + kPi - back->value, back->variance};
      }
      legs_[i].azimuth = zero.value + forward->value;
      legs_[i].angleVariance = zero.variance + forward->variance;
    }
  }

  std::optional<Orientation> OrientByKnown(std::size_t i, const Station& station) const {
    try {
      return Orient(station, stations_[i].known);
    } catch (Trouble& trouble) {
      // Orient knows one station only and calls it 0. Callers need its number in the traverse.
      trouble.point = static_cast<int>(i);
      throw;
    }
  }

  void FindClosingAngle() {
    if (!isClosed_ || readingsAreAzimuths_) return;
    const TraverseStation& end = stations_.back();
    const auto known = OrientByKnown(legs_.size(), end.station);
    const auto back = MeanDirection(end.back, end.station, legs_.back().distance);
    // Without either of them there is no closing angle, and only the position is held at the end.
    if (!known || !back) return;
    // Where the chain puts the zero of the instrument at the end, to be compared with what the
    // known points say there.
    const double carried = legs_.back().azimuth + kPi - back->value;
    if (AreOpposite(known->value, carried)) {
      throw Trouble(Problem::kOppositeEnd, static_cast<int>(legs_.size()));
    }
    // Known minus carried, so that adding it corrects the azimuths.
    closingAngle_ = Difference(known->value - carried);
    // Only the sights at the end; the angles before it come in with the chain's covariances.
    closingVariance_ = known->variance + back->variance;
  }

  std::vector<Place> Places() const {
    std::vector<Place> places{stations_[0].station.place};
    for (const Leg& leg : legs_) {
      const Place& last = places.back();
      Place next{last.east + leg.East(), last.north + leg.North(), std::nullopt};
      // One leg without a rise leaves all later places without heights, since each builds on the
      // last.
      if (last.height && leg.rise) next.height = *last.height + *leg.rise;
      places.push_back(next);
    }
    return places;
  }

  // Known minus computed: what has to be added to the chain.
  TraverseResult::Misclosure MisclosureOf(const Place& computed, bool loop) const {
    TraverseResult::Misclosure f{.east = End().east - computed.east, .north = End().north - computed.north};
    if (End().height && computed.height) f.height = *End().height - *computed.height;
    // A loop has no direction from start to end, so `along` becomes the northing part and `across`
    // the easting part.
    const double azimuth = loop ? 0 : Azimuth(stations_[0].station.place, End());
    // With 0.03 missing in easting, 0.04 in northing and the end due east, `along` is 0.03 and
    // `across` 0.04.
    f.along = std::abs(f.east * std::sin(azimuth) + f.north * std::cos(azimuth));
    f.across = std::abs(f.east * std::cos(azimuth) - f.north * std::sin(azimuth));
    return f;
  }

  void SpreadPosition(const TraverseResult::Misclosure& f, const TraverseResult& sums) {
    if (method_ == TraverseAdjustment::kLeastSquares) return AdjustAll();
    double p = 0, q = 0;
    // Keeps all azimuths and changes the distances by p E + q N, with p and q such that the
    // changes sum up to the misclosure. The weighted sums are the normal equations for these two.
    if (method_ == TraverseAdjustment::kCrandall) {
      double ee = 0, en = 0, nn = 0;
      for (const Leg& leg : legs_) {
        ee += Square(leg.East()) / leg.distance;
        nn += Square(leg.North()) / leg.distance;
        en += leg.East() * leg.North() / leg.distance;
      }
      const double determinant = ee * nn - en * en;
      p = (f.east * nn - f.north * en) / determinant;
      q = (f.north * ee - f.east * en) / determinant;
      // Distances alone can't move a straight chain aside, and a nearly straight one only by metres for
      // centimetres.
      const double most = std::max(100 * std::hypot(f.east, f.north), 1e-3);
      double change = 0;
      for (const Leg& leg : legs_) change += std::abs(p * leg.East() + q * leg.North());
      // The determinant is measured against the squared length, so the test doesn't depend on the
      // size of the traverse. For legs that all run north it is 0 and p and q aren't finite, which
      // the negated comparison rejects as well.
      if (!(determinant >= 1e-9 * Square(sums.length)) || change > most) {
        throw Trouble(Problem::kStraightTraverse);
      }
    }
    double east = 0, north = 0;
    for (std::size_t i = 0; i < legs_.size(); ++i) {
      const Leg& leg = legs_[i];
      // By length, a leg of 100 m in 400 m takes 0.01 of 0.04.
      const double share = leg.distance / sums.length;
      if (method_ == TraverseAdjustment::kCrandall) {
        const double correction = (p * leg.East() + q * leg.North()) / leg.distance;
        east += correction * leg.East();
        north += correction * leg.North();
      } else {
        const bool transit = method_ == TraverseAdjustment::kTransit;
        // Transit shares by easting and northing differences instead. If all legs run north there
        // is no easting to share by, and the length decides.
        east += f.east * (transit && sums.sumEast > 0 ? std::abs(leg.East()) / sums.sumEast : share);
        north += f.north * (transit && sums.sumNorth > 0 ? std::abs(leg.North()) / sums.sumNorth : share);
      }
      // Running totals, since a station moves with all legs before it.
      places_[i + 1].east += east;
      places_[i + 1].north += north;
    }
  }

  // Proportional to the distance covered: after 100 m of 400 m, 0.005 of 0.02. A height misclosure
  // exists only if the last computed place has a height, and then all places before it have one,
  // so the access below holds.
  void SpreadHeight(double missing, double length) {
    double done = 0;
    for (std::size_t i = 0; i < legs_.size(); ++i) {
      done += legs_[i].distance;
      *places_[i + 1].height += missing * done / length;
    }
  }

  // How easting and northing of the end, and the azimuth there, move with the angle and the distance of a
  // leg.
  Vector3 EndByAngle(std::size_t i) const {
    // A wrong azimuth reading shifts the rest of the chain without turning it, so only its own leg
    // counts. A wrong angle swings everything up to the end.
    const Place& end = readingsAreAzimuths_ ? places_[i + 1] : places_.back();
    return {end.north - places_[i].north, places_[i].east - end.east, 1};
  }
  Vector3 EndByDistance(std::size_t i) const {
    const double azimuth = Azimuth(places_[i], places_[i + 1]);
    return {std::sin(azimuth), std::cos(azimuth), 0};
  }

  // Covariances of easting, northing and azimuth at each station of the open chain.
  std::vector<Matrix3> OpenChain() const {
    std::vector<Matrix3> chain(Count());
    for (std::size_t i = 0; i < legs_.size(); ++i) {
      Matrix3 at = chain[i];
      // An azimuth that is read anew inherits no error from the leg before, nor any correlation
      // with the position.
      if (readingsAreAzimuths_) at[0][2] = at[1][2] = at[2][0] = at[2][1] = at[2][2] = 0;
      // Must precede the swing, which turns this angle's error into a shift of the leg's end.
      at[2][2] += legs_[i].angleVariance;
      at = Propagate(Swing(places_[i], places_[i + 1]), at);
      const Vector3 along = EndByDistance(i);
      for (int row = 0; row < 2; ++row) {
        for (int column = 0; column < 2; ++column) {
          at[row][column] += along[row] * legs_[i].distanceVariance * along[column];
        }
      }
      chain[i + 1] = at;
    }
    return chain;
  }

  // Position and, where it is known, azimuth must be met at the end.
  int Conditions() const { return closingAngle_ ? 3 : 2; }
  // Covariance of the misclosures: that of the chain's end, and for the azimuth also that of the
  // sights which check it.
  Matrix3 ConditionMatrix(const std::vector<Matrix3>& chain) const {
    Matrix3 matrix = chain.back();
    matrix[2][2] += closingVariance_;
    return matrix;
  }

  // Corrections of all angles and distances, repeated until the derivatives belong to the adjusted places.
  void AdjustAll() {
    // Total corrections of the measured values, not steps from one round to the next.
    std::vector<double> angles(legs_.size()), distances(legs_.size());
    for (int round = 0; round < 20; ++round) {
      Vector3 missing{End().east - places_.back().east, End().north - places_.back().north,
                      closingAngle_.value_or(0)};
      for (std::size_t i = 0; i < legs_.size(); ++i) {
        const Vector3 a = EndByAngle(i), d = EndByDistance(i);
        // Adds back what the present corrections already achieve, as the solution gives the totals
        // anew. The azimuth is left out because `closingAngle_` stays the one first found.
        for (int row = 0; row < 2; ++row) missing[row] += a[row] * angles[i] + d[row] * distances[i];
      }
      const Vector3 k = Solve(ConditionMatrix(OpenChain()), missing, Conditions());
      double change = 0;
      for (std::size_t i = 0; i < legs_.size(); ++i) {
        // Each measurement moves in proportion to its variance and to its effect on the end, so
        // precise ones change little.
        const double angle = legs_[i].angleVariance * Dot(EndByAngle(i), k);
        const double distance = legs_[i].distanceVariance * Dot(EndByDistance(i), k);
        // Angles count by the shift at the end of their leg, which makes all changes lengths.
        change += legs_[i].distance * std::abs(angle - angles[i]) + std::abs(distance - distances[i]);
        angles[i] = angle;
        distances[i] = distance;
      }
      // Values that aren't finite can't recover; they end as not converging before any place is
      // moved.
      if (!std::isfinite(change)) break;
      MoveBy(angles, distances);
      if (change < 1e-7) return;
    }
    throw Trouble(Problem::kNotConverging);
  }

  // Rebuilds the places from the measured legs, as the corrections are totals. The start stays,
  // and each place needs the one before it already moved.
  void MoveBy(const std::vector<double>& angles, const std::vector<double>& distances) {
    double turned = 0;
    for (std::size_t i = 0; i < legs_.size(); ++i) {
      turned = readingsAreAzimuths_ ? angles[i] : turned + angles[i];
      const double azimuth = legs_[i].azimuth + turned, distance = legs_[i].distance + distances[i];
      places_[i + 1].east = places_[i].east + distance * std::sin(azimuth);
      places_[i + 1].north = places_[i].north + distance * std::cos(azimuth);
    }
  }

  // Half the sum of cross products: a square of 10 m gives 200 / 2 = 100. Coordinates relative to
  // the start keep large ones from costing digits, and make the closing line back to the start add
  // nothing. The sign tells only the sense of the walk and is dropped.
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
    at.east = places_[i].east - computed.east;
    at.north = places_[i].north - computed.north;
    if (places_[i].height && computed.height) at.height = *places_[i].height - *computed.height;
    return at;
  }

  // What the conditions at the end leave of the open chain's variances.
  void AddAccuracy(std::vector<TraverseResult::At>* stations) const {
    // All adjusting methods get the same reduction here, whichever way they spread the misclosure.
    const bool held = isClosed_ && method_ >= TraverseAdjustment::kCrandall;
    const std::vector<Matrix3> chain = OpenChain();
    const Matrix3 conditions = ConditionMatrix(chain);
    double heights = 0, allHeights = 0;
    for (const Leg& leg : legs_) allHeights += leg.riseVariance;
    for (std::size_t i = 1; i < Count(); ++i) {
      heights += legs_[i - 1].riseVariance;
      Covariance& c = (*stations)[i].station.covariance;
      c = {.ee = chain[i][0][0], .en = chain[i][0][1], .nn = chain[i][1][1], .hh = heights};
      if (!held) continue;
      // Covariances with the end.
      Vector3 east = chain[i][0], north = chain[i][1];
      // Errors up to station i reach the end by way of the remaining line. Later measurements are
      // independent of them and add nothing. With azimuths as readings, position errors arrive at
      // the end unchanged.
      if (!readingsAreAzimuths_) {
        const Matrix3 swing = Swing(places_[i], places_.back());
        east = Times(swing, east);
        north = Times(swing, north);
      }
      const Vector3 byEast = Solve(conditions, east, Conditions());
      // The part of the variance that the conditions explain is taken away: covariance with the
      // end, times the inverse of the conditions' matrix, times that covariance again.
      c.ee -= Dot(east, byEast);
      c.en -= Dot(north, byEast);
      c.nn -= Dot(north, Solve(conditions, north, Conditions()));
      // The same for heights, with one condition: a station with 2 of a total of 4 keeps 2 - 4 / 4
      // = 1, and the end keeps nothing.
      if (End().height && allHeights > 0) c.hh -= heights * heights / allHeights;
    }
  }

  // With the known directions, else by the back sight to the adjusted station.
  void OrientAt(std::size_t i, TraverseResult* result) const {
    TraverseResult::At& at = result->stations[i];
    at.isOriented = readingsAreAzimuths_;
    if (at.isOriented) return;
    std::optional<Orientation> byBack;
    if (i > 0) {
      // From the result and not from `places_`, which has no entries for stations beyond the
      // chain.
      const Place& previous = result->stations[i - 1].station.place;
      const auto back = MeanDirection(stations_[i].back, at.station, Distance(at.station.place, previous));
      if (back) {
        byBack = {FullCircle(Azimuth(at.station.place, previous) - back->value), back->variance};
      }
    }
    const auto known = OrientByKnown(i, at.station);
    // `byBack` exists only after the first station and `known` only with known sights, so both
    // accesses below are valid.
    if (known && byBack && AreOpposite(known->value, byBack->value)) {
      throw Trouble(Problem::kOpposite, static_cast<int>(i),
                    std::vector{stations_[i - 1].point, stations_[i].known.front().point});
    }
    at.isOriented = known || byBack;
    // Known points go before the back sight; the two aren't averaged.
    if (at.isOriented) at.orientation = known ? *known : *byBack;
  }

  // A reference: the caller's list has to outlive this object.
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
