/*
 * Turns coordinates into metres on the ground. GetGroundMeasure reads the unit of a spatial
 * reference into a GroundMeasure, whose methods then choose by `radians`: zero means plane
 * coordinates, anything else longitudes and latitudes on a sphere. DistanceBetween joins both with
 * the difference in height.
 */
#include "common/map/ground_measure.h"

#include <algorithm>
#include <cmath>

#include "com/ref.h"
#include "com/result.h"
#include "com/text.h"
#include "common/values/spatial_units.h"

namespace common {

namespace {

constexpr double kEarthRadius = 6371007;
constexpr double kSmallestCosine = 1e-6;  // at the poles every longitude is near

}  // namespace

// On the plane the scale at the middle y serves for the whole line. On the sphere this is the
// haversine formula; the min keeps rounding from handing asin a value above 1, which would give
// NaN.
double GroundMeasure::Distance(double x0, double y0, double x1, double y1) const {
  if (radians == 0) return std::hypot(x1 - x0, y1 - y0) * MetresPerUnit((y0 + y1) / 2);
  const double up = std::sin((y1 - y0) * radians / 2), across = std::sin((x1 - x0) * radians / 2);
  const double half = up * up + std::cos(y0 * radians) * std::cos(y1 * radians) * across * across;
  return 2 * kEarthRadius * std::asin(std::min(1.0, std::sqrt(half)));
}

// In Web Mercator cosh(y / radius) equals 1 / cos(latitude): at 60 degrees it is 2, so a unit of
// one metre covers half a metre of ground.
double GroundMeasure::MetresPerUnit(double y) const {
  if (radians == 0) return mercator == 0 ? metres : metres / std::cosh(y / mercator);
  return kEarthRadius * radians * std::max(std::cos(y * radians), kSmallestCosine);
}

// Only x widens with latitude on the sphere. For 1000 m at 60 degrees, in degrees, dx is about
// 0.0182 and dy 0.0091, both with 1% added.
void GroundMeasure::Reach(double distance, double y, double* dx, double* dy) const {
  constexpr double kMargin = 1.01;
  *dx = kMargin * distance / MetresPerUnit(y);
  *dy = radians == 0 ? *dx : kMargin * distance / (kEarthRadius * radians);
}

HRESULT GetGroundMeasure(IHostSpatialReference* reference, GroundMeasure* measure) {
  *measure = {};
  com::Ref<IHostUnit> unit;
  double factor = 0;
  VARIANT_BOOL angular = VARIANT_FALSE;
  if (const auto geographic = com::Query<IHostGeographicCoordinateSystem>(reference)) {
    RETURN_IF_FAILED(geographic->get_CoordinateUnit(unit.Out()));
  } else if (const auto projected = com::Query<IHostProjectedCoordinateSystem>(reference)) {
    RETURN_IF_FAILED(projected->get_CoordinateUnit(unit.Out()));
  }
  if (!unit) return E_FAIL;
  RETURN_IF_FAILED(unit->get_Factor(&factor));
  RETURN_IF_FAILED(unit->get_IsAngular(&angular));
  // Written as a negation so that NaN fails too.
  if (!(factor > 0)) return E_FAIL;
  (angular ? measure->radians : measure->metres) = factor;
  if (const auto projected = com::Query<IHostProjectedCoordinateSystem>(reference)) {
    com::String name;
    projected->get_ProjectionName(name.Out());
    // The radius is kept in the reference's own units, so that y / mercator has none.
    if (name.view() == u"Popular Visualisation Pseudo Mercator") measure->mercator = 6378137 / factor;
  }
  return S_OK;
}

double DistanceBetween(const CoordinateValues& a, const CoordinateValues& b,
                       IHostSpatialReference* reference) {
  GroundMeasure ground;
  // The result may be ignored: on failure the measure holds its defaults, where a unit is a metre.
  GetGroundMeasure(reference, &ground);
  const bool placed = a.easting && a.northing && b.easting && b.northing;
  // A part that either point lacks counts as 0. With 3 m along the ground and 4 m in height the
  // result is 5 m.
  return std::hypot(placed ? ground.Distance(*a.easting, *a.northing, *b.easting, *b.northing) : 0,
                    a.height && b.height ? (*a.height - *b.height) * HeightUnitFactor(reference) : 0);
}

}  // namespace common
