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
    const bool isMadeAnew =
        coordinate.maker &&
        std::ranges::find(to.coordinates, coordinate.maker, &MergedCoordinate::maker) != to.coordinates.end();
    if (!coordinate.mean && !isMadeAnew) plan.copies.push_back({i, coordinate.included || fromCurrent == i});
    const bool known = std::ranges::find(to.coordinates, coordinate.survey, &MergedCoordinate::survey) !=
                       to.coordinates.end();
    const bool fixed = coordinate.role == voskSurveyKVPointRoleCurrentCoordFixed;
    if (known || !coordinate.IsCurrent() || (!fixed && coordinate.active)) continue;
    plan.choices.push_back({coordinate.survey, fixed ? std::optional(i) : std::nullopt, coordinate.active});
  }
  if (fromCurrent && toCurrent && !to.coordinates[*toCurrent].mean) plan.included = toCurrent;
  return plan;
}

}  // namespace markcraft
