/*
 * Places stations in a plane, starting from one station or one line and going on until nothing
 * more can be reached. The constructor sorts the observations by station; Begin sets the start,
 * and Extend prefers direct ways (polar points and links), then single points from several sights,
 * then relations, chainages and separate figures. Those figures grow in coordinates of their own
 * by the same Grow and join the placed stations by a similarity over the stations they share.
 * Since each new place can open direct ways again, Extend returns to these after every step.
 */
#include "netfit/approximation/positions.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "netfit/approximation/reduce.h"

namespace netfit {
namespace {

constexpr double kTolerance = 2;  // metres: how well a figure must fit the stations it shares

bool IsDistance(const Observation& o) {
  return o.IsUsed(1, Kind::Distance) || (o.IsUsed(1, Kind::Relation) && o.set[1] == 11);
}

}  // namespace

// ---- figures

void Positions::Figure::Place(uint32_t station, const PlanePoint& point, uint32_t parent) {
  // The first place stands, and a point that isn't finite is dropped before it can spread. The
  // order counts from 1, which leaves 0 for stations outside the figure.
  if (Has(station) || !std::isfinite(point.x) || !std::isfinite(point.y)) return;
  points[station] = point;
  parents[station] = parent;
  stations.push_back(station);
  order[station] = static_cast<uint32_t>(stations.size());
}

void Positions::Figure::Clear() {
  // Resets just the stations the figure held, so many small figures in a large network stay cheap.
  // This has to come before the list is emptied. Old points and parents may remain, as Place
  // overwrites them.
  for (uint32_t station : stations) order[station] = 0;
  stations.clear();
  orientations.clear();
  oneWay.clear();
  next = 0;
}

// ---- what the observations tie together

Positions::Positions(const Run& run, const geodesy::Stereographic& plane, double height)
    : run_(run), plane_(plane), height_(height) {
  const size_t count = run.stations.size();
  sites_.resize(count);
  isWaiting_.resize(count);
  refused_.resize(count);
  for (Figure* figure : {&placed_, &figure_}) {
    figure->points.resize(count);
    figure->order.resize(count);
    figure->parents.resize(count);
  }
  // The first distance of a pair is kept. Measured ones go first, so one from a relation fills a
  // gap but doesn't replace them, and repeats don't add a second entry to the sites.
  for (bool measured : {true, false})  // before those of relations
    for (const Observation& o : run.observations)
      if (IsDistance(o) && o.Has(1, Kind::Distance) == measured)
        if (const double d = HorizontalDistance(run, o);
            distances_.emplace(PairKey(o.from, o.to), d).second) {
          sites_[o.from].distances.emplace_back(o.to, d);
          sites_[o.to].distances.emplace_back(o.from, d);
        }
  // Both need the distances complete, because they look them up for their pointings and azimuths.
  CollectPointings();
  CollectLinks();
}

void Positions::CollectPointings() {
  std::map<std::pair<uint32_t, uint16_t>, uint32_t> numbers;  // of series, by station and set
  std::set<std::pair<uint32_t, uint32_t>> seen;               // series and target
  for (const Observation& o : run_.observations) {
    if (!o.IsUsed(0, Kind::Direction)) continue;
    // A series is one set at one station, and its number is its index in series_. For a pair
    // already there, emplace returns the old number and the size offered is ignored.
    const auto [found, isNew] = numbers.emplace(std::pair(o.from, o.set[0]), series_.size());
    const uint32_t id = found->second;
    if (isNew) {
      series_.push_back({o.from, {}});
      sites_[o.from].series.push_back(id);
    }
    // A target read again in the same series keeps its first reading, so it counts once in the
    // orientation.
    if (!seen.emplace(id, o.to).second) continue;
    const auto distance = distances_.find(PairKey(o.from, o.to));
    // Stores the index that the pointing is about to get, so it must come before the push below. A
    // distance of 0 there means that there is none.
    sites_[o.to].sightings.push_back({id, static_cast<uint32_t>(series_[id].pointings.size())});
    series_[id].pointings.push_back({o.to, o.value[0], distance != distances_.end() ? distance->second : 0});
  }
}

void Positions::CollectLinks() {
  for (uint32_t i = 1; i < run_.observations.size(); ++i) {
    const Observation& o = run_.observations[i];
    if (o.IsUsed(0, Kind::Relation) || o.IsUsed(1, Kind::Relation)) relations_.push_back(i);
    if (o.IsUsed(0, Kind::Baseline)) {
      const auto& [x, y, z] = o.value;
      sites_[o.from].links.push_back({.target = o.to, .vector = {x, y, z}, .gps = true});
      sites_[o.to].links.push_back({.target = o.from, .vector = {-x, -y, -z}, .gps = true});
    }
    // An azimuth alone can't place a point: without a distance for the pair it makes no link.
    const auto distance = distances_.find(PairKey(o.from, o.to));
    if (!o.IsUsed(0, Kind::Azimuth) || distance == distances_.end()) continue;
    const double azimuth = o.value[0] - run_.settings.azOffset[o.set[0]];
    sites_[o.from].links.push_back({.target = o.to, .azimuth = azimuth, .distance = distance->second});
    // The way back is half a turn on, so the link works from either end.
    sites_[o.to].links.push_back(
        {.target = o.from, .azimuth = azimuth + geodesy::kPi, .distance = distance->second});
  }
}

// ---- from station to station

bool Positions::Begin() {
  // Returns true when the start has its real plane coordinates. After false, the places are in a
  // system of their own, with an arbitrary origin and perhaps an arbitrary north, or there are
  // none.
  auto links = [&](uint32_t station, bool gps) {
    const auto& all = sites_[station].links;
    return std::count_if(all.begin(), all.end(), [&](const Link& link) { return link.gps == gps; });
  };
  auto pointings = [&](uint32_t station) {
    size_t count = 0;
    for (uint32_t id : sites_[station].series)
      for (const Pointing& p : series_[id].pointings) count += p.distance > 0;
    return count;
  };
  // The first of those with the most; 0 when nobody has any.
  auto most = [&](const auto& count) {
    uint32_t best = 0;
    // Needing strictly more keeps the lowest number among equals, and a count of 0 never wins.
    for (uint32_t s = 1; s < sites_.size(); ++s)
      if (run_.stations[s].use == Use::Used && count(s) > (best ? count(best) : 0)) best = s;
    return best;
  };

  std::vector<bool> known(sites_.size());
  for (const Known& k : run_.known) known[k.station] = k.known[0] && k.known[1];
  // Stations without both known coordinates count as 0, so this picks the known one with the most
  // GPS links, if there is one.
  if (const uint32_t s = most([&](uint32_t s) { return known[s] ? links(s, true) : 0; })) {
    Place(s, plane_.ToPlane(run_.stations[s].lat, run_.stations[s].lon));
    return true;
  }
  for (bool gps : {true, false})
    if (const uint32_t s = most([&](uint32_t s) { return links(s, gps); })) {
      Place(s, {});
      return false;
    }
  const uint32_t s = most(pointings);
  // One line is enough for a start: the station goes to the origin and its target due north, (0,
  // 50) for 50 m. Once the station is placed, the condition stops further lines.
  for (uint32_t id : sites_[s].series)
    for (const Pointing& p : series_[id].pointings)
      if (p.distance > 0 && !Has(s)) {
        Place(s, {});
        Place(p.target, {0, p.distance});
      }
  return false;
}

void Positions::Extend() {
  // One step at a time, then Grow again. All waiting stations are computed before a candidate is
  // placed, and only one is placed per round, so its neighbours can be computed again with it
  // before the next choice.
  for (bool more = true; more;) {
    Grow(placed_);
    if (!waiting_.empty()) {
      const uint32_t station = waiting_.front();
      waiting_.pop_front();
      // Cleared before the attempt, so a station can be woken again when another neighbour gets
      // its place. Until then, one that FindPoint can't solve is left alone.
      isWaiting_[station] = false;
      if (const auto found = FindPoint(SightsOf(station))) candidates_.push({*found, station});
    } else if (!candidates_.empty()) {
      const Candidate best = candidates_.top();
      candidates_.pop();
      Place(best.station, best.found.point);
    } else {
      // Each way is tried only if those before it placed nothing; when all fail, the loop ends.
      more = FollowRelations() || AddChainages() || JoinFigures();
    }
  }
}

void Positions::Transform(const Similarity& similarity) {
  for (uint32_t station : placed_.stations) placed_.points[station] = similarity(placed_.points[station]);
  // The orientation sums belong to the old coordinates. Without them and with next at 0, the
  // following Grow goes through all stations again and builds them anew.
  placed_.orientations.clear();
  placed_.next = 0;
}

void Positions::Grow(Figure& figure) {
  while (figure.next < figure.stations.size() || !figure.oneWay.empty()) {
    // A one-way target has its turn only when no station is left to process, and one at a time:
    // what it opens comes before the next one. If another way has reached it meanwhile, Place
    // leaves it there.
    if (figure.next == figure.stations.size()) {
      const auto [id, number] = figure.oneWay.front();
      figure.oneWay.pop_front();
      const Series& series = series_[id];
      const Pointing& p = series.pointings[number];
      figure.Place(p.target,
                   Polar(figure.points[series.station], OrientationOf(figure, id) + p.reading, p.distance),
                   series.station);
      continue;
    }
    const uint32_t station = figure.stations[figure.next++];
    // A sight is added once both ends are done: here the station's readings to targets already
    // done, below the readings to it from such stations. Spread follows the sums, as it needs an
    // orientation.
    for (uint32_t id : sites_[station].series) {
      for (const Pointing& pointing : series_[id].pointings)
        if (figure.IsDone(pointing.target)) Orient(figure, id, pointing);
      Spread(figure, id);
    }
    for (const Sighting& sighting : sites_[station].sightings) {
      const Series& series = series_[sighting.series];
      if (figure.IsDone(series.station)) {
        Orient(figure, sighting.series, series.pointings[sighting.pointing]);
        Spread(figure, sighting.series);
      } else if (&figure == &placed_) {
        Wake(series.station);
      }
    }
    // Links and waiting stations belong to the placed stations. A separate figure consists of
    // directions and distances alone.
    if (&figure != &placed_) continue;
    FollowLinks(station);
    for (const auto& [other, distance] : sites_[station].distances) Wake(other);
  }
}

// Long lines orient better.
void Positions::Orient(Figure& figure, uint32_t id, const Pointing& pointing) {
  const PlanePoint &station = figure.points[series_[id].station], &target = figure.points[pointing.target];
  // Bearing minus reading is the orientation of the circle. Sines and cosines are summed instead
  // of angles, as 359 and 1 degrees must give 0, not 180. The length is the weight.
  const double length = Distance(station, target), angle = Bearing(station, target) - pointing.reading;
  Orientation& orientation = figure.orientations[id];
  orientation.sine += length * std::sin(angle);
  orientation.cosine += length * std::cos(angle);
}

// Polar points are oriented by the station that they were measured from: the mean would carry the errors
// between their neighbours on and let them grow.
double Positions::OrientationOf(const Figure& figure, uint32_t id) const {
  const uint32_t station = series_[id].station;
  for (const Pointing& p : series_[id].pointings)
    if (p.target == figure.parents[station])
      return Bearing(figure.points[station], figure.points[p.target]) - p.reading;
  // at() throws for a series without an orientation. Spread checks this first, and the one-way
  // entries in Grow come from Spread.
  return figure.orientations.at(id).Value();
}

bool Positions::NeedsBackSight(uint32_t station, uint32_t from) const {
  const std::vector<uint32_t>& own = sites_[station].series;
  // A station without series has nothing to orient, so it needs no sight back and can be placed at
  // once. One with series needs the sight in at least one of them.
  return !own.empty() && std::none_of(own.begin(), own.end(), [&](uint32_t id) {
    const std::vector<Pointing>& pointings = series_[id].pointings;
    return std::any_of(pointings.begin(), pointings.end(),
                       [&](const Pointing& p) { return p.target == from; });
  });
}

// Places the targets with a distance as soon as a series is oriented. Stations that don't look back wait
// until no other way leads to them.
void Positions::Spread(Figure& figure, uint32_t id) {
  const auto found = figure.orientations.find(id);
  if (found == figure.orientations.end() || found->second.used) return;
  // A series spreads once. Later sights still improve its sums, which SightsOf reads, but don't
  // move the points placed from it.
  found->second.used = true;
  const uint32_t station = series_[id].station;
  const double orientation = OrientationOf(figure, id);
  const bool main = &figure == &placed_;
  const std::vector<Pointing>& pointings = series_[id].pointings;
  for (uint32_t i = 0; i < pointings.size(); ++i) {
    const Pointing& p = pointings[i];
    if (figure.Has(p.target)) continue;
    // Figures meet the placed stations, they don't run through them.
    if (p.distance > 0 && (main || !Has(station) || !Has(p.target))) {
      if (NeedsBackSight(p.target, station))
        figure.oneWay.push_back({id, i});
      else
        figure.Place(p.target, Polar(figure.points[station], orientation + p.reading, p.distance), station);
    } else if (main) {
      Wake(p.target);
    }
  }
}

void Positions::FollowLinks(uint32_t station) {
  const PlanePoint from = placed_.points[station];
  for (const Link& link : sites_[station].links)
    if (!Has(link.target))
      Place(link.target,
            link.gps ? OverBaseline(from, link.vector) : Polar(from, link.azimuth, link.distance));
}

PlanePoint Positions::OverBaseline(const PlanePoint& from, const geodesy::Xyz& vector) const {
  // The vector is geocentric, so the start goes from the plane to the ellipsoid and the end back.
  // The height of the end is dropped: each baseline starts at the network's height, and errors in
  // height don't add up.
  geodesy::Geographic place = plane_.FromPlane(from);
  place.h = height_;
  const geodesy::Xyz p = run_.ellipsoid.ToXyz(place);
  place = run_.ellipsoid.ToGeographic({p.x + vector.x, p.y + vector.y, p.z + vector.z});
  return plane_.ToPlane(place.lat, place.lon);
}

// ---- single points

void Positions::Wake(uint32_t station) {
  // The flag keeps a station from standing in the queue twice, however many neighbours wake it.
  if (Has(station) || isWaiting_[station] || run_.stations[station].use != Use::Used) return;
  isWaiting_[station] = true;
  waiting_.push_back(station);
}

PointSights Positions::SightsOf(uint32_t station) const {
  PointSights sights;
  for (const Sighting& sighting : sites_[station].sightings) {
    const Series& series = series_[sighting.series];
    const auto orientation = placed_.orientations.find(sighting.series);
    // A series that isn't oriented has readings but no bearings, so it gives no ray. Here the mean
    // orientation is used, not that to the parent.
    if (orientation != placed_.orientations.end())
      sights.rays.push_back({placed_.points[series.station],
                             orientation->second.Value() + series.pointings[sighting.pointing].reading});
  }
  for (uint32_t id : sites_[station].series) {
    std::vector<Sight> round;
    for (const Pointing& p : series_[id].pointings)
      if (Has(p.target)) round.push_back({placed_.points[p.target], p.reading});
    // An empty round must stay out: FindPoint adds its size less one to the number of sights,
    // which would make that too small.
    if (!round.empty()) sights.rounds.push_back(std::move(round));
  }
  for (const auto& [other, distance] : sites_[station].distances)
    if (Has(other)) sights.distances.push_back({placed_.points[other], distance});
  return sights;
}

// ---- relations: stations that are the same, and points given by two distances or along a line

bool Positions::FollowRelations() {
  // The number of stations tells whether anything was gained. A place found here serves later
  // relations in the same pass; earlier ones get it at the next call.
  const size_t before = placed_.stations.size();
  for (uint32_t i : relations_) {
    const Observation& o = run_.observations[i];
    if (!o.IsUsed(0, Kind::Relation)) continue;
    if (o.set[0] == 8 && o.dimension != 1) {
      // Whichever of the two has a place gives it to the other.
      if (Has(o.from)) Place(o.to, placed_.points[o.from]);
      if (Has(o.to)) Place(o.from, placed_.points[o.to]);
    }
    if (o.set[0] == 9 && o.IsUsed(1, Kind::Relation) && o.set[1] == 9 && Has(o.from) && Has(o.to))
      if (const auto point = TwoDistances({placed_.points[o.from], o.value[0]},
                                          {placed_.points[o.to], o.value[1]}, o.dimension == 0))
        Place(o.third, *point);
  }
  return placed_.stations.size() > before;
}

// Points measured along a line and across it make a figure with the line's ends.
bool Positions::AddChainages() {
  // Grouped by both ends in their order, so all points of a line make one figure, and the same
  // line measured from its other end makes another.
  std::map<std::pair<uint32_t, uint32_t>, std::vector<uint32_t>> lines;
  for (uint32_t i : relations_) {
    const Observation& o = run_.observations[i];
    if (o.IsUsed(0, Kind::Relation) && o.set[0] == 7) lines[{o.from, o.to}].push_back(i);
  }
  bool added = false;
  for (const auto& [line, records] : lines) {
    figure_.Clear();
    // The line runs along x from the origin: a point 30 m along and 5 m across is at (30, 5).
    // Without a distance for the line its end is left out, and other shared stations have to fix
    // the figure.
    figure_.Place(line.first, {});
    if (const auto length = distances_.find(PairKey(line.first, line.second)); length != distances_.end())
      figure_.Place(line.second, {length->second, 0});
    for (uint32_t i : records)
      figure_.Place(run_.observations[i].third,
                    {run_.observations[i].value[0], run_.observations[i].value[1]});
    added |= JoinFigure();
  }
  return added;
}

// ---- figures of directions and distances

bool Positions::JoinFigures() {
  if (placed_.stations.empty()) return false;
  // A new number makes the marks of earlier calls void without clearing them: a figure refused
  // then may fit now that more stations are placed.
  ++round_;
  bool joined = false;
  for (uint32_t s = 1; s < sites_.size(); ++s) {
    // The first pointing with a distance gives the figure its first line, and Grow does the rest.
    // The direction of that line is arbitrary, as the fit turns the figure.
    const Pointing* first = nullptr;
    for (uint32_t id : sites_[s].series)
      for (const Pointing& p : series_[id].pointings)
        if (!first && p.distance > 0) first = &p;
    // What starts with a line of a figure that didn't fit is the same figure again.
    if (!first || Has(s) || (refused_[s] == round_ && refused_[first->target] == round_)) continue;
    figure_.Clear();
    figure_.Place(s, {});
    figure_.Place(first->target, {0, first->distance});
    Grow(figure_);
    if (JoinFigure())
      joined = true;
    else
      for (uint32_t station : figure_.stations) refused_[station] = round_;
  }
  return joined;
}

bool Positions::JoinFigure() {
  std::vector<PointPair> common;
  for (uint32_t station : figure_.stations)
    if (Has(station)) common.push_back({station, figure_.points[station], placed_.points[station]});
  // One shared station can't fix the rotation, and a figure whose stations are all placed has
  // nothing to add.
  if (common.size() < 2 || common.size() == figure_.stations.size()) return false;
  // Two stations always fit. When they stretch the figure, a distance is wrong: the adjustment shows it, if
  // only it gets places to start from.
  const std::optional<Similarity> fit = Fit(common, kTolerance, common.size() == 2);
  // Whether it may stretch was settled by the number of shared stations before Fit took any out.
  // Three that shrink to two must still keep the figure's size.
  if (!fit) return false;
  for (uint32_t station : figure_.stations) Place(station, (*fit)(figure_.points[station]));
  return true;
}

}  // namespace netfit
