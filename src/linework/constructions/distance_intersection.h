/*
 * Finds a point from its measured distances to two known points. Each distance is stored through
 * tools_ as a segment from its own known point to the shared result point. Gather collects points,
 * lengths and side into Inputs, and Solve picks one of the places where the circles meet.
 */
#pragma once

#include "linework/construction.h"
#include "linework/resource_ids.h"

namespace linework {

// The point at measured distances from two known ones, right or left of the way from the first to the second.
class DistanceIntersection final : public Construction<DistanceIntersection, ICOGODistDistInter> {
 public:
  static constexpr int kName = IDS_NAME_DIST_DIST;
  static constexpr int32_t kSources[] = {voskSurveyCOGODistDistInterRoleFirstPoint,
                                         voskSurveyCOGODistDistInterRoleSecondPoint};
  static constexpr int32_t kResults[] = {voskSurveyCOGODistDistInterRoleResultPoint};

  // Two circles usually meet in two places, mirrored across the line through their centres, so the
  // side has to be stored with the distances.
  HRESULT get_Solution(voskSurveyCOGODistDistInterSolutionType* Solution) override;
  HRESULT put_Solution(voskSurveyCOGODistDistInterSolutionType Solution) override {
    return tools_.PutOption(voskSurveyCOGODistDistInterSolution, Solution);
  }
  // The roles after the segment name its two ends: the known point first, then the result.
  HRESULT put_FirstDistance(ICOGOSimpleMeas* FirstDistance) override {
    return tools_.PutSegment(voskSurveyCOGODistDistInterRoleFirstDistance, FirstDistance,
                             voskSurveyCOGODistDistInterRoleFirstPoint,
                             voskSurveyCOGODistDistInterRoleResultPoint);
  }
  HRESULT get_FirstDistance(ICOGOSimpleMeas** FirstDistance) override {
    return tools_.GetSegment(voskSurveyCOGODistDistInterRoleFirstDistance, FirstDistance);
  }
  // The numbering matters beyond the pairing with a point: left and right are seen going from the
  // first point to the second, so exchanging the two turns the chosen side round.
  HRESULT put_SecondDistance(ICOGOSimpleMeas* SecondDistance) override {
    return tools_.PutSegment(voskSurveyCOGODistDistInterRoleSecondDistance, SecondDistance,
                             voskSurveyCOGODistDistInterRoleSecondPoint,
                             voskSurveyCOGODistDistInterRoleResultPoint);
  }
  HRESULT get_SecondDistance(ICOGOSimpleMeas** SecondDistance) override {
    return tools_.GetSegment(voskSurveyCOGODistDistInterRoleSecondDistance, SecondDistance);
  }
  HRESULT get_FirstPoint(ISurveyPoint** FirstPoint) override {
    return tools_.GetPoint(voskSurveyCOGODistDistInterRoleFirstPoint, FirstPoint);
  }
  HRESULT get_SecondPoint(ISurveyPoint** SecondPoint) override {
    return tools_.GetPoint(voskSurveyCOGODistDistInterRoleSecondPoint, SecondPoint);
  }
  HRESULT get_ResultPoint(ISurveyPoint** ResultPoint) override {
    return tools_.GetPoint(voskSurveyCOGODistDistInterRoleResultPoint, ResultPoint);
  }

  // Both distances are already multiplied by the survey's scale. With the points 6 apart and both
  // distances 5, the result lies 4 to the right or left of the middle.
  struct Inputs {
    Vec first;
    double firstDistance;
    Vec second;
    double secondDistance;
    bool right;
  };
  std::optional<Inputs> Gather();
  // Static, so the result depends on nothing but the inputs.
  static Places Solve(const Inputs& inputs);
};

}  // namespace linework
