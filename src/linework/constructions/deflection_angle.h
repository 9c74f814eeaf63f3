#pragma once

#include "linework/construction.h"
#include "linework/resource_ids.h"

namespace linework {

// A point at a distance from a known one, in a direction turned from a reference direction. The composite
// measurement belongs to the computation and goes with it.
class DeflectionAngle final : public Construction<DeflectionAngle, ICOGODeflAngleDist> {
 public:
  static constexpr int kName = IDS_NAME_DEFLECTION;
  static constexpr int32_t kSources[] = {voskSurveyCOGODeflAngleDistRoleFromPoint};
  static constexpr int32_t kResults[] = {voskSurveyCOGODeflAngleDistRoleResultPoint};

  HRESULT Delete() override;
  HRESULT get_FromPoint(ISurveyPoint** FromPoint) override {
    return tools_.GetPoint(voskSurveyCOGODeflAngleDistRoleFromPoint, FromPoint);
  }
  HRESULT get_ResultPoint(ISurveyPoint** ResultPoint) override {
    return tools_.GetPoint(voskSurveyCOGODeflAngleDistRoleResultPoint, ResultPoint);
  }
  HRESULT get_RefDirection(ICOGOSimpleMeas** RefDirection) override {
    return tools_.GetSegment(voskSurveyCOGODeflAngleDistRoleRefDirection, RefDirection);
  }
  HRESULT get_RelDirection(ICOGOSimpleMeas** RelDirection) override {
    return tools_.GetSegment(voskSurveyCOGODeflAngleDistRoleRelDirection, RelDirection);
  }
  HRESULT put_DeflectionAngle(ICOGOCompositeMeas* DeflectionAngle) override;
  HRESULT get_DeflectionAngle(ICOGOCompositeMeas** DeflectionAngle) override {
    return tools_.GetComposite(voskSurveyCOGODeflAngleDistRoleAngle, DeflectionAngle);
  }

  struct Inputs {
    Vec from;
    double reference, deflection, distance;
  };
  std::optional<Inputs> Gather();
  static Places Solve(const Inputs& inputs);
};

}  // namespace linework
