// The coordinates of a point, and which of them may be edited where.
#pragma once

#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/markwork.h"

namespace markcraft {

struct PointCoordinate {
  com::Ref<ICoordinate> object = {};
  voskSurveyKVCoordinateType kind = voskSurveyKVCoordinateImported;
  int32_t role = voskSurveyKVPointRoleNotCurrentCoord;
  bool active = false;
  bool IsCurrent() const { return role != voskSurveyKVPointRoleNotCurrentCoord; }
  bool operator==(const PointCoordinate&) const = default;
};

// The coordinates of one survey, which users call a project.
struct PointProject {
  com::Ref<ISurvey> survey;
  std::vector<PointCoordinate> coordinates;
  bool HasCurrent() const;
  bool operator==(const PointProject&) const = default;
  bool MakesPosition() const;  // its current coordinate counts for where the point is on the map
};

// One project at least must make the position.
bool MaySwitchPosition(const std::vector<PointProject>& projects, std::size_t project);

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
bool MayEdit(CoordinateColumn column, const PointCoordinate& coordinate, bool attached);

}  // namespace markcraft
