/*
 * Small dense matrix helpers: rotations of vectors and covariances, eigenvectors of a symmetric
 * matrix of up to 3 x 3, and two inversions of n x n matrices stored by rows. The functions share
 * no state. Both inversions work in place and leave a partly overwritten matrix when they return
 * false.
 */
#include "netfit/algebra/dense.h"

#include <cmath>
#include <utility>

namespace netfit {

Matrix3 Horizon(double sinLat, double cosLat, double sinLon, double cosLon) {
  // The rows are the unit vectors north, east and up in geocentric axes; at latitude and longitude
  // 0 they are (0, 0, 1), (0, 1, 0) and (1, 0, 0).
  return {{{-sinLat * cosLon, -sinLat * sinLon, cosLat},
           {-sinLon, cosLon, 0},
           {cosLat * cosLon, cosLat * sinLon, sinLat}}};
}

Vector3 Rotate(const Matrix3& r, const Vector3& v) {
  Vector3 out;
  for (int i = 0; i < 3; ++i) out[i] = r[i][0] * v[0] + r[i][1] * v[1] + r[i][2] * v[2];
  return out;
}

Matrix3 RotateCovariance(const Matrix3& r, const Matrix3& c) {
  Matrix3 half, out;
  for (int i = 0; i < 3; ++i) half[i] = Rotate(c, r[i]);  // row i of R C, as C is symmetric
  for (int i = 0; i < 3; ++i) out[i] = Rotate(r, half[i]);
  return out;
}

Matrix3 Transpose(const Matrix3& m) {
  Matrix3 out;
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j) out[i][j] = m[j][i];
  return out;
}

void Eigen(const Matrix3& matrix, int n, Vector3& values, Matrix3& vectors) {
  Matrix3 a = matrix;
  vectors = {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
  // Jacobi's method: each rotation makes one off-diagonal element zero and is applied to the
  // vectors as well. Row i of vectors belongs to values[i]; the values aren't sorted.
  for (int sweep = 0; sweep < 20; ++sweep)
    for (int p = 0; p < n; ++p)
      for (int q = p + 1; q < n; ++q) {
        if (a[p][q] == 0) continue;
        // Two diagonal elements of 2 with 1 beside them give 45 degrees and the values 1 and 3.
        const double angle = 0.5 * std::atan2(2 * a[p][q], a[q][q] - a[p][p]);
        const double c = std::cos(angle), s = std::sin(angle);
        for (int k = 0; k < n; ++k) {
          const double x = a[k][p], y = a[k][q];
          a[k][p] = c * x - s * y;
          a[k][q] = s * x + c * y;
        }
        for (int k = 0; k < n; ++k) {
          const double x = a[p][k], y = a[q][k];
          a[p][k] = c * x - s * y;
          a[q][k] = s * x + c * y;
          const double v = vectors[p][k], w = vectors[q][k];
          vectors[p][k] = c * v - s * w;
          vectors[q][k] = s * v + c * w;
        }
        // Exactly 0 instead of a rounding remainder, so that a finished pair can be skipped.
        a[p][q] = a[q][p] = 0;
      }
  for (int i = 0; i < 3; ++i) values[i] = i < n ? a[i][i] : 0;
}

bool InvertGeneral(std::vector<double>& a, size_t n) {
  std::vector<size_t> swapped(n);
  for (size_t p = 0; p < n; ++p) {
    size_t best = p;
    for (size_t i = p; i < n; ++i)
      if (std::fabs(a[i * n + p]) > std::fabs(a[best * n + p])) best = i;
    // Fails for a pivot of exactly 0 and for NaN.
    if (!(std::fabs(a[best * n + p]) > 0)) return false;
    swapped[p] = best;
    for (size_t k = 0; k < n; ++k) std::swap(a[p * n + k], a[best * n + k]);
    const double pivot = 1 / a[p * n + p];
    // The eliminated column makes room for a column of the inverse, so no second matrix is needed.
    a[p * n + p] = 1;
    for (size_t k = 0; k < n; ++k) a[p * n + k] *= pivot;
    for (size_t i = 0; i < n; ++i) {
      if (i == p) continue;
      const double factor = std::exchange(a[i * n + p], 0.0);
      for (size_t k = 0; k < n; ++k) a[i * n + k] -= factor * a[p * n + k];
    }
  }
  // Rows swapped before the inversion are columns swapped after it, undone in reverse order.
  for (size_t p = n; p-- > 0;)
    for (size_t k = 0; k < n; ++k) std::swap(a[k * n + p], a[k * n + swapped[p]]);
  return true;
}

bool InvertPositive(std::vector<double>& a, size_t n, double tolerance) {
  for (size_t j = 0; j < n; ++j) {  // L in the lower triangle
    for (size_t i = j; i < n; ++i)
      for (size_t k = 0; k < j; ++k) a[i * n + j] -= a[i * n + k] * a[j * n + k];
    // The pivot is still a square here, hence the squared tolerance.
    if (!(a[j * n + j] >= tolerance * tolerance) || a[j * n + j] <= 0) return false;
    a[j * n + j] = std::sqrt(a[j * n + j]);
    for (size_t i = j + 1; i < n; ++i) a[i * n + j] /= a[j * n + j];
  }
  for (size_t j = 0; j < n; ++j) {  // its inverse, in place
    a[j * n + j] = 1 / a[j * n + j];
    // Row i still holds L from column j on, while column j above it is already inverted; going
    // downwards keeps it so.
    for (size_t i = j + 1; i < n; ++i) {
      double sum = 0;
      for (size_t k = j; k < i; ++k) sum += a[i * n + k] * a[k * n + j];
      a[i * n + j] = -sum / a[i * n + i];
    }
  }
  for (size_t i = 0; i < n; ++i)
    for (size_t j = 0; j <= i; ++j) {
      double sum = 0;
      // Still reads the diagonal element of row i, which is overwritten only at j = i, the last
      // step.
      for (size_t k = i; k < n; ++k) sum += a[k * n + i] * a[k * n + j];
      a[j * n + i] = sum;  // the upper triangle, whose elements are no longer needed
    }
  for (size_t i = 0; i < n; ++i)
    for (size_t j = 0; j < i; ++j) a[i * n + j] = a[j * n + i];
  return true;
}

}  // namespace netfit
