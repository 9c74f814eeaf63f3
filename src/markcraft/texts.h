/*
 * Gives a module string resource as a string of its own.
 */
#pragma once

#include <string>

#include "markcraft/resource_ids.h"
#include "os/resources.h"

namespace markcraft {

inline std::u16string TextOf(int id) { return std::u16string(os::ModuleResources().String(id)); }

}  // namespace markcraft
