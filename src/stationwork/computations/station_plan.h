// What a computation asks of the survey engine: its stations in order, and what each of their measurements is
// for.
#pragma once

#include "stationwork/computations/parts.h"

namespace stationwork {

enum class ComputationKind { kTacheometry, kFreeStation, kResection, kTraverse, kAdjustment };

struct SightPlan {
  int32_t sight = -1, target = -1;
  int32_t role = 0;       // voskSurveyMeasurementRoleType
  int32_t pointRole = 0;  // how the computation uses the target
  int neighbour = -1;     // it leads to this station of a traverse
};

struct StationPlan {
  int32_t setup = -1, point = -1;
  int32_t engineRole = 0;   // of its coordinate; its meaning is the method's
  int32_t pointRole = -1;   // what results tell about it
  bool isComputed = false;  // its place is wanted
  std::vector<SightPlan> sights;
};

// Without measurements that are switched off or lead nowhere else, and without setups of the sequence that
// aren't the computation's.
std::vector<StationPlan> PlanStations(const Parts& parts, ComputationKind kind,
                                      const std::vector<int32_t>& sequence);

int32_t EngineRoleOf(int32_t pointRole);  // voskSurveyAdjustmentRoleType

}  // namespace stationwork
