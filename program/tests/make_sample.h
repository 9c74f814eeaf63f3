#pragma once

#include <cstdlib>

#include "os/paths.h"

namespace program {

// The village and its map. The map editor makes it; without a display it lists it, and goes.
inline bool MakeSample(const os::Path& file) {
  return std::system(("env -u DISPLAY -u WAYLAND_DISPLAY " BENCHWISE " '" + file.Native() + "' > /dev/null")
                         .c_str()) == 0;
}

}  // namespace program
