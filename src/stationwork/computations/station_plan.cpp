/*
 * Decides from the rows alone what the engine is to do with each station and each sight.
 * PlanStations first collects the setups in their order, then lets UseStation set the roles of the
 * station itself, and last gives each sight a role by where it leads. The list has to be complete
 * before roles are given out, because a traverse looks at the stations before and after, and at
 * which one is last.
 */
#include "stationwork/computations/station_plan.h"

#include <algorithm>

namespace stationwork {

namespace {

// Roles of the station itself.
void UseStation(ComputationKind kind, int32_t pointRole, bool first, bool last, StationPlan* station) {
  switch (kind) {
    // The defaults are right here: the place isn't wanted, and there is no role to tell in
    // results.
    case ComputationKind::kTacheometry:
      break;
    case ComputationKind::kFreeStation:
    case ComputationKind::kResection:
      station->isComputed = true;
      break;
    case ComputationKind::kTraverse:
      // With stations A, B, C, A is the start and B is new. C is the end only if its point is
      // fixed; otherwise the traverse is open and C is new as well. A lone station counts as the
      // start.
      station->engineRole = first                         ? voskSurveyTraverseRoleStartPoint
                            : last && pointRole == kFixed ? voskSurveyTraverseRoleEndPoint
                                                          : voskSurveyTraverseRoleNewPoint;
      // Known points that it passes are new ones to the engine, but keep their places.
      station->isComputed = station->engineRole == voskSurveyTraverseRoleNewPoint && pointRole == kNew;
      station->pointRole = station->isComputed ? kNew : kFixed;
      break;
    case ComputationKind::kAdjustment:
      station->engineRole = EngineRoleOf(pointRole);
      station->isComputed = pointRole == kNew;
      station->pointRole = pointRole;
      break;
  }
}

}  // namespace

// A role that isn't listed becomes the unknown one rather than an error.
int32_t EngineRoleOf(int32_t pointRole) {
  switch (pointRole) {
    case voskSurveyComputationRoleFixedPoint:
      return voskSurveyAdjustmentRolePointFixed;
    case voskSurveyComputationRoleFixedHeightPoint:
      return voskSurveyAdjustmentRolePointHeightFixed;
    case voskSurveyComputationRoleFixedPosPoint:
      return voskSurveyAdjustmentRolePointPosFixed;
    case voskSurveyComputationRoleNewPoint:
      return voskSurveyAdjustmentRolePointNew;
    default:
      return voskSurveyAdjustmentRoleUnknown;
  }
}

std::vector<StationPlan> PlanStations(const Parts& parts, ComputationKind kind,
                                      const std::vector<int32_t>& sequence) {
  std::vector<StationPlan> stations;
  // IDs that the parts don't know are left out here, so indexes, neighbours among them, count only
  // the stations that are kept.
  for (const int32_t id : sequence) {
    const auto setup = parts.setups().find(id);
    if (setup != parts.setups().end()) stations.push_back({.setup = id, .point = setup->second.point});
  }
  for (std::size_t i = 0; i < stations.size(); ++i) {
    StationPlan& station = stations[i];
    UseStation(kind, parts.points().at(station.point).role, i == 0, i + 1 == stations.size(), &station);
    for (const int32_t id : parts.setups().at(station.setup).sights) {
      const Parts::Sight& sight = parts.sights().at(id);
      // One to the station itself, as files and merged points may leave it, would place that a second time.
      if (!sight.active || sight.target == station.point) continue;
      SightPlan plan{.sight = id, .target = sight.target, .pointRole = parts.points().at(sight.target).role};
      const auto isAt = [&](std::size_t other) { return stations[other].point == sight.target; };
      if (kind == ComputationKind::kAdjustment) {
        // In an adjustment every sight takes part in the network, whatever is known of its target.
        plan.role = voskSurveyMeasurementRoleNetwork;
      } else if (kind == ComputationKind::kTraverse && i > 0 && isAt(i - 1)) {
        // The station before is tried first. In A, B, A the sight from B to A therefore belongs to
        // station 0, not 2. A sight to a station further away is no leg and falls to the last
        // branch.
        plan.role = voskSurveyMeasurementRoleNetwork;
        plan.neighbour = static_cast<int>(i) - 1;
      } else if (kind == ComputationKind::kTraverse && i + 1 < stations.size() && isAt(i + 1)) {
        plan.role = voskSurveyMeasurementRoleNetwork;
        plan.neighbour = static_cast<int>(i) + 1;
      } else {
        // Only a target in the role kFixed can orient the station; one in any other role is a
        // sideshot.
        plan.role = plan.pointRole == kFixed ? voskSurveyMeasurementRoleOrientation
                                             : voskSurveyMeasurementRoleSideshot;
      }
      station.sights.push_back(plan);
    }
    // Results of one station are listed by target, those of several by measurement.
    if (kind < ComputationKind::kTraverse) {
      // Being stable, the sort leaves several sights to one target in the order of the setup. The
      // comparison of kinds above relies on the order of the enum, with the three single setups
      // before the traverse.
      std::stable_sort(station.sights.begin(), station.sights.end(),
                       [](const SightPlan& a, const SightPlan& b) { return a.target < b.target; });
    }
  }
  return stations;
}

}  // namespace stationwork
