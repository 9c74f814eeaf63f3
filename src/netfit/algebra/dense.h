// Small dense matrices: covariances of three coordinates and the normal equations of single observations.
#pragma once

#include <array>
#include <cstddef>
#include <vector>

namespace netfit {

using Vector3 = std::array<double, 3>;
using Matrix3 = std::array<Vector3, 3>;

// Rows north, east, up of the horizon at a latitude and longitude, in earth-centred axes.
Matrix3 Horizon(double sinLat, double cosLat, double sinLon, double cosLon);

Vector3 Rotate(const Matrix3& rotation, const Vector3& vector);
Matrix3 RotateCovariance(const Matrix3& rotation, const Matrix3& covariance);  // R C Rᵀ
Matrix3 Transpose(const Matrix3& matrix);

// Eigenvalues and vectors (as rows) of a symmetric matrix of which the first n rows and columns count;
// Jacobi's method.
void Eigen(const Matrix3& matrix, int n, Vector3& values, Matrix3& vectors);

// Square matrices by rows. Inverts in place; false when a pivot vanishes (general) or is below tolerance²
// (positive definite), and then the matrix is lost.
bool InvertGeneral(std::vector<double>& matrix, size_t n);
bool InvertPositive(std::vector<double>& matrix, size_t n, double tolerance);

}  // namespace netfit
