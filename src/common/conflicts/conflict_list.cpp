/*
 * Finds the nearest conflict that still remains and works out how much map to show around it.
 * Asking Remains can shorten the list, so indices may shift during a search.
 */
#include "common/conflicts/conflict_list.h"

#include <algorithm>
#include <cmath>

namespace common {

namespace {

// One that is none any more but stays in the list is passed over.
int FindForwards(ConflictList* list, int from) {
  for (int i = std::max(from, 0), count = list->Count(); i < count;) {
    if (list->Remains(i)) return i;
    const int now = list->Count();
    // When an entry has left the list, the next one has slid into index i, so i stays.
    if (now == count) ++i;
    count = now;
  }
  return -1;
}

int FindBackwards(ConflictList* list, int from) {
  for (int i = std::min(from, list->Count() - 1); i >= 0; --i) {
    if (list->Remains(i)) return i;
  }
  return -1;
}

}  // namespace

int FindRemainingConflict(ConflictList* list, int from, bool backwards) {
  if (!backwards) {
    const int found = FindForwards(list, from);
    return found >= 0 ? found : FindBackwards(list, from - 1);
  }
  const int before = list->Count();
  const int found = FindBackwards(list, from);
  // Entries after `from` have slid down by those gone: from 2 with two gone, the search goes on at
  // 1.
  const int gone = before - list->Count();
  return found >= 0 ? found : FindForwards(list, from + 1 - gone);
}

MapExtent ConflictExtent(const ConflictZoomSettings& zoom, const MapExtent& asMap, double radius) {
  switch (zoom.option) {
    case ConflictZoom::kPercent: {
      // 200 percent halves width and height.
      const double factor = zoom.percent > 0 ? 100.0 / zoom.percent : 1;
      return {asMap.width * factor, asMap.height * factor};
    }
    case ConflictZoom::kRelative: {
      const double size = 2 * std::abs(zoom.relativeScale) * radius;
      return size > 0 && std::isfinite(size) ? MapExtent{size, size} : asMap;
    }
    default:
      return asMap;
  }
}

}  // namespace common
