// Networks of stations and sights, adjusted by the least-squares kernel.
//
// The kernel wants latitudes and longitudes, surveys have plane coordinates, often in no known system. So the
// plane, moved to the middle of the known points, is put on the ellipsoid where equator and first meridian
// meet: there grid north is true north, and distances within some kilometres stay as they are. Heights count
// from `Network::level`, or from the mean of the known ones: coordinates of local grids lie at the level of
// their control.
//
// One network at a time in a process; this file is the kernel's only caller.
#pragma once

#include <vector>

#include "survey_engine/core/tacheometry.h"

namespace survey_engine {

struct NetworkPoint {
  enum class Role { kNew, kFixed, kHeightFixed, kPositionFixed };
  Role role = Role::kNew;
  Place place;              // what is known of it
  Covariance covariance{};  // for known points that count with their accuracy
  std::string name;         // for messages, in UTF-8
};

struct NetworkSight {
  int from = 0, to = 0;  // points
  int set = 0;           // setups on one point have directions of their own
  Sight sight;
  std::optional<double> instrumentHeight;
  SetupPrecision setup;
};

struct Network {
  enum class Datum {
    kFree = 1,      // known points only tell where the network lies
    kWeighted = 3,  // they count with their accuracy
    kFixed = 4,
  };
  Datum datum = Datum::kFixed;
  bool planeOnly = false;  // else heights take part where the input allows it
  double alpha = 0.01;     // significance level of the tests
  double beta = 0.8;       // their power
  std::vector<NetworkPoint> points;
  std::vector<NetworkSight> sights;
  std::optional<double> level;  // where distances count as they are; else at the known points' mean height
};

struct NetworkResult {
  struct OfSight {  // adjusted minus measured, and the test values of the same sign
    std::optional<double> hz, zenith, slope, hzTest, zenithTest, slopeTest;
  };
  struct RejectedSight {
    int sight = 0;
    double test = 0, factor = 0;              // the factor is the test value over the critical one
    std::optional<double> hz, zenith, slope;  // estimated errors
  };
  struct RejectedPoint {
    int point = 0;
    double test = 0, factor = 0;
    std::optional<double> east, north, height;
  };

  bool hasHeights = false;
  std::vector<Target> points;
  std::vector<OfSight> sights;
  std::vector<RejectedSight> rejectedSights;  // the largest first
  std::vector<RejectedPoint> rejectedPoints;

  double modelTest = 0, criticalModel = 0, critical2D = 0, critical3D = 0, criticalW = 0;
  double alpha2D = 0, alpha3D = 0;
  int redundancy = 0, coordinates = 0, orientations = 0;
  int directions = 0, zenithAngles = 0, distances = 0;

  // Covariances are multiplied by it already.
  double Factor() const { return modelTest > 1 ? modelTest : 1; }
};

// Both throw Trouble, with a point of the network. Approximate places are good enough to find corrections
// with.
NetworkResult Adjust(const Network& network);
std::vector<Place> Approximate(const Network& network);

}  // namespace survey_engine
