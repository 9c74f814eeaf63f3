/*
 * Finds a point from a measured direction at one known point and a measured distance from another.
 * The setters hand each measurement to tools_ under a role number, with the roles of the points at
 * its two ends, and the getters read it back by the same role. Gather turns what is stored into
 * plain Inputs, and the static Solve works from those alone, without the stored state.
 */
#pragma once

#include "linework/construction.h"
#include "linework/resource_ids.h"

namespace linework {

// The point in a measured direction from one point and at a measured distance from another.
class DirectionDistanceIntersection final
    : public Construction<DirectionDistanceIntersection, ICOGODirDistInter> {
 public:
  static constexpr int kName = IDS_NAME_DIR_DIST;
  static constexpr int kNoSolution = IDS_OUT_OF_REACH;
  static constexpr int32_t kSources[] = {voskSurveyCOGODirDistInterRoleDirectionPoint,
                                         voskSurveyCOGODirDistInterRoleDistancePoint};
  static constexpr int32_t kResults[] = {voskSurveyCOGODirDistInterRoleResultPoint};

  HRESULT get_Solution(voskSurveyCOGODirDistInterSolutionType* Solution) override;
  HRESULT put_Solution(voskSurveyCOGODirDistInterSolutionType Solution) override {
    return tools_.PutOption(voskSurveyCOGODirDistInterSolution, Solution);
  }
  HRESULT put_Direction(ICOGOSimpleMeas* Direction) override {
    return tools_.PutSegment(voskSurveyCOGODirDistInterRoleDirection, Direction,
                             voskSurveyCOGODirDistInterRoleDirectionPoint,
                             voskSurveyCOGODirDistInterRoleResultPoint);
  }
  HRESULT get_Direction(ICOGOSimpleMeas** Direction) override {
    return tools_.GetSegment(voskSurveyCOGODirDistInterRoleDirection, Direction);
  }
  // Ends in the same result role as the direction does, which ties both measurements to one
  // unknown point. Only the starting roles differ.
  HRESULT put_Distance(ICOGOSimpleMeas* Distance) override {
    return tools_.PutSegment(voskSurveyCOGODirDistInterRoleDistance, Distance,
                             voskSurveyCOGODirDistInterRoleDistancePoint,
                             voskSurveyCOGODirDistInterRoleResultPoint);
  }
  HRESULT get_Distance(ICOGOSimpleMeas** Distance) override {
    return tools_.GetSegment(voskSurveyCOGODirDistInterRoleDistance, Distance);
  }
  HRESULT get_DirectionPoint(ISurveyPoint** DirectionPoint) override {
    return tools_.GetPoint(voskSurveyCOGODirDistInterRoleDirectionPoint, DirectionPoint);
  }
  HRESULT get_DistancePoint(ISurveyPoint** DistancePoint) override {
    return tools_.GetPoint(voskSurveyCOGODirDistInterRoleDistancePoint, DistancePoint);
  }
  HRESULT get_ResultPoint(ISurveyPoint** ResultPoint) override {
    return tools_.GetPoint(voskSurveyCOGODirDistInterRoleResultPoint, ResultPoint);
  }

  // A line and a circle can meet twice, so a choice goes with the geometry. With the centre 3 off
  // the line and a distance of 5, they meet 4 before and 4 after the foot of the perpendicular;
  // with a distance below 3 they don't meet.
  struct Inputs {
    common::Ray direction;
    Vec centre;
    double distance;
    bool second;
  };
  std::optional<Inputs> Gather();
  static Places Solve(const Inputs& inputs);
};

}  // namespace linework
