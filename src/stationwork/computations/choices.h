// What people have chosen for coordinates that a failed compute takes away: to leave one out of the mean, or
// to have it current whatever else there is. It waits at the end of the results in the row until the
// coordinates are back. Without any choice nothing is written.
//
//   ... | per coordinate: i32 point ID, i32 measurement ID (0: several), i32 Choice | i32 count | i32 mark
#pragma once

#include <map>
#include <span>

#include "com/stream.h"
#include "stationwork/computations/stations.h"

namespace stationwork {

class Choices {
 public:
  void Read(std::span<const std::byte> results);
  void Write(IStream* results) const;

  void Keep(ISurvey* survey, const Place& place);  // before its coordinate is deleted
  // For a new coordinate, before it is stored and when the point has it.
  void LeaveOut(const Place& place) const;
  void MakeCurrent(ISurvey* survey, const Place& place) const;
  void Clear() { choices_.clear(); }

 private:
  enum Choice { kLeftOut = 1, kCurrent = 2 };
  struct Entry {
    int32_t point, sight, choice;
  };
  static constexpr int32_t kMark = 0x43484F49;

  bool Has(const Place& place, Choice choice) const;

  std::map<std::pair<int32_t, int32_t>, int32_t> choices_;  // by point and measurement
};

}  // namespace stationwork
