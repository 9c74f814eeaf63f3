// Displays prepare what they draw with: pictures of markers, fonts. They do so again when this count has
// moved since, which every change of any symbol or colour does.
#pragma once

#include <cstdint>

namespace map {

extern uint32_t symbolChanges;

}  // namespace map
