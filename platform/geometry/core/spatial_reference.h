// What coordinates mean: a system or none, the unit of heights, the domain they must keep to and the grid
// they are compared on.
//
// The stored form is one line of text, so that the rows that hold it stay readable; their columns take 1024
// characters:
//
//   SR1;z=<factor> <name>;xy=<xmin> <xmax> <ymin> <ymax>;zd=<zmin> <zmax>;grid=<x0> <y0> <units>;<WKT>
//
// Fields that aren't set are left out, the WKT of an unknown system as well. Numbers read back exactly.
#pragma once

#include <functional>
#include <optional>

#include "geometry/core/box.h"
#include "geometry/core/crs.h"

namespace geometry {

struct SpatialReference {
  struct Range {
    double min, max;
    bool Contains(double low, double high) const { return min <= low && high <= max; }
  };
  struct Grid {
    double x, y;   // origin
    double units;  // steps per map unit
  };

  CrsRef crs;            // null: unknown
  Unit vertical{"", 0};  // factor 0: heights have no unit
  std::optional<Range> x, y, z;
  std::optional<Grid> grid;

  // With heights in the definition's vertical unit, else that of a projected system, else metres.
  static GEOMETRY_EXPORT SpatialReference Of(const CrsDefinition& definition);
  static GEOMETRY_EXPORT std::optional<SpatialReference> FromText(std::string_view stored);
  GEOMETRY_EXPORT std::string ToText() const;

  // The grid that was put; else steps of about a tenth of a millimetre, and 100000 to a unit without a size.
  GEOMETRY_EXPORT Grid GridOrDefault() const;
};

// Domains and grids don't count; vertical units only where both have one.
GEOMETRY_EXPORT bool IsSameReference(const SpatialReference& a, const SpatialReference& b);

// A shift between two datums, on longitudes and latitudes in radians from each system's own meridian and
// heights in metres; on coordinates as they stand when one of the references is unknown.
using GeoShift = std::function<bool(std::span<Vertex>)>;

// Changes coordinates and heights in place; false when a point has no image. Without a system on either side
// only `shift` changes them.
GEOMETRY_EXPORT bool Project(const SpatialReference& from, const SpatialReference& to, const GeoShift& shift,
                             std::span<Vertex> points);

}  // namespace geometry
