// Observations as the input check lists them: record, code, stations, reading,
// error. Distances that a zenith angle reduces, and height differences made of
// both, take three lines; the error stands in the one of the reduced value.
#pragma once

#include <string>
#include <vector>

#include "netfit/state.h"

namespace netfit {

struct ObservationLine {
  std::string code, from, to, reading, unit;
  std::string_view label;  // what it is, when there are several lines
  bool main = true;        // shows the value of the row itself
};
// Without readings in a design.
std::vector<ObservationLine> DescribeRow(const Run& run, const Row& row);

class ObservationTable {
 public:
  explicit ObservationTable(const Run& run) : run_(run) {}

  bool IsEmpty() const { return !begun_; }
  // Writes the column heads once.
  void Begin();
  // `error` in the unit of the row's reading: radians or metres.
  void Add(uint32_t row, double error, bool suspect = false);

 private:
  const Run& run_;
  bool begun_ = false;
};

}  // namespace netfit
