// Definitions of coordinate systems, and the change of coordinates between them, over PROJ.
//
// A definition is immutable and shared; it holds plain values, PROJ's own objects stay with the thread that
// made them. Coordinates are x = east, y = north in the system's unit, whatever order its definition gives
// the axes. Nothing is ever fetched from the network: a shift that needs a grid which isn't installed counts
// as unknown.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "geometry/core/vertex.h"

namespace geometry {

struct Unit {
  std::string name;
  double factor = 1;  // metres or radians per unit
};

struct Crs;
using CrsRef = std::shared_ptr<const Crs>;

struct Crs {
  uint64_t serial = 0;  // names this object in caches; never used twice
  std::string wkt;      // WKT2:2019 in one line; its simplified form loses the units of false origins
  bool geographic = false;
  std::string name, remarks;
  int code = 0;  // EPSG; 0: none
  Unit unit;     // angular when geographic

  // Of the geographic system, for a projected one too. Metres; degrees east of Greenwich.
  std::string datum, spheroid, meridian;
  double semiMajor = 0, semiMinor = 0, meridianLongitude = 0;

  CrsRef base;  // the geographic system below a projected one
  std::string projection;
  struct Parameter {
    std::string name;
    double value;
  };
  std::vector<Parameter> parameters;
};

struct CrsDefinition {
  CrsRef crs;
  Unit vertical;  // factor 0: the definition says nothing about heights
};

// From WKT of any kind, such as a .prj file's. Null for anything but a geographic or projected system, with
// or without heights.
GEOMETRY_EXPORT CrsDefinition ParseCrs(std::string_view text);
// The shorter WKT1 where that says the same, else `wkt`; ParseCrs reads both.
GEOMETRY_EXPORT std::string CompactWkt(const Crs& crs);
GEOMETRY_EXPORT CrsRef CrsOfCode(int epsg);
GEOMETRY_EXPORT CrsRef WithUnit(const CrsRef& crs, double factor);
GEOMETRY_EXPORT std::string NameOfUnit(bool angular, double factor);

// Names don't count where the parameters agree; units do.
GEOMETRY_EXPORT bool IsSameSystem(const CrsRef& a, const CrsRef& b);
// Whether positions can be carried over without ignoring a shift between the datums.
GEOMETRY_EXPORT bool HasKnownShift(const CrsRef& from, const CrsRef& to);

// Changes x and y in place, by the best way that is installed; without any the datums count as one. False
// when a point has no image; some may be changed then.
GEOMETRY_EXPORT bool Convert(const CrsRef& from, const CrsRef& to, std::span<Vertex> points);

// Shifts longitudes and latitudes (radians) with installed grids; false when none covers a point.
GEOMETRY_EXPORT bool ShiftByGrids(const std::string& grids, bool forward, std::span<Vertex> points);

}  // namespace geometry
