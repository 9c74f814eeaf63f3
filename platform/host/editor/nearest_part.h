#pragma once

#include <optional>

#include "com/ref.h"
#include "idl/host_geometry.h"

namespace host {

// What of a shape lies next to a place: one of its vertices, or a point on its border. It is sought in the
// reference of the place, where distances are those that people see; only a shape with arcs that would become
// many vertices there is sought in its own.
struct NearestPart {
  com::Ref<IHostPoint> point;  // in the reference of the place
  double distance;             // in its unit
  int32_t part, index;         // of the stored vertex or segment
};
std::optional<NearestPart> FindNearestPart(IHostGeometry* shape, HostHitPart kind, IHostPoint* place);

}  // namespace host
