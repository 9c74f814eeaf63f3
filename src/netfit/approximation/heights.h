// Approximate heights, carried from station to station: along GPS differences,
// height differences and zenith angles with a distance; where these end, along
// zenith angles alone, with the distance of the approximate positions.
#pragma once

#include <vector>

#include "netfit/approximation/plane.h"
#include "netfit/state.h"

namespace netfit {

// What is known of a station while approximate coordinates are computed.
struct Approximate {
  bool hasPosition = false, hasHeight = false;
  double lat = 0, lon = 0, h = 0;
  PlanePoint plane;
};

class Heights {
 public:
  // `stations` with the positions; their heights are filled here. `height` is about that of the network.
  Heights(const Run& run, std::vector<Approximate>& stations, double height);

  void Place(uint32_t station, double height);
  void Begin();  // with a single station, at about the network's height
  void Extend();

 private:
  struct Edge {
    uint32_t to;
    double rise;
    Kind kind;
  };
  struct Site {
    std::vector<Edge> edges, weakEdges;
  };
  void Connect(const Observation& record, Kind kind, double rise, bool weak = false);
  void Follow(uint32_t station, const std::vector<Edge>& edges);

  std::vector<Approximate>& stations_;
  const double height_;
  std::vector<Site> sites_;
  std::vector<uint32_t> placed_;
  size_t next_ = 0, nextWeak_ = 0;
};

}  // namespace netfit
