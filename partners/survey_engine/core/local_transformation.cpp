/*
 * Applies a transformation of seven to nine parameters to points, and undoes it. Both ways share
 * one rotation matrix, which Reverse uses transposed.
 */
#include "survey_engine/core/local_transformation.h"

#include <cmath>

namespace survey_engine {

std::array<LocalTransformation::Triple, 3> LocalTransformation::Rotation() const {
  const double cx = std::cos(rotation[0]), sx = std::sin(rotation[0]);
  const double cy = std::cos(rotation[1]), sy = std::sin(rotation[1]);
  const double cz = std::cos(rotation[2]), sz = std::sin(rotation[2]);
  return {{{cz * cy, cz * sy * sx - sz * cx, cz * sy * cx + sz * sx},
           {sz * cy, sz * sy * sx + cz * cx, sz * sy * cx - cz * sx},
           {-sy, cy * sx, cy * cx}}};
}

HostPointZRecord LocalTransformation::Forward(const HostPointZRecord& point) const {
  const auto turn = Rotation();
  const bool hasHeight = !std::isnan(point.z);
  // A height that is NaN would spread to x and y through the rotation.
  const Triple scaled = {scale[0] * point.x, scale[1] * point.y, hasHeight ? scale[2] * point.z : 0};
  Triple moved = translation;
  for (int row = 0; row < 3; ++row) {
    for (int i = 0; i < 3; ++i) moved[row] += turn[row][i] * scaled[i];
  }
  return {moved[0], moved[1], hasHeight ? moved[2] : point.z};
}

HostPointZRecord LocalTransformation::Reverse(const HostPointZRecord& point) const {
  const auto turn = Rotation();
  const bool hasHeight = !std::isnan(point.z);
  Triple shifted = {point.x - translation[0], point.y - translation[1], point.z - translation[2]};
  if (!hasHeight) {
    // The height that 0 becomes on the way there, so that the way back ends where it started.
    const double tilt = turn[0][2] * shifted[0] + turn[1][2] * shifted[1];
    // Solves for the shifted height that makes the unrotated one 0. With a turn about y of cosine
    // 0.8 and sine 0.6, (10, 0) goes to x = 8; here tilt is 4.8 and the height -6, and 0.8 * 8 +
    // 0.6 * 6 is 10 again. Near a zero divisor no such height can be found, so 0 is used.
    shifted[2] = std::abs(turn[2][2]) > 1e-9 ? -tilt / turn[2][2] : 0;
  }
  Triple moved{};
  for (int column = 0; column < 3; ++column) {
    // The transpose of a rotation is its inverse. Scales are divided out last, so none may be 0:
    // HasReverse tells.
    for (int i = 0; i < 3; ++i) moved[column] += turn[i][column] * shifted[i];
    moved[column] /= scale[column];
  }
  return {moved[0], moved[1], hasHeight ? moved[2] : point.z};
}

}  // namespace survey_engine
