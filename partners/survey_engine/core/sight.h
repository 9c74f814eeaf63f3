// What one pointing of a total station says: readings brought to one form, reduced to the plane.
//
// Directions run clockwise, zenith angles from 0 to pi (a reading on the second face becomes one on the
// first). A slope distance S at the zenith angle z, with x = S cos z, y = S sin z, the earth's radius R and
// the refraction coefficient k, gives
//
//   horizontal distance   y - x y (2 - k) / 2R       at the instrument's height
//   height difference     x + y² (1 - k) / 2R        from instrument to target
//
// good to 0.1 mm within 2 km, and the same as the network adjustment's. Angles are radians, lengths metres.
#pragma once

#include <optional>

#include "geodesy/geodesy.h"

namespace survey_engine {

inline constexpr double kRefraction = 0.13;

// Standard deviations. `hzPerDistance` and `zenithPerDistance` are the parts that grow towards near targets:
// radians times metres.
struct SightPrecision {
  double hz = 1e-5 * geodesy::kPi, hzPerDistance = 0;
  double zenith = 1e-5 * geodesy::kPi, zenithPerDistance = 0;
  double slope = 0.003, slopePpm = 0;
  double targetCentring = 0.001, rodHeight = 0.001;
};
struct SetupPrecision {
  double centring = 0.001, instrumentHeight = 0.001;
};

enum class ZenithKind { kZenith, kHorizon, kNadir };

// As the instrument shows it, and where the target point lies, seen from the reflector.
struct Reading {
  std::optional<double> hz, vertical, slope, rodHeight;
  bool counterClockwise = false;
  ZenithKind kind = ZenithKind::kZenith;
  double right = 0, along = 0, up = 0;
};

struct Reduced {
  double distance = 0, rise = 0;
};

struct Sight {
  std::optional<double> hz, zenith;
  std::optional<double> slope;  // there is a zenith angle as well: without it a distance can't be reduced
  std::optional<double> rodHeight;
  double horizontalCorrection = 0;  // added to the reduced distance
  bool isTurned = false;  // to the first reading of its target: nothing tells which is in the first face
  SightPrecision precision;

  // How a change of `hz` and `zenith` shows on the instrument: 1 or -1.
  double hzSign = 1, zenithSign = 1;

  std::optional<Reduced> Reduce() const;
  // To a target at this horizontal distance, whether one was measured or not.
  std::optional<double> RiseAt(double distance) const;
  bool Locates() const { return hz && slope; }  // whether it says where its target lies
};

// A vertical angle that points straight up is missing there: 0 is what a reading says that wasn't taken.
Sight ToSight(const Reading& reading, const SightPrecision& precision);

// The variance of a direction over this distance: of the reading alone, and with centring. None is 0, also
// where users count a reading as exact: weights are their inverses.
double ReadingVariance(const Sight& sight, double distance);
double DirectionVariance(const Sight& sight, const SetupPrecision& setup, double distance);
double SlopeVariance(const Sight& sight);
double ZenithVariance(const Sight& sight);

}  // namespace survey_engine
