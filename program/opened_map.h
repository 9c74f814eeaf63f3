// The map with which the editor opens a file.
#pragma once

#include "host/map_window/map_editor.h"
#include "os/paths.h"

namespace program {

// Starts the editor on a map document or a workspace. A document of the same name beside a workspace says how
// it is shown; without one all surveys and feature classes are.
void OpenIn(host::MapEditor& editor, const os::Path& file);

}  // namespace program
