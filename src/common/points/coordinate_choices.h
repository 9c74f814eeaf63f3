// What people have chosen for coordinates that are taken away, as by a failed compute: to leave one out of
// the mean, to have it current whatever else there is, or to keep it off the map. It waits until they are
// back.
#pragma once

#include <functional>
#include <map>
#include <span>

#include "com/stream.h"
#include "idl/markwork.h"

namespace common {

// Those of one computation. `result` tells its coordinates of one point apart.
class CoordinateChoices {
 public:
  // Before the point's coordinate is deleted.
  void Keep(ISurveyObject* point, ISurveyObject* coordinate, int32_t result = 0);
  // Gives the point a new coordinate, which `store` stores.
  HRESULT Add(IKVPoint* point, IKVCoordinate* coordinate, const std::function<HRESULT()>& store,
              int32_t result = 0);
  // One point was merged into another. False: nothing was kept for it.
  bool Move(int32_t from, int32_t to);

  // At the end of a stream. Without any choice nothing is written.
  //   ... | per coordinate: i32 point ID, i32 result, i32 Choice | i32 count | i32 mark
  // Reading returns what stands before.
  std::span<const std::byte> Read(std::span<const std::byte> content);
  HRESULT Write(IStream* stream) const;

 private:
  enum Choice { kLeftOut = 1, kCurrent = 2, kHidden = 4 };
  struct Entry {
    int32_t point, result, choice;
  };
  static constexpr int32_t kMark = 0x43484F49;

  std::map<std::pair<int32_t, int32_t>, int32_t> choices_;  // by point and result
};

}  // namespace common
