// The part of a shape that another one covers.
#pragma once

#include "geometry/core/shape.h"

namespace geometry {

// What lies inside an area or on its border, or on a line. Arcs stay arcs, vertices keep heights and
// identifiers; new ones get heights between their neighbours'. Areas come back with their outer rings
// clockwise.
GEOMETRY_EXPORT Shape Clip(const Shape& shape, const Shape& cover);

}  // namespace geometry
