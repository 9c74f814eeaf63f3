// Unit files (.srs) hold one unit each, little-endian:
//
//   u32 19611213 | the unit as it saves itself, see unit.h
#pragma once

#include "com/stream.h"
#include "idl/unitbase.h"
#include "os/paths.h"

namespace unitbase {

HRESULT ReadUnitFile(const os::Path& path, com::Ref<IUnitbase>* unit);  // any other file: E_FAIL
HRESULT WriteUnitFile(const os::Path& path, IPersistStream* unit);      // takes the place of a file there

}  // namespace unitbase
