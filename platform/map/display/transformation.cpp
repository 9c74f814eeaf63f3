/*
 * Keeps a map's view behind a COM interface: visible and full bounds, frame, scales, units and
 * reference. Setters check their input, bring bounds into the map's reference and alter the view
 * through Change; Changed counts and tells listeners when the visible bounds are others.
 * Conversions of points and rectangles read the view and answer E_UNEXPECTED until it is ready.
 */
#include "map/display/transformation.h"

#include "idl/host_clone.h"

namespace map {

using geometry::Box;
using geometry::Vec;

// Null for objects without that interface. The view belongs to the transformation, so the pointer
// is good no longer than that lives.
const ViewTransform* ViewOf(IUnknown* transformation) {
  const com::Ref<IViewTransform> face = com::Query<IViewTransform>(transformation);
  return face ? &face->View() : nullptr;
}

bool IsSameReference(IHostSpatialReference* a, IHostSpatialReference* b) {
  // Without a known system on both sides there is nothing to project between, so coordinates are
  // taken as they stand.
  if (a == b || !a || !b || com::Query<IHostUnknownCoordinateSystem>(a) ||
      com::Query<IHostUnknownCoordinateSystem>(b)) {
    return true;
  }
  const com::Ref<IHostClone> first = com::Query<IHostClone>(a);
  VARIANT_BOOL equal = VARIANT_FALSE;
  // Systems that can't be compared count as different.
  return first && SUCCEEDED(first->IsEqual(com::Query<IHostClone>(b), &equal)) && equal;
}

void Transformation::Changed(const ViewTransform::Bounds& before) {
  // Counted even if the bounds stay, since a new resolution or reference scale also outdates what
  // a painter has prepared.
  ++changes_;
  const ViewTransform::Bounds now = view_.Visible();
  if (now == before) return;
  // Going from 0..10 to 5..15 is a mere move; going to 0..5 changes the size.
  const bool sized = now.x1 - now.x0 != before.x1 - before.x0 || now.y1 - now.y0 != before.y1 - before.y0;
  Fire(&IHostDisplayEvents::VisibleBoundsUpdated, this, sized ? VARIANT_TRUE : VARIANT_FALSE);
}

void Transformation::CopyFrom(const Transformation& other) {
  view_ = other.view_;
  full_ = other.full_;
  hasFull_ = other.hasFull_;
  showsAll_ = other.showsAll_;
  reference_ = other.reference_;
  // Counted up instead of copied: the other's number might be one that a painter here already
  // knows. No event is fired.
  ++changes_;
}

HRESULT Transformation::TransformPoints(HostTransformDirection Direction, int32_t Count,
                                        const HostPointRecord* From, HostPointRecord* To) {
  // Null arrays pass with a count of 0. A point is read whole before its place is written, so both
  // arrays may be the same.
  if (Count > 0 && (!From || !To)) return E_POINTER;
  if (!view_.IsReady()) return E_UNEXPECTED;
  for (int32_t i = 0; i < Count; ++i) {
    const Vec point{From[i].x, From[i].y};
    const Vec image = Direction == hostTransformForward ? view_.ToDevice(point) : view_.ToMap(point);
    To[i] = {image.x, image.y};
  }
  return S_OK;
}

// ---- bounds

HRESULT Transformation::BoundsOf(IHostEnvelope* envelope, ViewTransform::Bounds* bounds) const {
  if (!envelope) return E_POINTER;
  com::Ref<IHostSpatialReference> reference;
  RETURN_IF_FAILED(envelope->get_SpatialReference(reference.Out()));
  com::Ref<IHostEnvelope> projected = envelope;
  if (!IsSameReference(reference, reference_)) {
    RETURN_IF_FAILED(envelope->get_Envelope(projected.Out()));
    RETURN_IF_FAILED(projected->Project(reference_));
  }
  return projected->QueryCoords(&bounds->x0, &bounds->y0, &bounds->x1, &bounds->y1);
}

HRESULT Transformation::get_VisibleBounds(IHostEnvelope** Bounds) {
  return com::Guard([&]() -> HRESULT {
    // These may be wider than what was asked for: with 0 to 10 both ways on 200 by 100 pixels, a
    // pixel is 0.1 units and x runs from -5 to 15.
    const ViewTransform::Bounds visible = view_.Visible();
    const com::Ref<IHostEnvelope> envelope = geometry::NewEnvelope({}, reference_);
    RETURN_IF_FAILED(envelope->PutCoords(visible.x0, visible.y0, visible.x1, visible.y1));
    return envelope.CopyTo(Bounds);
  });
}

HRESULT Transformation::put_VisibleBounds(IHostEnvelope* Bounds) {
  return com::Guard([&]() -> HRESULT {
    ViewTransform::Bounds bounds;
    RETURN_IF_FAILED(BoundsOf(Bounds, &bounds));
    bool taken = false;
    Change([&](ViewTransform& view) { taken = view.SetBounds(bounds); });
    return taken ? S_OK : E_INVALIDARG;
  });
}

HRESULT Transformation::get_Bounds(IHostEnvelope** Bounds) {
  return com::Guard([&]() -> HRESULT {
    const com::Ref<IHostEnvelope> envelope = geometry::NewEnvelope({}, reference_);
    if (hasFull_) RETURN_IF_FAILED(envelope->PutCoords(full_.x0, full_.y0, full_.x1, full_.y1));
    return envelope.CopyTo(Bounds);
  });
}

HRESULT Transformation::put_Bounds(IHostEnvelope* Bounds) {
  return com::Guard([&]() -> HRESULT {
    ViewTransform::Bounds bounds;
    RETURN_IF_FAILED(BoundsOf(Bounds, &bounds));
    // Tried on a view of its own, so that bad bounds leave everything as it was.
    if (!ViewTransform().SetBounds(bounds)) return E_INVALIDARG;
    full_ = bounds;
    hasFull_ = true;
    if (!showsAll_) return S_OK;
    Change([&](ViewTransform& view) { view.SetBounds(bounds); });
    // Set after Change, so that it holds whatever Change does to it.
    showsAll_ = true;
    return S_OK;
  });
}

// ---- device

HRESULT Transformation::get_DeviceFrame(HostDeviceRect* Frame) {
  return Put(DeviceRectOf(view_.Frame()), Frame);
}

HRESULT Transformation::put_DeviceFrame(const HostDeviceRect* Frame) {
  if (!Frame) return E_POINTER;
  return com::Guard([&] { Change([&](ViewTransform& view) { view.SetFrame(RectOf(*Frame)); }); });
}

HRESULT Transformation::put_Resolution(double DotsPerInch) {
  // Written this way round so that NaN is refused too; 0 stands for the default of 96.
  if (!(DotsPerInch >= 0 && DotsPerInch <= 100000)) return E_INVALIDARG;
  return com::Guard(
      [&] { Change([&](ViewTransform& view) { view.SetResolution(DotsPerInch == 0 ? 96 : DotsPerInch); }); });
}

HRESULT Transformation::put_MapScale(double Scale) {
  return com::Guard([&]() -> HRESULT {
    bool taken = false;
    Change([&](ViewTransform& view) { taken = view.SetScale(Scale); });
    return taken ? S_OK : E_INVALIDARG;
  });
}

HRESULT Transformation::put_ReferenceScale(double Scale) {
  // 0 passes and means no reference scale.
  if (!(Scale >= 0) || std::isinf(Scale)) return E_INVALIDARG;
  return com::Guard([&] { Change([&](ViewTransform& view) { view.SetReferenceScale(Scale); }); });
}

// ---- reference

namespace {

com::Ref<IHostUnit> UnitOf(IHostSpatialReference* reference) {
  com::Ref<IHostUnit> unit;
  if (const auto geographic = com::Query<IHostGeographicCoordinateSystem>(reference)) {
    geographic->get_CoordinateUnit(unit.Out());
  } else if (const auto projected = com::Query<IHostProjectedCoordinateSystem>(reference)) {
    projected->get_CoordinateUnit(unit.Out());
  }
  return unit;
}

// A system without units: metres.
ViewTransform::UnitSize SizeOf(IHostUnit* unit) {
  double factor = 0;
  VARIANT_BOOL angular = VARIANT_FALSE;
  if (!unit || FAILED(unit->get_Factor(&factor)) || factor <= 0) return {};
  unit->get_IsAngular(&angular);
  // An angular factor is in radians: 0.0174533, a degree, gives 1.
  if (angular) return {.degrees = factor * 180 / geometry::kPi};
  return {.metres = factor};
}

}  // namespace

HRESULT Transformation::get_Units(IHostUnit** Unit) {
  return com::Guard([&] { return UnitOf(reference_).CopyTo(Unit); });
}

HRESULT Transformation::putref_SpatialReference(IHostSpatialReference* Reference) {
  return com::Guard([&] {
    // The reference comes first, so that whoever hears of the change finds the new one. Bounds
    // aren't projected: their numbers stay and are read in the new system.
    reference_ = Reference;
    Change([&](ViewTransform& view) { view.SetUnit(SizeOf(UnitOf(Reference))); });
  });
}

// ---- points and lengths

HRESULT Transformation::ToMapPoint(int32_t X, int32_t Y, IHostPoint** Point) {
  if (!Point) return E_POINTER;
  *Point = nullptr;
  if (!view_.IsReady()) return E_UNEXPECTED;
  return com::Guard([&] {
    // A whole number is the pixel's upper left corner. Pixel gives such borders to that same
    // pixel, so FromMapPoint finds X and Y again.
    const Vec place = view_.ToMap(Vec{static_cast<double>(X), static_cast<double>(Y)});
    return geometry::NewGeometry(geometry::Shape::Point({place.x, place.y}), reference_)
        .As<IHostPoint>()
        .CopyTo(Point);
  });
}

HRESULT Transformation::FromMapPoint(IHostPoint* Point, int32_t* X, int32_t* Y) {
  if (!Point || !X || !Y) return E_POINTER;
  if (!view_.IsReady()) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostSpatialReference> reference;
    RETURN_IF_FAILED(Point->get_SpatialReference(reference.Out()));
    com::Ref<IHostPoint> point = Point;
    if (!IsSameReference(reference, reference_)) {
      com::Ref<IHostClone> copy;
      RETURN_IF_FAILED(point.As<IHostClone>()->Clone(copy.Out()));
      point = copy.As<IHostPoint>();
      RETURN_IF_FAILED(point->Project(reference_));
    }
    Vec place;
    RETURN_IF_FAILED(point->QueryCoords(&place.x, &place.y));
    // NaN lies in no pixel and couldn't be turned into an integer.
    if (std::isnan(place.x) || std::isnan(place.y)) return E_INVALIDARG;
    const ui::Point pixel = ViewTransform::Pixel(view_.ToDevice(place));
    *X = pixel.x;
    *Y = pixel.y;
    return S_OK;
  });
}

