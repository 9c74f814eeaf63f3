// Which of a point's coordinates may be edited where, as plain facts.
#pragma once

#include <vector>

#include "idl/markwork.h"

namespace markcraft {

struct CoordinateFacts {
  voskSurveyKVCoordinateType kind = voskSurveyKVCoordinateImported;
  int32_t role = voskSurveyKVPointRoleNotCurrentCoord;
  bool active = false;
  bool IsCurrent() const { return role != voskSurveyKVPointRoleNotCurrentCoord; }
};

// The coordinates of one survey, which users call a project.
struct ProjectFacts {
  std::vector<CoordinateFacts> coordinates;
  bool HasCurrent() const;
  bool MakesPosition() const;  // its current coordinate counts for where the point is on the map
};

// One project at least must make the position.
bool MaySwitchPosition(const std::vector<ProjectFacts>& projects, std::size_t project);

enum class CoordinateColumn {
  kType,
  kCurrent,
  kInMean,
  kEasting,
  kNorthing,
  kElevation,
  kM0,
  kQxx,
  kQxy,
  kQxz,
  kQyy,
  kQyz,
  kQzz,
  kDate = 17,
  kInfo,
};
constexpr bool IsQuality(CoordinateColumn column) {
  return column >= CoordinateColumn::kM0 && column <= CoordinateColumn::kQzz;
}
constexpr bool IsPlace(CoordinateColumn column) {
  return column >= CoordinateColumn::kEasting && column <= CoordinateColumn::kElevation;
}
// Covariances may have any sign.
constexpr bool MayBeNegative(CoordinateColumn column) {
  using enum CoordinateColumn;
  return column == kQxy || column == kQxz || column == kQyz;
}

// `attached`: the point has it already.
bool MayEdit(CoordinateColumn column, const CoordinateFacts& coordinate, bool attached);

}  // namespace markcraft
