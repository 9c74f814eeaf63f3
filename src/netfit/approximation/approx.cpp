/*
 * Finds approximate positions and heights for the stations of a run and writes them into its
 * records. Positions are worked out in a stereographic plane around the centre of the network and
 * come first, since the heights start from the stations that they leave in stations_. Both follow
 * one pattern: build a figure, fit it to the known stations, put those in, and extend from there.
 * All findings stay in stations_ and fit_ until the report is written; only then are the run's
 * stations changed.
 */
#include "netfit/approximation/approx.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "netfit/approximation/approx_report.h"
#include "netfit/approximation/heights.h"
#include "netfit/approximation/positions.h"
#include "netfit/model/relations.h"
#include "netfit/select.h"
#include "netfit/setup.h"

namespace netfit {
namespace {

constexpr double kTolerance = 2;  // metres: how well known stations must fit

// Where the network is: the middle of the known positions, else the first station that has coordinates.
geodesy::Geographic FindCentre(const Run& run) {
  geodesy::Xyz sum;
  for (const Known& k : run.known)
    if (k.known[0] && k.known[1] && run.stations[k.station].use == Use::Used) {
      // Added as earth-centred vectors, because angles can't be averaged across the date line:
      // longitudes 179° and -179° would give 0° instead of 180°.
      const geodesy::Xyz p =
          run.ellipsoid.ToXyz({run.stations[k.station].lat, run.stations[k.station].lon, 0});
      sum.x += p.x;
      sum.y += p.y;
      sum.z += p.z;
    }
  // The sum isn't divided by the number of points: its direction gives the centre, and the height
  // that comes with it isn't used.
  if (sum.x != 0 || sum.y != 0 || sum.z != 0) return run.ellipsoid.ToGeographic(sum);
  // A coordinate of exactly 0 counts as not given. Longitudes may run from -360° to 360°.
  for (const Station& s : run.stations)
    if (s.lat != 0 && s.lon != 0 && std::fabs(s.lat) < geodesy::kPi / 2 &&
        std::fabs(s.lon) <= 2 * geodesy::kPi)
      return {s.lat, s.lon, 0};
  return {};
}

// The mean of the known heights, else the first station height that isn't 0 and lies below 10000
// m, else 0.
double FindHeight(const Run& run) {
  double sum = 0, count = 0;
  for (const Known& k : run.known)
    if (k.known[2] && run.stations[k.station].use == Use::Used) {
      sum += run.stations[k.station].h;
      ++count;
    }
  if (count > 0) return sum / count;
  for (const Station& s : run.stations)
    if (s.h != 0 && std::fabs(s.h) < 1e4) return s.h;
  return 0;
}

// Carries one computation from step to step. The constructor reads the run's stations for centre
// and height, so they must be ready by then; Do may run once, as it adds to the lists of known
// stations.
class Approximation {
 public:
  explicit Approximation(Run& run)
      : run_(run),
        centre_(FindCentre(run)),
        plane_(run.ellipsoid, centre_.lat, centre_.lon),
        height_(FindHeight(run)),
        stations_(run.stations.size()) {}

  bool Do() {
    for (const Known& k : run_.known) {
      if (k.station == 0 || run_.stations[k.station].use != Use::Used) continue;
      if (k.known[0] && k.known[1]) knownPositions_.push_back(k.station);
      if (k.known[2]) knownHeights_.push_back(k.station);
    }
    FindPositions();
    FindHeights();
    ShareByName();
    // Comes before TakeOver, so that a failed report leaves the coordinates in the run as they
    // were.
    if (!WriteApproximationReport(run_, fit_, stations_)) return false;
    TakeOver();
    return true;
  }

 private:
  PlanePoint InPlane(uint32_t station) const {
    return plane_.ToPlane(run_.stations[station].lat, run_.stations[station].lon);
  }