HRESULT Transformation::TransformRect(IHostEnvelope* Envelope, HostDeviceRect* Rect,
                                      HostRectDirection Direction) {
  if (!Envelope || !Rect) return E_POINTER;
  if (!view_.IsReady()) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    if (Direction == hostRectToMap) {
      const Box box = view_.ToMap(RectOf(*Rect));
      RETURN_IF_FAILED(Envelope->PutCoords(box.xMin, box.yMin, box.xMax, box.yMax));
      return Envelope->put_SpatialReference(reference_);
    }
    if (Direction != hostRectToDevice) return E_INVALIDARG;
    ViewTransform::Bounds bounds;
    RETURN_IF_FAILED(BoundsOf(Envelope, &bounds));
    // y turns over on the way, so the corners are sorted anew: with 100 at the top edge and a step
    // of 1, y from 10 to 20 becomes rows 90 and 80, and the top is 80.
    const ui::Point a = ViewTransform::Pixel(view_.ToDevice(Vec{bounds.x0, bounds.y0}));
    const ui::Point b = ViewTransform::Pixel(view_.ToDevice(Vec{bounds.x1, bounds.y1}));
    *Rect = {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
    return S_OK;
  });
}

HRESULT Transformation::PointsToMap(double Points, double* MapUnits) {
  // At 96 dots per inch and without a reference scale, 72 points are 96 pixels, which at a step of
  // 2 are 192 units. Without a frame the step is 0, and so is the result.
  return Put(view_.PointsToPixels(Points) * view_.Step(), MapUnits);
}

}  // namespace map
