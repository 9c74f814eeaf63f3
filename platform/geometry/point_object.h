// Points and their constructions.
#pragma once

#include "geometry/geometry_object.h"

namespace geometry {

// Offers a single vertex as a COM object. The plain accessors read and write the vertex in the
// shape of the inherited state_, so cloning, projection and storage in GeometryObject work on the
// same data. The constructions place the vertex relative to another point or along a curve.
class PointObject final
    : public GeometryObject<PointObject, ShapeType::kPoint, IHostPoint, IHostPointConstruction> {
 public:
  static constexpr CLSID kClass = CLSID_HostPoint;

  HRESULT PutCoords(double X, double Y) override;
  HRESULT QueryCoords(double* X, double* Y) override;
  // Unlike QueryCoords, the single getters don't report an empty point; they hand out the value as
  // it is stored.
  HRESULT get_X(double* X) override { return Put(vertex().x, X); }
  HRESULT put_X(double X) override { return Put(X, &vertex().x); }
  HRESULT get_Y(double* Y) override { return Put(vertex().y, Y); }
  HRESULT put_Y(double Y) override { return Put(Y, &vertex().y); }
  HRESULT get_Z(double* Z) override { return Put(vertex().z, Z); }
  HRESULT put_Z(double Z) override { return Put(Z, &vertex().z); }
  // The stored id is hidden, not lost, while ids are off: after put_ID(7) this gives 0, and 7 once
  // SetVertexIdsOn has switched them on.
  HRESULT get_ID(int32_t* ID) override { return Put(state_.shape.vertexIds ? vertex().id : 0, ID); }
  HRESULT put_ID(int32_t ID) override { return Put(ID, &vertex().id); }
  HRESULT Compare(IHostPoint* Other, int32_t* Result) override;

  HRESULT ConstructAngleDistance(IHostPoint* From, double Angle, double Distance) override;
  HRESULT ConstructAlong(IHostGeometry* Curve, HostSegmentExtension Extension, double Distance,
                         VARIANT_BOOL AsRatio) override;
  HRESULT ConstructOffset(IHostGeometry* Curve, HostSegmentExtension Extension, double Distance,
                          VARIANT_BOOL AsRatio, double Offset) override;

 private:
  // Indexes without a check, so a point's shape must keep its one vertex even when the point is
  // empty.
  Vertex& vertex() { return state_.shape.points[0]; }
};

}  // namespace geometry
