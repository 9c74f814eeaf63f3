#pragma once

#include "ui/types.h"

namespace ui {

// Sent to each window around the one that has got the focus, from the inside out; to a top-level window also
// when it has it itself.
inline constexpr UINT kFocusMoved = 0x0361;

}  // namespace ui
