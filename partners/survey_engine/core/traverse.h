// A chain of stations, each measured from the one before.
//
// Azimuths are carried from known directions at the start through the angles between back and forward sights;
// where nothing is oriented, readings are azimuths themselves. When the end is known, what is missing there
// (known minus computed: fE, fN, fH, and w in the orientation) is spread in one of the classical ways:
//
//   3 Crandall       directions are held, distances get least-squares corrections with weights 1 / D
//   4 compass        by the length of the legs (Bowditch)
//   5 transit        by their differences in easting and northing
//   6 least squares  all angles and distances by their accuracy
//
// 3 to 5 first turn the legs: of n stations, leg i by w (i + 1) / n. Heights are spread by length. The
// accuracy of the new points is that of the adjusted angles and distances, whatever the method; without
// adjustment it is that of the open chain.
#pragma once

#include <vector>

#include "survey_engine/core/tacheometry.h"

namespace survey_engine {

enum class TraverseAdjustment {
  kMisclosureOnly = 1,
  kNone = 2,
  kCrandall = 3,
  kCompass = 4,
  kTransit = 5,
  kLeastSquares = 6,
};

struct TraverseStation {
  Station station;  // the place of the first and of a known last one
  bool isPlaced = false;
  bool isNew = false;  // its place is wanted
  int point = -1;      // for messages, as those of the sights
  std::vector<const Sight*> back, forward;
  std::vector<KnownSight> known;
};

struct TraverseResult {
  struct At {
    Station station;
    Orientation orientation;
    bool isOriented = false;     // else the orientation is 0
    double east = 0, north = 0;  // adjusted minus computed; at a known end what is missing
    std::optional<double> height;
  };
  std::vector<At> stations;  // all; those that no leg leads to keep their places

  double sumEast = 0, sumNorth = 0, length = 0;  // of the legs, without sign
  struct Misclosure {
    double east = 0, north = 0, along = 0, across = 0;
    std::optional<double> height;
  };
  std::optional<Misclosure> misclosure;
  std::optional<double> closingAngle;  // w
  std::optional<double> area;          // of a loop
};

// Throws Trouble about a station.
TraverseResult ComputeTraverse(const std::vector<TraverseStation>& stations, TraverseAdjustment method);

}  // namespace survey_engine
