/*
 * Implements the envelope object on a plain box, with the spatial reference kept in the shared
 * geometry state. Other envelopes are read and written through their interface by BoxOf and
 * PutBox, so they needn't be of this class. Operations that can fail while moving the box work on
 * a copy and store it at the end. The border as a shape is derived from the box when State is
 * called.
 */
#include "geometry/envelope_object.h"

#include <algorithm>

#include "geometry/spatial_reference_object.h"

namespace geometry {

com::Ref<IHostEnvelope> NewEnvelope(const Box& box, IHostSpatialReference* reference) {
  const com::Ref<EnvelopeObject> envelope = com::Make<EnvelopeObject>();
  envelope->box = box;
  envelope->put_SpatialReference(reference);
  return envelope;
}

HRESULT PutBox(IHostEnvelope* envelope, const Box& box, IHostSpatialReference* reference) {
  if (!envelope) return E_POINTER;
  // The calls stop at the first failure, and what was put before it stays in the target.
  RETURN_IF_FAILED(envelope->PutCoords(box.xMin, box.yMin, box.xMax, box.yMax));
  RETURN_IF_FAILED(envelope->put_ZMin(box.zMin));
  RETURN_IF_FAILED(envelope->put_ZMax(box.zMax));
  return envelope->put_SpatialReference(reference);
}

HRESULT BoxOf(IHostEnvelope* envelope, Box* box) {
  if (!envelope) return E_POINTER;
  RETURN_IF_FAILED(envelope->QueryCoords(&box->xMin, &box->yMin, &box->xMax, &box->yMax));
  RETURN_IF_FAILED(envelope->get_ZMin(&box->zMin));
  return envelope->get_ZMax(&box->zMax);
}

GeometryState& EnvelopeObject::State() {
  // Built anew on each call, since the box may have changed in between. Changes made to the
  // returned shape don't reach the box.
  state_.shape = Shape::Border(box);
  return state_;
}

HRESULT EnvelopeObject::SetEmpty() {
  // The reference stays, so an emptied envelope still has its system.
  box = Box();
  return S_OK;
}

HRESULT EnvelopeObject::QueryEnvelope(IHostEnvelope* Envelope) {
  return PutBox(Envelope, box, state_.reference);
}

HRESULT EnvelopeObject::get_Envelope(IHostEnvelope** Envelope) {
  return NewEnvelope(box, state_.reference).CopyTo(Envelope);
}

HRESULT EnvelopeObject::ProjectWith(IHostSpatialReference* Reference, HostTransformDirection Direction,
                                    IHostGeoTransformation* Transformation) {
  return com::Guard([&]() -> HRESULT {
    if (!NeedsProjection(Reference, Transformation)) return S_OK;
    // Without a map the coordinates stay as they are and just the reference is replaced.
    if (const PointMap map = ProjectionBetween(state_.reference, Reference, Direction, Transformation)) {
      const CrsRef target = ValueOf(Reference).crs;
      // The whole circle in the target's own unit: 360 when that is degrees. Zero for other
      // targets turns off the check for the date line.
      const double turn = target && target->geographic ? 2 * kPi / target->unit.factor : 0;
      const auto moved = geometry::Transform(box, map, turn);
      if (!moved) return E_FAIL;
      box = *moved;
    }
    // Set after the box has moved, so that a failure leaves the old coordinates with the old
    // reference.
    state_.reference = Reference;
    return S_OK;
  });
}

HRESULT EnvelopeObject::Transform(HostTransformDirection Direction, IHostTransformation* Transformation) {
  if (!Transformation) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    // The reference is left alone here, and no turn is given, so a jump in longitude isn't looked
    // for.
    const auto moved = geometry::Transform(box, MapOf(Direction, Transformation));
    if (!moved) return E_FAIL;
    box = *moved;
    return S_OK;
  });
}

HRESULT EnvelopeObject::Assign(IHostClone* Source) {
  const auto source = com::Query<IHostEnvelope>(Source);
  if (!source) return Source ? E_INVALIDARG : E_POINTER;
  RETURN_IF_FAILED(source->get_SpatialReference(state_.reference.Out()));
  return BoxOf(source, &box);
}

