/*
 * Gives each row a standard deviation and a row of the weight matrix. Rows are walked upward from
 * 1: measured ones take their variance from their record, and the others from known coordinates,
 * settings or a small constant. GPS rows go three at a time, as they share a covariance matrix.
 * Each weight row is closed before the next begins, so the order of the rows must be kept. A GPS
 * triplet that is incomplete or singular ends the walk with a message and false.
 */
#include "netfit/model/weights.h"

#include <algorithm>
#include <cmath>

#include "netfit/model/geometry.h"
#include "netfit/model/relations.h"

namespace netfit {
namespace {

// Held coordinates move by no more than this. Smaller values drown the rest of the normal matrix in rounding.
constexpr double kHeldSd = 1e-6;

double Square(double value) { return value * value; }

class Weighting {
 public:
  Weighting(Run& run, bool holdKnown) : run_(run) {
    const Phase phase = run.settings.phase;
    // A free network holds its known coordinates whatever the caller asks, a constrained one only
    // on request. A weighted one uses their own standard deviations.
    holdKnown_ = phase == Phase::Free || (phase == Phase::Constrained && holdKnown);
  }

  bool Do() {
    run_.weights.Clear(run_.Rows());
    for (uint32_t r = 1; r <= run_.Rows(); ++r) {
      Row& row = run_.rows[r];
      if (row.kind == Kind::Baseline || row.kind == Kind::GpsCoordinate) {
        if (!AddTriplet(r)) return false;
        // Together with the loop's own increment this passes the three rows of the triplet.
        r += 2;
        continue;
      }
      const auto [variance, length] = IsMeasured(row.kind) ? Measured(row) : Pseudo(row);
      row.sd = std::sqrt(variance);
      // Dividing by the squared length makes the weight relative: 1e-6 m² over 100 m gives 1e4 /
      // 1e-6 = 1e10. The floor caps weights at 1e16, so that a zero variance doesn't divide by
      // zero.
      AddRow(r, 1 / std::max(variance / Square(length), 1e-16));
    }
    return true;
  }

 private:
  struct Precision {
    double variance = 0;
    double length = 1;  // of relative rows: the residual is a part of it
  };

  void AddRow(uint32_t r, double weight) {
    run_.weights.Add(r, weight);
    run_.weights.EndRow();
  }

  Precision Measured(const Row& row) {
    const Observation& o = run_.observations[row.record];
    if (row.kind == Kind::Relation) {
      const RelationPrecision p = PrecisionOf(run_, row);
      return {p.variance, p.length};
    }
    const Line line = LineOf(run_, o);
    const double d = line.distance;
    // The constant and the proportional part add up before squaring: 0.002 m + 2e-6 x 1000 m =
    // 0.004 m. Centring errors come in as variances.
    const double distance = Square(o.sd[2] + o.sd[3] * d) + Square(o.centring) + Square(o.targetCentring);
    auto zenith = [&](double length) {
      // A height error tilts the line by error over length, so it weighs most on short lines.
      return Square(o.sd[4] + o.sd[5] / length) +
             (Square(o.instrumentHeightSd) + Square(o.targetHeightSd)) / Square(length);
    };
    // By the readings: networks of heights or of positions don't know how steep their lines are.
    const bool design = run_.settings.design;
    const double slope = design ? d : o.value[1],
                 cos2Z = Square(design ? line.vector[2] / d : std::cos(o.value[2]));
    switch (row.kind) {
      case Kind::Direction:
      case Kind::Azimuth:
        return {Square(o.sd[0] + o.sd[1] / d) + (Square(o.centring) + Square(o.targetCentring)) / Square(d)};
      case Kind::Distance:
        if (row.reduction != DistanceUse::Reduced) return {distance, d};
        // The horizontal part is s sin z, with derivatives sin z and s cos z. A level line has
        // cos2Z = 0 and keeps the plain distance variance.
        return {distance * (1 - cos2Z) + Square(slope) * cos2Z * zenith(slope), d};
      case Kind::ZenithAngle:
        return {zenith(d)};
      case Kind::HeightDifference: {
        // A length given in the record goes before the distance between the stations.
        const double length = o.sd[0] != 0 ? o.sd[0] : d;
        return {Square(o.sd[2] + o.sd[1] * std::sqrt(std::fabs(length)) + o.sd[3] * length)};
      }
      case Kind::TrigHeight:
        // The height is s cos z, so here the distance error counts with cos² z and the zenith
        // angle error with s² sin² z.
        return {(Square(o.sd[2] + o.sd[3] * slope) + Square(o.centring) + Square(o.targetCentring)) * cos2Z +
                zenith(slope) * Square(slope) * (1 - cos2Z)};
      case Kind::LocalCoordinate:
        return {Square(o.sd[row.group == 0 ? 0 : row.group == 1 ? 2 : 5])};
      default:
        return {};
    }
  }

