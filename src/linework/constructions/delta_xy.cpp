/*
 * Reads a known position and two lengths of one segment, and scales the lengths into the offset
 * that Solve adds.
 */
#include "linework/constructions/delta_xy.h"

namespace linework {

std::optional<DeltaXY::Inputs> DeltaXY::Gather() {
  com::Ref<ICOGOSimpleMeas> segment;
  get_DeltaXY(segment.Out());
  const auto from = tools_.PositionOf(voskSurveyCOGODeltaXYRoleFromPoint);
  const auto dx = tools_.Measured(segment, voskSurveyCOGOSimpleMeasLength, voskSurveyUOMLength);
  const auto dy = tools_.Measured(segment, voskSurveyCOGOSimpleMeasOrthoOffset, voskSurveyUOMLength);
  if (!from || !dx || !dy) return {};
  // One scale serves both parts: 100 and 50 at 0.5 become 50 and 25.
  return Inputs{*from, Vec{*dx, *dy} * tools_.Corrections().scale};
}

}  // namespace linework
