#include "markwork/coordinate_plan.h"

#include <utility>

namespace markwork {

namespace {

using State = PlannedCoordinate::State;

// Whether `a` has the smaller M0. One that is missing is the largest.
bool IsMorePrecise(const PlannedCoordinate& a, const PlannedCoordinate& b) {
  return a.values.m0 && (!b.values.m0 || *a.values.m0 < *b.values.m0);
}

// The mean before the best imported one, that before the best computed one; among equals the first.
bool IsBetter(const PlannedCoordinate& a, const PlannedCoordinate& b) {
  return a.kind != b.kind ? a.kind > b.kind : IsMorePrecise(a, b);
}
static_assert(voskSurveyKVCoordinateMean > voskSurveyKVCoordinateImported &&
              voskSurveyKVCoordinateImported > voskSurveyKVCoordinateComputed);

bool HasPlace(const PlannedCoordinate& coordinate) {
  return coordinate.values.easting && coordinate.values.northing;
}

// Else the point would move, or lose its place, by what nobody has chosen.
bool Replaces(const PlannedCoordinate& a, const PlannedCoordinate& b, const PlannedCoordinate* present) {
  const bool hadPlace = !present || HasPlace(*present) || present->lostPlace;
  if (hadPlace && HasPlace(a) != HasPlace(b)) return HasPlace(a);
  const bool isChosen = a.included || a.kind == voskSurveyKVCoordinateMean;
  return (isChosen || &b != present) && IsBetter(a, b);
}

}  // namespace

void PlanMean(CoordinatePlan* plan, int32_t survey, double turn) {
  PlannedCoordinate* mean = nullptr;
  int others = 0, included = 0;
  common::WeightedMean values(turn);
  for (PlannedCoordinate& coordinate : *plan) {
    if (coordinate.survey != survey) continue;
    if (coordinate.kind == voskSurveyKVCoordinateMean) {
      if (mean) coordinate.state = State::kDeleted;
      if (!mean) mean = &coordinate;
      continue;
    }
    ++others;
    if (!coordinate.included) continue;
    ++included;
    values.Add(coordinate.values);
  }
  if (others < 2 || included == 0) {
    if (mean) mean->state = State::kDeleted;
  } else if (!mean) {
    plan->push_back({.survey = survey,
                     .kind = voskSurveyKVCoordinateMean,
                     .values = values.Result(),
                     .state = State::kNew});
  } else if (const common::CoordinateValues result = values.Result(); !(mean->values == result)) {
    mean->lostPlace = HasPlace(*mean) && !result.easting;
    mean->values = result;
    mean->state = State::kRewritten;
  }
}

void PlanCurrent(CoordinatePlan* plan, int32_t survey) {
  PlannedCoordinate *present = nullptr, *best = nullptr;
  for (PlannedCoordinate& coordinate : *plan) {
    if (coordinate.survey != survey || !coordinate.IsCurrent()) continue;
    // Of several one stays, in the first place that which the user has fixed.
    PlannedCoordinate* other = std::exchange(present, &coordinate);
    if (other && other->role == voskSurveyKVPointRoleCurrentCoordFixed) std::swap(other, present);
    if (other) other->role = voskSurveyKVPointRoleNotCurrentCoord;
  }
  if (present && present->role == voskSurveyKVPointRoleCurrentCoordFixed) return;
  // The present one stays among equals: their order changes with each store, and the point would jump.
  best = present;
  for (PlannedCoordinate& coordinate : *plan) {
    if (coordinate.survey != survey || coordinate.state == State::kDeleted) continue;
    if (!best || Replaces(coordinate, *best, present)) best = &coordinate;
  }
  if (!best || best == present) return;
  best->role = voskSurveyKVPointRoleCurrentCoordAutomatic;
  best->active = !present || present->active;
  if (present) present->role = voskSurveyKVPointRoleNotCurrentCoord;
}

}  // namespace markwork
