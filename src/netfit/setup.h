// Taking over what the caller hands over, and the checks of it at the start of every run.
#pragma once

#include "netfit/state.h"

namespace netfit {

void TakeSettings(Setup& setup, Adjora::_SETTINGS& settings);
// Null arrays count as empty: the runs say so.
void TakeStations(Setup& setup, Adjora::_STATION* stations, unsigned count);
void TakeObservations(Setup& setup, Adjora::_OBSERVATION* observations, unsigned count);

// Finds what would lead the computation astray: numbers out of range, unknown codes, values that are none.
// Writes a line that names the setting, station or record. Approximate coordinates need no coordinates of
// unknown stations, the adjustment of a plan no readings.
bool CheckInput(Run& run, bool needsCoordinates, bool needsReadings);

// Reports every record in use that observes a station from itself.
bool CheckStationsDiffer(const Run& run, std::string_view routine);

// Which kind of network this is, from the map projection (there is none), the ellipsoid and the kinds of
// stations and observations: fills `configuration` and `surface`. False when they don't fit together.
bool ClassifyNetwork(Run& run);

}  // namespace netfit
