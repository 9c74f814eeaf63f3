// The unknowns that observations and known coordinates
// leave open, each with the observations that involve it.
#pragma once

#include <vector>

#include "netfit/state.h"

namespace netfit {

// Writes them to the run's report. `open` as FactoriseNormal returns them.
void ListDefects(const Run& run, const std::vector<uint32_t>& open);

}  // namespace netfit