  void FindPositions() {
    Positions positions(run_, plane_, height_);
    run_.ShowStep(Text::ComputeApproximations);
    // False means that the figure can't be kept without a fit to known stations.
    const bool stands = positions.Begin();
    positions.Extend();

    std::vector<PointPair> pairs;
    for (uint32_t s : knownPositions_)
      if (positions.Has(s)) pairs.push_back({s, positions[s], InPlane(s)});
    if (pairs.size() >= 2) run_.ShowStep(Text::ConnectToKnownCoordinates);
    // With a fit the figure moves onto the known stations. Without one it stays if Begin returned
    // true; otherwise it is dropped, and only the known stations placed below remain to start
    // from.
    if (const auto similarity = Fit(pairs, kTolerance)) {
      positions.Transform(*similarity);
    } else if (!stands) {
      positions.Clear();
      pairs.clear();
    }
    for (const PointPair& pair : pairs) fit_.positions.push_back(pair.station);
    for (uint32_t s : knownPositions_) {
      // Known minus computed, taken before Place is given the known position; afterwards the
      // computed one may be gone.
      if (positions.Has(s)) fit_.differences[s].plane = Difference(InPlane(s), positions[s]);
      positions.Place(s, InPlane(s));
    }
    // Once more, now that known stations which the figure didn't reach are placed too.
    positions.Extend();

    for (uint32_t s = 1; s < stations_.size(); ++s)
      if (positions.Has(s)) SetPosition(s, positions[s]);
    // Measured coordinates only fill gaps. They go straight into stations_ after the last Extend,
    // so no other station is placed from them.
    for (const Observation& o : run_.observations) {
      if (!o.IsUsed(0, Kind::GpsCoordinate) || stations_[o.from].hasPosition) continue;
      const geodesy::Geographic place = run_.ellipsoid.ToGeographic({o.value[0], o.value[1], o.value[2]});
      SetPosition(o.from, plane_.ToPlane(place.lat, place.lon));
    }
  }

  static PlanePoint Difference(const PlanePoint& a, const PlanePoint& b) { return {a.x - b.x, a.y - b.y}; }

  void SetPosition(uint32_t station, const PlanePoint& point) {
    const geodesy::Geographic place = plane_.FromPlane(point);
    // A point that has no finite place on the ellipsoid leaves the station without a position.
    if (!std::isfinite(place.lat) || !std::isfinite(place.lon)) return;
    Approximate& s = stations_[station];
    s.hasPosition = true;
    s.lat = place.lat;
    s.lon = place.lon;
    s.plane = point;
  }

  void FindHeights() {
    {
      // This object serves the figure only. After the shift a second one starts from the corrected
      // heights.
      Heights heights(run_, stations_, height_);
      heights.Begin();
      heights.Extend();
    }
    run_.ShowStep(Text::ComputeApproximateHeights);
    std::vector<std::pair<double, uint32_t>> differences;
    for (uint32_t s : knownHeights_)
      if (stations_[s].hasHeight) differences.emplace_back(run_.stations[s].h - stations_[s].h, s);
    if (!differences.empty()) run_.ShowStep(Text::ConnectToKnownHeights);
    const double shift = MeanWithoutOutliers(differences);
    for (Approximate& s : stations_) {
      // Without a known height to compare with, the level of the figure is arbitrary, and all its
      // heights are dropped.
      s.hasHeight = s.hasHeight && !differences.empty();
      s.h += shift;
    }
    for (const auto& [difference, station] : differences) fit_.heights.push_back(station);
    // What remains after the shift, for outliers as well, unlike the list in fit_.heights.
    for (uint32_t s : knownHeights_)
      if (stations_[s].hasHeight) fit_.differences[s].height = run_.stations[s].h - stations_[s].h;

    Heights heights(run_, stations_, height_);
    for (uint32_t s = 1; s < stations_.size(); ++s)
      if (stations_[s].hasHeight) {
        // Cleared so that Place meets the station as one without a height and the new object
        // learns of it.
        stations_[s].hasHeight = false;
        heights.Place(s, stations_[s].h);
      }
    for (uint32_t s : knownHeights_) heights.Place(s, run_.stations[s].h);
    heights.Extend();
    // Offered after the last Extend, so these heights aren't carried on to other stations.
    for (const Observation& o : run_.observations)
      if (o.IsUsed(0, Kind::GpsCoordinate))
        heights.Place(o.from, run_.ellipsoid.ToGeographic({o.value[0], o.value[1], o.value[2]}).h);
  }

