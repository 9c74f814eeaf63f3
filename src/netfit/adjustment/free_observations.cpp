/*
 * Computes free stations, which take no part in the network adjustment, each from a single record
 * and the adjusted network. For each record with a free element, FreeRecord sets up a small run
 * with as many rows as unknown coordinates, solves it by repeated inversion, and stores position,
 * height and covariances in the network's results. The small run serves one record after the
 * other, so BuildProblem clears its observations, rows and unknowns first. The network must be
 * solved and inverted beforehand, because its unknowns and cofactors are borrowed.
 */
#include "netfit/adjustment/free_observations.h"

#include <algorithm>
#include <cmath>

#include "netfit/adjustment/adjust.h"
#include "netfit/adjustment/precision.h"
#include "netfit/algebra/dense.h"
#include "netfit/model/design.h"
#include "netfit/model/geometry.h"
#include "netfit/model/observed.h"
#include "netfit/model/rows.h"
#include "netfit/model/weights.h"

namespace netfit {
namespace {

// A record that needs more steps than this fails with a message.
constexpr uint32_t kMaxSteps = 10;

// In the small run, unknowns 1 to size_ are the coordinates of the free station and those after
// them are borrowed from the network. Solve, Covariance and StoreResult rely on this order.
class FreeRecord {
 public:
  // `pair` is a run of its own for the record's two stations.
  FreeRecord(Run& network, Run& pair, uint32_t number)
      : network_(network), pair_(pair), record_(network.observations[number]) {
    free_ = network.stations[record_.from].use == Use::Free ? record_.from : record_.to;
  }

  void Adjust() {
    // Cleared first, so a record that fails leaves the station without position and height. When
    // several records lead to one station, the last decides.
    network_.results[free_] = {};
    if (BuildProblem() && Solve()) StoreResult();
  }

 private:
  bool Fail(Text why) {
    return Error(network_, "adjfreeobs", why, network_.Name(record_.from), "-", network_.Name(record_.to));
  }

  Text Complaint() const {
    if (record_.Has(0, Kind::Baseline)) return Text::CannotAdjustBaseline;
    if (record_.Has(0, Kind::HeightDifference)) return Text::CannotAdjustHeightDifference;
    if (network_.settings.dimension == 1) return Text::CannotAdjustTrigHeight;
    return network_.settings.dimension == 3 && record_.Has(2, Kind::ZenithAngle)
               ? Text::CannotAdjustTotalStation
               : Text::CannotAdjustDirectionDistance;
  }

  // The rows of the record, and as unknowns the coordinates they can fix; then what they need of the network.
  bool BuildProblem() {
    // The free elements are marked as used in a copy only; the network's record keeps its marks,
    // by which WarnOfSingleElement finds the element to name.
    Observation record = record_;
    for (Use& use : record.use)
      if (use == Use::Free) use = Use::Used;
    // Number 0 is a filler, so the record becomes observation 1.
    pair_.observations.assign(1, {});
    pair_.observations.push_back(record);
    pair_.rows.assign(1, {});
    pair_.unknowns = {};
    pair_.active.clear();
    BuildRows(pair_);
    pair_.active = {record.from, record.to};

    bool position = false, height = false, direction = false, slope = false;
    for (uint32_t r = 1; r <= pair_.Rows(); ++r) {
      const Kind kind = pair_.rows[r].kind;
      TakeReading(pair_, pair_.rows[r]);
      direction |= kind == Kind::Direction;
      slope |= kind == Kind::Distance && pair_.rows[r].reduction == DistanceUse::Spatial;
      position |= kind == Kind::Direction || kind == Kind::Distance || kind == Kind::Baseline;
      height |= kind == Kind::ZenithAngle || kind == Kind::HeightDifference || kind == Kind::TrigHeight ||
                kind == Kind::Baseline;
    }
    const Station& station = network_.stations[free_];
    if (position) {
      pair_.unknowns.Add(free_, UnknownKind::Latitude, 0, station.lat);
      pair_.unknowns.Add(free_, UnknownKind::Longitude, 0, station.lon);
    }
    if (height) pair_.unknowns.Add(free_, UnknownKind::Height, 0, station.h);
    size_ = pair_.unknowns.Count();
    // There must be exactly one row per coordinate: direction and distance fix a position, and a
    // zenith angle adds the height. A direction alone gives one row for two coordinates. A slope
    // distance also needs a height to be reduced with.
    if (size_ == 0 || size_ != pair_.Rows() || (slope && !height)) return WarnOfSingleElement();

    // Fillers for index 0 and the free station's own unknowns; Borrow then adds one number per
    // unknown, so the index here is the number in the small run.
    original_.assign(size_ + 1, 0);
    const uint32_t other = free_ == record.from ? record.to : record.from;
    for (UnknownKind kind : {UnknownKind::Latitude, UnknownKind::Longitude, UnknownKind::Height,
                             UnknownKind::DeflectionEast, UnknownKind::DeflectionNorth})
      Borrow(other, kind, 0);
    // A direction is of no use without the orientation of its set, so this one is required. The
    // results of the other calls are ignored: what the network doesn't have as an unknown isn't
    // borrowed.
    if (direction && !Borrow(other, UnknownKind::Orientation, record.set[0])) return Fail(Complaint());
    Borrow(0, UnknownKind::Scale, record.set[1]);
    Borrow(0, UnknownKind::Refraction, record.set[2]);
    for (uint16_t i = 1; i <= 7; ++i) Borrow(0, UnknownKind::GpsParameter, i);
    for (uint16_t i = 1; i <= 2; ++i) Borrow(0, UnknownKind::Rotation, i);
    // The station at the other end must itself have been adjusted in the coordinates that are to
    // be carried over.
    const bool connected = (!position || pair_.unknowns.Find(other, UnknownKind::Latitude)) &&
                           (!height || pair_.unknowns.Find(other, UnknownKind::Height));
    return connected ? true : Fail(Complaint());
  }

