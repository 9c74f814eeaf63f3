// What becomes of a point's coordinates when they are managed, on plain numbers.
//
// Each survey in which a point has two or more coordinates gets one more, their mean, as long as any is to
// be included. The current coordinate of a survey is the mean, else the best imported, else the best
// computed one, unless the user fixed another. What is left out of the mean doesn't take the place of the
// present one, nor does a height alone that of a position: a point that has a place keeps one.
#pragma once

#include <vector>

#include "common/values/weighted_mean.h"
#include "idl/markwork.h"

namespace markwork {

struct PlannedCoordinate {
  enum class State { kKept, kNew, kRewritten, kDeleted };  // new ones and rewritten ones are means

  int32_t survey = -1;
  voskSurveyKVCoordinateType kind = voskSurveyKVCoordinateComputed;
  int32_t role = voskSurveyKVPointRoleNotCurrentCoord;
  bool active = true;     // as current coordinate: used for the point's place on the map
  bool included = false;  // in the mean
  common::CoordinateValues values = {};
  State state = State::kKept;
  bool lostPlace = false;  // a mean whose positions were left out

  bool IsCurrent() const {
    return state != State::kDeleted && (role == voskSurveyKVPointRoleCurrentCoordAutomatic ||
                                        role == voskSurveyKVPointRoleCurrentCoordFixed);
  }
};

using CoordinatePlan = std::vector<PlannedCoordinate>;

// A mean changes only when its numbers do: each store makes computations that use it out of date.
// `turn`: the whole circle of longitudes, as for `common::WeightedMean`.
void PlanMean(CoordinatePlan* plan, int32_t survey, double turn = 0);
void PlanCurrent(CoordinatePlan* plan, int32_t survey);

}  // namespace markwork
