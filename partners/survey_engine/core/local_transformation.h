#pragma once

#include <array>

#include "idl/host_geometry.h"

namespace survey_engine {

// p' = T + Rz Ry Rx diag(scales) p. Rotations are radians, counter-clockwise for who looks from the axis'
// positive end.
struct LocalTransformation {
  using Triple = std::array<double, 3>;  // x, y, z

  Triple translation{}, rotation{}, scale{1, 1, 1};

  // A missing height (not a number) counts as 0 on the way and stays missing.
  HostPointZRecord Forward(const HostPointZRecord& point) const;
  HostPointZRecord Reverse(const HostPointZRecord& point) const;
  bool HasReverse() const { return scale[0] != 0 && scale[1] != 0 && scale[2] != 0; }

 private:
  std::array<Triple, 3> Rotation() const;
};

}  // namespace survey_engine
