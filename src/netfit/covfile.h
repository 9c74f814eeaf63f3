// Covariance files of the adjusted coordinates.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Each returns false after a message when the file can't be written.
bool WriteFullCovariance(Run& run);      // all coordinates; one solution per unknown
bool WriteStationCovariances(Run& run);  // a block per station; needs NormalSystem::Invert

}  // namespace netfit
