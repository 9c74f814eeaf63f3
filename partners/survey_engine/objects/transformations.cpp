/*
 * Moves points with two kinds of transformation: one in the plane, fitted to pairs of control
 * points, and one in space, whose parameters the caller sets or loads from a stream. In the first,
 * the three public definitions differ only in how they read a point; they share the template that
 * collects the pairs and fits, and the getters and TransformPoints use that fit. In the second,
 * the setters and the stream let only finite numbers in, so the transform loop doesn't check them.
 */
#include "survey_engine/objects/transformations.h"

#include <cmath>

#include "com/answer.h"
#include "survey_engine/objects/coordinate_units.h"

namespace survey_engine {

using geometry::Vec;

// Needs a successful definition before. Each point is copied before its result is written, so from
// and to may be the same array. A direction other than forward counts as reverse.
HRESULT SimpleTransformation2D::TransformPoints(HostTransformDirection direction, int32_t count,
                                                const HostPointRecord* from, HostPointRecord* to) {
  if (!from || !to) return E_POINTER;
  if (!fit_) return E_UNEXPECTED;
  for (int32_t i = 0; i < count; ++i) {
    const Vec at{from[i].x, from[i].y};
    const Vec moved = direction == hostTransformForward ? fit_->Forward(at) : fit_->Reverse(at);
    to[i] = {moved.x, moved.y};
  }
  return S_OK;
}

// The value is written only when there is a fit; otherwise the caller's variable stays as it was.
template <class Read>
HRESULT SimpleTransformation2D::Get(double* value, Read read) {
  if (!value) return E_POINTER;
  if (!fit_) return E_UNEXPECTED;
  *value = read(*fit_);
  return S_OK;
}

HRESULT SimpleTransformation2D::get_XTranslation(double* value) {
  return Get(value, [](const PlaneFit& fit) { return fit.Translation().x; });
}

HRESULT SimpleTransformation2D::get_YTranslation(double* value) {
  return Get(value, [](const PlaneFit& fit) { return fit.Translation().y; });
}

HRESULT SimpleTransformation2D::get_Scale(double* value) {
  return Get(value, [](const PlaneFit& fit) { return fit.Scale(); });
}

HRESULT SimpleTransformation2D::get_Rotation(double* value) {
  return Get(value, [](const PlaneFit& fit) { return fit.Rotation(); });
}

template <class Point, class Read>
HRESULT SimpleTransformation2D::Define(int32_t count, Point* from, Point* to, Read read) {
  if (!from || !to) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    std::vector<Vec> sources, images;
    // Pairs are read in step, so sources[i] and images[i] belong together. The first point that
    // can't be read ends the definition.
    for (int32_t i = 0; i < count; ++i) {
      RETURN_IF_FAILED(read(from[i], &sources.emplace_back()));
      RETURN_IF_FAILED(read(to[i], &images.emplace_back()));
    }
    // Kept local until it is known to exist, so pairs without a fit don't touch fit_.
    const auto fit = PlaneFit::Of(sources, images);
    if (!fit) return E_INVALIDARG;
    fit_ = fit;
    return S_OK;
  });
}

HRESULT SimpleTransformation2D::DefineFromControlPoints(int32_t count, IHostPoint** from, IHostPoint** to) {
  return Define(count, from, to, [](IHostPoint* point, Vec* at) {
    return point ? point->QueryCoords(&at->x, &at->y) : E_POINTER;
  });
}

HRESULT SimpleTransformation2D::DefineFromControlPointsEx(int32_t count, HostPointRecord* from,
                                                          HostPointRecord* to) {
  return Define(count, from, to, [](const HostPointRecord& point, Vec* at) {
    *at = {point.x, point.y};
    return S_OK;
  });
}

HRESULT SimpleTransformation2D::DefineFromSurveyControlPoints(int32_t count, ISurveyCoordinate** from,
                                                              ISurveyCoordinate** to) {
  return Define(count, from, to, [](ISurveyCoordinate* coordinate, Vec* at) -> HRESULT {
    if (!coordinate) return E_POINTER;
    Place place;
    const HRESULT read = ReadPlace(coordinate, {}, &place);  // units as they are
    *at = {place.east, place.north};
    // S_FALSE counts as success for RETURN_IF_FAILED, so unless it becomes an error here, Define
    // would go on with this place.
    return read == S_FALSE ? E_INVALIDARG : read;
  });
}

HRESULT CoordinateTransformation::Put(double* place, double value) {
  if (!std::isfinite(value)) return E_INVALIDARG;
  *place = value;
  return S_OK;
}

// Checks the three numbers before it writes: {1, NaN, 3} leaves the old triple whole.
HRESULT CoordinateTransformation::Set(Triple* place, const Triple& values) {
  for (const double value : values) {
    if (!std::isfinite(value)) return E_INVALIDARG;
  }
  *place = values;
  return S_OK;
}

HRESULT CoordinateTransformation::Query(const Triple& values, double* x, double* y, double* z) {
  if (!x || !y || !z) return E_POINTER;
  *x = values[0];
  *y = values[1];
  *z = values[2];
  return S_OK;
}

HRESULT CoordinateTransformation::Transform(HostTransformDirection direction, int32_t count,
                                            HostPointZRecord* from, HostPointZRecord* to) {
  return TransformPoints(direction, nullptr, nullptr, count, from, to);
}

HRESULT CoordinateTransformation::TransformPoints(HostTransformDirection direction, IHostSpatialReference*,
                                                  IHostSpatialReference*, int32_t count,
                                                  const HostPointZRecord* from, HostPointZRecord* to) {
  if (!from || !to) return E_POINTER;
  const bool forward = direction == hostTransformForward;
  // Asked before the loop, so that no point is written when the parameters can't be reversed.
  if (!forward && !values_.HasReverse()) return E_FAIL;
  for (int32_t i = 0; i < count; ++i) to[i] = forward ? values_.Forward(from[i]) : values_.Reverse(from[i]);
  return S_OK;
}

namespace {

constexpr uint16_t kVersion = 1;

}  // namespace

HRESULT CoordinateTransformation::GetClassID(CLSID* clsid) {
  return com::Answer(CLSID_CoordinateTransformation, clsid);
}

// Reads in the order in which Save writes, so the two must change together. A version above 1 is
// refused before its data is read in this layout.
HRESULT CoordinateTransformation::Load(IStream* stream) {
  if (!stream) return E_POINTER;
  uint16_t version = 0;
  LocalTransformation values;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  if (version > kVersion) return E_FAIL;
  for (Triple* triple : {&values.translation, &values.rotation, &values.scale}) {
    Triple read;
    RETURN_IF_FAILED(com::ReadValue(stream, &read));
    // The same check as for the setters. The triple goes into the local values, so a stream with a
    // NaN or one that ends early leaves values_ as it was.
    RETURN_IF_FAILED(Set(triple, read));
  }
  values_ = values;
  return S_OK;
}

HRESULT CoordinateTransformation::Save(IStream* stream, bool) {
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
  RETURN_IF_FAILED(com::WriteValue(stream, values_.translation));
  RETURN_IF_FAILED(com::WriteValue(stream, values_.rotation));
  return com::WriteValue(stream, values_.scale);
}

HRESULT CoordinateTransformation::GetSizeMax(uint64_t* size) {
  // The size is fixed: 2 bytes for the version and three triples of 8-byte doubles, 2 + 3 * 24 =
  // 74.
  return com::Answer(sizeof kVersion + 3 * sizeof(Triple), size);
}

}  // namespace survey_engine
