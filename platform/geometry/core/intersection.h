// Where two segments cross.
//
// The order is fixed, callers let people choose by it: a line and an arc cross in order along the line; two
// circles left, then right of the way from the first centre to the second. Touching gives one point. Lines
// may be extended into rays and straight lines; arcs stay as they are. Segments that run on each other meet
// only where their ends do. Elliptic arcs are taken as chords, good to 1e-5 of their size.
#pragma once

#include <vector>

#include "geometry/core/curve.h"

namespace geometry {

struct Crossing {
  Vec at;
  double onFirst = 0, onSecond = 0;  // lengths along the segments
};

struct Crossings {
  std::vector<Crossing> points;
  bool tangent = false;
};

GEOMETRY_EXPORT Crossings Intersect(const Segment& first, Extension firstExtension, const Segment& second,
                                    Extension secondExtension);

}  // namespace geometry
