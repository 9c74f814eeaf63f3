// What link runs are asked for, and the conflicts of the last one. Stored with the map document:
//
//   i16 version (1) | text path of the workspace | f64 tolerance, metres | i32 coincident vertices, too |
//   i32 zoom option | i32 zoom percent | i32 fixed scale | f64 relative scale | i32 number of conflicts |
//   for each: i32 type | i32 class | i32 feature | f64 x | f64 y | f64 z, NaN: none
#pragma once

#include <string>
#include <vector>

#include "com/stream.h"
#include "common/conflicts/conflict_list.h"

namespace linkwright {

// Feature vertices are known by their class, their feature, and their number; -1 in a feature that is a
// point, and of all that were stored.
struct VertexKey {
  int32_t featureClass = -1, feature = -1, vertex = -1;
  friend auto operator<=>(const VertexKey&, const VertexKey&) = default;
};

struct StoredConflict {
  int32_t type = 0;
  VertexKey key;
  double x = 0, y = 0, z = 0;
};

struct LinkSettings {
  std::u16string workspace;
  double tolerance = 3;
  bool coincident = false;
  common::ConflictZoomSettings zoom;
  std::vector<StoredConflict> conflicts;

  HRESULT Read(IStream* stream);  // a failure leaves all as it was
  HRESULT Write(IStream* stream) const;
};

}  // namespace linkwright
