#pragma once

#include "os/paths.h"

namespace program {

// A new workspace with the survey of a village street, made by the installed packages, and beside it the map
// document that shows it. The workspace appears when it is complete.
void CreateSample(const os::Path& file);

}  // namespace program
