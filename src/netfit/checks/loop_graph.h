// Independent loops of a network, short ones first.
//
// Method: what lies on no loop is taken out, stations between two others are joined through. Then the
// shortest loop is sought through each connection that no loop runs through yet, then through those with a
// single loop; where that isn't enough, connections are added one after another and each closes a loop with
// those before it. Two loops through the same junctions count as one.
#pragma once

#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

namespace netfit {

// Stations are numbered from 1 to `stations`; connections may be given
// repeatedly and in both directions. The loops are their stations in running
// order, each once. `found` is told the number of loops so far and in all.
std::vector<std::vector<uint32_t>> FindLoops(uint32_t stations,
                                             const std::vector<std::pair<uint32_t, uint32_t>>& connections,
                                             const std::function<void(size_t, size_t)>& found = {});

}  // namespace netfit
