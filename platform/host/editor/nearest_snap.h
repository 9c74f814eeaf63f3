#pragma once

#include <cmath>
#include <limits>
#include <utility>

#include "com/ref.h"
#include "idl/host_editor.h"
#include "idl/host_geometry.h"

namespace host {

// Moves the point to the nearest place that one of the agents knows, and answers that agent. Null: none does.
// Edges count where no other place is near, since each corner lies on some. What is no feature counts as a
// tenth of the tolerance nearer, usually a pixel: features may lie beside survey points by less than anybody
// sees, and a corner follows a point only if it was drawn there.
inline com::Ref<IHostSnapAgent> SnapToNearest(IHostEditorSnapping* agents, IHostPoint* point,
                                              double tolerance) {
  com::Ref<IHostSnapAgent> nearest;
  int32_t count = 0;
  double x = 0, y = 0, nearestX = 0, nearestY = 0;
  std::pair best(true, std::numeric_limits<double>::infinity());  // on an edge, distance
  if (!agents || FAILED(agents->get_SnapAgentCount(&count)) || FAILED(point->QueryCoords(&x, &y)))
    return nullptr;
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostSnapAgent> agent;
    VARIANT_BOOL hit = VARIANT_FALSE;
    HostSnapHit kind = hostSnapVertex;
    double thisX = 0, thisY = 0;
    if (FAILED(agents->get_SnapAgent(i, agent.Out())) ||
        FAILED(agent->Snap(nullptr, point, tolerance, &hit)) || !hit)
      continue;
    const auto features = agent.As<IHostFeatureSnapAgent>();
    if (features) features->get_HitKind(&kind);
    point->QueryCoords(&thisX, &thisY);
    point->PutCoords(x, y);
    const double lead = features ? 0 : tolerance / 10;
    const std::pair rank(kind == hostSnapEdge, std::hypot(thisX - x, thisY - y) - lead);
    if (rank >= best) continue;
    best = rank;
    nearest = agent;
    nearestX = thisX;
    nearestY = thisY;
  }
  if (nearest) point->PutCoords(nearestX, nearestY);
  return nearest;
}

}  // namespace host
