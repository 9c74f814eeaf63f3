// One station: its orientation from sights to known places, and the places that its other sights lead to.
//
// With a sight's direction h and the azimuth a to its known target, each gives the orientation a - h. They
// are averaged with the weights p = 1 / variance of the direction (core/sight.h), and 1 / sum(p) is the
// variance of the mean. Where sights are left over, variances are multiplied by max(1, v'Pv / redundancy): a
// station is never better than its instrument.
#pragma once

#include <span>
#include <string>

#include "survey_engine/core/place.h"
#include "survey_engine/core/sight.h"

namespace survey_engine {

// Variances and covariances of a place, in square metres.
struct Covariance {
  double ee = 0, en = 0, nn = 0;
  double eh = 0, nh = 0, hh = 0;
};

struct Station {
  Place place;
  std::optional<double> instrumentHeight;
  SetupPrecision precision;
  Covariance covariance{};  // known stations count as free of error
  std::string name = {};    // for messages, in UTF-8
};

struct Orientation {
  double value = 0;  // azimuth of the instrument's zero, [0, 2 pi)
  double variance = 0;
  double withEast = 0, withNorth = 0;  // covariances with the station's place
};

struct KnownSight {
  const Sight* sight;
  Place target;
  int point = -1;  // the target, for messages
};

// From sights with a direction to targets elsewhere; nothing when there is none. `factor` is for who knows
// better how well the sights fit, since they gave the station's place, too.
//
// Throws Trouble about point 0, the station, when two contradict each other by half a circle, as where
// nothing tells that one was read in the second face. Their mean would point aside; other errors show in the
// residuals.
std::optional<Orientation> Orient(const Station& station, std::span<const KnownSight> sights,
                                  std::optional<double> factor = {});

struct Target {
  Place place;
  Covariance covariance;
};

// The sight must have a direction and a distance. The height needs those of the station, instrument and rod.
Target Locate(const Station& station, const Orientation& orientation, const Sight& sight);

// Height of the target above the station's point. Without a measured distance, that between the places
// counts.
std::optional<double> HeightDifference(const Station& station, const Sight& sight,
                                       std::optional<double> distance = {});

// Measured minus what the places say.
struct Residuals {
  std::optional<double> hz, slope, horizontal, height;
};
Residuals Compare(const Station& station, double orientation, const Sight& sight, const Place& target);

}  // namespace survey_engine
