// Multipoints, lines and areas: geometries that are collections of vertices, parts and segments.
#pragma once

#include "geometry/geometry_object.h"

namespace geometry {

// What the collection faces do, for all classes. Behind a shape's vertices, and not in their count, come the
// points that arcs were drawn through: to update one bends its arc.
HRESULT GetPoint(const GeometryState& state, int32_t index, IHostPoint** point);
// The index may equal the vertex count, which appends; AddPoint relies on this.
HRESULT InsertPoint(GeometryState* state, int32_t index, IHostPoint* point);
HRESULT UpdatePoint(GeometryState* state, int32_t index, IHostPoint* point);
// Takes the object and not its state, because the enumerator holds a reference that keeps the
// geometry alive for as long as the walk may last.
HRESULT NewVertexEnumerator(IUnknown* geometry, IHostVertexEnumerator** enumerator);
// The index counts points in a shape made of points and parts in others, matching
// get_GeometryCount.
HRESULT GetPart(const GeometryState& state, int32_t index, IHostGeometry** part);
HRESULT AddPart(GeometryState* state, IHostGeometry* part);
// On a single path or ring any count above 0 empties the shape, since it has just the one part.
HRESULT RemoveParts(GeometryState* state, int32_t index, int32_t count);
int32_t SegmentCount(const GeometryState& state);
HRESULT GetSegment(const GeometryState& state, int32_t index, IHostSegment** segment);
// Index and count run over all parts together. A count of 0 only inserts and a newCount of 0 only
// removes; the input is checked in full before anything changes.
HRESULT ReplaceSegments(GeometryState* state, int32_t index, int32_t count, int32_t newCount,
                        IHostSegment** segments);
HRESULT NewSegmentEnumerator(IUnknown* geometry, IHostSegmentEnumerator** enumerator);

// The base of all the classes below. Self and kType name the final class and its kind of shape,
// and Faces adds the interfaces that only some of them have. The methods hold no logic of their
// own: they pass state_ to the functions above, mostly within com::Guard.
template <class Self, ShapeType kType, class... Faces>
class CollectionObject
    : public GeometryObject<Self, kType, Faces..., IHostPointCollection, IHostGeometryCollection> {
 public:
  HRESULT get_PointCount(int32_t* Count) override { return Put(state_.shape.VertexCount(), Count); }
  HRESULT get_Point(int32_t Index, IHostPoint** Point) override {
    return com::Guard([&] { return GetPoint(state_, Index, Point); });
  }
  HRESULT AddPoint(IHostPoint* Point) override {
    // Appends by inserting behind the last vertex. The points of arcs are not in this count, so
    // they do not shift the index.
    return this->InsertPoint(state_.shape.VertexCount(), Point);
  }
  HRESULT InsertPoint(int32_t Index, IHostPoint* Point) override {
    // The namespace must be named, because the method of the same name hides the free function.
    // UpdatePoint and ReplaceSegments need it for the same reason.
    return com::Guard([&] { return geometry::InsertPoint(&state_, Index, Point); });
  }
  HRESULT UpdatePoint(int32_t Index, IHostPoint* Point) override {
    return com::Guard([&] { return geometry::UpdatePoint(&state_, Index, Point); });
  }
  HRESULT RemovePoints(int32_t Index, int32_t Count) override {
    return com::Guard([&] { return state_.shape.RemoveVertices(Index, Count) ? S_OK : E_INVALIDARG; });
  }
  HRESULT get_VertexEnumerator(IHostVertexEnumerator** Enumerator) override {
    return com::Guard([&] { return NewVertexEnumerator(this->Unknown(), Enumerator); });
  }

  HRESULT get_GeometryCount(int32_t* Count) override {
    const Shape& shape = state_.shape;
    // Must agree with GetPart and RemoveParts about what counts as a part, or callers that loop up
    // to this count would get E_INVALIDARG.
    return Put(static_cast<int32_t>(shape.HasPoints() ? shape.points.size() : shape.parts.size()), Count);
  }
  HRESULT get_Geometry(int32_t Index, IHostGeometry** Geometry) override {
    return com::Guard([&] { return GetPart(state_, Index, Geometry); });
  }
  HRESULT AddGeometry(IHostGeometry* Geometry) override {
    return com::Guard([&] { return AddPart(&state_, Geometry); });
  }
  HRESULT RemoveGeometries(int32_t Index, int32_t Count) override {
    return com::Guard([&] { return RemoveParts(&state_, Index, Count); });
  }
  HRESULT GeometriesChanged() override { return S_OK; }  // nothing is kept that could be stale

 protected:
  using GeometryObject<Self, kType, Faces..., IHostPointCollection, IHostGeometryCollection>::state_;
};

// Adds the segment methods that lines and areas share. Adding and inserting both end in
// ReplaceSegments, so its checks hold for them as well.
template <class Self, ShapeType kType, class Face>
class CurveObject : public CollectionObject<Self, kType, Face, IHostCurve> {
 public:
  HRESULT AddSegment(IHostSegment* Segment) override {
    // The address of the parameter serves as an array of one. A null segment is caught when
    // ReplaceSegments looks at that entry.
    return this->ReplaceSegments(SegmentCount(state_), 0, 1, &Segment);
  }
  HRESULT InsertSegment(int32_t Index, IHostSegment* Segment) override {
    return this->ReplaceSegments(Index, 0, 1, &Segment);
  }
  HRESULT get_SegmentCount(int32_t* Count) override { return Put(SegmentCount(state_), Count); }
  HRESULT get_Segment(int32_t Index, IHostSegment** Segment) override {
    return com::Guard([&] { return GetSegment(state_, Index, Segment); });
  }
  HRESULT ReplaceSegments(int32_t Index, int32_t Count, int32_t NewCount, IHostSegment** Segments) override {
    return com::Guard([&] { return geometry::ReplaceSegments(&state_, Index, Count, NewCount, Segments); });
  }
  HRESULT SegmentsChanged() override { return S_OK; }
  HRESULT Segments(IHostSegmentEnumerator** Enumerator) override {
    return com::Guard([&] { return NewSegmentEnumerator(this->Unknown(), Enumerator); });
  }

