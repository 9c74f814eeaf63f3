#pragma once

#include <string_view>

namespace setupaid {

std::u16string_view Architecture();  // "Intel", "Mips", "Alpha", "PowerPC", "Unknown"

}  // namespace setupaid
