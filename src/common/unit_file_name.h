// What files are called that hold a unit each.
#pragma once

#include <string_view>

#include "os/paths.h"

namespace common {

inline constexpr const char16_t* kUnitFileExtension = u".srs";

// A new place in `folder` for a unit of this name: "Meter.srs", "Meter(1).srs", ... Empty: all are taken.
os::Path NewUnitFile(const os::Path& folder, std::u16string_view unitName);

}  // namespace common
