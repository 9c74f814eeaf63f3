#pragma once

#include "idl/host_geometry.h"

namespace linkwright {

// Of the coordinate grid: what lies a step or two apart lies at one place. 0: nobody knows.
inline double GridStep(IHostSpatialReference* reference) {
  double falseX = 0, falseY = 0, units = 0;
  const bool known = reference && SUCCEEDED(reference->GetFalseOriginAndUnits(&falseX, &falseY, &units));
  return known && units > 0 ? 1 / units : 0;
}

}  // namespace linkwright
