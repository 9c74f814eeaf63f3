// The small window over the caller's that tells what a run does.
// Only the library has it: the kernel itself works without a screen.
#pragma once

#include <memory>

#include "netfit/text.h"

namespace netfit {

// Null when `parent` is no window.
std::unique_ptr<Progress> OpenProgress(uint32_t parent);

}  // namespace netfit
