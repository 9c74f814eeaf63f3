// Observations of the same quantity against each other.
//
// Method: all pairs of a group are tested with the critical value of the w-test. The observation that
// disagrees with the fewest others is the reference for the errors listed. When all disagree alike, none can
// be blamed. Directions share the unknown orientation of their set: across sets, the differences of two sets
// on their common targets are compared.
#pragma once

#include "netfit/checks/observation_table.h"

namespace netfit {

// Adds the groups with a disagreement, each kind under its title.
void CheckRepeatedObservations(const Run& run, ObservationTable& table);

}  // namespace netfit
