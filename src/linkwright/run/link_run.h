// Decides which feature vertices are linked to which survey points near them. Uncertain are
//
//   a vertex near several points
//   a point near several vertices of one feature
//   a point near vertices of several features, unless those that lie on each other shall share it
//
// All other vertices are linked, if they aren't yet.
#pragma once

#include <vector>

#include "idl/linkwright.h"
#include "linkwright/link_settings.h"

namespace linkwright {

struct RunPoint {
  int32_t dataset = 0;  // a number of its own in the run
  int32_t id = 0;       // unique in the dataset
  friend auto operator<=>(const RunPoint&, const RunPoint&) = default;
};

struct RunVertex {
  VertexKey key;
  int32_t id = 0;              // of the point that it is linked to
  double x = 0, y = 0;         // comparable within a dataset
  std::vector<RunPoint> near;  // points within the tolerance
};

struct RunConflict {
  std::size_t vertex;
  voskSurveyLinkConflictType type;
};

struct RunResult {
  std::vector<RunConflict> conflicts;  // each vertex once, in the order in which they were found
  std::vector<std::size_t> links;      // vertices that get their only point
};

// `coincident`, for each dataset: how near vertices count as lying on each other; below 0: none do.
RunResult FindLinks(const std::vector<RunVertex>& vertices, const std::vector<double>& coincident);

}  // namespace linkwright
