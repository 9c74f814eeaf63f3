/*
 * Computes a point from its distances to two known points. Gather reads points, lengths and the
 * chosen side, and brings the lengths to grid scale; Solve intersects the two circles and takes
 * one of the places found.
 */
#include "linework/constructions/distance_intersection.h"

namespace linework {

HRESULT DistanceIntersection::get_Solution(voskSurveyCOGODistDistInterSolutionType* Solution) {
  if (!Solution) return E_POINTER;
  *Solution = static_cast<voskSurveyCOGODistDistInterSolutionType>(
      tools_.Option(voskSurveyCOGODistDistInterSolution, voskSurveyCOGODistDistInterRightSolution));
  return S_OK;
}

std::optional<DistanceIntersection::Inputs> DistanceIntersection::Gather() {
  com::Ref<ICOGOSimpleMeas> first, second;
  voskSurveyCOGODistDistInterSolutionType solution = voskSurveyCOGODistDistInterRightSolution;
  get_FirstDistance(first.Out());
  get_SecondDistance(second.Out());
  get_Solution(&solution);
  const auto firstPoint = tools_.PositionOf(voskSurveyCOGODistDistInterRoleFirstPoint);
  const auto secondPoint = tools_.PositionOf(voskSurveyCOGODistDistInterRoleSecondPoint);
  const auto firstLength = tools_.Measured(first, voskSurveyCOGOSimpleMeasLength, voskSurveyUOMLength);
  const auto secondLength = tools_.Measured(second, voskSurveyCOGOSimpleMeasLength, voskSurveyUOMLength);
  // All four values are needed; a single missing one means there is nothing to compute yet.
  if (!firstPoint || !secondPoint || !firstLength || !secondLength) return {};
  const double scale = tools_.Corrections().scale;
  // Filled by position, so the order must follow the fields of Inputs. A length of 100 at a scale
  // of 0.9996 goes in as 99.96. Any stored side other than right counts as left.
  return Inputs{*firstPoint, *firstLength * scale, *secondPoint, *secondLength * scale,
                solution == voskSurveyCOGODistDistInterRightSolution};
}

Places DistanceIntersection::Solve(const Inputs& inputs) {
  const auto found =
      common::IntersectCircles(inputs.first, inputs.firstDistance, inputs.second, inputs.secondDistance);
  if (found.empty()) return {};
  // The places come with the left one first and the right one last. If the circles only touch and
  // one place is found, first and last are the same, so either choice gives it.
  return {inputs.right ? found.back() : found.front()};
}

}  // namespace linework
