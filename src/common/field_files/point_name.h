// The names that field files may give to survey points.
#pragma once

#include <cstddef>

namespace common {

// As much as the name field of points takes. Longer names are refused: cut ones could unite two points.
inline constexpr std::size_t kLongestPointName = 32;

}  // namespace common