  // Takes the worst out until none is off by more than the tolerance: always one of the ends.
  static double MeanWithoutOutliers(std::vector<std::pair<double, uint32_t>>& values) {
    if (values.empty()) return 0;
    std::sort(values.begin(), values.end());
    double sum = 0;
    for (const auto& [value, station] : values) sum += value;
    auto first = values.begin(), last = values.end();
    // For 0.1, 0.3 and 9.0 the mean is 3.13 and the upper end is off by 5.87, so 9.0 goes; the
    // mean 0.2 of the others is returned.
    for (;;) {
      const double mean = sum / static_cast<double>(last - first);
      const double low = mean - first->first, high = std::prev(last)->first - mean;
      if (std::max(low, high) <= kTolerance) {
        // The caller reads from this which stations were kept.
        values = {first, last};
        return mean;
      }
      // When both ends are equally far off, the larger value goes: 0 and 10 leave 0.
      sum -= low > high ? (first++)->first : (--last)->first;
    }
  }

  // Entries with the same name are one station: what one of them lacks, the first of them may have.
  void ShareByName() {
    std::unordered_map<std::string, uint32_t> numbers;
    for (uint32_t s = 1; s < stations_.size(); ++s) {
      const Station& station = run_.stations[s];
      if (station.use != Use::Used || station.name.empty()) continue;
      // emplace keeps the number already stored for a name, so this is the entry seen first, or
      // the station itself. Sharing goes one way: what only a later entry has doesn't reach the
      // first.
      const Approximate& first = stations_[numbers.emplace(station.name, s).first->second];
      if (!stations_[s].hasPosition) {
        // The whole record is copied for the position's sake, so the station's own height has to
        // be put back.
        const Approximate own = stations_[s];
        stations_[s] = first;
        stations_[s].hasHeight = own.hasHeight;
        stations_[s].h = own.h;
      }
      if (!stations_[s].hasHeight) {
        stations_[s].hasHeight = first.hasHeight;
        stations_[s].h = first.h;
      }
    }
  }

  void TakeOver() {
    run_.results.resize(stations_.size());
    for (uint32_t s = 1; s < stations_.size(); ++s) {
      // Copied before the flags of known stations are cleared below, so that those still count as
      // having coordinates.
      run_.results[s].hasPosition = stations_[s].hasPosition;
      run_.results[s].hasHeight = stations_[s].hasHeight;
    }
    // From here on the flags mean "to be written": known coordinates keep their given values.
    for (uint32_t s : knownPositions_) stations_[s].hasPosition = false;
    for (uint32_t s : knownHeights_) stations_[s].hasHeight = false;
    for (uint32_t s = 1; s < stations_.size(); ++s) {
      Station& station = run_.stations[s];
      const Approximate& found = stations_[s];
      if (found.hasPosition) {
        station.lat = found.lat;
        station.lon = found.lon;
      }
      if (found.hasHeight) station.h = found.h;
      // Not tied to hasHeight: with this setting it applies to every station, known ones included.
      // A height of 152.0 with a geoid height of 47.5 becomes 104.5.
      if (run_.settings.geoid) station.h -= station.geoidHeight;
    }
  }

  Run& run_;
  // Members are initialised in the order declared here, and plane_ needs centre_.
  const geodesy::Geographic centre_;
  const geodesy::Stereographic plane_;
  const double height_;
  std::vector<Approximate> stations_;
  std::vector<uint32_t> knownPositions_, knownHeights_;
  KnownStationFit fit_;
};

}  // namespace

// The order matters: Approximation reads the observations as the selection and the conversion of
// angles leave them. When the check of the stations fails, no coordinates are touched.
bool ComputeApproximations(Run& run) {
  DeselectObservations(run);
  if (!CheckStationsDiffer(run, "approxcomp")) return false;
  TurnAnglesIntoDirections(run);
  return Approximation(run).Do();
}

}  // namespace netfit
