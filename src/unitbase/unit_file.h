// Unit files (.srs) hold one unit each, little-endian:
//
//   u32 19611213 | the unit as it saves itself, see unit.h
#pragma once

#include "com/stream.h"
#include "idl/unitbase.h"
#include "os/paths.h"

namespace unitbase {

inline constexpr const char16_t* kUnitFileExtension = u".srs";

HRESULT ReadUnitFile(const os::Path& path, com::Ref<IUnitbase>* unit);  // any other file: E_FAIL
HRESULT WriteUnitFile(const os::Path& path, IPersistStream* unit);      // takes the place of a file there

// A new place in `folder` for a unit of this name: "Meter.srs", "Meter(1).srs", ... Empty: all are taken.
os::Path NewUnitFile(const os::Path& folder, std::u16string_view unitName);

}  // namespace unitbase
