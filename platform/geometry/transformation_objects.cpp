/*
 * Carries host calls over to the geometry core: it copies point records into the core's types,
 * runs a plane fit or a datum shift on them, and turns failures into HRESULTs. A control point
 * transformation has to be defined before it can move points, and it keeps its last good fit.
 * Datum shifts are checked when set or loaded, and are applied to a copy of the points, so a
 * failed call leaves the caller's output as it was.
 */
#include "geometry/transformation_objects.h"

#include "geometry/spatial_reference_object.h"

namespace geometry {

namespace {

// A count of 0 or less gives an empty list, which is left to the fit to judge.
std::vector<Vec> Points(int32_t count, const HostPointRecord* records) {
  std::vector<Vec> points;
  for (int32_t i = 0; i < count; ++i) points.push_back({records[i].x, records[i].y});
  return points;
}

using Fit = std::optional<PlaneTransformation> (*)(std::span<const Vec>, std::span<const Vec>);

// A failed definition leaves the one before in force.
HRESULT Define(Fit fit, int32_t count, const HostPointRecord* from, const HostPointRecord* to,
               std::optional<PlaneTransformation>* result) {
  if (!from || !to) return E_POINTER;
  // The vectors made here may throw, and an exception must not cross the interface.
  return com::Guard([&]() -> HRESULT {
    const auto made = fit(Points(count, from), Points(count, to));
    if (!made) return E_INVALIDARG;
    *result = made;
    return S_OK;
  });
}

}  // namespace

HRESULT ControlPointTransformation::TransformPoints(HostTransformDirection Direction, int32_t Count,
                                                    const HostPointRecord* From, HostPointRecord* To) {
  if (!From || !To) return E_POINTER;
  // Nothing has been fitted so far, or each attempt has failed.
  if (!fit_) return E_UNEXPECTED;
  for (int32_t i = 0; i < Count; ++i) {
    // Both coordinates are read before the result is written, so From and To may be the same
    // array. A direction other than forward counts as reverse.
    const Vec at{From[i].x, From[i].y};
    const Vec moved = Direction == hostTransformForward ? fit_->Forward(at) : fit_->Reverse(at);
    To[i] = {moved.x, moved.y};
  }
  return S_OK;
}

HRESULT ControlPointTransformation::DefineAffine(int32_t Count, const HostPointRecord* From,
                                                 const HostPointRecord* To) {
  return Define(&PlaneTransformation::Affine, Count, From, To, &fit_);
}

HRESULT ControlPointTransformation::DefineHelmert(int32_t Count, const HostPointRecord* From,
                                                  const HostPointRecord* To) {
  return Define(&PlaneTransformation::Helmert, Count, From, To, &fit_);
}

// Not guarded itself although the vector may throw: callers wrap it in com::Guard.
HRESULT ApplyShift(const DatumShift& shift, HostTransformDirection direction, IHostSpatialReference* from,
                   IHostSpatialReference* to, int32_t count, const HostPointZRecord* points,
                   HostPointZRecord* moved) {
  if (!points || !moved) return E_POINTER;
  const CrsRef source = ValueOf(from).crs, target = ValueOf(to).crs;
  if (!source || !target) return E_INVALIDARG;  // an unknown system has no datum
  std::vector<Vertex> vertices;
  for (int32_t i = 0; i < count; ++i) vertices.push_back({points[i].x, points[i].y, points[i].z});
  // Apply changes the vertices in place; the results are copied out only when it succeeds for the
  // whole set.
  if (!shift.Apply(direction == hostTransformForward, *source, *target, vertices)) return E_FAIL;
  for (int32_t i = 0; i < count; ++i) moved[i] = {vertices[i].x, vertices[i].y, vertices[i].z};
  return S_OK;
}

HRESULT PutShift(DatumShift* shift, const DatumShift& value) {
  // One test for seven values: a NaN or an infinity in any of them makes the sum NaN or infinite,
  // and so do infinities of opposite sign. Finite values so large that the sum overflows are
  // refused too.
  if (!std::isfinite(value.dx + value.dy + value.dz + value.rx + value.ry + value.rz + value.scale)) {
    return E_INVALIDARG;
  }
  *shift = value;
  return S_OK;
}

HRESULT SaveShift(IStream* stream, const DatumShift& shift) {
  // LoadShift reads by position, so both have to keep this order.
  const double values[] = {shift.dx, shift.dy, shift.dz, shift.rx, shift.ry, shift.rz, shift.scale};
  return com::WriteExact(stream, values, sizeof values);
}

HRESULT LoadShift(IStream* stream, DatumShift* shift) {
  double v[7] = {};
  RETURN_IF_FAILED(com::ReadExact(stream, v, sizeof v));
  // The method is not in the stream, so the object's own is kept. As the values go through
  // PutShift, a short stream or a NaN leaves the old shift in force.
  return PutShift(shift, {shift->method, v[0], v[1], v[2], v[3], v[4], v[5], v[6]});
}

}  // namespace geometry
