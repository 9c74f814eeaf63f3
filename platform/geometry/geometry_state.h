// What every geometry object holds and can do; the object classes add their own faces to it.
#pragma once

#include "com/object.h"
#include "com/stream.h"
#include "geometry/core/curve.h"
#include "geometry/core/transform.h"
#include "idl/host_geometry.h"

namespace geometry {

class GeometryState {
 public:
  explicit GeometryState(ShapeType type) : shape(type) {}

  Shape shape;
  com::Ref<IHostSpatialReference> reference;  // shared with other geometries

  HRESULT Project(IHostSpatialReference* target, HostTransformDirection direction,
                  IHostGeoTransformation* transformation);
  HRESULT Transform(HostTransformDirection direction, IHostTransformation* transformation);
  HRESULT HitTest(IHostPoint* queryPoint, double radius, HostHitPart part, IHostPoint* hitPoint,
                  double* distance, int32_t* partIndex, int32_t* vertexIndex, VARIANT_BOOL* rightSide,
                  VARIANT_BOOL* hit) const;
  HRESULT Distance(IHostGeometry* other, double* distance) const;
  HRESULT Nearest(IHostPoint* point, IHostPoint* nearest) const;
  HRESULT Clip(IHostGeometry* area, IHostGeometry** result) const;
  HRESULT Assign(const GeometryState& source);  // of the same type
  bool Equals(const GeometryState& other) const;
  HRESULT Load(IStream* stream);
  HRESULT Save(IStream* stream) const;
};

// The state inside a geometry, for the rooms of the platform. An envelope answers its border.
struct IGeometryState : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F052BEA9-A199-476A-8953-0E5C1B1167EE}"_guid;
  virtual GeometryState& State() = 0;
};

// Null for null and for foreign objects. It lives as long as the geometry.
GEOMETRY_EXPORT GeometryState* StateOf(IUnknown* geometry);

// The vertex of a point object; E_POINTER without one, E_INVALIDARG for an empty point.
HRESULT VertexOf(IUnknown* point, Vertex* vertex);
// Fills a point object that the caller made.
HRESULT PutVertex(IHostPoint* point, const Vertex& vertex, const GeometryState& owner);
com::Ref<IHostPoint> NewPoint(const Vertex& vertex, const GeometryState& owner);

// E_FAIL, with a text for people: Segment::SetEnds refuses what would leave no arc.
HRESULT ArcCannotFollow();

// An object for a shape, of the class that fits its type; its parts and segments are shared with `shape`'s.
GEOMETRY_EXPORT com::Ref<IHostGeometry> NewGeometry(Shape&& shape, IHostSpatialReference* reference);

// An object for a segment that others hold, too.
com::Ref<IHostSegment> NewSegment(const Held<Segment>& segment, const GeometryState& owner);

// The change of coordinates from one reference to another; null: none is needed.
PointMap ProjectionBetween(IHostSpatialReference* from, IHostSpatialReference* to,
                           HostTransformDirection direction, IHostGeoTransformation* transformation);

// Whether projecting to a reference changes anything at all.
bool NeedsProjection(IHostSpatialReference* to, IHostGeoTransformation* transformation);

PointMap MapOf(HostTransformDirection direction, IHostTransformation* transformation);

// The text of a reference in a stream; empty for none.
HRESULT SaveReference(IStream* stream, IHostSpatialReference* reference);
HRESULT LoadReference(IStream* stream, com::Ref<IHostSpatialReference>* reference);

GEOMETRY_EXPORT com::Ref<IHostEnvelope> NewEnvelope(const Box& box, IHostSpatialReference* reference);
GEOMETRY_EXPORT HRESULT BoxOf(IHostEnvelope* envelope, Box* box);
HRESULT PutBox(IHostEnvelope* envelope, const Box& box, IHostSpatialReference* reference);

Extension ExtensionOf(HostSegmentExtension extension);

}  // namespace geometry
