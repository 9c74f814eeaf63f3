#pragma once

#include "os/paths.h"

namespace program {

// The map document that shows the sample's workspace as a plan; it stands beside it.
void DrawSampleMap(const os::Path& workspace);

}  // namespace program
