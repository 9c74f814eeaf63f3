// How well a traverse closes: what is missing between the place its legs lead to and the known end point.
#pragma once

#include <optional>
#include <span>
#include <vector>

namespace common {

struct TraverseLeg {
  double azimuth = 0;   // radians
  double distance = 0;  // metres
  double bend = 0;      // how much longer its arc is
};

// Azimuths of legs that were measured as angles to the right of the leg before, carried on from that of the
// first leg. They don't depend on coordinates, which an adjustment changes.
std::vector<double> CarryAzimuths(double first,
                                  std::span<const double> angles);  // angles: of the legs behind it

// Known minus measured, in metres and radians.
struct TraverseClosure {
  double east = 0, north = 0;
  double distance = 0;
  double direction = 0;         // of the gap, in [0, 2 pi)
  double length = 0;            // of all legs
  std::optional<double> ratio;  // length over gap; none for a traverse that closes
};
TraverseClosure CloseTraverse(std::span<const TraverseLeg> legs, double eastToEnd, double northToEnd);

}  // namespace common
