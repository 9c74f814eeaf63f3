#pragma once

#include "stationcraft/tool/station_session.h"

namespace stationcraft {

// A point with a given coordinate that is sighted without being marked as known gets a second one. Their mean
// counts then, and a given one without accuracy has no weight in it. The status bar tells of the point that
// has moved most.
void TellOfMovedPoint(StationSession* session);

}  // namespace stationcraft
