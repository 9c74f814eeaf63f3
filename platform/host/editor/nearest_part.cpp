/*
 * Finds the vertex or border point of a shape that is nearest to a place, by a hit test without a
 * limit on distance. Shape and place are brought into one reference first, on copies, so the
 * caller's geometries stay as they are. What was hit is then projected to the reference of the
 * place, and the distance is measured there.
 */
#include "host/editor/nearest_part.h"

#include <cmath>
#include <limits>

#include "com/module.h"
#include "idl/host_clone.h"

namespace host {

namespace {

int32_t VertexCount(const com::Ref<IHostGeometry>& shape) {
  int32_t count = 1;  // a point has no list
  if (const auto vertices = shape.As<IHostPointCollection>()) vertices->get_PointCount(&count);
  return count;
}

// Project changes the geometry it is called on, hence the clone. Null if it can't be cloned or
// projected.
template <class I>
com::Ref<I> Projected(I* geometry, IHostSpatialReference* reference) {
  com::Ref<IHostClone> copy;
  const auto original = com::Query<IHostClone>(geometry);
  if (!original || FAILED(original->Clone(copy.Out())) ||
      FAILED(copy.As<IHostGeometry>()->Project(reference)))
    return nullptr;
  return copy.As<I>();
}

}  // namespace

std::optional<NearestPart> FindNearestPart(IHostGeometry* shape, HostHitPart kind, IHostPoint* place) {
  constexpr double kAnywhere = std::numeric_limits<double>::infinity();
  NearestPart nearest{};
  com::Ref<IHostSpatialReference> own, reference;
  double x[2] = {}, y[2] = {};
  if (FAILED(shape->get_SpatialReference(own.Out())) ||
      FAILED(place->get_SpatialReference(reference.Out())) ||
      FAILED(com::CreateObject(CLSID_HostPoint, &nearest.point)))
    return {};
  com::Ref<IHostGeometry> searched = shape;
  com::Ref<IHostPoint> there = Projected(place, own);
  if (own.As<IHostGeographicCoordinateSystem>() && !reference.As<IHostGeographicCoordinateSystem>()) {
    const auto copy = Projected(shape, reference);
    // With an equal count, part and index found in the copy are taken to fit the stored shape too;
    // otherwise the search stays in the shape's own reference.
    if (copy && VertexCount(copy) == VertexCount(shape)) {
      searched = copy;
      there = place;
    }
  }
  const auto test = searched.As<IHostHitTest>();
  if (!test || !there ||
      test->HitTest(there, kAnywhere, kind, nearest.point, nullptr, &nearest.part, &nearest.index, nullptr,
                    nullptr) != S_OK ||
      FAILED(nearest.point->Project(reference)) || FAILED(nearest.point->QueryCoords(&x[0], &y[0])) ||
      FAILED(place->QueryCoords(&x[1], &y[1])))
    return {};
  nearest.distance = std::hypot(x[1] - x[0], y[1] - y[0]);
  return nearest;
}

}  // namespace host
