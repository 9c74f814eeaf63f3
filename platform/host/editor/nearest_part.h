#pragma once

#include <optional>

#include "com/ref.h"
#include "idl/host_geometry.h"

namespace host {

// What of a shape lies next to a place: one of its vertices, or a point on its border. It is sought in the
// reference of the shape, since in another one an arc may become many vertices. In degrees what is nearest
// may not be so on the map: shapes without arcs are sought there.
struct NearestPart {
  com::Ref<IHostPoint> point;  // in the reference of the place
  double distance;             // in its unit
  int32_t part, index;         // of the stored vertex or segment
};
std::optional<NearestPart> FindNearestPart(IHostGeometry* shape, HostHitPart kind, IHostPoint* place);

}  // namespace host