 protected:
  using CollectionObject<Self, kType, Face, IHostCurve>::state_;
};

// Built straight on the collection, without the segment methods, as its shape holds points alone.
class MultipointObject final
    : public CollectionObject<MultipointObject, ShapeType::kMultipoint, IHostMultipoint> {
 public:
  static constexpr CLSID kClass = CLSID_HostMultipoint;
  // Replaces this object's points with the crossings of the two segments. The three results are
  // optional: a null pointer skips that one.
  HRESULT ConstructIntersection(IHostSegment* First, HostSegmentExtension FirstExtension,
                                IHostSegment* Second, HostSegmentExtension SecondExtension,
                                VARIANT* FirstPositions, VARIANT* SecondPositions, VARIANT* Tangent) override;
};

// ---- lines

HRESULT GetEnd(const GeometryState& state, bool from, IHostPoint** point);
// Also works on an empty shape and in either order: a to end set first makes a line whose from end
// is filled in by the next call.
HRESULT PutEnd(GeometryState* state, bool from, IHostPoint* point);
// Fills only those results whose pointers are not null. With asRatio, along is a share of the
// curve's length, and a curve without length gives E_FAIL.
HRESULT QueryOnCurve(const GeometryState& state, HostSegmentExtension extension, IHostPoint* point,
                     bool asRatio, IHostPoint* nearest, double* along, double* distance,
                     VARIANT_BOOL* rightSide);
// From and to are lengths, or shares of the whole length with asRatio, and must be finite.
HRESULT GetPiece(const GeometryState& state, double from, double to, bool asRatio, IHostPolyline** piece);

// What polylines and paths have in common: two ends that can be set, positions along the curve and
// a direction that can be turned round. Areas do not get these methods.
template <class Self, ShapeType kType>
class LineObject : public CurveObject<Self, kType, IHostPolyline> {
 public:
  HRESULT get_FromPoint(IHostPoint** Point) override {
    return com::Guard([&] { return GetEnd(state_, true, Point); });
  }
  HRESULT put_FromPoint(IHostPoint* Point) override {
    return com::Guard([&] { return PutEnd(&state_, true, Point); });
  }
  HRESULT get_ToPoint(IHostPoint** Point) override {
    return com::Guard([&] { return GetEnd(state_, false, Point); });
  }
  HRESULT put_ToPoint(IHostPoint* Point) override {
    return com::Guard([&] { return PutEnd(&state_, false, Point); });
  }
  HRESULT get_Length(double* Length) override { return Put(state_.shape.Length(), Length); }
  HRESULT QueryPointAndDistance(HostSegmentExtension Extension, IHostPoint* Point, VARIANT_BOOL AsRatio,
                                IHostPoint* Nearest, double* DistanceAlong, double* DistanceFrom,
                                VARIANT_BOOL* RightSide) override {
    return com::Guard([&] {
      // VARIANT_TRUE is -1, so AsRatio becomes a bool by being other than zero, not by being equal
      // to 1.
      return QueryOnCurve(state_, Extension, Point, AsRatio, Nearest, DistanceAlong, DistanceFrom, RightSide);
    });
  }
  HRESULT GetSubCurve(double From, double To, VARIANT_BOOL AsRatio, IHostPolyline** Curve) override {
    return com::Guard([&] { return GetPiece(state_, From, To, AsRatio, Curve); });
  }
  HRESULT ReverseOrientation() override {
    // The body returns nothing here, unlike most others; com::Guard supplies the HRESULT.
    return com::Guard([&] { state_.shape.Reverse(); });
  }
  HRESULT Simplify() override {
    return com::Guard([&] { state_.shape.Simplify(); });
  }

