/*
 * Moves positions between spatial references and units through a temporary host point: the numbers
 * go into the point, the host projects it, and they are read back. NewPoint and PointOf make that
 * point. A height without a position has no place to project, so ProjectHeight converts it by its
 * units alone. The azimuth functions compare the coordinates of two points, and GlobalVertexIndex
 * stands apart, counting vertices across the parts of a geometry.
 */
#include "common/values/positions.h"

#include "com/module.h"
#include "common/values/directions.h"
#include "common/values/spatial_units.h"
#include "common/values/units.h"
#include "common/values/values.h"

namespace common {

namespace {

// With `z` null the point isn't made height aware, and ProjectGeometryToUnits then leaves its
// heights out.
HRESULT NewPoint(IHostSpatialReference* reference, double x, double y, const double* z,
                 com::Ref<IHostPoint>* point) {
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, point));
  IHostPoint& made = **point;
  RETURN_IF_FAILED(made.put_SpatialReference(reference));
  RETURN_IF_FAILED(made.PutCoords(x, y));
  if (!z) return S_OK;
  const auto heights = point->As<IHostHeightAware>();
  if (!heights) return E_FAIL;
  RETURN_IF_FAILED(heights->put_HeightAware(VARIANT_TRUE));
  return made.put_Z(*z);
}

// The caller asks for the height by passing `hasHeight`. A missing height then only makes a flat
// point, while a missing easting or northing is an error.
HRESULT PointOf(ISurveyCoordinate* coordinate, com::Ref<IHostPoint>* point, bool* hasHeight = nullptr) {
  com::Ref<IHostSpatialReference> reference;
  com::Variant easting, northing, height;
  double x = 0, y = 0, z = 0;
  RETURN_IF_FAILED(coordinate->get_SpatialReference(reference.Out()));
  RETURN_IF_FAILED(coordinate->get_Easting(&easting));
  RETURN_IF_FAILED(coordinate->get_Northing(&northing));
  if (FAILED(ToDouble(easting, &x)) || FAILED(ToDouble(northing, &y))) return E_FAIL;
  if (!hasHeight) return NewPoint(reference, x, y, nullptr, point);
  RETURN_IF_FAILED(coordinate->get_Height(&height));
  *hasHeight = SUCCEEDED(ToDouble(height, &z));
  return NewPoint(reference, x, y, *hasHeight ? &z : nullptr, point);
}

// Only the unit changes: 10 in feet of 0.3048 m becomes 3.048 in metres. A null reference gives no
// unit, which ConvertUnits takes as the base unit.
HRESULT ProjectHeight(IHostSpatialReference* from, double* z, IHostSpatialReference* to) {
  com::Ref<IUnitbase> source, target;
  const bool converted = SUCCEEDED(CreateUnitOfMeasureReference(from, true, &source)) &&
                         SUCCEEDED(CreateUnitOfMeasureReference(to, true, &target)) &&
                         SUCCEEDED(ConvertUnits(source, target, *z, z));
  return converted ? S_OK : E_FAIL;
}

void Put(VARIANT* target, bool present, double value) {
  // Clearing releases what the variant holds, so `target` has to be an initialised VARIANT.
  ClearVariantToNull(target);
  if (present) {
    target->vt = VT_R8;
    target->dblVal = value;
  }
}

}  // namespace

HRESULT ProjectPointCoordinates(IHostSpatialReference* from, const VARIANT& x, const VARIANT& y,
                                const VARIANT& z, IHostSpatialReference* to, VARIANT* outX, VARIANT* outY,
                                VARIANT* outZ) {
  double px = 0, py = 0, pz = 0;
  // One of x and y alone is no position. Beside a height it is dropped and its output becomes
  // null, but it must still read as a number.
  const bool hasHeight = !IsMissing(z), hasPosition = !IsMissing(x) && !IsMissing(y);
  if (!hasPosition && !hasHeight) return E_FAIL;
  if (!IsMissing(x)) RETURN_IF_FAILED(ToDouble(x, &px));
  if (!IsMissing(y)) RETURN_IF_FAILED(ToDouble(y, &py));
  if (hasHeight) RETURN_IF_FAILED(ToDouble(z, &pz));

  // A projection onto itself would leave rounding behind, and equal positions would differ.
  if (!IsSameReference(from, to)) {
    if (hasPosition) {
      com::Ref<IHostPoint> point;
      // A missing height goes in as 0, so that get_Z has something to read back; Put drops it
      // again below.
      RETURN_IF_FAILED(NewPoint(from, px, py, &pz, &point));
      RETURN_IF_FAILED(point->Project(to));
      RETURN_IF_FAILED(point->QueryCoords(&px, &py));
      RETURN_IF_FAILED(point->get_Z(&pz));
    } else {
      RETURN_IF_FAILED(ProjectHeight(from, &pz, to));
    }
  }
  // Nothing is written before this point, because the outputs may be the inputs, and a failed step
  // must leave them as they were.
  Put(outX, hasPosition, px);
  Put(outY, hasPosition, py);
  Put(outZ, hasHeight, pz);
  return S_OK;
}

