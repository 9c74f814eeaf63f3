#pragma once

#include "stationcraft/tool/station_session.h"

namespace stationcraft {

// A point with a given or constructed coordinate that this computation places, too, gets a second one: a
// sight without its mark, a free station, what an adjustment doesn't hold. Their mean counts then, and a
// given one without accuracy has no weight in it. So does one that was measured in another computation; that
// is told when both can't be the same point. The status bar tells of the point that has moved most.
void TellOfMovedPoint(StationSession* session);

}  // namespace stationcraft
