// Misclosures of loops, tested with the precision of their observations, and their sections of the report.
//
// Every section takes the loops as lists of stations in running order. Loops of GPS and height differences
// also give results for the caller.
#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "netfit/algebra/dense.h"
#include "netfit/state.h"

namespace netfit {

using StationLoops = std::vector<std::vector<uint32_t>>;

class LoopReports {
 public:
  explicit LoopReports(const Run& run);

  void Baselines(const StationLoops& loops, CLoopResultsPtrArray& results);
  void HeightDifferences(const StationLoops& loops, CLoopResultsPtrArray& results);
  void Directions(const StationLoops& loops);    // as a traverse of angles and distances
  void ZenithAngles(const StationLoops& loops);  // heights, with the distances

 private:
  using Numbers = std::vector<uint32_t>;  // of records, ascending
  const Numbers& Between(uint32_t from, uint32_t to) const;
  Numbers Between(uint32_t from, uint32_t to, Kind first) const;  // whose first element is of this kind

  struct BaselineLeg {
    Vector3 difference{}, variance{};
    double length = 0;
  };
  BaselineLeg WriteBaselines(uint32_t from, uint32_t to);

  double LevelledDistance(const Observation& record) const;
  struct LevelledLeg {
    double rise = 0, variance = 0, length = 0;
  };
  LevelledLeg WriteLevelling(uint32_t from, uint32_t to);

  // Two directions of one set.
  struct Angle {
    uint32_t toBefore, toAfter;  // records
    double value;
  };
  std::optional<Angle> AngleAt(uint32_t station, uint32_t before, uint32_t after) const;
  struct Side {
    double length = 0, variance = 0;  // horizontal, at half its climb; 0: nobody measured it
    double climb = 0;                 // as the zenith angle shows it
  };
  Side SideBetween(uint32_t station, uint32_t neighbour, uint32_t preferred) const;
  struct Traverse {
    double angle = 0, x = 0, y = 0;
    double angleVariance = 0, xVariance = 0, yVariance = 0;
  };
  Traverse Close(const std::vector<uint32_t>& stations, size_t start, bool allAngles) const;

  void WriteNames(size_t loop, const std::vector<uint32_t>& stations, size_t start);
  // Lines of results: "  Closing error Height        0.0123 m    W-test     1.23**".
  void WriteValue(const std::string& label, const std::string& value, std::string_view unit);
  void WriteTest(std::string_view label, double test);  // behind a value

  const Run& run_;
  Sink& sink_;
  const int nameWidth_;
  std::unordered_map<uint64_t, Numbers> records_;
};

}  // namespace netfit
