/*
 * Decides what the user may switch or edit among a point's coordinates, from the lists passed in
 * alone; nothing is changed here.
 */
#include "markcraft/point_tool/coordinate_table.h"

#include <algorithm>

namespace markcraft {

bool PointProject::HasCurrent() const {
  return std::ranges::any_of(coordinates, [](const auto& coordinate) { return coordinate.IsCurrent(); });
}

bool PointProject::MakesPosition() const {
  return std::ranges::any_of(
      coordinates, [](const auto& coordinate) { return coordinate.IsCurrent() && coordinate.active; });
}

bool MaySwitchPosition(const std::vector<PointProject>& projects, std::size_t project) {
  // With two projects of which one makes the position, `making` is 1: that one can't be switched
  // off, but the other can be switched on if it has a current coordinate.
  const auto making = std::ranges::count_if(projects, &PointProject::MakesPosition);
  return projects[project].HasCurrent() && !(projects[project].MakesPosition() && making <= 1);
}

bool MayEdit(CoordinateColumn column, const PointCoordinate& coordinate, bool attached) {
  switch (column) {
    case CoordinateColumn::kType:
      return false;
    case CoordinateColumn::kCurrent:
      // This only lets a coordinate become current; one that is current can't be unset here.
      return attached && !coordinate.IsCurrent();
    case CoordinateColumn::kInMean:
      return coordinate.kind != voskSurveyKVCoordinateMean;
    case CoordinateColumn::kInfo:
      return true;
    default:
      return coordinate.kind == voskSurveyKVCoordinateImported;
  }
}

}  // namespace markcraft
