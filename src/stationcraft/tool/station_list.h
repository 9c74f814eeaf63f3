// Stations in the rows of a grid, some of them not complete yet, and what a traverse makes of them.
#pragma once

#include <optional>
#include <vector>

#include "idl/stationwork.h"

namespace stationcraft {

struct StationEntry {
  bool complete = false;  // has a point and a setup on it: only then it belongs to the computation
  bool known = false;     // what the user says about the point, if it is the end
};

// -1: none is complete.
inline int FirstStation(const std::vector<StationEntry>& stations) {
  for (int i = 0; i < std::ssize(stations); ++i) {
    if (stations[i].complete) return i;
  }
  return -1;
}
inline int LastStation(const std::vector<StationEntry>& stations) {
  for (int i = static_cast<int>(stations.size()) - 1; i >= 0; --i) {
    if (stations[i].complete) return i;
  }
  return -1;
}

// A traverse starts at a known point. Its end is one if the user says so; in between all are new.
inline std::optional<voskSurveyPointUsageType> UsageInTraverse(const std::vector<StationEntry>& stations,
                                                               int station) {
  const StationEntry& entry = stations[station];
  if (!entry.complete) return std::nullopt;
  const bool known = station == FirstStation(stations) || (station == LastStation(stations) && entry.known);
  return known ? voskSurveyPointUsageFixed : voskSurveyPointUsageNew;
}

}  // namespace stationcraft
