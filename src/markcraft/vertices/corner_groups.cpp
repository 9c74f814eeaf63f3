/*
 * Assigns each corner the lowest-numbered first corner within tolerance, searching the firsts
 * found so far by x.
 */
#include "markcraft/vertices/corner_groups.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace markcraft {

std::vector<std::size_t> FirstCorners(const std::vector<Corner>& corners) {
  std::vector<std::size_t> firsts(corners.size());
  std::multimap<double, std::size_t> byX;  // the first ones
  // A pair is judged by its larger tolerance, so the x window needs the widest.
  double widest = 0;
  for (const Corner& corner : corners) widest = std::max(widest, corner.tolerance);
  for (std::size_t i = 0; i < corners.size(); ++i) {
    const Corner& corner = corners[i];
    firsts[i] = i;
    for (auto near = byX.lower_bound(corner.x - widest);
         near != byX.end() && near->first <= corner.x + widest; ++near) {
      const Corner& other = corners[near->second];
      if (std::hypot(other.x - corner.x, other.y - corner.y) > std::max(other.tolerance, corner.tolerance))
        continue;
      firsts[i] = std::min(firsts[i], near->second);
    }
    // Groups don't chain: with tolerance 1, x of 0, 0.8 and 1.6 gives 0, 0, 2.
    if (firsts[i] == i) byX.emplace(corner.x, i);
  }
  return firsts;
}

}  // namespace markcraft
