/*
 * Gives an object its shape: reads, copies and replaces it, and draws, measures and hits what is
 * seen of it. Changes go through SetShape, which starts the edit, marks the shape as changed and
 * adds the old and new extents to the area the caller wants to redraw. What is seen is asked of
 * the controlling object, so that one that aggregates this can show another geometry than the
 * stored one.
 */
#include "fieldstore/objects/graphics_object.h"

#include "idl/host_display.h"

namespace fieldstore {

namespace {

constexpr int32_t kDrawPhases = 1 | 2 | 4;
constexpr int32_t kNormalStyle = 1;

// The area grows by the shape's extent, in its own reference.
HRESULT AddExtent(IHostEnvelope* area, IHostGeometry* shape) {
  // A null area means that the caller doesn't want to know; a null shape adds nothing.
  if (!area || !shape) return S_OK;
  com::Ref<IHostEnvelope> extent;
  com::Ref<IHostSpatialReference> reference, own;
  RETURN_IF_FAILED(shape->get_Envelope(extent.Out()));
  RETURN_IF_FAILED(area->get_SpatialReference(reference.Out()));
  // An area with a reference keeps it and the extent is projected to fit. One without takes over
  // that of the first shape, and later shapes are projected into that.
  if (reference) {
    RETURN_IF_FAILED(extent->Project(reference));
  } else {
    RETURN_IF_FAILED(shape->get_SpatialReference(own.Out()));
    RETURN_IF_FAILED(area->put_SpatialReference(own));
  }
  return area->Union(extent);
}

}  // namespace

// ---- reading and writing

HRESULT ObjectShape::get_Geometry(IHostGeometry** Geometry) {
  if (!Geometry) return E_POINTER;
  *Geometry = nullptr;
  const auto feature = com::Query<IHostFeatureBuffer>(object_.values());
  return feature ? feature->get_Shape(Geometry) : E_UNEXPECTED;
}

HRESULT ObjectShape::get_GeometryCopy(IHostGeometry** GeometryCopy) {
  if (!GeometryCopy) return E_POINTER;
  *GeometryCopy = nullptr;
  com::Ref<IHostGeometry> shape;
  com::Ref<IHostClone> copy;
  RETURN_IF_FAILED(get_Geometry(shape.Out()));
  // An object without a shape gives S_OK and a null copy.
  if (!shape) return S_OK;
  const auto original = shape.As<IHostClone>();
  if (!original) return E_UNEXPECTED;
  RETURN_IF_FAILED(original->Clone(copy.Out()));
  return copy.As<IHostGeometry>().CopyTo(GeometryCopy);
}

HRESULT ObjectShape::putref_Geometry(IHostGeometry* Geometry) {
  return object_.detached() ? E_SDB_OBJECTDELETED : SetShape(Geometry, nullptr);
}

HRESULT ObjectShape::SetShape(IHostGeometry* shape, IHostEnvelope* invalidArea) {
  // The row must be there before its values are asked for the shape field.
  RETURN_IF_FAILED(object_.EnsureRow());
  const auto feature = com::Query<IHostFeatureBuffer>(object_.values());
  if (!feature) return E_UNEXPECTED;
  if (invalidArea) {
    com::Ref<IHostGeometry> old;
    // The old extent has to be taken before the new shape replaces it. If a shape moves, both the
    // place it left and the one it now covers belong to the area. An old shape that can't be read
    // is passed over.
    if (SUCCEEDED(feature->get_Shape(old.Out()))) RETURN_IF_FAILED(AddExtent(invalidArea, old));
  }
  RETURN_IF_FAILED(object_.BeginEdit());
  RETURN_IF_FAILED(feature->putref_Shape(shape));
  // Set after the shape was accepted, so a refused one doesn't count as a change.
  object_.shapeChanged_ = true;
  // An error from here comes when the shape has already been replaced.
  return AddExtent(invalidArea, shape);
}

HRESULT ObjectShape::ManageGeometry(IHostEnvelope* InvalidArea) {
  if (object_.detached()) return E_SDB_OBJECTDELETED;
  const auto shapes = object_.table_.As<IHostSpatialDataset>();
  // Asked of the controlling object, so that the CreateGeometry of an aggregating object is the
  // one that runs.
  const auto events = com::Query<IGraphicsObjectEvents>(object_.GetControllingUnknown());
  if (!shapes || !events) return E_UNEXPECTED;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostGeometry> shape;
  // The preset matters: if CreateGeometry succeeds without setting a type, the present shape
  // stays.
  voskSurveyCreateGeometryType type = voskSurveyCreateGeometryKeepExisting;
  RETURN_IF_FAILED(shapes->get_SpatialReference(reference.Out()));
  RETURN_IF_FAILED(events->CreateGeometry(reference, shape.Out(), &type));
  // With another type the shape is set even if it is null, which empties the field.
  return type == voskSurveyCreateGeometryKeepExisting ? S_OK : SetShape(shape, InvalidArea);
}

// ---- what is seen of it

HRESULT ObjectShape::VisibleShape(com::Ref<IHostGeometry>* shape) {
  const auto visible = com::Query<IGraphicsObject>(object_.GetControllingUnknown());
  return visible ? visible->get_Geometry(shape->Out()) : E_UNEXPECTED;
}

HRESULT ObjectShape::get_Extent(IHostEnvelope** Extent) {
  if (!Extent) return E_POINTER;
  *Extent = nullptr;
  // Once deleted, the object answers with the extent kept from before, so the area it covered can
  // still be found. Without one, it goes on to the visible shape.
  if (object_.detached() && object_.lastExtent_) return object_.lastExtent_.CopyTo(Extent);
  com::Ref<IHostGeometry> shape;
  RETURN_IF_FAILED(VisibleShape(&shape));
  return shape ? shape->get_Envelope(Extent) : S_OK;
}

HRESULT ObjectShape::Draw(int32_t DrawPhase, IHostDisplay* Display, IHostSymbol* Symbol,
                          VARIANT_BOOL SymbolInstalled, IHostGeometry* Geometry, int32_t DrawStyle) {
  if (object_.detached()) return E_SDB_OBJECTDELETED;
  if (!Display) return E_UNEXPECTED;
  if (!SymbolInstalled && Symbol) RETURN_IF_FAILED(Display->SetSymbol(Symbol));
  // Exactly one bit may be set: 4 & 3 is 0 and passes, 6 & 5 is 4 and doesn't. A phase of 8 is a
  // single bit but lies outside kDrawPhases, so it is refused as well.
  const bool onePhase = DrawPhase > 0 && (DrawPhase & (DrawPhase - 1)) == 0;
  if (!onePhase || !(DrawPhase & kDrawPhases)) return E_NOTIMPL;
  com::Ref<IHostGeometry> shape;
  RETURN_IF_FAILED(VisibleShape(&shape));
  if (!shape) return S_OK;
  // A geometry from the caller is drawn in place of the object's own, but an object with nothing
  // to show draws nothing even then.
  if (Geometry) shape = com::Ref(Geometry);
  if (DrawStyle != kNormalStyle) return E_NOTIMPL;
  HostGeometryType type = hostGeometryNull;
  RETURN_IF_FAILED(shape->get_GeometryType(&type));
  switch (type) {
    case hostGeometryPoint:
      return Display->DrawPoint(shape);
    case hostGeometryMultipoint:
      return Display->DrawMultipoint(shape);
    case hostGeometryPolyline:
      return Display->DrawPolyline(shape);
    default:
      // Other geometry types are left undrawn without an error, so that drawing a whole layer goes
      // on.
      return S_OK;
  }
}

HRESULT ObjectShape::HitTest(IHostPoint* QueryPoint, double SearchRadius, double* HitDistance,
                             VARIANT_BOOL* Hit) {
  if (object_.detached()) return E_SDB_OBJECTDELETED;
  if (!QueryPoint) return E_INVALIDARG;
  if (!Hit) return E_POINTER;
  *Hit = VARIANT_FALSE;
  com::Ref<IHostGeometry> shape;
  RETURN_IF_FAILED(VisibleShape(&shape));
  // Without a shape there is no hit, and HitDistance isn't written. Callers should look at Hit
  // first.
  if (!shape) return S_OK;
  const auto test = shape.As<IHostHitTest>();
  return test ? test->HitTest(QueryPoint, SearchRadius, hostHitBoundary, nullptr, HitDistance, nullptr,
                              nullptr, nullptr, Hit)
              : E_UNEXPECTED;
}

}  // namespace fieldstore
