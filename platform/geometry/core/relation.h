// How geometries lie to each other: hits, distances, containment. Borders belong to areas; areas count as
// closed even where a ring isn't. Coordinates must be in one reference.
#pragma once

#include <functional>

#include "geometry/core/shape.h"

namespace geometry {

struct Hit {
  Vertex point;
  double distance = 0;
  VertexPlace place;   // the vertex, or the segment that was hit
  bool right = false;  // the asking point lies right of the segment
};
GEOMETRY_EXPORT std::optional<Hit> HitVertex(const Shape& shape, Vec point, double radius);
GEOMETRY_EXPORT std::optional<Hit> HitBoundary(const Shape& shape, Vec point, double radius);

// 0 where they share a point; nothing when one is empty.
GEOMETRY_EXPORT std::optional<double> Distance(const Shape& a, const Shape& b);

GEOMETRY_EXPORT bool IsInside(const Shape& area, Vec point);  // the border counts
GEOMETRY_EXPORT bool Contains(const Shape& a, const Shape& b);
GEOMETRY_EXPORT bool Intersects(const Shape& a, const Shape& b);
// Of shapes of the same dimension: they share some of it, and each has some for itself.
GEOMETRY_EXPORT bool Overlaps(const Shape& a, const Shape& b);

// Positive when the outer ring runs clockwise; holes run the other way. Exact for arcs.
GEOMETRY_EXPORT double Area(const Shape& shape);

// Cuts straight segments into steps of at most `step`.
GEOMETRY_EXPORT void Densify(Shape* shape, double step);

}  // namespace geometry
