// Approximate positions in a plane: places every station that the observations tie to placed ones.
//
// Method, simplest first: polar points from directions with distances, azimuths and GPS
// differences; then single points by resection and intersection, the most precise first; then relations; at
// last whole figures of directions and distances, fitted to the stations they share with the placed ones.
// Each station and set of directions is looked at again only when something around it was placed, so that the
// time grows with the number of observations.
#pragma once

#include <cmath>
#include <deque>
#include <queue>
#include <unordered_map>
#include <vector>

#include "netfit/approximation/new_point.h"
#include "netfit/approximation/plane.h"
#include "netfit/state.h"

namespace netfit {

class Positions {
 public:
  // `plane` is the map between geographic coordinates and the plane, `height` a height for GPS differences.
  Positions(const Run& run, const geodesy::Stereographic& plane, double height);

  bool Has(uint32_t station) const { return placed_.Has(station); }
  const PlanePoint& operator[](uint32_t station) const { return placed_.points[station]; }
  void Place(uint32_t station, const PlanePoint& point) { placed_.Place(station, point); }

  // Places a first line somewhere, to begin a figure that has still to be fitted. True: from a known station
  // along GPS differences, so that it stands where it belongs.
  bool Begin();
  void Extend();
  void Transform(const Similarity& similarity);
  void Clear() { placed_.Clear(); }

 private:
  struct Pointing {
    uint32_t target;
    double reading, distance;  // 0: not known
  };
  // Directions with one orientation.
  struct Series {
    uint32_t station;
    std::vector<Pointing> pointings;
  };
  struct Sighting {  // as the target sees it
    uint32_t series, pointing;
  };
  // An azimuth with a distance, or a GPS difference.
  struct Link {
    uint32_t target;
    double azimuth = 0, distance = 0;
    geodesy::Xyz vector;
    bool gps = false;
  };
  struct Site {
    std::vector<uint32_t> series;
    std::vector<Sighting> sightings;
    std::vector<Link> links;
    std::vector<std::pair<uint32_t, double>> distances;
  };

  // The mean over the targets in place.
  struct Orientation {
    double sine = 0, cosine = 0;
    bool used = false;  // its targets with a distance are in place
    double Value() const { return std::atan2(sine, cosine); }
  };

  // Points of some stations. Clearing costs as much as was placed.
  struct Figure {
    std::vector<PlanePoint> points;
    std::vector<uint32_t> order;     // of placing, by station; 0: not in place
    std::vector<uint32_t> parents;   // of polar points, the station that they were measured from
    std::vector<uint32_t> stations;  // in this order
    size_t next = 0;                 // the first whose surroundings haven't been looked at
    std::deque<Sighting> oneWay;     // to stations that would have no back sight to be oriented by
    std::unordered_map<uint32_t, Orientation> orientations;  // of series

    bool Has(uint32_t station) const { return order[station] != 0; }
    bool IsDone(uint32_t station) const { return Has(station) && order[station] <= next; }
    void Place(uint32_t station, const PlanePoint& point, uint32_t parent = 0);
    void Clear();
  };

  void CollectPointings();
  void CollectLinks();

  void Grow(Figure& figure);
  void Orient(Figure& figure, uint32_t series, const Pointing& pointing);
  void Spread(Figure& figure, uint32_t series);
  double OrientationOf(const Figure& figure, uint32_t series) const;
  bool NeedsBackSight(uint32_t station, uint32_t from) const;
  void FollowLinks(uint32_t station);
  void Wake(uint32_t station);
  PlanePoint OverBaseline(const PlanePoint& from, const geodesy::Xyz& vector) const;

  PointSights SightsOf(uint32_t station) const;

  bool FollowRelations();
  bool AddChainages();
  bool JoinFigures();
  bool JoinFigure();  // `figure_`

  const Run& run_;
  const geodesy::Stereographic& plane_;
  const double height_;
  std::vector<Site> sites_;
  std::vector<Series> series_;
  std::vector<uint32_t> relations_;                 // records
  std::unordered_map<uint64_t, double> distances_;  // horizontal, by PairKey

  Figure placed_, figure_;
  std::deque<uint32_t> waiting_;  // stations that single observations may place now
  std::vector<bool> isWaiting_;
  struct Candidate {
    NewPoint found;
    uint32_t station;
    bool operator<(const Candidate& other) const { return found.variance > other.found.variance; }
  };
  std::priority_queue<Candidate> candidates_;  // the most precise first
  uint32_t round_ = 0;                         // of JoinFigures
  std::vector<uint32_t> refused_;              // by station: the round in which its figure didn't fit
};

}  // namespace netfit
