/*
 * Carries heights through a graph whose edges are the rises between stations. The constructor
 * fills it from the usable observations, Place or Begin gives a start, and Extend spreads from
 * there. Edges that rest on approximate positions are kept apart as weak ones. A height, once set,
 * isn't changed, so the order of the edges matters.
 */
#include "netfit/approximation/heights.h"

#include <algorithm>
#include <cmath>

#include "netfit/approximation/reduce.h"

namespace netfit {

Heights::Heights(const Run& run, std::vector<Approximate>& stations, double height)
    : stations_(stations), height_(height), sites_(stations.size()) {
  // The better ones first: the first edge that reaches a station decides.
  for (const Observation& o : run.observations) {
    const Approximate& from = stations[o.from];
    if (!o.IsUsed(0, Kind::Baseline) || !from.hasPosition) continue;
    // The vector is geocentric, so its rise depends on where it starts: both ends are converted on
    // the ellipsoid and their heights compared.
    const geodesy::Xyz p = run.ellipsoid.ToXyz({from.lat, from.lon, height});
    const geodesy::Xyz q{p.x + o.value[0], p.y + o.value[1], p.z + o.value[2]};
    Connect(o, Kind::Baseline, run.ellipsoid.ToGeographic(q).h - height);
  }
  for (const Observation& o : run.observations)
    if (o.IsUsed(0, Kind::HeightDifference))
      Connect(
          o, Kind::HeightDifference,
          o.value[0] + o.instrumentHeight - o.targetHeight +
              (run.settings.geoid ? run.stations[o.to].geoidHeight - run.stations[o.from].geoidHeight : 0));
  for (const Observation& o : run.observations) {
    if (!o.IsUsed(2, Kind::ZenithAngle)) continue;
    const Approximate &from = stations[o.from], &to = stations[o.to];
    if (o.IsUsed(1, Kind::Distance)) {
      Connect(o, Kind::TrigHeight, TrigHeight(run, o));
    } else if (from.hasPosition && to.hasPosition) {
      // The plane distance over the sine is the slope distance: 100 m at a sine of 0.5 make 200 m.
      // A sine of 0 can't divide and gives no rise.
      const double sine = std::fabs(std::sin(o.value[2]));
      Connect(o, Kind::ZenithAngle, sine > 0 ? TrigHeight(run, o, Distance(from.plane, to.plane) / sine) : 0,
              true);
    }
  }
  for (const Observation& o : run.observations)
    if (o.IsUsed(0, Kind::Relation) && o.set[0] == 8 && o.dimension != 2) Connect(o, Kind::Relation, 0);
}

void Heights::Connect(const Observation& o, Kind kind, double rise, bool weak) {
  auto edges = [&](uint32_t station) -> std::vector<Edge>& {
    return weak ? sites_[station].weakEdges : sites_[station].edges;
  };
  // The edge back has the opposite sign, so whichever end is reached first serves the other.
  edges(o.from).push_back({o.to, rise, kind});
  edges(o.to).push_back({o.from, -rise, kind});
}

void Heights::Place(uint32_t station, double height) {
  if (stations_[station].hasHeight || !std::isfinite(height)) return;
  stations_[station].hasHeight = true;
  stations_[station].h = height;
  placed_.push_back(station);
}

void Heights::Begin() {
  // A later kind is tried only when no station has an edge of the earlier ones. Equal counts go to
  // the lowest number.
  for (Kind kind : {Kind::Baseline, Kind::HeightDifference, Kind::TrigHeight}) {
    uint32_t best = 0;
    long most = 0;
    for (uint32_t s = 1; s < sites_.size(); ++s) {
      const std::vector<Edge>& edges = sites_[s].edges;
      const long count =
          std::count_if(edges.begin(), edges.end(), [&](const Edge& e) { return e.kind == kind; });
      if (count > most) {
        best = s;
        most = count;
      }
    }
    if (best) return Place(best, height_);
  }
}

void Heights::Extend() {
  for (;;) {
    // Strong edges are used up before a single station's weak ones are followed; what those reach
    // goes on along strong edges again.
    while (next_ < placed_.size()) {
      const uint32_t station = placed_[next_++];
      Follow(station, sites_[station].edges);
    }
    if (nextWeak_ == placed_.size()) return;
    const uint32_t station = placed_[nextWeak_++];
    Follow(station, sites_[station].weakEdges);
  }
}

void Heights::Follow(uint32_t station, const std::vector<Edge>& edges) {
  const double height = stations_[station].h;
  for (const Edge& edge : edges) Place(edge.to, height + edge.rise);
}

}  // namespace netfit
