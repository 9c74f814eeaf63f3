#pragma once

#include "idl/host_workspace.h"

namespace program {

// The village's points, measurements and computed computations in a dataset of all installed packages, and
// its houses, roads and trees as features that run through these points and are linked to them.
void SurveyVillage(IHostWorkspace* workspace);

}  // namespace program
