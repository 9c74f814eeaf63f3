/*
 * The ends of a line as plain coordinates, and the polyline made from them.
 */
#pragma once

#include "com/ref.h"
#include "com/result.h"
#include "idl/host_geometry.h"

namespace common {

struct StraightLine {
  double x0 = 0, y0 = 0, x1 = 0, y1 = 0;
};
HRESULT NewPolyline(const StraightLine& line, com::Ref<IHostGeometry>* made);

}  // namespace common
