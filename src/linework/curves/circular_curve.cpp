/*
 * Stores what describes an arc and computes its end and centre from it. Two parameters, each a
 * chord, arc, radius, angle or half angle, are filed under a role that tells both the kind and
 * which of the two it is. GetParameter searches these roles, GatherParameter turns the hit into a
 * size and a value, and Gather adds the start, the reference direction and the side. Solve and
 * Finish both get the arc from ArcOf, so the points and the drawn shape rest on the same
 * computation.
 */
#include "linework/curves/circular_curve.h"

namespace linework {

namespace {

// Roles of the second parameter.
constexpr int32_t kSecond =
    voskSurveyCOGOCircularCurveRoleChordParam2 - voskSurveyCOGOCircularCurveRoleChordParam1;

// Ties a stored role to the size it gives and to the way it is stored: angles are composite
// measurements, the rest simple segments.
struct Kind {
  int32_t role;  // of the first parameter
  common::ArcSize size;
  bool isAngle;
};
// The order is also the search order of GetParameter: if a parameter is stored as more than one
// kind, the earlier entry wins. A new kind needs its second role exactly kSecond above its first.
constexpr Kind kKinds[] = {
    {voskSurveyCOGOCircularCurveRoleChordParam1, common::ArcSize::kChord, false},
    {voskSurveyCOGOCircularCurveRoleArcParam1, common::ArcSize::kArc, false},
    {voskSurveyCOGOCircularCurveRoleRadiusParam1, common::ArcSize::kRadius, false},
    {voskSurveyCOGOCircularCurveRoleCenterAngleParam1, common::ArcSize::kAngle, true},
    {voskSurveyCOGOCircularCurveRoleHalfCenterAngleParam1, common::ArcSize::kHalfAngle, true},
};

// Undoes RoleOf: a chord's role and that role plus kSecond both lead to the chord entry. Null for
// a role that belongs to no parameter.
const Kind* KindOf(int32_t role) {
  for (const Kind& kind : kKinds) {
    if (role == kind.role || role == kind.role + kSecond) return &kind;
  }
  return nullptr;
}

bool IsParameter(int32_t parameter) {
  return parameter == voskSurveyCOGOCircularCurveParam1 || parameter == voskSurveyCOGOCircularCurveParam2;
}

int32_t RoleOf(int32_t parameter, int32_t role) {
  return parameter == voskSurveyCOGOCircularCurveParam2 ? role + kSecond : role;
}

// Two sizes fix the circle and the arc's extent, and only then can the arc be placed. A chord of
// 10 with a radius of 5 is half a circle with an arc of about 15.708, while no circle of radius 5
// has a chord of 12. Gives nothing if the sizes can't be found.
std::optional<common::ArcPlace> ArcOf(const CircularCurve::Inputs& inputs) {
  const auto sizes =
      common::FindArcSizes(inputs.first.size, inputs.first.value, inputs.second.size, inputs.second.value);
  if (!sizes) return {};
  return common::PlaceArc(inputs.from, inputs.reference, inputs.azimuth, *sizes, inputs.right);
}

}  // namespace

// ---- options

HRESULT CircularCurve::get_CreateCenterPoint(VARIANT_BOOL* CreateCenterPoint) {
  if (!CreateCenterPoint) return E_POINTER;
  // A stored value other than VARIANT_TRUE counts as not wanted.
  const int16_t stored = tools_.Option(voskSurveyCOGOCircularCurveCreateCenterPoint, VARIANT_FALSE);
  *CreateCenterPoint = stored == VARIANT_TRUE ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

HRESULT CircularCurve::get_Solution(voskSurveyCOGOCircularCurveSolutionType* Solution) {
  if (!Solution) return E_POINTER;
  *Solution = static_cast<voskSurveyCOGOCircularCurveSolutionType>(
      tools_.Option(voskSurveyCOGOCircularCurveSolutionField, voskSurveyCOGOCircularCurveLeftSolution));
  return S_OK;
}

// ---- inputs

HRESULT CircularCurve::SetReferenceDirection(voskSurveyCOGOCircularCurveRefDirType Type,
                                             ICOGOSimpleMeas* Segment) {
  // The type itself serves as the role number, so its values must not collide with other roles.
  // Only the start is tied to a point role here.
  return tools_.PutSegment(Type, Segment, voskSurveyCOGOCircularCurveRoleFromPoint);
}

// Tries tangent, chord and centre in this order and stops at the first one present. With none it
// returns S_OK and a Type of 0, so callers must look at Type and not only at the result.
HRESULT CircularCurve::GetReferenceDirection(voskSurveyCOGOCircularCurveRefDirType* Type,
                                             ICOGOSimpleMeas** Segment) {
  if (!Type || !Segment) return E_POINTER;
  *Type = static_cast<voskSurveyCOGOCircularCurveRefDirType>(0);
  for (const auto type : {voskSurveyCOGOCircularCurveRefDirTangent, voskSurveyCOGOCircularCurveRefDirChord,
                          voskSurveyCOGOCircularCurveRefDirCenter}) {
    const HRESULT found = tools_.GetSegment(type, Segment);
    if (SUCCEEDED(found)) *Type = type;
    // A failure that may pass doesn't prove that this type is absent. Going on could report
    // another type, or none, so the search ends with the error.
    if (SUCCEEDED(found) || common::MayBeReadLater(found)) return found;
  }
  return S_OK;
}

HRESULT CircularCurve::PutParameter(int32_t parameter, int32_t role, ICOGOSimpleMeas* segment,
                                    int32_t endRole) {
  // Refused before the role is formed, since RoleOf would take any unknown number for the first
  // parameter.
  if (!IsParameter(parameter)) return E_INVALIDARG;
  return tools_.PutSegment(RoleOf(parameter, role), segment, voskSurveyCOGOCircularCurveRoleFromPoint,
                           endRole);
}

HRESULT CircularCurve::SetChord(voskSurveyCOGOCircularCurveParamsType ParamType, ICOGOSimpleMeas* Segment) {
  return PutParameter(ParamType, voskSurveyCOGOCircularCurveRoleChordParam1, Segment,
                      voskSurveyCOGOCircularCurveRoleResultPoint);
}
HRESULT CircularCurve::SetArc(voskSurveyCOGOCircularCurveParamsType ParamType, ICOGOSimpleMeas* Segment) {
  return PutParameter(ParamType, voskSurveyCOGOCircularCurveRoleArcParam1, Segment,
                      voskSurveyCOGOCircularCurveRoleResultPoint);
}
HRESULT CircularCurve::SetRadius(voskSurveyCOGOCircularCurveParamsType ParamType, ICOGOSimpleMeas* Segment) {
  // A radius doesn't end at the arc's end, so 0 is passed in place of the result role.
  return PutParameter(ParamType, voskSurveyCOGOCircularCurveRoleRadiusParam1, Segment, 0);
}

// A chord, arc or radius may be stored as either parameter, and the caller doesn't say which. The
// first parameter wins if both hold one. A null output pointer is reported at once, as a second
// try can't help.
HRESULT CircularCurve::GetOfBoth(int32_t role, ICOGOSimpleMeas** segment) {
  const HRESULT first = tools_.GetSegment(role, segment);
  return SUCCEEDED(first) || first == E_POINTER ? first : tools_.GetSegment(role + kSecond, segment);
}
HRESULT CircularCurve::get_Chord(ICOGOSimpleMeas** Chord) {
  return GetOfBoth(voskSurveyCOGOCircularCurveRoleChordParam1, Chord);
}
HRESULT CircularCurve::get_Arc(ICOGOSimpleMeas** Arc) {
  return GetOfBoth(voskSurveyCOGOCircularCurveRoleArcParam1, Arc);
}
HRESULT CircularCurve::get_Radius(ICOGOSimpleMeas** Radius) {
  return GetOfBoth(voskSurveyCOGOCircularCurveRoleRadiusParam1, Radius);
}

// The angle's legs lead from the centre to the from point and to the result.
HRESULT CircularCurve::SetCenterAngle(voskSurveyCOGOCircularCurveParamsType ParamType,
                                      ICOGOCompositeMeas* Angle, VARIANT_BOOL Half) {
  com::Ref<ICOGOSimpleMeas> first, second;
  com::Ref<ISurveyPoint> from, result;
  // Both checks, of the parameter and of the legs, come before any write, so a refused angle
  // leaves the stored one as it was. A null Angle passes nulls on for the same roles.
  if (!IsParameter(ParamType)) return E_INVALIDARG;
  if (Angle) {
    Angle->get_FirstSegment(first.Out());
    Angle->get_SecondSegment(second.Out());
    if (!first || !second) return E_INVALIDARG;
    first->get_SecondPoint(from.Out());
    second->get_SecondPoint(result.Out());
  }
  // Only VARIANT_TRUE selects the half angle; any other value means the full one.
  const int32_t role = Half == VARIANT_TRUE ? voskSurveyCOGOCircularCurveRoleHalfCenterAngleParam1
                                            : voskSurveyCOGOCircularCurveRoleCenterAngleParam1;
  RETURN_IF_FAILED(tools_.PutComposite(RoleOf(ParamType, role), Angle));
  // The leg roles are the same for both parameters and for full and half angles, so there is one
  // pair of legs per curve.
  RETURN_IF_FAILED(tools_.PutSegment(voskSurveyCOGOCircularCurveRoleRadiusSegment1, first));
  RETURN_IF_FAILED(tools_.PutSegment(voskSurveyCOGOCircularCurveRoleRadiusSegment2, second));
  tools_.PutPoint(voskSurveyCOGOCircularCurveRoleFromPoint, from);
  tools_.PutPoint(voskSurveyCOGOCircularCurveRoleResultPoint, result);
  return S_OK;
}

// Looks for full angles only. A half angle is found through GetParameter, whose role tells the two
// apart.
HRESULT CircularCurve::get_CenterAngle(ICOGOCompositeMeas** CenterAngle) {
  const HRESULT first = tools_.GetComposite(voskSurveyCOGOCircularCurveRoleCenterAngleParam1, CenterAngle);
  if (SUCCEEDED(first) || first == E_POINTER) return first;
  return tools_.GetComposite(voskSurveyCOGOCircularCurveRoleCenterAngleParam2, CenterAngle);
}

// Answers S_OK with role 0 and a null object when the parameter isn't set or its number is
// unknown. Both outputs are written before the search, so they are defined even if it ends with an
// error.
HRESULT CircularCurve::GetParameter(voskSurveyCOGOCircularCurveParamsType ParamType,
                                    voskSurveyCOGOCircularCurveRoleType* Role, ISurveyObject** Object) {
  if (!Role || !Object) return E_POINTER;
  *Role = static_cast<voskSurveyCOGOCircularCurveRoleType>(0);
  *Object = nullptr;
  if (!IsParameter(ParamType)) return S_OK;
  for (const Kind& kind : kKinds) {
    // Declared inside the loop, so each try starts with empty references.
    com::Ref<ICOGOSimpleMeas> segment;
    com::Ref<ICOGOCompositeMeas> angle;
    const int32_t role = RoleOf(ParamType, kind.role);
    const HRESULT found =
        kind.isAngle ? tools_.GetComposite(role, angle.Out()) : tools_.GetSegment(role, segment.Out());
    // Must come before the next line, which takes other failures to mean that this kind isn't
    // stored.
    if (common::MayBeReadLater(found)) return found;
    if (FAILED(found)) continue;
    *Role = static_cast<voskSurveyCOGOCircularCurveRoleType>(role);
    return (kind.isAngle ? angle.As<ISurveyObject>() : segment.As<ISurveyObject>()).CopyTo(Object);
  }
  return S_OK;
}

// ---- computing

std::optional<CircularCurve::Parameter> CircularCurve::GatherParameter(
    voskSurveyCOGOCircularCurveParamsType parameter) {
  voskSurveyCOGOCircularCurveRoleType role;
  com::Ref<ISurveyObject> object;
  // The result can go unchecked: role is set to 0 in any case where nothing is found, and KindOf
  // then has no entry to offer.
  GetParameter(parameter, &role, object.Out());
  const Kind* kind = KindOf(role);
  if (!kind) return {};
  const auto value = kind->isAngle
                         ? tools_.Measured(object, voskSurveyCOGOCompositeMeasAngle, voskSurveyUOMAngle)
                         : tools_.Measured(object, voskSurveyCOGOSimpleMeasLength, voskSurveyUOMLength);
  // A half angle isn't doubled here; its size says how the value is meant. 30 degrees as a half
  // angle describes the same arc as 60 as a full one.
  return value ? std::optional(Parameter{kind->size, *value}) : std::nullopt;
}

std::optional<CircularCurve::Inputs> CircularCurve::Gather() {
  voskSurveyCOGOCircularCurveRefDirType type;
  voskSurveyCOGOCircularCurveSolutionType solution;
  VARIANT_BOOL withCentre = VARIANT_FALSE;
  com::Ref<ICOGOSimpleMeas> reference;
  // Sets type in every case, to 0 without a reference, so the variable needs no value of its own.
  GetReferenceDirection(&type, reference.Out());
  get_Solution(&solution);
  get_CreateCenterPoint(&withCentre);
  const auto from = tools_.PositionOf(voskSurveyCOGOCircularCurveRoleFromPoint);
  const auto azimuth = tools_.Measured(reference, voskSurveyCOGOSimpleMeasDir, voskSurveyUOMDirection);
  const auto first = GatherParameter(voskSurveyCOGOCircularCurveParam1);
  const auto second = GatherParameter(voskSurveyCOGOCircularCurveParam2);
  if (!from || !azimuth || !first || !second) return {};
  // Filled by position, and the two flags at the end could be exchanged without a compiler error.
  // The cast needs the reference types and common::ArcReference to keep equal numbers.
  return Inputs{*from,
                static_cast<common::ArcReference>(type),
                *azimuth,
                *first,
                *second,
                solution == voskSurveyCOGOCircularCurveRightSolution,
                withCentre != VARIANT_FALSE};
}

Places CircularCurve::Solve(const Inputs& inputs) {
  const auto arc = ArcOf(inputs);
  if (!arc) return {};
  // The order, end and then centre, is that of FindTargets. An unwanted centre leaves an empty
  // place, so the list keeps its length of two.
  return {arc->end, inputs.withCentre ? std::optional(arc->centre) : std::nullopt};
}

// A centre that is wanted but has no point stops nothing; people see that it is missing.
HRESULT CircularCurve::CheckState(int32_t StateMask, int32_t* State) {
  VARIANT_BOOL withCentre = VARIANT_FALSE;
  Targets targets;
  // The base sets the state first, since the test below only adds a bit to it.
  const HRESULT checked = Construction::CheckState(StateMask, State);
  RETURN_IF_FAILED(checked);
  get_CreateCenterPoint(&withCentre);
  if (!(StateMask & voskSurveyComputationStateIncomplete) || !withCentre) return checked;
  FindTargets(&targets);
  // The last target is the centre. FindTargets also empties it when it is merged with the end, so
  // a wanted centre that shares the end's point is reported as incomplete too.
  if (!targets.back()) *State |= voskSurveyComputationStateIncomplete;
  return checked;
}

// When both have been merged into one point, it is the arc's end: it can't lie in two places.
bool CircularCurve::FindTargets(Targets* targets) {
  com::Ref<ISurveyPoint> end, centre;
  const bool found = SUCCEEDED(get_ResultPoint(end.Out()));
  get_CenterPoint(centre.Out());
  if (common::IsSameSurveyObject(centre, end)) centre.Reset();
  *targets = {end, centre};
  return found;
}

// An arc length is drawn as the arc, the other parameters as straight lines.
void CircularCurve::Finish(const Inputs& inputs) {
  for (const auto parameter : {voskSurveyCOGOCircularCurveParam1, voskSurveyCOGOCircularCurveParam2}) {
    voskSurveyCOGOCircularCurveRoleType role;
    com::Ref<ISurveyObject> object;
    com::Ref<ICOGOSimpleMeas> leg;
    GetParameter(parameter, &role, object.Out());
    const Kind* kind = KindOf(role);
    // An angle is a composite and has no line of its own to shape, so its first leg stands in for
    // it.
    if (const auto angle = object.As<ICOGOCompositeMeas>();
        angle && SUCCEEDED(angle->get_FirstSegment(leg.Out()))) {
      object = leg.As<ISurveyObject>();
    }
    const bool isArc = kind && kind->size == common::ArcSize::kArc;
    // Segments that aren't arc lengths are given no shape, which is how they stay straight. The
    // arc is computed only for an arc length.
    tools_.StoreArcShape(object, isArc ? ArcOf(inputs) : std::nullopt);
  }
}

std::optional<common::ArcPlace> ArcOf(IComputation* computation) {
  // Holds the reference for as long as the plain pointer taken from it is in use. The cast then
  // asks for this very class, so another object with the same interface gives nothing.
  const auto face = com::Query<ICOGOCircularCurve>(computation);
  auto* const curve = dynamic_cast<CircularCurve*>(face.get());
  const auto inputs = curve ? curve->Gather() : std::nullopt;
  return inputs ? ArcOf(*inputs) : std::nullopt;
}

}  // namespace linework
