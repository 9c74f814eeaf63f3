// Corners of features that lie in one place, on plain numbers.
#pragma once

#include <vector>

namespace markcraft {

struct Corner {
  double x = 0, y = 0;
  double tolerance = 0;
};

// For each corner the first one in its place, which may be itself.
std::vector<std::size_t> FirstCorners(const std::vector<Corner>& corners);

}  // namespace markcraft
