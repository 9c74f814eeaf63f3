/*
 * Places a point where a direction from one known point meets a circle around another. Since there
 * can be two such places, a stored option chooses between them. Gather brings that choice together
 * with the corrected measurements, and Solve applies it to the places found.
 */
#include "linework/constructions/direction_distance_intersection.h"

namespace linework {

HRESULT DirectionDistanceIntersection::get_Solution(voskSurveyCOGODirDistInterSolutionType* Solution) {
  if (!Solution) return E_POINTER;
  *Solution = static_cast<voskSurveyCOGODirDistInterSolutionType>(
      tools_.Option(voskSurveyCOGODirDistInterSolution, voskSurveyCOGODirDistInterFirstSolution));
  return S_OK;
}

std::optional<DirectionDistanceIntersection::Inputs> DirectionDistanceIntersection::Gather() {
  com::Ref<ICOGOSimpleMeas> direction, distance;
  voskSurveyCOGODirDistInterSolutionType solution = voskSurveyCOGODirDistInterFirstSolution;
  get_Direction(direction.Out());
  get_Distance(distance.Out());
  // The result needs no check: the option falls back to the first solution if none can be read.
  get_Solution(&solution);
  const auto from = tools_.PositionOf(voskSurveyCOGODirDistInterRoleDirectionPoint);
  const auto centre = tools_.PositionOf(voskSurveyCOGODirDistInterRoleDistancePoint);
  const auto azimuth = tools_.Measured(direction, voskSurveyCOGOSimpleMeasDir, voskSurveyUOMDirection);
  const auto length = tools_.Measured(distance, voskSurveyCOGOSimpleMeasLength, voskSurveyUOMLength);
  if (!from || !centre || !azimuth || !length) return {};
  const common::GroundToGrid corrections = tools_.Corrections();
  return Inputs{{*from, *azimuth + corrections.rotation},
                *centre,
                *length * corrections.scale,
                solution == voskSurveyCOGODirDistInterSecondSolution};
}

Places DirectionDistanceIntersection::Solve(const Inputs& inputs) {
  const auto found = common::IntersectCircle(inputs.direction, inputs.centre, inputs.distance);
  // No intersection means no solution; front and back below also need at least one place.
  if (found.empty()) return {};
  // If just one place is found, front and back are the same, so either choice gives it.
  return {inputs.second ? found.back() : found.front()};
}

}  // namespace linework
