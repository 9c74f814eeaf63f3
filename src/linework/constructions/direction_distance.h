/*
 * Computes one point from one known point and one segment that holds both direction and length.
 * The base class's Compute runs Gather, then Solve, and stores the place for the result role; the
 * accessors reach the same relations that Gather reads.
 */
#pragma once

#include "linework/construction.h"
#include "linework/resource_ids.h"

namespace linework {

// A point in a measured direction and distance from a known one.
class DirectionDistance final : public Construction<DirectionDistance, ICOGODirDist> {
 public:
  static constexpr int kName = IDS_NAME_DIRECTION_DISTANCE;
  static constexpr int32_t kSources[] = {voskSurveyCOGODirDistRoleFromPoint};
  static constexpr int32_t kResults[] = {voskSurveyCOGODirDistRoleResultPoint};

  HRESULT get_FromPoint(ISurveyPoint** FromPoint) override {
    return tools_.GetPoint(voskSurveyCOGODirDistRoleFromPoint, FromPoint);
  }
  HRESULT get_ResultPoint(ISurveyPoint** ResultPoint) override {
    return tools_.GetPoint(voskSurveyCOGODirDistRoleResultPoint, ResultPoint);
  }
  HRESULT put_DirectionDistance(ICOGOSimpleMeas* DirectionDistance) override;
  HRESULT get_DirectionDistance(ICOGOSimpleMeas** DirectionDistance) override {
    return tools_.GetSegment(voskSurveyCOGODirDistRoleSegment, DirectionDistance);
  }

  struct Inputs {
    Vec from;
    // Already corrected by the grid's rotation and scale, so they differ from what the segment
    // stores.
    double azimuth, distance;
  };
  // Nothing if the position, direction or length is missing; the base class then reports the
  // computation as incomplete.
  std::optional<Inputs> Gather();
  static Places Solve(const Inputs& inputs);
};

}  // namespace linework
