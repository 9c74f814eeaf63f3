// Vectors and matrices of three elements.
#pragma once

#include <array>

namespace survey_engine {

using Vector3 = std::array<double, 3>;
using Matrix3 = std::array<Vector3, 3>;

inline double Dot(const Vector3& a, const Vector3& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }

inline Vector3 Times(const Matrix3& a, const Vector3& b) {
  return {Dot(a[0], b), Dot(a[1], b), Dot(a[2], b)};
}

// a b a', b symmetric: the covariance matrix of what depends on others by `a`.
inline Matrix3 Propagate(const Matrix3& a, const Matrix3& b) {
  Matrix3 half, product;
  for (int i = 0; i < 3; ++i) half[i] = Times(a, b[i]);
  for (int i = 0; i < 3; ++i) product[i] = Times(a, {half[0][i], half[1][i], half[2][i]});
  return product;
}

// x of a x = b, a positive definite, by its first `size` rows.
inline Vector3 Solve(Matrix3 a, Vector3 b, int size) {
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

}  // namespace survey_engine
