// The stored form of shapes, in shape columns and in streams. Little-endian.
//
//   0  u8   version, 1
//   1  u8   shape type
//   2  u8   flags: 1 meant to have heights, 2 identifiers readable, 4 heights stored, 8 identifiers stored,
//           16 arcs have points that they were drawn through
//   3  u8   0
//   4  u32  number of points (point, multipoint) or of parts (all others)
//
//   points:  x f64, y f64, [z f64], [id i32] each
//   a part:  u32 vertices, u32 arcs, the vertices as above, then each arc:
//            u32 segment, f64 centre x, y, semi-major axis, ratio, rotation, start, sweep
//   [each arc again:  id i32 of the point, f64 where it lies: 0 at the first end, 1 at the other]
//
// A segment runs from its vertex to the next; those without an arc are straight. An empty shape has count 0.
// Rings are stored closed.
#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "geometry/core/shape.h"

namespace geometry {

GEOMETRY_EXPORT std::vector<std::byte> Encode(
    const Shape& shape);  // empty for coordinates that aren't numbers

// Nothing for damaged data. `size` receives the bytes taken, which may be fewer than there are.
GEOMETRY_EXPORT std::optional<Shape> Decode(std::span<const std::byte> data, std::size_t* size = nullptr);

}  // namespace geometry