  // Copies the adjusted value. Solve corrects only the first size_ unknowns, so borrowed ones keep
  // it.
  bool Borrow(uint32_t station, UnknownKind kind, uint16_t index) {
    const uint32_t number = network_.unknowns.Find(station, kind, index);
    if (!number) return false;
    pair_.unknowns.Add(station, kind, index, network_.unknowns[number].value);
    original_.push_back(number);
    return true;
  }

  bool WarnOfSingleElement() {
    for (int k = 0; k < 3; ++k)
      if (record_.code[k] != Kind::None && record_.use[k] == Use::Free) {
        const Text what = record_.code[k] == Kind::Direction  ? Text::Direction
                          : record_.code[k] == Kind::Distance ? Text::Distance
                                                              : Text::ZenithAngle;
        Warning(network_, "adjfreeobs", what, network_.Name(record_.from), "-", network_.Name(record_.to),
                Text::CannotBeUsed);
        break;
      }
    // Ends BuildProblem, so Adjust neither solves nor stores anything for this record.
    return false;
  }

  bool Solve() {
    for (uint32_t step = 0; step < kMaxSteps; ++step) {
      FillDesign(pair_);
      // With as many rows as unknowns the weights don't influence the position; Covariance needs
      // them.
      if (!FillWeights(pair_, false)) return Fail(Complaint());
      FillObserved(pair_);
      inverse_.assign(size_ * size_, 0);
      // The design matrix counts from 1, the dense matrix from 0 by rows. Only the columns of the
      // free station are taken.
      for (uint32_t r = 0; r < size_; ++r)
        for (uint32_t c = 0; c < size_; ++c) inverse_[r * size_ + c] = pair_.design.At(r + 1, c + 1);
      if (!InvertGeneral(inverse_, size_)) return Fail(Complaint());
      double largest = 0;
      for (uint32_t i = 0; i < size_; ++i) {
        double x = 0;
        for (uint32_t r = 0; r < size_; ++r) x += inverse_[i * size_ + r] * pair_.rows[r + 1].residual;
        largest = std::max(largest, std::fabs(x));
        Unknown& unknown = pair_.unknowns[i + 1];
        const StationGeometry& s = pair_.geometry[free_];
        // Corrections of positions are in metres and are turned into radians, as in the network
        // adjustment.
        unknown.value += unknown.kind == UnknownKind::Latitude    ? x / (s.m + s.h)
                         : unknown.kind == UnknownKind::Longitude ? x / ((s.n + s.h) * s.cosLat)
                                                                  : x;
      }
      if (!std::isfinite(largest)) return Fail(Complaint());
      // Tested after the correction is applied, so inverse_ belongs to a position that differs
      // from the final one by no more than the criterion per coordinate. Covariance uses it as it
      // is.
      if (largest <= network_.settings.iterationCriterion) return true;
    }
    return Fail(Text::IterationExceededForRecord);
  }