 protected:
  using CurveObject<Self, kType, IHostPolyline>::state_;
};

class PolylineObject final : public LineObject<PolylineObject, ShapeType::kPolyline> {
 public:
  static constexpr CLSID kClass = CLSID_HostPolyline;
};
class PathObject final : public LineObject<PathObject, ShapeType::kPath> {
 public:
  static constexpr CLSID kClass = CLSID_HostPolygon;
};

// ---- areas

HRESULT SetFromBorder(GeometryState* state, IHostEnvelope* envelope, IHostSpatialReference* reference,
                      double step);

// What polygons and rings have in common. Both offer the same interface, IHostRing, and differ in
// the kind of shape they hold.
template <class Self, ShapeType kType>
class AreaObject : public CurveObject<Self, kType, IHostRing> {
 public:
  HRESULT get_Area(double* Area) override {
    // The parameter is called Area too and would hide the function without the namespace.
    return com::Guard([&] { return Put(geometry::Area(state_.shape), Area); });
  }
  HRESULT get_Length(double* Length) override { return Put(state_.shape.Length(), Length); }
  HRESULT Simplify() override {
    return com::Guard([&] { state_.shape.Simplify(); });
  }
  // Replaces the shape and also the spatial reference, but only once the new border has been
  // projected without failure.
  HRESULT SetFromEnvelope(IHostEnvelope* Envelope, IHostSpatialReference* Reference, double Step) override {
    return com::Guard([&] { return SetFromBorder(&state_, Envelope, Reference, Step); });
  }

 protected:
  using CurveObject<Self, kType, IHostRing>::state_;
};

class PolygonObject final : public AreaObject<PolygonObject, ShapeType::kPolygon> {
 public:
  static constexpr CLSID kClass = CLSID_HostRing;
};
class RingObject final : public AreaObject<RingObject, ShapeType::kRing> {
 public:
  static constexpr CLSID kClass = CLSID_HostSingleRing;
};

}  // namespace geometry
