// Sparse factorisation, ordering and inverse against dense algebra.
#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "netfit/adjustment/statistics.h"
#include "netfit/algebra/dense.h"
#include "netfit/algebra/normal.h"
#include "netfit/model/ordering.h"

namespace netfit {
namespace {

// A random network of `n` unknowns: each row ties a few neighbours, some tie distant ones.
struct RandomSystem {
  Sparse design, weights;
  RandomSystem(uint32_t n, uint32_t rows, uint32_t seed, bool shifts = false) {
    std::mt19937 random(seed);
    design.Clear(n);
    weights.Clear(rows);
    for (uint32_t r = 1; r <= rows; ++r) {
      const uint32_t first = 1 + random() % n,
                     second = random() % 4 ? 1 + (first + random() % 5) % n : 1 + random() % n;
      const double value = shifts ? 1 : 1 + random() % 100 / 50.0;
      if (first != second) {
        design.Add(first, value);
        design.Add(second, shifts ? -1 : -random() % 7 / 3.0);
      }
      design.EndRow();
      weights.Add(r, 1 + random() % 10);
      weights.EndRow();
    }
  }
  std::vector<double> Dense() const {  // AᵀPA from 0
    const uint32_t n = design.cols;
    std::vector<double> normal(size_t{n} * n);
    for (uint32_t r = 1; r <= design.rows; ++r)
      for (uint32_t i : design.Columns(r))
        for (uint32_t j : design.Columns(r))
          normal[(i - 1) * n + j - 1] += design.At(r, i) * weights.At(r, r) * design.At(r, j);
    return normal;
  }
};

TEST(Algebra, SparseSolutionAndInverseAgreeWithDenseOnes) {
  for (uint32_t n : {1u, 2u, 7u, 60u, 250u}) {
    RandomSystem system(n, 6 * n, n);
    std::vector<double> inverse = system.Dense();
    for (uint32_t i = 0; i < n; ++i) inverse[i * n + i] += 1;
    Sparse design = system.design,
           weights = system.weights;  // with a row for every unknown, so that it is regular
    for (uint32_t i = 1; i <= n; ++i) {
      design.Add(i, 1);
      design.EndRow();
      weights.cols = weights.rows + 1;
      weights.Add(weights.rows + 1, 1);
      weights.EndRow();
    }
    ASSERT_TRUE(InvertPositive(inverse, n, 0));
    NormalSystem normal;
    ASSERT_TRUE(normal.Factorise(design, weights, {}, 1e-6).empty());
    normal.Invert();
    std::vector<double> b(n + 1);
    for (uint32_t i = 1; i <= n; ++i) b[i] = std::sin(i);
    const std::vector<double> x = normal.Solve(b);
    for (uint32_t i = 1; i <= n; ++i) {
      double expected = 0;
      for (uint32_t j = 1; j <= n; ++j) expected += inverse[(i - 1) * n + j - 1] * b[j];
      ASSERT_NEAR(x[i], expected, 1e-11);
      for (uint32_t j = 1; j <= n; j += 1 + n / 20)
        ASSERT_NEAR(normal.Cofactor(i, j), inverse[(i - 1) * n + j - 1], 1e-11);
    }
  }
}

// Differences alone leave a common shift open; a constraint on the mean closes it. The dense pseudo-inverse
// comes from (N + 11ᵀ)⁻¹ - 11ᵀ/n².
TEST(Algebra, ConstraintsOnAllUnknownsActLikeADenseDatum) {
  const uint32_t n = 120;
  RandomSystem system(n, 8 * n, 3, true);
  std::vector<double> inverse = system.Dense();
  for (double& value : inverse) value += 1;
  ASSERT_TRUE(InvertPositive(inverse, n, 0));
  Sparse mean;
  mean.Clear(n);
  for (uint32_t i = 1; i <= n; ++i) mean.Add(i, 5);
  mean.EndRow();
  NormalSystem normal;
  ASSERT_TRUE(normal.Factorise(system.design, system.weights, mean, 1e-6).empty());
  normal.Invert();
  for (uint32_t i = 1; i <= n; i += 7)
    for (uint32_t j = 1; j <= n; j += 11)
      EXPECT_NEAR(normal.Cofactor(i, j), inverse[(i - 1) * n + j - 1] - 1.0 / (n * n), 1e-11);

  const auto defects = normal.Factorise(system.design, system.weights, {}, 1e-6);
  EXPECT_EQ(defects.size(), 1u);
}

// Unknowns 3 and 5 occur in no row, 7 only together with 6.
TEST(Algebra, NamesEveryUndeterminedUnknown) {
  Sparse design, weights;
  design.Clear(8);
  weights.Clear(9);
  for (uint32_t r = 1; r <= 9; ++r) {
    if (r == 3 || r == 5) {
    } else if (r >= 6 && r != 8 && r != 9) {
      design.Add(6, 1);
      design.Add(7, 1);
    } else {
      design.Add(std::min(r, 8u), 1);
    }
    design.EndRow();
    weights.Add(r, 1e6);
    weights.EndRow();
  }
  NormalSystem normal;
  EXPECT_EQ(normal.Factorise(design, weights, {}, 1e-6), (std::vector<uint32_t>{3, 5, 7}));
}

TEST(Algebra, OrderingKeepsTheFactorSmall) {
  const uint32_t side = 40, n = side * side;
  std::vector<std::vector<uint32_t>> neighbours(n);
  auto join = [&](uint32_t a, uint32_t b) {
    neighbours[a].push_back(b);
    neighbours[b].push_back(a);
  };
  for (uint32_t i = 0; i < n; ++i) {
    if (i % side + 1 < side) join(i, i + 1);
    if (i + side < n) join(i, i + side);
  }
  const std::vector<uint32_t> order = MinimumDegreeOrder(neighbours);
  std::vector<uint32_t> sorted = order, position(n);
  std::sort(sorted.begin(), sorted.end());
  for (uint32_t i = 0; i < n; ++i) ASSERT_EQ(sorted[i], i);
  for (uint32_t i = 0; i < n; ++i) position[order[i]] = i + 1;
  auto size = [&](auto number) {
    std::vector<std::vector<uint32_t>> rows(n + 1);
    for (uint32_t i = 0; i < n; ++i)
      for (uint32_t j : neighbours[i])
        rows[std::min(number(i), number(j))].push_back(std::max(number(i), number(j)));
    Sparse matrix;
    matrix.Clear(n);
    for (uint32_t i = 1; i <= n; ++i) {
      matrix.Add(i, 10);
      std::sort(rows[i].begin(), rows[i].end());
      for (uint32_t j : rows[i])
        if (matrix.col.back() != j) matrix.Add(j, -1);
      matrix.EndRow();
    }
    Cholesky factor;
    EXPECT_TRUE(factor.Factorise(matrix, 0).empty());
    return factor.FactorSize();
  };
  EXPECT_LT(2 * size([&](uint32_t i) { return position[i]; }), size([](uint32_t i) { return i + 1; }));
}

TEST(Algebra, EigenvaluesOfSmallMatrices) {
  const Matrix3 matrix{{{4, 1, -2}, {1, 3, 0.5}, {-2, 0.5, 6}}};
  Vector3 values;
  Matrix3 vectors;
  Eigen(matrix, 3, values, vectors);
  for (int k = 0; k < 3; ++k) {
    const Vector3 image = Rotate(matrix, vectors[k]);
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(image[i], values[k] * vectors[k][i], 1e-13);
  }
}

TEST(Statistics, CriticalValuesOfTheBMethod) {
  Settings settings;
  const CriticalValues c = FindCriticalValues(settings, 0);
  EXPECT_NEAR(c.lambda0, 17.07478, 1e-5);
  EXPECT_NEAR(c.w, 3.293080, 1e-6);
  EXPECT_NEAR(c.t2, 5.905043, 1e-4);
  EXPECT_NEAR(c.t3, 4.235052, 1e-4);
  EXPECT_EQ(c.f, 0);
  EXPECT_NEAR(ChiSquareProbability(3.841, 1), 0.94999, 1e-5);
  EXPECT_NEAR(ChiSquareQuantile(0.95, 2), 5.99146, 1e-4);
  // Beyond the usual search interval, and with many degrees of freedom.
  EXPECT_GT(CriticalF(1, 1e-4, 0.8).value, 15);
  for (uint32_t dimension : {1u, 3u, 200000u})
    for (double odd : {1e-300, 1e-9, 0.5, 1 - 1e-9, 1 - 1e-16})
      for (double beta : {1e-300, 0.5, 1 - 1e-16})
        EXPECT_TRUE(std::isfinite(CriticalF(dimension, odd, beta).value));
  EXPECT_NEAR(ChiSquareQuantile(0.5, 100000), 99999.33, 0.5);
}

}  // namespace
}  // namespace netfit