  // F⁻¹ (C + G Q Gᵀ) F⁻ᵀ: C of the observations, Q of the network, F and G their parts of the design matrix.
  std::vector<double> Covariance() const {
    std::vector<double> sum(size_ * size_);
    for (uint32_t i = 0; i < size_; ++i)
      for (uint32_t j = 0; j < size_; ++j) sum[i * size_ + j] = pair_.weights.At(i + 1, j + 1);
    // The inverse of the weights is the covariance matrix of the observations, C.
    InvertGeneral(sum, size_);
    // Only C is scaled here; the cofactors of the network already contain the factor, since Adjust
    // or HoldKnownStations put it into the normal equations.
    if (UsesEstimatedFactor(network_))
      for (double& value : sum) value *= std::max(network_.fTest, 1e-32);
    const uint32_t all = pair_.unknowns.Count();
    for (uint32_t i = 0; i < size_; ++i)
      for (uint32_t j = 0; j < size_; ++j)
        for (uint32_t a = size_ + 1; a <= all; ++a)
          for (uint32_t b = size_ + 1; b <= all; ++b) {
            const double factor = pair_.design.At(i + 1, a) * pair_.design.At(j + 1, b);
            // original_ translates the numbers of the small run into those of the network.
            if (factor != 0)
              sum[i * size_ + j] += factor * network_.normal.Cofactor(original_[a], original_[b]);
          }
    std::vector<double> out(size_ * size_);
    for (uint32_t i = 0; i < size_; ++i)
      for (uint32_t j = 0; j < size_; ++j)
        for (uint32_t a = 0; a < size_; ++a)
          for (uint32_t b = 0; b < size_; ++b)
            out[i * size_ + j] += inverse_[i * size_ + a] * sum[a * size_ + b] * inverse_[j * size_ + b];
    return out;
  }

  void StoreResult() {
    const std::vector<double> c = Covariance();
    StationResult& result = network_.results[free_];
    // Position unknowns are added before the height, so the first one tells whether there is a
    // position and the last whether there is a height.
    result.hasPosition = pair_.unknowns[1].kind == UnknownKind::Latitude;
    result.hasHeight = pair_.unknowns[size_].kind == UnknownKind::Height;
    if (result.hasPosition) {
      result.lat = pair_.unknowns[1].value;
      result.lon = pair_.unknowns[2].value;
      result.cov[0] = c[0];
      result.cov[1] = c[1];
      // The matrix is stored by rows: with three unknowns, c[4] is the variance in longitude, c[2]
      // and c[5] are the covariances with the height, and c[8] is the height's variance. With a
      // height alone, its variance is c[0].
      result.cov[2] = c[size_ + 1];
      result.ellipse = EllipseOf(result.cov[0], result.cov[1], result.cov[2]);
    }
    if (result.hasPosition && result.hasHeight) {
      result.cov[3] = c[2];
      result.cov[4] = c[size_ + 2];
    }
    if (result.hasHeight) {
      result.h = pair_.unknowns[size_].value;
      result.cov[5] = c[size_ * size_ - 1];
      result.ellipse.sdHeight = std::sqrt(result.cov[5]);
    }
    network_.geometry[free_] = pair_.geometry[free_];
    // The copied numbers count the unknowns of the small run and would point to others in the
    // network; 0 stands for none.
    network_.geometry[free_].latitude = network_.geometry[free_].longitude = network_.geometry[free_].height =
        0;
  }

  Run& network_;
  Run& pair_;
  const Observation& record_;
  uint32_t free_, size_ = 0;
  std::vector<uint32_t> original_;  // number in the network of each unknown
  std::vector<double> inverse_;     // of the record's equations for the free station
};

}  // namespace

void AdjustFreeObservations(Run& run) {
  Run pair(run.setup, run.prefix);
  pair.stations = run.stations;
  // Holds the filler only, so the small run has no known stations.
  pair.known.resize(1);
  pair.configuration = run.configuration;
  for (uint32_t i = 1; i < run.observations.size(); ++i) {
    const Observation& record = run.observations[i];
    if (std::any_of(record.use.begin(), record.use.end(), [](Use use) { return use == Use::Free; }))
      FreeRecord(run, pair, i).Adjust();
  }
  // Waits until the records are done, so the free stations have their results by then.
  if (run.settings.phase == Phase::Free) FindCriterionCircles(run);
}

}  // namespace netfit
