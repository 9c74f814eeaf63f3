/*
 * Turns geometrical conditions between stations and observed local coordinates into rows of the
 * adjustment. Evaluate yields a relation's value and its change per metre at the stations;
 * AddRelation makes coefficients of it, FillRelation the residual and PrecisionOf the variance, so
 * that they agree on signs and on which rows are relative. Identical stations bypass it as plain
 * coordinate differences. These functions read run.geometry, which has to match the current
 * coordinates. Local coordinates also need PrepareLocalCoordinates first, since it places the
 * plane into which the stations are mapped.
 */
#include "netfit/model/relations.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "netfit/model/geometry.h"
#include "netfit/model/observed.h"

namespace netfit {
namespace {

using geodesy::kPi;

// An offset in metres in the horizon, small enough for the network to count as flat.
struct Plane {
  double north = 0, east = 0;
  friend Plane operator+(Plane a, Plane b) { return {a.north + b.north, a.east + b.east}; }
  friend Plane operator-(Plane a, Plane b) { return {a.north - b.north, a.east - b.east}; }
  friend Plane operator*(double f, Plane a) { return {f * a.north, f * a.east}; }
};
double Dot(Plane a, Plane b) { return a.north * b.north + a.east * b.east; }
// Positive when b points clockwise of a: north (1, 0) with east (0, 1) gives 1. The signs of the
// distances from a line rest on this.
double Cross(Plane a, Plane b) { return a.north * b.east - a.east * b.north; }

// From b to a.
Plane Difference(const Run& run, uint32_t a, uint32_t b) {
  const StationGeometry &p = run.geometry[a], &q = run.geometry[b];
  // Radii and heights are averaged over both stations, so exchanging a and b just changes the
  // sign. Wrapping the longitude difference keeps stations on either side of the 180 degree
  // meridian close together.
  return {0.5 * (p.m + p.h + q.m + q.h) * (p.lat - q.lat),
          0.5 * ((p.n + p.h) * p.cosLat + (q.n + q.h) * q.cosLat) * Wrapped(p.lon - q.lon)};
}

// A relation's value with its change by a metre north and east of each station.
struct Value {
  double value = 0;
  // A station may stand here more than once, as the vertex of an angle does; AddRelation sums such
  // entries.
  std::vector<std::pair<uint32_t, Plane>> gradient;
  void Move(uint32_t station, Plane change) { gradient.emplace_back(station, change); }
};

// Adds the azimuth, or subtracts it with sign -1. Moving the target across the line turns it by 1
// / length: on a line of 100 m due north, a metre east gives 0.01 rad and a metre north nothing.
// The start has the opposite effect, so a common shift of both stations changes nothing.
void AddAzimuth(Value& value, const Run& run, uint32_t from, uint32_t to, double sign) {
  const Line line = LineAtHeight(run, from, to, run.geometry[from].h);
  const Plane change = sign / line.horizontal * Plane{-line.SinAzimuth(), line.CosAzimuth()};
  value.value += sign * line.Azimuth();
  value.Move(to, change);
  value.Move(from, -1 * change);
}

// Angles come out as plain differences of azimuths, not reduced to one turn; FillRelation does
// that. Group 8 falls through to the default with value 0 and no gradient, so callers treat it
// beforehand.
Value Evaluate(const Run& run, const Row& row) {
  const Observation& o = run.observations[row.record];
  Value v;
  switch (row.group) {
    case 0:
      AddAzimuth(v, run, o.third, o.to, 1);
      AddAzimuth(v, run, o.third, o.from, -1);
      break;
    case 1:
    case 6:
      AddAzimuth(v, run, o.third, o.fourth, 1);
      AddAzimuth(v, run, o.from, o.to, -1);
      break;
    case 2: {
      // The line runs from the second station to the first, which makes the value positive to the
      // left of first-second. With the first at (0, 0), the second 100 m north and the middle 5 m
      // east, it is -100 * 5 / 100 = -5.
      const Plane line = Difference(run, o.from, o.to);
      const Plane middle = 0.5 * (Difference(run, o.third, o.from) + Difference(run, o.fourth, o.from));
      // Keeps coincident stations from causing a division by zero.
      const double length = std::max(std::sqrt(Dot(line, line)), 1e-32);
      v.value = Cross(line, middle) / length;
      const Plane byMiddle = 1 / length * Plane{-line.east, line.north};
      // Quotient rule: the second term accounts for the length in the denominator, which changes
      // with the line too.
      const Plane byLine = 1 / length * (Plane{middle.east, -middle.north} - v.value / length * line);
      // The first station is an end of the line and also the origin of the middle, hence both
      // parts. The four changes add up to zero, as a shift of all stations must leave the distance
      // as it is.
      v.Move(o.from, byLine - byMiddle);
      v.Move(o.to, -1 * byLine);
      v.Move(o.third, 0.5 * byMiddle);
      v.Move(o.fourth, 0.5 * byMiddle);
      break;
    }
    case 3:
    case 4:
    case 7: {
      const Plane line = Difference(run, o.to, o.from), point = Difference(run, o.third, o.from);
      const double length = std::max(std::sqrt(Dot(line, line)), 1e-32);
      const bool along = row.group == 7;
      v.value = (along ? Dot(line, point) : Cross(point, line)) / length;
      const Plane byPoint = 1 / length * (along ? line : Plane{line.east, -line.north});
      const Plane byLine =
          1 / length * ((along ? point : Plane{-point.east, point.north}) - v.value / length * line);
      v.Move(o.third, byPoint);
      v.Move(o.to, byLine);
      v.Move(o.from, -1 * (byPoint + byLine));
      break;
    }
    case 9:
    case 11: {
      // Element 2 measures from the record's second station, element 1 from the first; both end at
      // the third.
      const uint32_t from = row.group == 9 && row.element == 2 ? o.to : o.from;
      const uint32_t to = row.group == 9 ? o.third : o.to;
      const Line line = LineAtHeight(run, from, to, run.geometry[from].h);
      v.value = line.distance;
      const Plane change{line.CosAzimuth(), line.SinAzimuth()};
      v.Move(to, change);
      v.Move(from, -1 * change);
      break;
    }
    default:
      break;
  }
  return v;
}

// Groups 9 and 11 are relative even at length 0. The other lengths are so when the observed value
// isn't 0, since a point required to lie on a line leaves nothing to divide by. A design run
// decides by the value passed in instead of the observed one.
bool IsRelative(const Run& run, const Row& row, double value) {
  if (row.group == 9 || row.group == 11) return true;
  return IsLengthRelation(row.group) && std::fabs(run.settings.design ? value : row.observed) > 1e-16;
}

// For divisors: the sign is kept, except that values within 1e-32 of zero become +1e-32.
double AtLeastTiny(double value) { return std::fabs(value) > 1e-32 ? value : 1e-32; }

}  // namespace

void PrepareRelations(Run& run) {
  if (std::none_of(run.observations.begin(), run.observations.end(),
                   [](const auto& o) { return o.IsRelation(); }))
    return;
  // The input coordinates serve, whatever becomes an unknown.
  Run now(run.setup, run.prefix);
  now.stations = run.stations;
  // Makes all stations active in the temporary run, so that each gets its geometry; the stations
  // of the caller's run stay as they are. Index 0 is no station.
  for (uint32_t s = 1; s < now.stations.size(); ++s) now.active.push_back(s);
  UpdateGeometry(now);
  auto azimuth = [&](uint32_t from, uint32_t to, uint32_t height) {
    return LineAtHeight(now, from, to, now.geometry[height].h).Azimuth();
  };
  for (Observation& o : run.observations) {
    if (!o.IsRelation()) continue;
    if (o.Has(0, Kind::Relation)) {
      if (o.set[0] == 5) {
        o.set[0] = 0;
        const double angle = Turned(azimuth(o.third, o.to, o.third) - azimuth(o.third, o.from, o.third));
        // The coordinates decide on which side the right angle lies: about 80 degrees becomes 90,
        // about 275 becomes 270. The record then goes on as an ordinary angle of code 0.
        o.value[0] = angle <= kPi ? kPi / 2 : 3 * kPi / 2;
      } else if (o.set[0] == 6) {
        const double angle = Turned(azimuth(o.third, o.fourth, o.from) - azimuth(o.from, o.to, o.from));
        o.value[0] = angle <= kPi ? kPi / 2 : 3 * kPi / 2;
      } else if (o.set[0] == 1 && std::fabs(Wrapped(azimuth(o.from, o.to, o.from) -
                                                    azimuth(o.third, o.fourth, o.from))) > kPi / 2) {
        // Reverses the second line when the two run against each other, so that the angle lies
        // near 0 and not near half a turn: 170 degrees apart becomes 10.
        std::swap(o.third, o.fourth);
      }
    }
    if (o.Has(1, Kind::Relation) && o.set[1] == 2) {
      const Plane line = Difference(now, o.from, o.to);
      // Twice the middle, which is enough for the sign.
      const Plane middle = Difference(now, o.third, o.from) + Difference(now, o.fourth, o.from);
      if (Cross(line, middle) < 0) {
        // Exchanges the two lines when the middle lies on the negative side, as Evaluate would
        // give a negative distance there. The stations belong to the whole record, so its other
        // elements see the exchange as well.
        std::swap(o.from, o.third);
        std::swap(o.to, o.fourth);
      }
    }
  }
}

// Overwrites the records in place: a converted one keeps its stations and dimension, while its
// remaining elements and precision are dropped. Other relations stay untouched.
void TurnAnglesIntoDirections(Run& run) {
  std::map<std::pair<uint32_t, uint32_t>, uint32_t> directions;
  // If a direction occurs twice, emplace keeps the first record.
  for (uint32_t i = 1; i < run.observations.size(); ++i)
    if (const Observation& o = run.observations[i]; o.IsUsed(0, Kind::Direction))
      directions.emplace(std::pair(o.from, o.to), i);
  uint16_t newSet = kDirectionSets;  // beyond those of the records
  // Taken before the loop, because directions appended below must not be visited.
  const size_t count = run.observations.size();
  for (size_t i = 1; i < count; ++i) {
    // A copy, since its place is overwritten and push_back may move the whole vector.
    const Observation angle = run.observations[i];
    const bool inLine = angle.IsUsed(1, Kind::Relation) && angle.set[1] == 4;
    if (!inLine && !(angle.IsUsed(0, Kind::Relation) && angle.set[0] == 0)) continue;
    // A third station in line with the others, and between them, sees them half a turn apart.
    const double value = inLine ? kPi : angle.value[0];
    auto direction = [&](uint32_t to, uint16_t set, double reading) {
      Observation o;
      o.from = angle.third;
      o.to = to;
      o.dimension = angle.dimension;
      o.code[0] = Kind::Direction;
      o.use[0] = Use::Used;
      o.set[0] = set;
      o.value[0] = reading;
      return o;
    };
    const auto first = directions.find({angle.third, angle.from}),
               second = directions.find({angle.third, angle.to});
    // Joins the set of a direction already observed from the vertex. If the first station reads 30
    // degrees there and the angle is 90, the second gets 120; if just the second is known with
    // 120, the first gets 30.
    if (first != directions.end()) {
      const Observation& known = run.observations[first->second];
      run.observations[i] = direction(angle.to, known.set[0], known.value[0] + value);
    } else if (second != directions.end()) {
      const Observation& known = run.observations[second->second];
      run.observations[i] = direction(angle.from, known.set[0], known.value[0] - value);
    } else {
      // Without a known direction the angle opens a set of its own, with reading 0 to the first
      // station and the angle to the second. The number moves on after both have used it.
      run.observations[i] = direction(angle.from, newSet, 0);
      run.observations.push_back(direction(angle.to, newSet++, value));
    }
  }
}

void AddRelation(const Run& run, const Row& row, Sparse& design) {
  const Observation& o = run.observations[row.record];
  if (row.group == 8) {
    auto unknown = [&](uint32_t station) {
      const StationGeometry& s = run.geometry[station];
      return row.element == 1 ? s.latitude : row.element == 2 ? s.longitude : s.height;
    };
    // Number 0 means that the coordinate is no unknown. Coefficients are entered when both
    // stations have one, otherwise the row stays empty.
    if (unknown(o.from) && unknown(o.to)) {
      design.Add(unknown(o.from), 1);
      design.Add(unknown(o.to), -1);
    }
    return;
  }
  const Value v = Evaluate(run, row);
  const bool relative = IsRelative(run, row, v.value);
  // A relative row is divided by its value: a station moved 1 m along a distance of 200 m
  // contributes 0.005. FillRelation divides the residual likewise.
  const double divisor = relative ? AtLeastTiny(v.value) : 1;
  // A station can occur twice, but an unknown only once in a row.
  std::vector<std::pair<uint32_t, Plane>> sum;
  for (const auto& [station, change] : v.gradient) {
    auto same =
        std::find_if(sum.begin(), sum.end(), [&](const auto& entry) { return entry.first == station; });
    if (same == sum.end())
      sum.emplace_back(station, change);
    else
      same->second = same->second + change;
  }
  for (const auto& [station, change] : sum) {
    const StationGeometry& s = run.geometry[station];
    if (s.latitude) design.Add(s.latitude, change.north / divisor);
    if (s.longitude) design.Add(s.longitude, change.east / divisor);
  }
  const uint32_t scale = run.unknowns.Find(0, UnknownKind::Scale, 0);
  // The computed length is divided by the scale factor, so its relative change is about -1 per
  // unit of scale.
  if (relative && scale) design.Add(scale, -1);
}

// Needs row.observed and sets computed and residual. Relative rows get a residual without unit,
// angles one in radians, the others one in metres.
void FillRelation(const Run& run, Row& row) {
  const Observation& o = run.observations[row.record];
  if (row.group == 8) {
    const Plane apart = Difference(run, o.from, o.to);
    row.computed = row.element == 1   ? apart.north
                   : row.element == 2 ? apart.east
                                      : run.geometry[o.from].h - run.geometry[o.to].h;
    row.residual = row.observed - row.computed;
    return;
  }
  row.computed = Evaluate(run, row).value;
  if (row.group < 2 || row.group == 6) {
    row.computed = Turned(row.computed);
    // The difference is wrapped, so that 359.9 degrees observed against 0.1 computed gives -0.2
    // and not 359.8.
    row.residual = Wrapped(row.observed - row.computed);
    return;
  }
  if (IsLengthRelation(row.group)) row.computed /= ScaleOf(run, 0);
  row.residual = row.observed - row.computed;
  if (IsRelative(run, row, row.computed)) row.residual /= AtLeastTiny(row.computed);
}

// The variance is in squared radians for angles and squared metres for lengths, before any
// division. The second member is the size of the divisor that makes the row relative, or 1.
RelationPrecision PrecisionOf(const Run& run, const Row& row) {
  const Observation& o = run.observations[row.record];
  auto length2 = [&](uint32_t a, uint32_t b) {
    const Plane apart = Difference(run, a, b);
    return std::max(Dot(apart, apart), 1e-32);
  };
  const double instrument = o.centring * o.centring, target = o.targetCentring * o.targetCentring;
  double variance = 0;
  switch (row.group) {
    case 0:
      variance = o.sd[0] * o.sd[0] +
                 instrument * length2(o.from, o.to) / (length2(o.third, o.from) * length2(o.third, o.to)) +
                 target / length2(o.third, o.from);
      break;
    case 1:
    case 6:
      variance = o.sd[0] * o.sd[0] + 2 * (instrument + target) / length2(o.from, o.to);
      break;
    case 2:
      variance = o.sd[2] * o.sd[2] + 0.5 * (instrument + target);
      break;
    case 3:
    case 4:
      // The weight of the line's ends depends on where the third station lies: halfway along 100 m
      // it is (2500 + 2500) / 10000 = 0.5, at one end it is 1.
      variance = o.sd[2] * o.sd[2] + instrument +
                 target * (length2(o.third, o.from) + length2(o.third, o.to)) / length2(o.from, o.to);
      break;
    case 8:
      return {1e-12, 1};  // held, like known coordinates
    default: {
      // The standard deviation of the second element stands at index 2, as for groups 2 to 4.
      const double sd = o.sd[row.element == 2 ? 2 : 0];
      variance = sd * sd + instrument + target;
      break;
    }
  }
  const double value = Evaluate(run, row).value;
  return {variance, IsRelative(run, row, value) ? std::fabs(AtLeastTiny(value)) : 1};
}

// ---- local coordinates

namespace {

// The plane must have been placed, as the optional is read without a test.
geodesy::PlanePoint InLocalPlane(const Run& run, uint32_t station) {
  return run.localPlane->ToPlane(run.geometry[station].lat, run.geometry[station].lon);
}

struct LocalSystem {
  double east, north, rotation, scale;
};
// Read anew at each call, so that the rows follow the parameters as the adjustment changes them.
LocalSystem LocalSystemOf(const Run& run) {
  auto value = [&](uint16_t i) {
    return run.unknowns[run.unknowns.Find(0, UnknownKind::LocalParameter, i)].value;
  };
  return {value(1), value(2), value(3), value(4)};
}

}  // namespace

// Needs the active stations, their geometry and the four parameters among the unknowns, so it
// comes after these are set up.
void PrepareLocalCoordinates(Run& run) {
  double lat = 0, lon = 0;
  for (uint32_t s : run.active) {
    lat += run.stations[s].lat / static_cast<double>(run.active.size());
    lon += run.stations[s].lon / static_cast<double>(run.active.size());
  }
  run.localPlane.emplace(run.ellipsoid, lat, lon);

  // Similarity transformation of the stations whose both coordinates were observed.
  std::vector<std::pair<geodesy::PlanePoint, geodesy::PlanePoint>> points;
  geodesy::PlanePoint from, to;
  for (const Observation& o : run.observations)
    if (o.IsUsed(0, Kind::LocalCoordinate) && o.IsUsed(1, Kind::LocalCoordinate)) {
      points.emplace_back(InLocalPlane(run, o.from), geodesy::PlanePoint{o.value[0], o.value[1]});
      from.x += points.back().first.x;
      from.y += points.back().first.y;
      to.x += points.back().second.x;
      to.y += points.back().second.y;
    }
  // One point can't fix rotation and scale; the parameters then keep their values.
  if (points.size() < 2) return;
  const double n = static_cast<double>(points.size());
  from = {from.x / n, from.y / n};
  to = {to.x / n, to.y / n};
  // Least squares about the centroids, with a = scale * cos and b = scale * sin of the rotation.
  // Points (1, 0) and (-1, 0) observed at (0, 2) and (0, -2) give a = 0, b = 4 / 2 = 2: a quarter
  // turn and scale 2.
  double a = 0, b = 0, square = 0;
  for (const auto& [p, q] : points) {
    const double x = p.x - from.x, y = p.y - from.y, u = q.x - to.x, v = q.y - to.y;
    a += x * u + y * v;
    b += x * v - y * u;
    square += x * x + y * y;
  }
  // Coincident points, or a fit with scale 0, determine no usable transformation.
  if (square == 0 || (a == 0 && b == 0)) return;
  a /= square;
  b /= square;
  // The shift carries the rotated and scaled centroid onto the observed one. The order is that of
  // LocalSystemOf: east, north, rotation, scale.
  const double values[] = {to.x - a * from.x + b * from.y, to.y - b * from.x - a * from.y, std::atan2(b, a),
                           std::hypot(a, b)};
  for (uint16_t i = 1; i <= 4; ++i)
    run.unknowns[run.unknowns.Find(0, UnknownKind::LocalParameter, i)].value = values[i - 1];
}

void AddLocalCoordinate(const Run& run, const Row& row, Sparse& design) {
  const uint32_t station = run.observations[row.record].from;
  const StationGeometry& s = run.geometry[station];
  auto add = [&](uint32_t unknown, double value) {
    if (unknown) design.Add(unknown, value);
  };
  auto addParameter = [&](uint16_t i, double value) {
    add(run.unknowns.Find(0, UnknownKind::LocalParameter, i), value);
  };
  // Heights take no part in the transformation.
  if (row.group == 2) return add(s.height, 1);
  const LocalSystem local = LocalSystemOf(run);
  const geodesy::PlanePoint p = InLocalPlane(run, station);
  const double c = std::cos(local.rotation), sin = std::sin(local.rotation);
  // Rotated, but not yet scaled or shifted: these are also the derivatives by the scale factor,
  // and the rotation's follow from them by a quarter turn.
  const double east = p.x * c - p.y * sin, north = p.x * sin + p.y * c;
  if (row.group == 0) {
    add(s.latitude, -local.scale * sin);
    add(s.longitude, local.scale * c);
    addParameter(1, 1);
    addParameter(3, -local.scale * north);
    addParameter(4, east);
  } else {
    add(s.latitude, local.scale * c);
    add(s.longitude, local.scale * sin);
    addParameter(2, 1);
    addParameter(3, local.scale * east);
    addParameter(4, north);
  }
}

// Has to apply the same formula as AddLocalCoordinate differentiates, or the iteration would work
// with wrong slopes.
void FillLocalCoordinate(const Run& run, Row& row) {
  const uint32_t station = run.observations[row.record].from;
  if (row.group == 2) {
    row.computed = run.geometry[station].h;
  } else {
    const LocalSystem local = LocalSystemOf(run);
    const geodesy::PlanePoint p = InLocalPlane(run, station);
    const double c = std::cos(local.rotation), s = std::sin(local.rotation);
    row.computed = row.group == 0 ? local.east + local.scale * (p.x * c - p.y * s)
                                  : local.north + local.scale * (p.x * s + p.y * c);
  }
  row.residual = row.observed - row.computed;
}

}  // namespace netfit
