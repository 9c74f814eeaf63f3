#include "host/editor/nearest_part.h"

#include <cmath>
#include <limits>

#include "com/module.h"
#include "idl/host_clone.h"

namespace host {

std::optional<NearestPart> FindNearestPart(IHostGeometry* shape, HostHitPart kind, IHostPoint* place) {
  constexpr double kAnywhere = std::numeric_limits<double>::infinity();
  NearestPart nearest{};
  com::Ref<IHostSpatialReference> own, reference;
  com::Ref<IHostClone> copy;
  double x[2] = {}, y[2] = {};
  const auto test = com::Query<IHostHitTest>(shape);
  const auto original = com::Query<IHostClone>(place);
  if (!test || !original || FAILED(shape->get_SpatialReference(own.Out())) ||
      FAILED(place->get_SpatialReference(reference.Out())) || FAILED(original->Clone(copy.Out())) ||
      FAILED(com::CreateObject(CLSID_HostPoint, &nearest.point)))
    return {};
  const auto there = copy.As<IHostPoint>();
  if (FAILED(there->Project(own)) ||
      test->HitTest(there, kAnywhere, kind, nearest.point, nullptr, &nearest.part, &nearest.index, nullptr,
                    nullptr) != S_OK ||
      FAILED(nearest.point->Project(reference)) || FAILED(nearest.point->QueryCoords(&x[0], &y[0])) ||
      FAILED(place->QueryCoords(&x[1], &y[1])))
    return {};
  nearest.distance = std::hypot(x[1] - x[0], y[1] - y[0]);
  return nearest;
}

}  // namespace host
