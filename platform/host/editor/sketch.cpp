/*
 * Gathers points into one geometry and remembers, for each corner drawn by hand, the shape from
 * before it. Draw files that shape together with the step that could be undone at the time; taking
 * back and putting back swap it with the current one. While nothing is drawn, type and layer are
 * asked of `next_`; Begin then fixes them for the drawing. Clear starts a new drawing number, by
 * which Exchange knows versions of an earlier one and ignores them.
 */
#include "host/editor/sketch.h"

#include <utility>

#include "com/answer.h"
#include "com/module.h"
#include "idl/host_clone.h"

namespace host {

namespace {

// Null for a type that can't be sketched, which other methods use as their test. A polygon is
// drawn as a single ring.
const CLSID* ClassFor(HostGeometryType type) {
  switch (type) {
    case hostGeometryPoint:
      return &CLSID_HostPoint;
    case hostGeometryMultipoint:
      return &CLSID_HostMultipoint;
    case hostGeometryPolyline:
      return &CLSID_HostPolyline;
    case hostGeometryPolygon:
      return &CLSID_HostRing;
    default:
      return nullptr;
  }
}

}  // namespace

bool Sketch::Empty() const {
  VARIANT_BOOL empty = VARIANT_TRUE;
  // A geometry without points counts as empty too. If the host can't tell, it counts as drawn.
  return !geometry_ || (SUCCEEDED(geometry_->get_IsEmpty(&empty)) && empty);
}

void Sketch::Clear() {
  drawn_.clear();
  taken_.clear();
  geometry_.Reset();
  layer_ = {};  // it would keep its workspace open
  // A version copied in drawing 3 is refused by Exchange once this is 4, so an undo can't bring
  // the old shape into the new drawing.
  ++drawing_;
  changed_();
}

Sketch::Version Sketch::Copy() const {
  com::Ref<IHostClone> copy;
  // A clone, since AddPoint goes on changing the current geometry in place.
  if (geometry_) com::ThrowIfFailed(geometry_.As<IHostClone>()->Clone(copy.Out()));
  return {copy.As<IHostGeometry>(), type_, drawing_};
}

// Afterwards `other` holds what was current, so a second call with it restores the first state.
void Sketch::Exchange(Version* other) {
  if (other->drawing != drawing_) return;
  std::swap(geometry_, other->shape);
  std::swap(type_, other->type);
  TakeFirstLayer();  // it may have been drawn before there was one
}

com::Ref<IHostOperation> Sketch::LastStep() const {
  com::Ref<IHostOperation> step;
  if (steps_) steps_->get_UndoOperation(step.Out());
  return step;
}

HRESULT Sketch::Draw(IHostPoint* corner) {
  com::Ref<IHostOperation> undone;
  if (Type() != hostGeometryPoint) draws_(corner, layer().featureClass);
  // Taken before AddPoint, which changes the shape. If that fails, no corner is filed.
  Version before = Copy();
  RETURN_IF_FAILED(AddPoint(corner, VARIANT_TRUE));
  if (steps_) steps_->get_RedoOperation(undone.Out());
  // A new corner ends the line of those taken back; put back after it, they would replace the
  // shape by one without it.
  taken_.clear();
  drawn_.push_back({std::move(before), LastStep(), undone});
  return S_OK;
}

// `from` must not be empty. With corners A and B drawn, the last entry holds A alone; taken back,
// the sketch shows A and the entry holds A and B, ready for the way back.
void Sketch::Move(std::vector<Corner>* from, std::vector<Corner>* to) {
  to->push_back(std::move(from->back()));
  from->pop_back();
  Exchange(&to->back().other);
  changed_();
}

// Survey points may have moved since the shapes before the last step.
void Sketch::StepsSaved(IHostOperation* last) {
  for (std::vector<Corner>* corners : {&drawn_, &taken_}) {
    std::erase_if(*corners, [&](const Corner& corner) { return corner.after != last; });
    // Corners drawn after the last saved step remain, tied to what can be undone now; otherwise
    // CanTakeBack would compare them with a step that is gone.
    for (Corner& corner : *corners) corner.after = LastStep();
  }
}

FeatureLayer Sketch::layer() const { return next_ && (Empty() || !layer_.featureClass) ? next_() : layer_; }

// Points moved to a layer of lines are cleared, for instance. The layer is set after that, since
// Clear resets it.
void Sketch::MoveTo(FeatureLayer layer) {
  // Corners that were taken back could be put back.
  if (ShapeTypeOf(layer) != (Empty() ? ShapeTypeOf(layer_) : type_)) Clear();
  layer_ = std::move(layer);
}

HRESULT Sketch::TakeFirstLayer() {
  const FeatureLayer first = layer();
  const HostGeometryType type = ShapeTypeOf(first);
  // Nothing to turn: no points, another type already, or still no layer that can be sketched in.
  if (Empty() || type_ != hostGeometryPoint || !ClassFor(type)) return S_FALSE;
  layer_ = first;
  if (type == hostGeometryPoint) return S_OK;
  com::Ref<IHostGeometry> joined;
  com::Ref<IHostSpatialReference> reference;
  int32_t count = 0;
  // A lone point has no list to read from, so it becomes a multipoint first.
  RETURN_IF_FAILED(MakeRoomForPoints());
  const auto points = geometry_.As<IHostPointCollection>();
  RETURN_IF_FAILED(points->get_PointCount(&count));
  RETURN_IF_FAILED(geometry_->get_SpatialReference(reference.Out()));
  RETURN_IF_FAILED(com::CreateObject(*ClassFor(type), &joined));
  RETURN_IF_FAILED(joined->put_SpatialReference(reference));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostPoint> point;
    RETURN_IF_FAILED(points->get_Point(i, point.Out()));
    RETURN_IF_FAILED(joined.As<IHostPointCollection>()->AddPoint(point));
  }
  // Type and shape change together after all points have been added; a failure before leaves the
  // sketch one of points.
  type_ = type;
  geometry_ = joined;
  return Refresh();
}

