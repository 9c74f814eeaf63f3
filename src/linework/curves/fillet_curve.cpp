/*
 * Rounds the corner between two directions with an arc of a given radius. Each side is stored as
 * two segments that meet in its tangent point, one from the known point and one from the circle's
 * centre. Gather reads them as two corrected rays and a radius, Solve fits the arc, and
 * FindTargets lists the points for the two tangent places and the centre in the order Solve uses.
 */
#include "linework/curves/fillet_curve.h"

namespace linework {

HRESULT FilletCurve::get_CreateCenterPoint(VARIANT_BOOL* CreateCenterPoint) {
  if (!CreateCenterPoint) return E_POINTER;
  // Anything stored other than VARIANT_TRUE means no centre is wanted.
  const int16_t stored = tools_.Option(voskSurveyCOGOFilletCurveCreateCenterPoint, VARIANT_FALSE);
  *CreateCenterPoint = stored == VARIANT_TRUE ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

// The distance is a radius, so it starts at the centre and not at the known point. The direction
// is stored first; if the distance then fails, the new direction stays.
HRESULT FilletCurve::SetFirstSegments(ICOGOSimpleMeas* Direction, ICOGOSimpleMeas* Distance) {
  RETURN_IF_FAILED(tools_.PutSegment(voskSurveyCOGOFilletCurveRoleFirstDirection, Direction,
                                     voskSurveyCOGOFilletCurveRoleFirstPoint,
                                     voskSurveyCOGOFilletCurveRoleFirstTangentPoint));
  return tools_.PutSegment(voskSurveyCOGOFilletCurveRoleFirstDistance, Distance,
                           voskSurveyCOGOFilletCurveRoleCircleCenterPoint,
                           voskSurveyCOGOFilletCurveRoleFirstTangentPoint);
}

// Uses the same centre role as the first side, since both radii belong to one circle.
HRESULT FilletCurve::SetSecondSegments(ICOGOSimpleMeas* Direction, ICOGOSimpleMeas* Distance) {
  RETURN_IF_FAILED(tools_.PutSegment(voskSurveyCOGOFilletCurveRoleSecondDirection, Direction,
                                     voskSurveyCOGOFilletCurveRoleSecondPoint,
                                     voskSurveyCOGOFilletCurveRoleSecondTangentPoint));
  return tools_.PutSegment(voskSurveyCOGOFilletCurveRoleSecondDistance, Distance,
                           voskSurveyCOGOFilletCurveRoleCircleCenterPoint,
                           voskSurveyCOGOFilletCurveRoleSecondTangentPoint);
}

// The second distance must be there, and changes nothing.
std::optional<FilletCurve::Inputs> FilletCurve::Gather() {
  com::Ref<ICOGOSimpleMeas> firstDirection, secondDirection, firstDistance, secondDistance;
  VARIANT_BOOL withCentre = VARIANT_FALSE;
  get_FirstDirection(firstDirection.Out());
  get_SecondDirection(secondDirection.Out());
  get_FirstDistance(firstDistance.Out());
  get_SecondDistance(secondDistance.Out());
  get_CreateCenterPoint(&withCentre);
  const auto first = tools_.PositionOf(voskSurveyCOGOFilletCurveRoleFirstPoint);
  const auto second = tools_.PositionOf(voskSurveyCOGOFilletCurveRoleSecondPoint);
  const auto firstAzimuth =
      tools_.Measured(firstDirection, voskSurveyCOGOSimpleMeasDir, voskSurveyUOMDirection);
  const auto secondAzimuth =
      tools_.Measured(secondDirection, voskSurveyCOGOSimpleMeasDir, voskSurveyUOMDirection);
  // The radius comes from the first distance.
  const auto radius = tools_.Measured(firstDistance, voskSurveyCOGOSimpleMeasLength, voskSurveyUOMLength);
  if (!first || !second || !firstAzimuth || !secondAzimuth || !radius ||
      !tools_.Measured(secondDistance, voskSurveyCOGOSimpleMeasLength, voskSurveyUOMLength)) {
    return {};
  }
  const common::GroundToGrid corrections = tools_.Corrections();
  // The same rotation is added to both directions, so the angle between them stays as measured.
  // The radius is a ground length: 20 at a scale of 0.9996 becomes 19.992.
  return Inputs{{*first, *firstAzimuth + corrections.rotation},
                {*second, *secondAzimuth + corrections.rotation},
                *radius * corrections.scale,
                withCentre != VARIANT_FALSE};
}

// For two lines at right angles and a radius of 5, the tangent points lie 5 from the corner and
// the centre about 7.071 from it. If no arc fits, the list is empty; an unwanted centre only
// leaves its own place empty.
Places FilletCurve::Solve(const Inputs& inputs) {
  const auto fillet = common::FitFillet(inputs.first, inputs.second, inputs.radius);
  if (!fillet) return {};
  return {fillet->first, fillet->second, inputs.withCentre ? std::optional(fillet->centre) : std::nullopt};
}

// Adds to the list, which therefore has to come in empty for the order to match Solve.
bool FilletCurve::FindTargets(Targets* targets) {
  VARIANT_BOOL withCentre = VARIANT_FALSE;
  get_CreateCenterPoint(&withCentre);
  // Each lookup has its own line so that all three run and the list gets three entries. Joined
  // directly with &&, a missing first point would leave it short and shift the rest.
  const bool first = SUCCEEDED(get_FirstTangentPoint(targets->emplace_back().Out()));
  const bool second = SUCCEEDED(get_SecondTangentPoint(targets->emplace_back().Out()));
  const bool centre = SUCCEEDED(get_CircleCenterPoint(targets->emplace_back().Out()));
  // Both tangent points are required; a missing centre point matters only if a centre is wanted.
  return first && second && (centre || !withCentre);
}

}  // namespace linework
