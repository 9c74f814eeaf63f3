/*
 * Combines ID lists with the standard algorithms for sorted ranges, in linear time, and carries a
 * list's own order over to a fresh reading.
 */
#include "survey_editor/core/id_lists.h"

#include <algorithm>
#include <iterator>

namespace survey_editor {

IDs Union(const IDs& a, const IDs& b) {
  IDs result;
  std::set_union(a.begin(), a.end(), b.begin(), b.end(), std::back_inserter(result));
  return result;
}

IDs Intersection(const IDs& a, const IDs& b) {
  IDs result;
  std::set_intersection(a.begin(), a.end(), b.begin(), b.end(), std::back_inserter(result));
  return result;
}

IDs Without(const IDs& a, const IDs& b) {
  IDs result;
  std::set_difference(a.begin(), a.end(), b.begin(), b.end(), std::back_inserter(result));
  return result;
}

IDs InOrderOf(const IDs& before, const IDs& fresh) {
  if (before == fresh) return fresh;
  IDs result, known = before;
  // Before {7, 3, 5} and fresh {3, 7, 9} give {7, 3, 9}: 5 is gone, 9 is new. Without needs
  // ascending input, hence the sorted copy.
  std::copy_if(before.begin(), before.end(), std::back_inserter(result),
               [&](int32_t id) { return std::binary_search(fresh.begin(), fresh.end(), id); });
  std::sort(known.begin(), known.end());
  const IDs added = Without(fresh, known);
  result.insert(result.end(), added.begin(), added.end());
  return result;
}

}  // namespace survey_editor
