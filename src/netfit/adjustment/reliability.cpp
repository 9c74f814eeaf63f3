/*
 * Walks through the rows in groups and derives from residuals, weights and cofactors how far a row
 * is controlled, which error its test would find and how strongly it fails. Testing forms the
 * weighted residuals, then has Nuisance invert the system of the non-coordinate unknowns.
 * TestGroup fills the rows of a group, after which the loop adds the effect on the coordinates,
 * which needs the row's mdb. Design runs form no weighted residuals, so they skip whatever reads
 * them.
 */
#include "netfit/adjustment/reliability.h"

#include <algorithm>
#include <cmath>

#include "netfit/adjustment/adjust.h"
#include "netfit/adjustment/gps_tests.h"
#include "netfit/adjustment/variance.h"
#include "netfit/algebra/dense.h"

namespace netfit {
namespace {

// a Z bᵀ for two rows of the design matrix.
double RowCofactor(const Run& run, uint32_t a, uint32_t b) {
  // The cofactors are symmetric, so for a row with itself one off-diagonal half is summed and
  // doubled.
  const auto i = run.design.Columns(a), j = run.design.Columns(b);
  const auto u = run.design.Values(a), v = run.design.Values(b);
  double sum = 0;
  for (size_t p = 0; p < i.size(); ++p) {
    if (a == b) {
      sum += u[p] * u[p] * run.normal.Cofactor(i[p], i[p]);
      for (size_t q = 0; q < p; ++q) sum += 2 * u[p] * u[q] * run.normal.Cofactor(i[p], i[q]);
    } else {
      for (size_t q = 0; q < j.size(); ++q) sum += u[p] * v[q] * run.normal.Cofactor(i[p], j[q]);
    }
  }
  return sum;
}

// How much of an error in a row the unknowns other than
// coordinates absorb: orientations, scale factors and so on.
class Nuisance {
 public:
  bool Prepare(const Run& run) {
    // Numbers start at 1, and 0 marks a coordinate. If unknowns 1 and 2 are coordinates and 3
    // isn't, number[3] is 1 and original is {0, 3}, which leads a singular column back to the
    // unknown for the message.
    std::vector<uint32_t> number(run.unknowns.Count() + 1), original{0};
    for (uint32_t i = 1; i <= run.unknowns.Count(); ++i)
      if (!IsCoordinate(run.unknowns[i].kind)) {
        number[i] = static_cast<uint32_t>(original.size());
        original.push_back(i);
      }
    design_.Clear(static_cast<uint32_t>(original.size()) - 1);
    for (uint32_t r = 1; r <= run.Rows(); ++r) {
      const auto columns = run.design.Columns(r);
      const auto values = run.design.Values(r);
      for (size_t i = 0; i < columns.size(); ++i)
        if (number[columns[i]]) design_.Add(number[columns[i]], values[i]);
      // A row without such unknowns is closed too, so that row numbers keep matching those of the
      // weights.
      design_.EndRow();
    }
    if (design_.cols == 0) return true;
    const auto singular = normal_.Factorise(design_, run.weights, {}, run.settings.singularityCriterion);
    if (singular.empty()) {
      normal_.Invert();
      return true;
    }
    Error(run, "findsingular", DescribeSingular(run, original[singular.front()]));
    return false;
  }

  // With B the reduced design, `y` is the row's weights times B, and the result is y Z yᵀ. A
  // column may occur in `y` several times; the double sum adds the pieces up as if they were
  // merged. Without such unknowns `y` is empty and the result 0.
  double Absorbed(const Run& run, uint32_t row) const {
    std::vector<std::pair<uint32_t, double>> y;
    const auto coupled = run.weights.Columns(row);
    const auto weights = run.weights.Values(row);
    for (size_t k = 0; k < coupled.size(); ++k) {
      const auto columns = design_.Columns(coupled[k]);
      const auto values = design_.Values(coupled[k]);
      for (size_t i = 0; i < columns.size(); ++i) y.emplace_back(columns[i], values[i] * weights[k]);
    }
    double sum = 0;
    for (const auto& [i, u] : y)
      for (const auto& [j, v] : y) sum += u * v * normal_.Cofactor(i, j);
    return sum;
  }

 private:
  Sparse design_;
  NormalSystem normal_;
};

class Testing {
 public:
  explicit Testing(Run& run) : run_(run) {}

  bool Do() {
    if (!run_.settings.design) weighted_ = Multiply(run_.weights, run_.Residuals());
    Nuisance nuisance;
    if (!nuisance.Prepare(run_)) return false;
    run_.knownTests.assign(run_.known.size(), {});
    run_.tripletTests.clear();
    run_.tripletComponents.clear();
    for (uint32_t r = 1; r <= run_.Rows();) {
      const uint32_t size = GroupSize(r);
      TestGroup(r, size);
      for (uint32_t i = r; i < r + size; ++i) {
        Row& row = run_.rows[i];
        // For a controlled row, mdb2 times its P - PQP is lambda0, so the first two terms leave
        // the error's effect on all unknowns, and the last takes off what the others absorb. With
        // weight 4, P - PQP 1, lambda0 17 and 1 absorbed per unit, mdb2 is 17 and the result 68 -
        // 17 - 17 = 34.
        const double mdb2 = row.mdb * row.mdb;
        row.biasToNoise2 =
            run_.weights.At(i, i) * mdb2 - run_.critical.lambda0 - mdb2 * nuisance.Absorbed(run_, i);
        // Beyond this an error disturbs the network rather than its own test.
        const bool local = row.kind == Kind::LocalCoordinate && IsFree() && row.sdAdjusted < 1e-8;
        const bool known = row.kind >= Kind::KnownLatitude && row.kind <= Kind::KnownHeight;
        if (!known && !local && std::fabs(row.biasToNoise2) > 1e6) row.w = 0;
      }
      r += size;
    }
    if (!run_.settings.design) {
      SumVariances(run_);
      WarnOfApproximations(run_);
    }
    return true;
  }