  Precision Pseudo(const Row& row) {
    switch (row.kind) {
      case Kind::KnownLatitude:
      case Kind::KnownLongitude:
      case Kind::KnownHeight: {
        const double sd = run_.known[row.record].sd[row.element - 1];
        return {Square(holdKnown_ ? kHeldSd : std::max(sd, kHeldSd))};
      }
      case Kind::GpsParameter:
        if (run_.settings.gpsParamObserved[row.record] == 2)
          return {Square(std::max(run_.settings.gpsParamSd[row.record], 1e-12))};
        return {Square(row.record <= 4 ? 1e-12 : kHeldSd)};  // fixed: angles and scale, then shifts
      default:
        return {Square(kHeldSd)};
    }
  }

  // The three components of a GPS difference or position: correlated, or at least with centring errors in the
  // horizon.
  bool AddTriplet(uint32_t r) {
    const bool baseline = run_.rows[r].kind == Kind::Baseline;
    const uint32_t record = run_.rows[r].record;
    for (uint16_t c = 0; c < 3; ++c)
      if (r + c > run_.Rows() || run_.rows[r + c].kind != run_.rows[r].kind ||
          run_.rows[r + c].record != record || run_.rows[r + c].group != c)
        return Error(run_, "fillweight", baseline ? Text::IncompleteBaseline : Text::IncompleteGpsCoordinate);

    const Observation& o = run_.observations[record];
    const Matrix3 horizon = HorizonOf(run_.geometry[o.from]);
    double position = Square(o.centring), height = Square(o.instrumentHeightSd);
    if (baseline) {
      position += Square(o.targetCentring);
      height += Square(o.targetHeightSd);
    }
    Matrix3 q{};
    if (!baseline) {
      for (int i = 0; i < 3; ++i) q[i][i] = Square(o.sd[i == 0 ? 0 : i == 1 ? 2 : 5]);
    } else if (run_.rows[r].correlated) {
      // Places 0, 2 and 5 hold standard deviations, and 1, 3 and 4 the correlation coefficients
      // xy, xz and yz.
      const double x = o.sd[0], y = o.sd[2], z = o.sd[5];
      q = {{{x * x, o.sd[1] * x * y, o.sd[3] * x * z},
            {o.sd[1] * x * y, y * y, o.sd[4] * y * z},
            {o.sd[3] * x * z, o.sd[4] * y * z, z * z}}};
    } else {
      const double variance = Square(o.sd[0] + o.sd[1] * LineOf(run_, o).distance);
      if (variance > 0)
        for (int i = 0; i < 3; ++i) q[i][i] = variance;
    }
    // Centring errors lie in the horizon and height errors along its third axis, so they can be
    // added only between the two rotations.
    q = RotateCovariance(horizon, q);
    for (int i = 0; i < 3; ++i) q[i][i] += i < 2 ? position : height;
    q = RotateCovariance(Transpose(horizon), q);

    std::vector<double> weight;
    const bool full = baseline && run_.rows[r].correlated;
    // Without correlations the terms that the rotations left off the diagonal are dropped, and the
    // inverse is diagonal too.
    for (int i = 0; i < 3; ++i)
      for (int j = 0; j < 3; ++j) weight.push_back(i == j || full ? q[i][j] : 0);
    // An uncorrelated baseline without a precision of its own is refused, even where centring
    // errors alone would make the matrix invertible.
    const bool precise = !baseline || full || o.sd[0] != 0 || o.sd[1] != 0;
    if (!precise || !InvertPositive(weight, 3, std::min(run_.settings.singularityCriterion, 1e-6)))
      return Error(run_, "fillweight", Text::BaselineCovariance, run_.Name(o.from), "-", run_.Name(o.to),
                   Text::IsSingular);
    for (uint32_t i = 0; i < 3; ++i) {
      run_.rows[r + i].sd = std::sqrt(q[i][i]);
      for (uint32_t j = 0; j < 3; ++j)
        if (i == j || full) run_.weights.Add(r + j, weight[i * 3 + j]);
      run_.weights.EndRow();
    }
    return true;
  }

  Run& run_;
  bool holdKnown_;
};

}  // namespace

bool FillWeights(Run& run, bool holdKnown) { return Weighting(run, holdKnown).Do(); }

}  // namespace netfit
