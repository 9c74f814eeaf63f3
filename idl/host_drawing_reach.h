#pragma once

#include "idl/types.h"

// For those who draw around an object what doesn't belong to its shape, such as an error ellipse. Answered by
// displays: a map that draws a part of its picture looks for objects so far away from it.
struct IHostDrawingReach : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{CB989C16-849D-4F22-9A3D-2D7C3A0E520C}"_guid;
  virtual HRESULT DrawnWithin(double Distance) = 0;  // in map units
  // For what stands as far from its object in any scale, such as a text. In map units of the present one.
  virtual HRESULT DrawnBeside(double Distance) = 0;
};
