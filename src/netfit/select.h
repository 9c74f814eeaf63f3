// Which stations and observations take part in an adjustment.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Switches off what refers to a station that doesn't take part.
void DeselectObservations(Run& run);
// Takes out the stations that no used observation reaches.
void DeselectStations(Run& run);
// Sets stations aside that hang on a single record, with that record; not in a design.
void FilterFreeObservations(Run& run);

}  // namespace netfit
