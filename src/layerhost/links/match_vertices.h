// Which vertices of a shape belong to which survey points near them.
#pragma once

#include <cstdint>
#include <vector>

namespace layerhost {

struct NearPoint {
  int32_t vertex, point;
  double distance;
};

// The nearest pairs first; each vertex and each point belongs to one pair at most.
std::vector<NearPoint> MatchVertices(std::vector<NearPoint> candidates);

}  // namespace layerhost
