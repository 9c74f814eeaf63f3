// Moving whole shapes through any change of coordinates, and the plane transformations fitted to control
// points.
#pragma once

#include <functional>
#include <span>

#include "geometry/core/shape.h"

namespace geometry {

// Changes points in place; false when one of them has no image.
using PointMap = std::function<bool(std::span<Vertex>)>;

// Arcs stay arcs where the change turns circles into circles, to a hundred-thousandth of the radius, as it
// does between most projections; otherwise they become chords as close to the curve. A lone arc stays one in
// any case, laid through three points. A failure leaves the shape as it was.
GEOMETRY_EXPORT bool Transform(Shape* shape, const PointMap& map);

// The bounds of a box's changed border, taken at 16 points a side. `turn` is the whole circle where x becomes
// a longitude: a border across the date line leads all around.
GEOMETRY_EXPORT std::optional<Box> Transform(const Box& box, const PointMap& map, double turn = 0);

// x' = x0 + ax x + bx y, y' = y0 + ay x + by y, fitted by least squares about the centroids of the pairs.
// Nothing for too few pairs or, affine, for points in a line; Helmert, for points in one place.
class GEOMETRY_EXPORT PlaneTransformation {
 public:
  static std::optional<PlaneTransformation> Affine(std::span<const Vec> from, std::span<const Vec> to);
  static std::optional<PlaneTransformation> Helmert(std::span<const Vec> from, std::span<const Vec> to);

  Vec Forward(Vec point) const;
  Vec Reverse(Vec point) const;

 private:
  bool IsValid() const;

  Vec fromCentre_, toCentre_;
  Vec x_{1, 0}, y_{0, 1};  // the images of both unit vectors
};

}  // namespace geometry
