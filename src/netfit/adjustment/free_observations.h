// Stations that hang on a single record: computed from it after the network, on which they have no influence.
//
// The record fixes its station exactly, so the station follows from as many equations as it has coordinates.
// They are those of the network, set up for the two stations alone; the precision of the network's part comes
// from its cofactors.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Fills `results` of the free stations. A record that doesn't do leaves its station without a result and a
// message.
void AdjustFreeObservations(Run& run);

}  // namespace netfit
