/*
 * Adds an offset to a known point, with both parts of the offset held by a single segment. The
 * base class's Compute calls Gather for the numbers, hands them to Solve and stores the sum for
 * the role in kResults.
 */
#pragma once

#include "linework/construction.h"
#include "linework/resource_ids.h"

namespace linework {

// A point that differs from a known one by a length east and a length north. The grid's rotation doesn't
// count.
class DeltaXY final : public Construction<DeltaXY, ICOGODeltaXY> {
 public:
  static constexpr int kName = IDS_NAME_DELTA_XY;
  // The result takes its accuracy from this point, and the base class refuses to compute if it is
  // the result point as well.
  static constexpr int32_t kSources[] = {voskSurveyCOGODeltaXYRoleFromPoint};
  static constexpr int32_t kResults[] = {voskSurveyCOGODeltaXYRoleResultPoint};

  HRESULT get_StartPoint(ISurveyPoint** StartPoint) override {
    return tools_.GetPoint(voskSurveyCOGODeltaXYRoleFromPoint, StartPoint);
  }
  HRESULT get_ResultPoint(ISurveyPoint** ResultPoint) override {
    return tools_.GetPoint(voskSurveyCOGODeltaXYRoleResultPoint, ResultPoint);
  }
  HRESULT put_DeltaXY(ICOGOSimpleMeas* DeltaXY) override {
    return tools_.PutSegment(voskSurveyCOGODeltaXYRoleSegment, DeltaXY, voskSurveyCOGODeltaXYRoleFromPoint,
                             voskSurveyCOGODeltaXYRoleResultPoint);
  }
  HRESULT get_DeltaXY(ICOGOSimpleMeas** DeltaXY) override {
    return tools_.GetSegment(voskSurveyCOGODeltaXYRoleSegment, DeltaXY);
  }

  struct Inputs {
    Vec from, difference;
  };
  std::optional<Inputs> Gather();
  // There is one place for any input, so this computation can be incomplete but not unsolved.
  static Places Solve(const Inputs& inputs) { return {inputs.from + inputs.difference}; }
};

}  // namespace linework
