/*
 * Works out what a merge has to do without touching any data: which coordinates are copied and
 * whether they count in the mean, and which choices are carried over per survey.
 */
#include "markcraft/merge/merge_plan.h"

#include <algorithm>

namespace markcraft {

std::optional<std::size_t> MergedPoint::Current() const {
  const auto current = std::ranges::find_if(coordinates, [&](const MergedCoordinate& coordinate) {
    return coordinate.survey == survey && coordinate.IsCurrent();
  });
  if (current == coordinates.end()) return {};
  return static_cast<std::size_t>(current - coordinates.begin());
}

MergePlan PlanMerge(const MergedPoint& from, const MergedPoint& to) {
  MergePlan plan;
  const auto fromCurrent = from.Current(), toCurrent = to.Current();
  for (std::size_t i = 0; i < from.coordinates.size(); ++i) {
    const MergedCoordinate& coordinate = from.coordinates[i];
    const bool known = std::ranges::find(to.coordinates, coordinate.survey, &MergedCoordinate::survey) !=
                       to.coordinates.end();
    // Where the user has chosen one, the others would move the merged point to where neither was.
    const bool overruled =
        known && std::ranges::any_of(from.coordinates, [&](const MergedCoordinate& other) {
          return &other != &coordinate && other.survey == coordinate.survey && other.IsFixed() && !other.mean;
        });
    const bool isMadeAnew =
        coordinate.maker &&
        std::ranges::find(to.coordinates, coordinate.maker, &MergedCoordinate::maker) != to.coordinates.end();
    // The current coordinate joins the mean even if it wasn't included before, unless it was left
    // out on purpose.
    if (!coordinate.mean && !isMadeAnew)
      plan.copies.push_back(
          {i, !overruled && (coordinate.included || (fromCurrent == i && !coordinate.IsLeftOut()))});
    // A current coordinate that is neither fixed nor inactive is the normal case and needs no
    // choice.
    if (known || !coordinate.IsCurrent() || (!coordinate.IsFixed() && coordinate.active)) continue;
    plan.choices.push_back(
        {coordinate.survey, coordinate.IsFixed() ? std::optional(i) : std::nullopt, coordinate.active});
  }
  // Only with a current coordinate on both sides is there something to average.
  if (fromCurrent && toCurrent && !to.coordinates[*toCurrent].mean && !to.coordinates[*toCurrent].IsLeftOut())
    plan.included = toCurrent;
  return plan;
}

}  // namespace markcraft
