/*
 * Computes the end of an arc, and its centre on request, from a start point, a reference
 * direction, a side and two sizes. The setters file segments and angles under roles, and
 * GetParameter finds out which kind each of the two parameters is. Gather collects the values,
 * Solve places the arc, FindTargets names the points that receive it in the same order, and Finish
 * gives the measured segments their shape.
 */
#pragma once

#include "linework/construction.h"
#include "linework/resource_ids.h"

namespace linework {

// The end of an arc from a known point, and its centre if wanted. The corrections of the survey don't count:
// what describes a curve is taken as it is.
class CircularCurve final : public Construction<CircularCurve, ICOGOCircularCurve> {
 public:
  static constexpr int kName = IDS_NAME_CURVE;
  // The start is the only known point. There is no fixed list of results beside it, since the
  // centre is optional; FindTargets supplies them.
  static constexpr int32_t kSources[] = {voskSurveyCOGOCircularCurveRoleFromPoint};
  static constexpr HRESULT kUnsolved = E_COGO_INCOMPLETE;

  HRESULT put_CreateCenterPoint(VARIANT_BOOL CreateCenterPoint) override {
    return tools_.PutOption(voskSurveyCOGOCircularCurveCreateCenterPoint, CreateCenterPoint);
  }
  HRESULT get_CreateCenterPoint(VARIANT_BOOL* CreateCenterPoint) override;
  HRESULT put_Solution(voskSurveyCOGOCircularCurveSolutionType Solution) override {
    return tools_.PutOption(voskSurveyCOGOCircularCurveSolutionField, Solution);
  }
  HRESULT get_Solution(voskSurveyCOGOCircularCurveSolutionType* Solution) override;
  // Type is both the meaning of the direction and the role it is stored under.
  HRESULT SetReferenceDirection(voskSurveyCOGOCircularCurveRefDirType Type,
                                ICOGOSimpleMeas* Segment) override;
  HRESULT GetReferenceDirection(voskSurveyCOGOCircularCurveRefDirType* Type,
                                ICOGOSimpleMeas** Segment) override;
  // ParamType says whether this is the first or second parameter; any other number is refused with
  // E_INVALIDARG. The kind comes from the method called.
  HRESULT SetChord(voskSurveyCOGOCircularCurveParamsType ParamType, ICOGOSimpleMeas* Segment) override;
  HRESULT SetArc(voskSurveyCOGOCircularCurveParamsType ParamType, ICOGOSimpleMeas* Segment) override;
  HRESULT SetRadius(voskSurveyCOGOCircularCurveParamsType ParamType, ICOGOSimpleMeas* Segment) override;
  HRESULT get_Chord(ICOGOSimpleMeas** Chord) override;
  HRESULT get_Arc(ICOGOSimpleMeas** Arc) override;
  HRESULT get_Radius(ICOGOSimpleMeas** Radius) override;
  // With Half the angle counts as half of the one at the centre. The start and result points are
  // taken from the ends of its legs.
  HRESULT SetCenterAngle(voskSurveyCOGOCircularCurveParamsType ParamType, ICOGOCompositeMeas* Angle,
                         VARIANT_BOOL Half) override;
  HRESULT get_CenterAngle(ICOGOCompositeMeas** CenterAngle) override;
  HRESULT GetParameter(voskSurveyCOGOCircularCurveParamsType ParamType,
                       voskSurveyCOGOCircularCurveRoleType* Role, ISurveyObject** Object) override;
  HRESULT get_FromPoint(ISurveyPoint** FromPoint) override {
    return tools_.GetPoint(voskSurveyCOGOCircularCurveRoleFromPoint, FromPoint);
  }
  HRESULT get_ResultPoint(ISurveyPoint** ResultPoint) override {
    return tools_.GetPoint(voskSurveyCOGOCircularCurveRoleResultPoint, ResultPoint);
  }
  // Set by the caller, unlike the start and the end, which also come in with the segments.
  HRESULT SetCenterPoint(ISurveyPoint* Point) override {
    return tools_.PutPoint(voskSurveyCOGOCircularCurveRoleCenterPoint, Point);
  }
  HRESULT get_CenterPoint(ISurveyPoint** CenterPoint) override {
    return tools_.GetPoint(voskSurveyCOGOCircularCurveRoleCenterPoint, CenterPoint);
  }

  HRESULT CheckState(int32_t StateMask, int32_t* State) override;

  // A size and its value belong together: 5 as a radius and 5 as a chord are different curves.
  struct Parameter {
    common::ArcSize size;
    double value;
  };
  // azimuth has no meaning without reference, which says whether it is the direction of the
  // tangent, the chord or the centre.
  struct Inputs {
    Vec from;
    common::ArcReference reference;
    double azimuth;
    Parameter first, second;
    bool right, withCentre;
  };
  std::optional<Inputs> Gather();
  static Places Solve(const Inputs& inputs);
  // True as soon as the end point is there.
  bool FindTargets(Targets* targets);  // the centre may be missing
  void Finish(const Inputs& inputs);

 private:
  // endRole is the role of the point the segment ends in, or 0 if that end has none.
  HRESULT PutParameter(int32_t parameter, int32_t role, ICOGOSimpleMeas* segment, int32_t endRole);
  HRESULT GetOfBoth(int32_t role, ICOGOSimpleMeas** segment);
  std::optional<Parameter> GatherParameter(voskSurveyCOGOCircularCurveParamsType parameter);
};

// As its values have it. Nothing: the computation is no circular curve, or has no solution.
std::optional<common::ArcPlace> ArcOf(IComputation* computation);

}  // namespace linework
