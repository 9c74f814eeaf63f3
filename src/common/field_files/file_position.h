#pragma once

#include <array>
#include <optional>

namespace common {

struct FileLength {
  double value = 0, metres = 0;  // metres of a unit; 0: the file doesn't tell
  bool operator==(const FileLength&) const = default;
};
using FilePosition = std::array<std::optional<FileLength>, 3>;  // easting, northing, height

}  // namespace common
