/*
 * Turns one segment's direction and length into a position relative to a known point. The setter
 * links the segment and its end points, Gather corrects the measured values for the grid, and
 * Solve needs nothing but those.
 */
#include "linework/constructions/direction_distance.h"

namespace linework {

HRESULT DirectionDistance::put_DirectionDistance(ICOGOSimpleMeas* DirectionDistance) {
  // A segment without this interface is turned away before any relation changes.
  if (!com::Query<ISimpleMeasurement>(DirectionDistance)) return E_INVALIDARG;
  return tools_.PutSegment(voskSurveyCOGODirDistRoleSegment, DirectionDistance,
                           voskSurveyCOGODirDistRoleFromPoint, voskSurveyCOGODirDistRoleResultPoint);
}

std::optional<DirectionDistance::Inputs> DirectionDistance::Gather() {
  com::Ref<ICOGOSimpleMeas> segment;
  get_DirectionDistance(segment.Out());
  const auto from = tools_.PositionOf(voskSurveyCOGODirDistRoleFromPoint);
  const auto direction = tools_.Measured(segment, voskSurveyCOGOSimpleMeasDir, voskSurveyUOMDirection);
  const auto length = tools_.Measured(segment, voskSurveyCOGOSimpleMeasLength, voskSurveyUOMLength);
  if (!from || !direction || !length) return {};
  const common::GroundToGrid corrections = tools_.Corrections();
  // Both corrections are made here, so Solve works in the grid: a length of 100 at a scale of
  // 0.9998 becomes 99.98.
  return Inputs{*from, *direction + corrections.rotation, *length * corrections.scale};
}

Places DirectionDistance::Solve(const Inputs& inputs) {
  return {common::Polar(inputs.from, inputs.azimuth, inputs.distance)};
}

}  // namespace linework
