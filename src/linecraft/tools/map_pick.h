// What a place on the map says about a measurement. Positions are metres in the survey's plane, azimuths
// radians clockwise from its north.
#pragma once

#include <optional>

#include "common/constructions/survey_plane.h"

namespace linecraft {

using common::Vec;

struct Pick {
  Vec place;                                     // the pointer's, snapped
  std::optional<common::PlacedSegment> segment;  // of a feature that it snapped to
  std::optional<Vec> pressed;                    // where it was pressed, once it is dragged
  std::optional<Vec> origin;                     // the point that the measurement counts from
  bool arrives = false;                          // a segment leads to the origin, else to the pointer
};

// Along the drag; along the segment, to the end that is nearer; else from the origin. Nothing for places that
// are one.
std::optional<double> PickAzimuth(const Pick& pick);
// Of the drag, of the segment, else from the origin.
std::optional<double> PickDistance(const Pick& pick);
std::optional<Vec> PickDifference(const Pick& pick);
// From the line through the origin, positive to its right. A drag and a segment give their lengths.
std::optional<double> PickOffset(const Pick& pick, double azimuth);

}  // namespace linecraft
