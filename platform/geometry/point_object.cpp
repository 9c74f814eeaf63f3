/*
 * Sets, reads and compares the single vertex of a point object and computes new positions for it.
 * The constructions check their input and find the new place first, then write the vertex, so a
 * failed one leaves the point as it was.
 */
#include "geometry/point_object.h"

namespace geometry {

HRESULT PointObject::PutCoords(double X, double Y) {
  vertex().MoveTo({X, Y});
  return S_OK;
}

HRESULT PointObject::QueryCoords(double* X, double* Y) {
  if (!X || !Y) return E_POINTER;
  *X = vertex().x;
  *Y = vertex().y;
  // The outputs are written even for an empty point; E_FAIL tells the caller not to use them.
  return vertex().IsEmpty() ? E_FAIL : S_OK;
}

HRESULT PointObject::Compare(IHostPoint* Other, int32_t* Result) {
  const GeometryState* other = StateOf(Other);
  if (!other) return Other ? E_INVALIDARG : E_POINTER;
  const Vertex& a = vertex();
  const Vertex& b = other->shape.points[0];
  int32_t result = 0;
  // Orders by x, then y, then z; the first difference decides. NaN sorts before any number and
  // equals another NaN: (1, 2, NaN) against (1, 2, 0) gives -1, and (1, 5, 0) against (1, 3, 9)
  // gives 1.
  for (const auto& [first, second] : {std::pair(a.x, b.x), std::pair(a.y, b.y), std::pair(a.z, b.z)}) {
    if (result == 0 && first != second && !(std::isnan(first) && std::isnan(second))) {
      result = first < second || std::isnan(first) ? -1 : 1;
    }
  }
  return Put(result, Result);
}

HRESULT PointObject::ConstructAngleDistance(IHostPoint* From, double Angle, double Distance) {
  Vertex from;
  // The start is copied into a local vertex, so From may be this very point.
  RETURN_IF_FAILED(VertexOf(From, &from));
  if (!std::isfinite(Angle) || !std::isfinite(Distance)) return E_INVALIDARG;
  vertex().MoveTo(from.at() + Direction(Angle) * Distance);
  return S_OK;
}

HRESULT PointObject::ConstructAlong(IHostGeometry* Curve, HostSegmentExtension Extension, double Distance,
                                    VARIANT_BOOL AsRatio) {
  return ConstructOffset(Curve, Extension, Distance, AsRatio, 0);
}

HRESULT PointObject::ConstructOffset(IHostGeometry* Curve, HostSegmentExtension Extension, double Distance,
                                     VARIANT_BOOL AsRatio, double Offset) {
  if (!Curve) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    const GeometryState* curve = StateOf(Curve);
    if (!curve) return E_INVALIDARG;
    // A ratio becomes a length on the curve: 0.25 of a curve 200 long is 50.
    if (AsRatio) Distance *= curve->shape.Length();
    const auto point = PointAlong(curve->shape, ExtensionOf(Extension), Distance, Offset);
    if (!point) return E_FAIL;
    const int32_t id = vertex().id;  // the point stays who it was
    // Replaces the whole vertex, so the other values of the point found come along with x and y;
    // the id alone is put back.
    vertex() = *point;
    vertex().id = id;
    return S_OK;
  });
}

}  // namespace geometry
