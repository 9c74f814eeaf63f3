#pragma once

#include <functional>
#include <vector>

#include "com/ref.h"
#include "com/text.h"
#include "common/points/drawn_points.h"
#include "idl/markwork.h"
#include "markcraft/checks/coordinate_differences.h"

namespace markcraft {

// What the coordinates of a point are compared with: its place on the map, or its current coordinate.
enum class CheckMethod { kGlobal = 0, kLocal = 1 };

struct CheckedCoordinate {
  com::Ref<ISurvey> survey;
  com::Ref<ISurveyCoordinate> coordinate;
  // In the reference of the point. Where the survey has a copy of another one's, what it has beside that.
  common::CoordinateValues values;
  bool included = false;  // in the mean
  bool counts = false;    // else it is only shown
  Difference difference;
};

struct CheckedPoint {
  com::Ref<IHostSpatialReference> reference;
  com::Ref<ISurveyCoordinate> current;  // null: there is nothing to compare with
  common::CoordinateValues values;
  // Of its own survey by age; or the current one of every survey, by the surveys' names.
  std::vector<CheckedCoordinate> coordinates;

  bool Exceeds() const;
};

class CoordinateCheck {
 public:
  CoordinateCheck(CheckMethod method, const DifferenceLimits& limits) : method_(method), limits_(limits) {}

  CheckMethod method() const { return method_; }
  const DifferenceLimits& limits() const { return limits_; }

  CheckedPoint Check(ISurveyPoint* point) const;
  // Those of the class that have a coordinate out of the limits. `among` may be null. S_FALSE: none has two.
  HRESULT Find(ISurveyClass* points, ISurveyObjectFilter* among,
               std::vector<com::Ref<ISurveyPoint>>* found) const;

 private:
  CheckedPoint Check(ISurveyPoint* point, const common::RelatedCoordinates& coordinates) const;

  CheckMethod method_;
  DifferenceLimits limits_;
};

}  // namespace markcraft
