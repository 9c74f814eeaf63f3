/*
 * Forms the normal equations from design and weights, factorises them and gives solutions and
 * cofactors. Factorise has to succeed before Solve or Cofactor is used: it leaves the Cholesky
 * factor of C, the normal matrix with weights added on the anchors, and the low-rank factors left_
 * and right_. Both readers apply C⁻¹ first and then subtract the correction made of these two.
 * Without constraints rank_ stays 0 and the correction falls away. scale_ multiplies what both
 * return and goes back to 1 with each factorisation.
 */
#include "netfit/algebra/normal.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "netfit/algebra/dense.h"

namespace netfit {
namespace {

// Upper triangle of AᵀPA, row by row.
Sparse FormNormal(const Sparse& design, const Sparse& weights) {
  const uint32_t n = design.cols;
  const Sparse byUnknown = design.Transposed();
  Sparse normal;
  normal.Clear(n);
  std::vector<double> sum(n + 1);
  std::vector<uint32_t> touched, mark(n + 1);
  // Row i gathers coefficient(r, i) · weight(r, s) · coefficient(s, j) over the observations r
  // that contain unknown i and the observations s coupled to them by a weight.
  for (uint32_t i = 1; i <= n; ++i) {
    touched.clear();
    const auto rows = byUnknown.Columns(i);
    const auto coefficients = byUnknown.Values(i);
    for (size_t r = 0; r < rows.size(); ++r) {
      const auto coupled = weights.Columns(rows[r]);
      const auto weight = weights.Values(rows[r]);
      for (size_t s = 0; s < coupled.size(); ++s) {
        const double factor = coefficients[r] * weight[s];
        const auto columns = design.Columns(coupled[s]);
        const auto values = design.Values(coupled[s]);
        // Columns ascend, so the walk from the end can stop at the first one left of the diagonal:
        // of columns 1, 4, 7 with i = 4 it takes 7 and 4.
        for (size_t k = columns.size(); k-- > 0 && columns[k] >= i;) {
          const uint32_t j = columns[k];
          // A mark other than i means that sum[j] is left from an earlier row; this saves clearing
          // all sums for each row.
          if (mark[j] != i) {
            mark[j] = i;
            sum[j] = 0;
            touched.push_back(j);
          }
          sum[j] += factor * values[k];
        }
      }
    }
    std::sort(touched.begin(), touched.end());
    for (uint32_t j : touched) normal.Add(j, sum[j]);
    normal.EndRow();
  }
  return normal;
}

// As many unknowns as there are constraints of length 1, in which the constraints are most independent of
// each other: elimination with column exchange. Fewer when some constraints follow from the others.
std::vector<uint32_t> ChooseAnchors(std::vector<std::vector<double>> rows) {
  std::vector<uint32_t> anchors;
  for (size_t r = 0; r < rows.size(); ++r) {
    size_t bestRow = r;
    // Column 0 is unused and holds 0, so any nonzero element beats it.
    uint32_t best = 0;
    for (size_t i = r; i < rows.size(); ++i)
      for (uint32_t j = 1; j < rows[i].size(); ++j)
        if (std::fabs(rows[i][j]) > std::fabs(rows[bestRow][best])) {
          bestRow = i;
          best = j;
        }
    if (best == 0 || std::fabs(rows[bestRow][best]) < 1e-6) break;
    std::swap(rows[r], rows[bestRow]);
    anchors.push_back(best);
    for (size_t i = r + 1; i < rows.size(); ++i) {
      const double factor = rows[i][best] / rows[r][best];
      for (uint32_t j = 1; j < rows[i].size(); ++j) rows[i][j] -= factor * rows[r][j];
      // Exactly 0, so that rounding can't let this column be chosen again.
      rows[i][best] = 0;
    }
  }
  return anchors;
}

}  // namespace

std::vector<uint32_t> NormalSystem::Factorise(const Sparse& design, const Sparse& weights,
                                              const Sparse& constraints, double tolerance) {
  scale_ = 1;
  rank_ = 0;
  matrix_ = FormNormal(design, weights);
  if (constraints.rows == 0) return cholesky_.Factorise(matrix_, tolerance);

  const uint32_t n = design.cols;
  std::vector<std::vector<double>> u;  // the constraints, scaled to length 1, then the anchors
  double mean = 0;
  for (uint32_t c = 1; c <= constraints.rows; ++c) {
    std::vector<double> row(n + 1);
    const auto columns = constraints.Columns(c);
    const auto values = constraints.Values(c);
    double length = 0;
    for (size_t i = 0; i < columns.size(); ++i) {
      row[columns[i]] = values[i];
      length += values[i] * values[i];
      // The average diagonal element over the unknowns of the first constraint; as the weight of
      // the anchors it has the magnitude of N itself.
      if (c == 1) mean += matrix_.At(columns[i], columns[i]) / static_cast<double>(columns.size());
    }
    if (length == 0) continue;
    for (double& value : row) value /= std::sqrt(length);
    u.push_back(std::move(row));
  }
  if (mean <= 0) mean = 1;
  const size_t count = u.size();
  const std::vector<uint32_t> anchors = ChooseAnchors(u);
  if (anchors.size() < count) return {anchors.empty() ? 1 : anchors[0]};
  for (uint32_t anchor : anchors) {
    const auto columns = matrix_.Columns(anchor);
    // In a row of the upper triangle the diagonal element, if stored, comes first.
    if (!columns.empty() && columns[0] == anchor) matrix_.val[matrix_.end[anchor - 1]] += mean;
    std::vector<double> unit(n + 1);
    unit[anchor] = 1;
    u.push_back(std::move(unit));
  }
  std::vector<uint32_t> defects = cholesky_.Factorise(matrix_, tolerance);
  if (!defects.empty()) return defects;

  // K = S⁻¹ + Uᵀ C⁻¹ U with the weights S: infinite for the constraints, and minus those of the anchors.
  rank_ = u.size();
  std::vector<std::vector<double>> v = u;
  for (auto& column : v) cholesky_.Solve(column);
  std::vector<double> k(rank_ * rank_);
  for (size_t i = 0; i < rank_; ++i) {
    for (size_t j = 0; j < rank_; ++j)
      k[i * rank_ + j] = std::inner_product(u[i].begin(), u[i].end(), v[j].begin(), 0.0);
    // S⁻¹ is 0 for the infinite weight of a constraint and -1/mean for an anchor: with mean 4,
    // -0.25.
    if (i >= count) k[i * rank_ + i] -= 1 / mean;
  }
  // The negative weights can make K indefinite, hence the general inverse.
  if (!InvertGeneral(k, rank_)) return {anchors[0]};
  left_.resize((n + 1) * rank_);
  right_.assign((n + 1) * rank_, 0.0);
  for (size_t x = 1; x <= n; ++x)
    for (size_t i = 0; i < rank_; ++i) {
      left_[x * rank_ + i] = v[i][x];
      for (size_t j = 0; j < rank_; ++j) right_[x * rank_ + i] += k[i * rank_ + j] * v[j][x];
    }
  return {};
}

std::vector<double> NormalSystem::Solve(const std::vector<double>& b) const {
  std::vector<double> x = b;
  cholesky_.Solve(x);
  for (size_t i = 0; i < rank_; ++i) {
    double sum = 0;
    // Formed from b, not from x, which changes in this loop.
    for (size_t k = 1; k < b.size(); ++k) sum += left_[k * rank_ + i] * b[k];
    for (size_t k = 1; k < b.size(); ++k) x[k] -= right_[k * rank_ + i] * sum;
  }
  // After Scale this is no longer the plain solution of N x = b, but that times the factor.
  for (double& value : x) value *= scale_;
  return x;
}

double NormalSystem::Cofactor(uint32_t i, uint32_t j) const {
  double value;
  if (!cholesky_.Inverse(i, j, value)) {
    // Column j of C⁻¹, of which element i is wanted.
    std::vector<double> unit(matrix_.cols + 1);
    unit[j] = 1;
    cholesky_.Solve(unit);
    value = unit[i];
  }
  for (size_t k = 0; k < rank_; ++k) value -= left_[i * rank_ + k] * right_[j * rank_ + k];
  return value * scale_;
}

}  // namespace netfit
