/*
 * Connects a fillet construction's COM interface to the shared machinery in Construction. The
 * inline accessors keep no data of their own: they turn a call into a role or option constant and
 * hand it to tools_, which comes from the base. For the arc itself, Inputs carries two rays, a
 * radius and a flag from Gather to Solve, which returns the Places, while FindTargets fills in the
 * Targets. Construction takes FilletCurve as its template argument, so generic code can reach
 * these members by type, without virtual calls.
 */
#pragma once

#include "linework/construction.h"
#include "linework/resource_ids.h"

namespace linework {

// An arc of a given radius between two measured directions: its tangent points, and its centre if wanted.
class FilletCurve final : public Construction<FilletCurve, ICOGOFilletCurve> {
 public:
  static constexpr int kName = IDS_NAME_FILLET;
  // The same roles that get_FirstDirectionPoint and get_SecondDirectionPoint read. The tangent
  // points and the centre have roles of their own and stay out of this list.
  static constexpr int32_t kSources[] = {voskSurveyCOGOFilletCurveRoleFirstPoint,
                                         voskSurveyCOGOFilletCurveRoleSecondPoint};

  HRESULT put_CreateCenterPoint(VARIANT_BOOL CreateCenterPoint) override {
    return tools_.PutOption(voskSurveyCOGOFilletCurveCreateCenterPoint, CreateCenterPoint);
  }
  HRESULT get_CreateCenterPoint(VARIANT_BOOL* CreateCenterPoint) override;
  HRESULT SetFirstSegments(ICOGOSimpleMeas* Direction, ICOGOSimpleMeas* Distance) override;
  HRESULT SetSecondSegments(ICOGOSimpleMeas* Direction, ICOGOSimpleMeas* Distance) override;
  HRESULT get_FirstDirection(ICOGOSimpleMeas** FirstDirection) override {
    return tools_.GetSegment(voskSurveyCOGOFilletCurveRoleFirstDirection, FirstDirection);
  }
  HRESULT get_SecondDirection(ICOGOSimpleMeas** SecondDirection) override {
    return tools_.GetSegment(voskSurveyCOGOFilletCurveRoleSecondDirection, SecondDirection);
  }
  HRESULT get_FirstDistance(ICOGOSimpleMeas** FirstDistance) override {
    return tools_.GetSegment(voskSurveyCOGOFilletCurveRoleFirstDistance, FirstDistance);
  }
  HRESULT get_SecondDistance(ICOGOSimpleMeas** SecondDistance) override {
    return tools_.GetSegment(voskSurveyCOGOFilletCurveRoleSecondDistance, SecondDistance);
  }
  HRESULT get_FirstDirectionPoint(ISurveyPoint** FirstDirectionPoint) override {
    return tools_.GetPoint(voskSurveyCOGOFilletCurveRoleFirstPoint, FirstDirectionPoint);
  }
  HRESULT get_SecondDirectionPoint(ISurveyPoint** SecondDirectionPoint) override {
    return tools_.GetPoint(voskSurveyCOGOFilletCurveRoleSecondPoint, SecondDirectionPoint);
  }
  HRESULT get_FirstTangentPoint(ISurveyPoint** FirstTangentPoint) override {
    return tools_.GetPoint(voskSurveyCOGOFilletCurveRoleFirstTangentPoint, FirstTangentPoint);
  }
  HRESULT get_SecondTangentPoint(ISurveyPoint** SecondTangentPoint) override {
    return tools_.GetPoint(voskSurveyCOGOFilletCurveRoleSecondTangentPoint, SecondTangentPoint);
  }
  HRESULT get_CircleCenterPoint(ISurveyPoint** CircleCenterPoint) override {
    return tools_.GetPoint(voskSurveyCOGOFilletCurveRoleCircleCenterPoint, CircleCenterPoint);
  }

  struct Inputs {
    common::Ray first, second;
    double radius;
    bool withCentre;
  };
  // May come back empty, so test it before passing the Inputs on. Solve is static and can't turn
  // to tools_ for something missing.
  std::optional<Inputs> Gather();
  static Places Solve(const Inputs& inputs);
  bool FindTargets(Targets* targets);
};

}  // namespace linework
