#pragma once

#include "idl/host_workspace.h"

namespace host {

// The village's points, measurements and computed computations in a dataset of all installed packages, and
// its houses, roads and trees as features that are drawn through these points.
void SurveyVillage(IHostWorkspace* workspace);

}  // namespace host
