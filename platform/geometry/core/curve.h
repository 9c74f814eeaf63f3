// Positions along a curve: a polyline, a path or a single segment, its parts one after the other.
//
// Distances run from the curve's start. An extension lets it go on straight, along the tangent, beyond its to
// end or beyond both.
#pragma once

#include <optional>

#include "geometry/core/shape.h"

namespace geometry {

enum class Extension { kNone, kTo, kBoth };

// The point at a distance; without an extension, distances beyond an end give that end. `offset` moves it
// sideways, positive to the right. Nothing for an empty curve, and for an offset where there is no direction.
GEOMETRY_EXPORT std::optional<Vertex> PointAlong(const Shape& curve, Extension extension, double distance,
                                                 double offset = 0);

struct NearestPoint {
  Vertex point;
  double along = 0;     // from the curve's start
  double distance = 0;  // to the point asked for
  bool right = false;   // that point lies right of the curve
  VertexPlace segment;
};
GEOMETRY_EXPORT std::optional<NearestPoint> NearestOn(const Shape& curve, Vec point,
                                                      Extension extension = Extension::kNone);

// The piece between two distances, as a polyline that runs from the first to the second; empty when they are
// equal.
GEOMETRY_EXPORT Shape SubCurve(const Shape& curve, double from, double to);

}  // namespace geometry
