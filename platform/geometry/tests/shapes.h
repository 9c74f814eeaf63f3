// Short ways to write shapes down in tests.
#pragma once

#include <gtest/gtest.h>

#include <initializer_list>

#include "geometry/core/arc_construction.h"
#include "geometry/core/shape.h"

namespace geometry {

inline Vertex At(double x, double y, double z = kMissing, int32_t id = 0) { return {x, y, z, id}; }
inline Segment Line(Vec from, Vec to) { return Segment::Line(At(from.x, from.y), At(to.x, to.y)); }
inline Segment Circle(Vec centre, double radius) {
  return *Segment::Arc({.centre = centre, .semiMajor = radius, .start = 0, .sweep = 2 * kPi});
}
// Inserts each vertex at the current count, that is at the end. The path is not closed here: a
// ring has to repeat its first vertex.
inline Held<Path> Through(std::initializer_list<Vertex> vertices) {
  Path path;
  for (const Vertex& vertex : vertices) path.InsertVertex(path.VertexCount(), vertex);
  return path;
}
inline Shape Of(ShapeType type, std::initializer_list<Held<Path>> parts) {
  Shape shape(type);
  shape.parts.assign(parts);
  return shape;
}
// A closed ring of five vertices, clockwise from (min, min), so vertex 2 is (max, max).
inline Shape Square(double min, double max) { return Shape::Border({min, min, max, max}); }

// The tolerance holds for each axis by itself, not for the distance.
inline void ExpectAt(Vec at, double x, double y, double tolerance = 1e-9) {
  EXPECT_NEAR(at.x, x, tolerance);
  EXPECT_NEAR(at.y, y, tolerance);
}

}  // namespace geometry