HRESULT EnvelopeObject::IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) {
  const auto other = com::Query<IHostEnvelope>(Other);
  Box bounds;
  if (other) RETURN_IF_FAILED(BoxOf(other, &bounds));
  // Two boxes are the same when each contains the other; empty ones match whatever their numbers.
  // Something other than an envelope is unequal, not an error, and references aren't compared.
  const bool same =
      other && (box.IsEmpty() ? bounds.IsEmpty() : box.Contains(bounds) && bounds.Contains(box));
  return PutBool(same, Equal);
}

// Six doubles, then the text of the reference.
HRESULT EnvelopeObject::Save(IStream* stream, bool) {
  // Load reads the values in this order, so both lists must change together.
  for (const double value : {box.xMin, box.yMin, box.xMax, box.yMax, box.zMin, box.zMax}) {
    RETURN_IF_FAILED(com::WriteValue(stream, value));
  }
  return SaveReference(stream, state_.reference);
}

HRESULT EnvelopeObject::Load(IStream* stream) {
  Box read;
  for (double* value : {&read.xMin, &read.yMin, &read.xMax, &read.yMax, &read.zMin, &read.zMax}) {
    RETURN_IF_FAILED(com::ReadValue(stream, value));
  }
  RETURN_IF_FAILED(LoadReference(stream, &state_.reference));
  // Taken over last: a stream that breaks off leaves the old box in place.
  box = read;
  return S_OK;
}

HRESULT EnvelopeObject::PutCoords(double XMin, double YMin, double XMax, double YMax) {
  // Heights aren't touched, so Intersect, Expand and CenterAt keep those of this envelope when
  // they end here.
  box.xMin = XMin;
  box.yMin = YMin;
  box.xMax = XMax;
  box.yMax = YMax;
  return S_OK;
}

HRESULT EnvelopeObject::QueryCoords(double* XMin, double* YMin, double* XMax, double* YMax) {
  if (!XMin || !YMin || !XMax || !YMax) return E_POINTER;
  *XMin = box.xMin;
  *YMin = box.yMin;
  *XMax = box.xMax;
  *YMax = box.yMax;
  return S_OK;
}

HRESULT EnvelopeObject::Union(IHostEnvelope* Other) {
  Box other;
  RETURN_IF_FAILED(BoxOf(Other, &other));
  // An empty box has no bounds worth merging, so it takes over the other as a whole, heights
  // included.
  if (box.IsEmpty()) {
    if (!other.IsEmpty()) box = other;
  } else {
    box.Include(other);
  }
  return S_OK;
}

HRESULT EnvelopeObject::Intersect(IHostEnvelope* Other) {
  Box other;
  RETURN_IF_FAILED(BoxOf(Other, &other));
  // Boxes that don't meet would otherwise give a minimum above the maximum.
  if (box.IsEmpty() || other.IsEmpty() || !box.Intersects(other)) return SetEmpty();
  return PutCoords(std::max(box.xMin, other.xMin), std::max(box.yMin, other.yMin),
                   std::min(box.xMax, other.xMax), std::min(box.yMax, other.yMax));
}

HRESULT EnvelopeObject::Expand(double Dx, double Dy, VARIANT_BOOL AsRatio) {
  if (!std::isfinite(Dx) || !std::isfinite(Dy)) return E_INVALIDARG;
  if (AsRatio) {
    // The change is split between both sides: width 10 with ratio 1.5 gives 2.5 on each, 15 in
    // all.
    Dx = box.Width() * (Dx - 1) / 2;
    Dy = box.Height() * (Dy - 1) / 2;
  }
  // Width 10 with -6 a side would come to -2 and empties the box; -5 leaves a width of 0, which
  // passes.
  if (box.Width() + 2 * Dx < 0 || box.Height() + 2 * Dy < 0) return SetEmpty();  // shrunk to nothing
  return PutCoords(box.xMin - Dx, box.yMin - Dy, box.xMax + Dx, box.yMax + Dy);
}

HRESULT EnvelopeObject::CenterAt(IHostPoint* Point) {
  Vertex centre;
  RETURN_IF_FAILED(VertexOf(Point, &centre));
  if (box.IsEmpty()) return E_FAIL;
  // Half the sizes, taken before PutCoords overwrites the sides that they come from.
  const double x = box.Width() / 2, y = box.Height() / 2;
  return PutCoords(centre.x - x, centre.y - y, centre.x + x, centre.y + y);
}

}  // namespace geometry
