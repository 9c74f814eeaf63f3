/*
 * Pairs vertices with points greedily, nearest first, with ties settled by vertex and then point
 * so that the result doesn't hang on the input order.
 */
#include "layerhost/links/match_vertices.h"

#include <algorithm>
#include <set>
#include <tuple>

namespace layerhost {

std::vector<NearPoint> MatchVertices(std::vector<NearPoint> candidates) {
  std::sort(candidates.begin(), candidates.end(), [](const NearPoint& a, const NearPoint& b) {
    return std::tie(a.distance, a.vertex, a.point) < std::tie(b.distance, b.vertex, b.point);
  });
  std::set<int32_t> vertices, points;
  // Of (1, 1) at 0.1, (1, 2) at 0.2 and (2, 2) at 0.3, the second is dropped as vertex 1 is taken;
  // it claims nothing, so the third stays.
  std::erase_if(candidates, [&](const NearPoint& pair) {
    if (vertices.contains(pair.vertex) || points.contains(pair.point)) return true;
    vertices.insert(pair.vertex);
    points.insert(pair.point);
    return false;
  });
  return candidates;
}

}  // namespace layerhost