 private:
  bool IsFree() const { return run_.settings.phase == Phase::Free; }

  // Rows that are tested together: a GPS triplet, the coordinates of a known station.
  uint32_t GroupSize(uint32_t r) const {
    const Row& first = run_.rows[r];
    if (first.kind == Kind::Baseline || first.kind == Kind::GpsCoordinate) return 3;
    if (first.kind < Kind::KnownLatitude || first.kind > Kind::KnownHeight || run_.settings.dimension == 1)
      return 1;
    uint32_t size = 1;
    // The record alone isn't enough: known stations and observations are numbered in separate
    // lists, so the kind is compared too. Latitude, longitude and height of one station give 3.
    while (r + size <= run_.Rows() && run_.rows[r + size].record == first.record &&
           run_.rows[r + size].kind > first.kind && run_.rows[r + size].kind <= Kind::KnownHeight)
      ++size;
    return size;
  }

  void TestGroup(uint32_t r, uint32_t size) {
    // Rows that aren't measured get no test in a free network. Their P - PQP is set to exactly
    // zero, so that rounding can't pass for control.
    const bool held = !IsMeasured(run_.rows[r].kind) && run_.rows[r].kind != Kind::GpsParameter && IsFree();
    Matrix3 cofactor{}, weight{}, np{};
    for (uint32_t i = 0; i < size; ++i)
      for (uint32_t j = 0; j <= i; ++j) {
        cofactor[i][j] = cofactor[j][i] = RowCofactor(run_, r + i, r + j);
        weight[i][j] = weight[j][i] = run_.weights.At(r + i, r + j);
      }
    const Matrix3 reduced = RotateCovariance(weight, cofactor);  // P Q P
    for (uint32_t i = 0; i < size; ++i)
      for (uint32_t j = 0; j < size; ++j) np[i][j] = held ? 0 : weight[i][j] - reduced[i][j];

    for (uint32_t i = 0; i < size; ++i) {
      Row& row = run_.rows[r + i];
      double share = 0;
      // A single row with weight 4 and cofactor 0.1875 has a share of 0.75: its redundancy is 25
      // percent and its P - PQP is 4 - 3 = 1.
      for (uint32_t j = 0; j < size; ++j) share += cofactor[i][j] * weight[j][i];
      const bool tied = row.kind == Kind::InnerConstraint && row.element == 0;  // no row in the design matrix
      row.redundancy = tied ? 0 : (1 - share) * 100;
      row.sdAdjusted = std::sqrt(std::max(cofactor[i][i], 0.0));
      // What is left is rounding when nothing else controls the row.
      const bool controlled = np[i][i] >= 1e-9 * weight[i][i] && np[i][i] > 0;
      // The tiny divisor gives an uncontrolled row a huge but finite mdb.
      row.mdb = std::sqrt(run_.critical.lambda0 / (controlled ? np[i][i] : 1e-32));
      row.w = controlled && !run_.settings.design ? weighted_[r + i] / std::sqrt(np[i][i]) : 0;
    }
    if (run_.settings.design) return;
    const Row& first = run_.rows[r];
    if (first.kind == Kind::Baseline || first.kind == Kind::GpsCoordinate) {
      run_.tripletTests.push_back(TTest(r, r, 3, np));
      run_.tripletComponents.push_back(
          TestComponents(run_, r, np, {weighted_[r], weighted_[r + 1], weighted_[r + 2]}));
    } else if (!IsMeasured(first.kind) && first.kind <= Kind::KnownHeight && !held &&
               run_.settings.dimension > 1) {
      run_.knownTests[first.record] = TTest(run_.known[first.record].station, r, size, np);
    }
  }

  // Over the directions that the network controls: with two known stations one is left open.
  GroupTest TTest(uint32_t number, uint32_t r, uint32_t size, const Matrix3& np) const {
    // `number` is the first row for a triplet, but the station for known coordinates.
    GroupTest test{number, size, 0, {}};
    Vector3 values;
    Matrix3 vectors;
    Eigen(np, static_cast<int>(size), values, vectors);
    const double largest = std::max({values[0], values[1], values[2]});
    const double rounding = 1e-13 * run_.weights.At(r, r);  // what is left when nothing controls the group
    for (uint32_t k = 0; k < size; ++k) {
      // Dividing by an eigenvalue of rounding size would blow up the test, so such directions are
      // left out; the negated comparison drops a NaN as well. Eigenvalues 4 and 1 with projections
      // 2 and 3 give (4 / 4 + 9 / 1) / 2 = 5.
      if (!(values[k] > std::max(1e-8 * largest, rounding))) continue;
      double projection = 0;
      for (uint32_t i = 0; i < size; ++i) projection += vectors[k][i] * weighted_[r + i];
      for (uint32_t i = 0; i < size; ++i) test.error[i] += vectors[k][i] * projection / values[k];
      test.value += projection * projection / values[k] / size;
    }
    return test;
  }

  Run& run_;
  std::vector<double> weighted_;  // P e
};

}  // namespace

bool TestObservations(Run& run) { return Testing(run).Do(); }

}  // namespace netfit