// A layer without data or of a type that can't be sketched leaves the choice to `type_`.
HostGeometryType Sketch::Type() const {
  const HostGeometryType next = Empty() ? ShapeTypeOf(layer()) : hostGeometryNull;
  return ClassFor(next) ? next : type_;
}

void Sketch::Begin() {
  if (!Empty()) return;
  type_ = Type();
  layer_ = layer();
}

HRESULT Sketch::get_GeometryType(HostGeometryType* Type) {
  return com::Guard([&] { return com::Answer(this->Type(), Type); });
}

HRESULT Sketch::put_GeometryType(HostGeometryType Type) {
  if (!ClassFor(Type)) return E_INVALIDARG;
  // Set before Clear, whose `changed_` may ask for the type. While the sketch is empty, a layer
  // that can be sketched in still prevails in Type.
  type_ = Type;
  Clear();
  return S_OK;
}

HRESULT Sketch::get_Geometry(IHostGeometry** Geometry) { return geometry_.CopyTo(Geometry); }

HRESULT Sketch::putref_Geometry(IHostGeometry* Geometry) {
  HostGeometryType type = type_;
  if (Geometry) RETURN_IF_FAILED(Geometry->get_GeometryType(&type));
  if (!ClassFor(type)) return E_INVALIDARG;
  if (Geometry) Begin();  // what was there may come back with an undo
  // Several points for a layer of points keep the type point, which FinishPoints and AddPoint test
  // for.
  const bool arePoints = type == hostGeometryMultipoint && ShapeTypeOf(layer_) == hostGeometryPoint;
  type_ = arePoints ? hostGeometryPoint : type;
  // Nobody is told here; Refresh does that. Corners and drawing number stay, so earlier versions
  // can still be exchanged.
  geometry_ = Geometry;
  return S_OK;
}

HRESULT Sketch::MakeRoomForPoints() {
  com::Ref<IHostGeometry> all;
  com::Ref<IHostSpatialReference> reference;
  const auto first = geometry_.As<IHostPoint>();
  // A multipoint is no point and passes unchanged.
  if (!first) return S_OK;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostMultipoint, &all));
  RETURN_IF_FAILED(geometry_->get_SpatialReference(reference.Out()));
  RETURN_IF_FAILED(all->put_SpatialReference(reference));
  RETURN_IF_FAILED(all.As<IHostPointCollection>()->AddPoint(first));
  geometry_ = all;
  return S_OK;
}

HRESULT Sketch::AddPoint(IHostPoint* Point, VARIANT_BOOL Refresh) {
  if (!Point) return E_INVALIDARG;
  com::Ref<IHostClone> copy;
  const auto source = com::Query<IHostClone>(Point);
  if (!source) return E_INVALIDARG;
  RETURN_IF_FAILED(source->Clone(copy.Out()));
  Begin();
  // Without `next_` a new point replaces the last one. With it the first is kept as a point, and
  // the second makes a multipoint of two.
  if (type_ == hostGeometryPoint && (Empty() || !next_)) {
    geometry_ = copy.As<IHostGeometry>();
  } else {
    com::Ref<IHostSpatialReference> reference;
    if (type_ == hostGeometryPoint) RETURN_IF_FAILED(MakeRoomForPoints());
    if (!geometry_) {
      RETURN_IF_FAILED(com::CreateObject(*ClassFor(type_), &geometry_));
      RETURN_IF_FAILED(Point->get_SpatialReference(reference.Out()));
      RETURN_IF_FAILED(geometry_->put_SpatialReference(reference));
    } else {  // survey tools begin one in the reference of their dataset
      RETURN_IF_FAILED(geometry_->get_SpatialReference(reference.Out()));
      RETURN_IF_FAILED(copy.As<IHostGeometry>()->Project(reference));
    }
    RETURN_IF_FAILED(geometry_.As<IHostPointCollection>()->AddPoint(copy.As<IHostPoint>()));
  }
  return Refresh ? this->Refresh() : S_OK;
}

HRESULT Sketch::Refresh() {
  changed_();
  return S_OK;
}

}  // namespace host
