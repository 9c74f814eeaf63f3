// The faces that every geometry has, on top of its state.
//
//   class PointObject final : public GeometryObject<PointObject, ShapeType::kPoint, IHostPoint, ...> {
//    public:
//     static constexpr CLSID kClass = CLSID_HostPoint;   // names the class in streams
#pragma once

#include "geometry/core/relation.h"
#include "geometry/geometry_state.h"
#include "geometry/values.h"

namespace geometry {

// Answers the interfaces common to the geometry classes by passing calls on to one GeometryState,
// which holds the shape and its spatial reference. Self is the concrete class: Clone creates
// another Self, and GetClassID reads its kClass. Calls that take a second geometry reach its state
// through StateOf, so an object without IGeometryState is turned down, or counts as unequal in
// IsEqual. Work that may throw, such as a transformation that fails inside a point map, runs in
// com::Guard.
template <class Self, ShapeType kType, class... Faces>
class GeometryObject
    : public com::Object<Self, Faces..., IHostClone, IHostHeightAware, IHostVertexIdSwitch, IHostHitTest,
                         IHostGeometryProximity, IHostGeometryRelation, IHostGeometryTopology,
                         IHostTransform2D, IHostGeometryFacetZ, IPersistStream, IGeometryState> {
 public:
  // Virtual, so a derived class can answer with another state than state_. Methods that call
  // State() follow such an override; those that use state_ directly don't.
  GeometryState& State() override { return state_; }

  // IHostGeometry
  HRESULT get_GeometryType(HostGeometryType* Type) override {
    // The cast is by number, so ShapeType and HostGeometryType must keep equal values for the same
    // kind of geometry.
    return Put(static_cast<HostGeometryType>(state_.shape.type), Type);
  }
  HRESULT get_Dimension(int32_t* Dimension) override { return Put(state_.shape.Dimension(), Dimension); }
  HRESULT get_SpatialReference(IHostSpatialReference** Reference) override {
    return state_.reference.CopyTo(Reference);
  }
  HRESULT put_SpatialReference(IHostSpatialReference* Reference) override {
    // Only the label changes here; the coordinates stay as they are. Project is the call that
    // converts them.
    state_.reference = Reference;
    return S_OK;
  }
  HRESULT get_IsEmpty(VARIANT_BOOL* IsEmpty) override { return PutBool(state_.shape.IsEmpty(), IsEmpty); }
  HRESULT SetEmpty() override {
    return com::Guard([&] { state_.shape.Clear(); });
  }
  HRESULT QueryEnvelope(IHostEnvelope* Envelope) override {
    return com::Guard([&] { return PutBox(Envelope, state_.shape.Bounds(), state_.reference); });
  }
  HRESULT get_Envelope(IHostEnvelope** Envelope) override {
    return com::Guard([&] { return NewEnvelope(state_.shape.Bounds(), state_.reference).CopyTo(Envelope); });
  }
  HRESULT Project(IHostSpatialReference* Reference) override {
    // Same as ProjectWith without a transformation; the direction then has no effect, because only
    // a transformation reads it.
    return this->ProjectWith(Reference, hostTransformForward, nullptr);
  }
  HRESULT ProjectWith(IHostSpatialReference* Reference, HostTransformDirection Direction,
                      IHostGeoTransformation* Transformation) override {
    return com::Guard([&] { return state_.Project(Reference, Direction, Transformation); });
  }
  HRESULT Transform(HostTransformDirection Direction, IHostTransformation* Transformation) override {
    return com::Guard([&] { return state_.Transform(Direction, Transformation); });
  }

  // IHostClone
  HRESULT Clone(IHostClone** Copy) override {
    return com::Guard([&]() -> HRESULT {
      com::Ref<Self> copy;
      RETURN_IF_FAILED(com::Create(&copy));
      // Assign copies the shape, both flags and the pointer to the reference, so the clone shares
      // its spatial reference object with the original. The type check in Assign can't fail here,
      // since both objects are a Self.
      RETURN_IF_FAILED(copy->Assign(this));
      return copy.CopyTo(Copy);
    });
  }
  HRESULT Assign(IHostClone* Source) override {
    if (!Source) return E_POINTER;
    return com::Guard([&] {
      const GeometryState* source = StateOf(Source);
      return source ? state_.Assign(*source) : E_INVALIDARG;
    });
  }
  HRESULT IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) override {
    return com::Guard([&] {
      const GeometryState* other = StateOf(Other);
      // A null or foreign Other gives false, not an error. The spatial reference takes no part in
      // the comparison.
      return PutBool(other && State().Equals(*other), Equal);
    });
  }
  HRESULT IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) override {
    // Asks whether both pointers lead to the same COM object; two equal clones are not identical.
    return PutBool(com::SameObject(Other, this->Unknown()), Identical);
  }

  // IHostHeightAware, IHostVertexIdSwitch
  HRESULT get_HeightAware(VARIANT_BOOL* Aware) override { return PutBool(state_.shape.heights, Aware); }
  HRESULT put_HeightAware(VARIANT_BOOL Aware) override {
    // Sets the flag alone and leaves the z values in the vertices untouched.
    state_.shape.heights = Aware;
    return S_OK;
  }
  HRESULT VertexIdsOn(VARIANT_BOOL* On) override { return PutBool(state_.shape.vertexIds, On); }
  HRESULT SetVertexIdsOn(VARIANT_BOOL On) override {
    state_.shape.vertexIds = On;
    return S_OK;
  }
  HRESULT get_VertexIdsComplete(VARIANT_BOOL* Complete) override {
    // With ids switched off the answer is false, even if the vertices still carry ids.
    return com::Guard([&] { return PutBool(state_.shape.vertexIds && state_.shape.HasAllIds(), Complete); });
  }
  HRESULT DropVertexIds() override {
    return com::Guard([&] { state_.shape.DropIds(); });
  }

  // IHostHitTest, IHostGeometryProximity, IHostGeometryRelation, IHostGeometryTopology
  HRESULT HitTest(IHostPoint* QueryPoint, double Radius, HostHitPart Part, IHostPoint* HitPoint,
                  double* Distance, int32_t* PartIndex, int32_t* VertexIndex, VARIANT_BOOL* RightSide,
                  VARIANT_BOOL* Hit) override {
    return com::Guard([&] {
      return State().HitTest(QueryPoint, Radius, Part, HitPoint, Distance, PartIndex, VertexIndex, RightSide,
                             Hit);
    });
  }
  HRESULT ReturnDistance(IHostGeometry* Other, double* Distance) override {
    return com::Guard([&] { return State().Distance(Other, Distance); });
  }
  HRESULT QueryNearestPoint(IHostPoint* Point, IHostPoint* Nearest) override {
    return com::Guard([&] { return State().Nearest(Point, Nearest); });
  }
  HRESULT Contains(IHostGeometry* Other, VARIANT_BOOL* Result) override {
    // The geometry:: prefix is needed: inside the class the plain name would find this method
    // instead of the free function.
    return Relate(Other, Result, [](const Shape& a, const Shape& b) { return geometry::Contains(a, b); });
  }
  HRESULT Within(IHostGeometry* Other, VARIANT_BOOL* Result) override {
    // Within is Contains with the two shapes swapped.
    return Relate(Other, Result, [](const Shape& a, const Shape& b) { return geometry::Contains(b, a); });
  }
  HRESULT Disjoint(IHostGeometry* Other, VARIANT_BOOL* Result) override {
    return Relate(Other, Result, [](const Shape& a, const Shape& b) { return !geometry::Intersects(a, b); });
  }
  HRESULT Overlaps(IHostGeometry* Other, VARIANT_BOOL* Result) override {
    return Relate(Other, Result, [](const Shape& a, const Shape& b) { return geometry::Overlaps(a, b); });
  }
  HRESULT Intersect(IHostGeometry* Other, int32_t Dimension, IHostGeometry** Result) override {
    // Only a result of the geometry's own dimension is supported, because Clip cuts this shape
    // down to the area of Other and can't return, say, the points where two lines cross.
    if (Dimension != State().shape.Dimension()) return E_NOTIMPL;
    return com::Guard([&] { return State().Clip(Other, Result); });
  }

  // IPersistStream
  HRESULT GetClassID(CLSID* clsid) override { return Put(Self::kClass, clsid); }
  // In COM, S_OK from IsDirty means "changed since the last save", so a container is told to save
  // each time. Save has no dirty flag to clear, which is why it ignores clearDirty.
  HRESULT IsDirty() override { return S_OK; }
  HRESULT Load(IStream* stream) override {
    return com::Guard([&] { return state_.Load(stream); });
  }
  HRESULT Save(IStream* stream, bool clearDirty) override {
    return com::Guard([&] { return state_.Save(stream); });
  }
  HRESULT GetSizeMax(uint64_t* size) override {
    return com::Guard([&]() -> HRESULT {
      const com::Ref<IStream> stream = com::NewMemoryStream();
      // Measures by saving to a memory stream, so the size matches what Save writes at this
      // moment, with the reference included.
      RETURN_IF_FAILED(Save(stream, false));
      return stream->GetSize(size);
    });
  }

 protected:
  // kType fixes the shape's type from the start; Assign and Load refuse a source of another type.
  GeometryState state_{kType};

 private:
  template <class Relation>
  HRESULT Relate(IHostGeometry* other, VARIANT_BOOL* result, Relation&& relation) {
    // Null is E_POINTER and a foreign object E_INVALIDARG. The relation sees the two shapes alone,
    // so their coordinates are compared as they stand, without projecting one to the other's
    // reference.
    if (!other) return E_POINTER;
    return com::Guard([&]() -> HRESULT {
      const Shape& own = State().shape;
      const GeometryState* state = StateOf(other);
      return state ? PutBool(relation(own, state->shape), result) : E_INVALIDARG;
    });
  }
};

}  // namespace geometry
