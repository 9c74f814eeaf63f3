// Where stations lie along a line, each a step from the one before. Lengths are metres, angles radians.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "idl/linework.h"

namespace linework {

struct LineSize {
  double length = 0;
  std::optional<double> radius;  // of a line that is a single arc
};

struct StationStep {
  int32_t type = voskSurveyCOGOStationAndOffestSegmentDist;
  double value = 0;
};

// Along the line. Nothing for what only an arc has, on another line, and for a chord longer than the
// diameter.
std::optional<double> LengthOfStep(const LineSize& line, StationStep step);

struct Stationing {
  std::vector<std::optional<double>> chainages;  // nothing: the step doesn't fit the line
  double factor = 1;                             // what the steps' values were multiplied by
  double remainder = 0;                          // behind the last station, before that
};

// Proportional: the steps are stretched so that the last station is the line's end. Nothing comes back where
// no factor does that.
std::optional<Stationing> PlaceStations(const LineSize& line, std::span<const StationStep> steps,
                                        bool proportional);

// How many steps of one kind a line takes.
std::optional<int32_t> CountStations(const LineSize& line, StationStep step);

}  // namespace linework