double AzimuthBetweenPoints(IHostPoint* from, IHostPoint* to) {
  double x1, y1, x2, y2;
  // 0 is a valid azimuth too, so the result alone doesn't tell a failure from that direction.
  if (!from || !to || FAILED(from->QueryCoords(&x1, &y1)) || FAILED(to->QueryCoords(&x2, &y2))) return 0;
  return AzimuthFromCoordinates(x1, y1, x2, y2);
}

double AzimuthBetweenPointsGons(IHostPoint* from, IHostPoint* to) {
  return AzimuthBetweenPoints(from, to) * kGonsPerRadian;
}

HRESULT DirectionBetweenCoordinates(ISurveyCoordinate* from, ISurveyCoordinate* to, double* azimuth) {
  if (!from || !to) return E_FAIL;
  *azimuth = 0;
  com::Ref<IHostPoint> first, second;
  com::Ref<IHostSpatialReference> reference;
  RETURN_IF_FAILED(PointOf(from, &first));
  RETURN_IF_FAILED(PointOf(to, &second));
  RETURN_IF_FAILED(first->get_SpatialReference(reference.Out()));
  // Coordinates can be compared only within one system, so the second point moves into that of the
  // first.
  RETURN_IF_FAILED(second->Project(reference));
  *azimuth = AzimuthBetweenPoints(first, second);
  return S_OK;
}

HRESULT ConvertCoordinateUnits(ISurveyCoordinate* coordinate, IUnitbase* horizontal, IUnitbase* vertical,
                               ISurveyCoordinate* target) {
  com::Ref<IHostPoint> point;
  bool hasHeight = false;
  double x = 0, y = 0, z = 0;
  RETURN_IF_FAILED(PointOf(coordinate, &point, &hasHeight));
  RETURN_IF_FAILED(ProjectGeometryToUnits(point, horizontal, vertical));
  RETURN_IF_FAILED(point->QueryCoords(&x, &y));
  if (hasHeight) RETURN_IF_FAILED(point->get_Z(&z));
  // Only the numbers are written below; the target's spatial reference isn't set to match the new
  // units.
  if (!target) target = coordinate;
  RETURN_IF_FAILED(target->put_Easting(com::Variant(x)));
  RETURN_IF_FAILED(target->put_Northing(com::Variant(y)));
  return hasHeight ? target->put_Height(com::Variant(z)) : S_OK;
}

// Adds up the vertices of the parts before: with parts of 4, 5 and 3 vertices, vertex 2 of part 1
// is 4 + 2 = 6, and vertex 5 of part 1 gives -1.
int32_t GlobalVertexIndex(IHostGeometry* geometry, int32_t part, int32_t vertex) {
  const auto vertices = com::Query<IHostPointCollection>(geometry);
  if (!vertices) return vertex;  // a point
  const auto parts = com::Query<IHostGeometryCollection>(geometry);
  int32_t partCount = 0, count = 0, before = 0;
  if (parts) parts->get_GeometryCount(&partCount);
  if (part < 0 || vertex < 0) return -1;
  for (int32_t i = 0; i <= part && i < partCount; ++i) {
    com::Ref<IHostGeometry> piece;
    parts->get_Geometry(i, piece.Out());
    const auto points = piece.As<IHostPointCollection>();
    if (!points) break;  // a multipoint has one part
    points->get_PointCount(&count);
    if (i == part) return vertex < count ? before + vertex : -1;
    before += count;
  }
  // Reached when the parts can't be counted one by one, or `part` is past the last one. The whole
  // geometry then counts as part 0.
  vertices->get_PointCount(&count);
  return part == 0 && vertex < count ? vertex : -1;
}

}  // namespace common
