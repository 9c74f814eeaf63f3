// Bounds parallel to the axes. Empty bounds are NaN; single bounds may be set through states where a minimum
// exceeds its maximum.
#pragma once

#include "geometry/core/vertex.h"

namespace geometry {

struct Box {
  double xMin = kMissing, yMin = kMissing, xMax = kMissing, yMax = kMissing;
  double zMin = kMissing, zMax = kMissing;

  bool IsEmpty() const {
    return std::isnan(xMin) || std::isnan(yMin) || std::isnan(xMax) || std::isnan(yMax);
  }
  double Width() const { return xMax - xMin; }
  double Height() const { return yMax - yMin; }

  void Include(Vec at) {
    xMin = std::fmin(xMin, at.x);
    xMax = std::fmax(xMax, at.x);  // fmin and fmax pass over a NaN
    yMin = std::fmin(yMin, at.y);
    yMax = std::fmax(yMax, at.y);
  }
  void Include(const Vertex& vertex) {
    Include(vertex.at());
    zMin = std::fmin(zMin, vertex.z);
    zMax = std::fmax(zMax, vertex.z);
  }
  void Include(const Box& other) {
    if (other.IsEmpty()) return;
    Include(Vec{other.xMin, other.yMin});
    Include(Vec{other.xMax, other.yMax});
    zMin = std::fmin(zMin, other.zMin);
    zMax = std::fmax(zMax, other.zMax);
  }

  Box Widened(double by) const { return {xMin - by, yMin - by, xMax + by, yMax + by, zMin, zMax}; }

  // Borders count as inside.
  bool Contains(Vec at) const { return xMin <= at.x && at.x <= xMax && yMin <= at.y && at.y <= yMax; }
  bool Contains(const Box& other) const {
    return xMin <= other.xMin && other.xMax <= xMax && yMin <= other.yMin && other.yMax <= yMax;
  }
  bool Intersects(const Box& other) const {
    return xMin <= other.xMax && other.xMin <= xMax && yMin <= other.yMax && other.yMin <= yMax;
  }
};

}  // namespace geometry
