/*
 * Reads standard deviations, covariances and ellipses out of the cofactors, first for stations,
 * then for pairs of stations, and in free networks sets criterion radii beside them. FindPrecision
 * fixes the order: station results are reset and filled, the list of connected pairs is rebuilt,
 * and both are ready when the criterion circles are added to the same ellipses. An unknown
 * numbered 0 means that the station has no such coordinate among the unknowns, so its cofactors
 * are skipped.
 */
#include "netfit/adjustment/precision.h"

#include <algorithm>
#include <cmath>

#include "netfit/model/geometry.h"

namespace netfit {
namespace {

// Rounding can push a variance that should be zero just below it, and its square root would be
// NaN.
double Root(double square) { return std::sqrt(std::max(square, 0.0)); }

void FindStationPrecision(Run& run) {
  const NormalSystem& normal = run.normal;
  for (uint32_t i = 1; i <= run.unknowns.Count(); ++i) run.unknowns[i].sd = Root(normal.Cofactor(i, i));
  run.results.assign(run.stations.size(), {});
  for (uint32_t s : run.active) {
    const StationGeometry& g = run.geometry[s];
    StationResult& result = run.results[s];
    const uint32_t x = g.latitude, y = g.longitude, z = g.height;
    if (x && y) {
      result.cov[0] = normal.Cofactor(x, x);
      result.cov[1] = normal.Cofactor(x, y);
      result.cov[2] = normal.Cofactor(y, y);
    }
    if (x && y && z) {
      result.cov[3] = normal.Cofactor(x, z);
      result.cov[4] = normal.Cofactor(y, z);
    }
    if (z) result.cov[5] = normal.Cofactor(z, z);
    if (run.settings.dimension > 1) result.ellipse = EllipseOf(result.cov[0], result.cov[1], result.cov[2]);
    result.ellipse.sdHeight = Root(result.cov[5]);
  }
}

// Lists a pair of stations once, however many rows join it. The number stored is the size of the
// list before the push, hence the index of the new entry; emplace refuses a pair that it already
// has.
void Connect(Run& run) {
  run.connections.clear();
  run.connectionNumbers.clear();
  for (uint32_t r = 1; r <= run.measuredRows; ++r) {
    const Row& row = run.rows[r];
    if (row.kind == Kind::GpsCoordinate || row.kind == Kind::Relation || row.kind == Kind::LocalCoordinate)
      continue;
    const Observation& o = run.observations[row.record];
    if (run.connectionNumbers.emplace(PairKey(o.from, o.to), run.connections.size()).second)
      run.connections.push_back({o.from, o.to, {}});
  }
}

void FindRelativePrecision(Run& run) {
  const NormalSystem& q = run.normal;
  for (Connection& c : run.connections) {
    const StationGeometry &i = run.geometry[c.from], &j = run.geometry[c.to];
    // With variances 4 and 9 and a covariance of 3, the variance of a - b is 4 + 9 - 3 - 3 = 7.
    // Without the covariances, stations that move together would seem less precise relative to
    // each other than they are.
    auto difference = [&](uint32_t a, uint32_t b, uint32_t c, uint32_t d) {  // of a - b and c - d
      return q.Cofactor(a, c) + q.Cofactor(b, d) - q.Cofactor(a, d) - q.Cofactor(b, c);
    };
    double nn = 0, ne = 0, ee = 0;
    if (i.latitude && i.longitude && j.latitude && j.longitude) {
      nn = difference(i.latitude, j.latitude, i.latitude, j.latitude);
      ne = difference(i.latitude, j.latitude, i.longitude, j.longitude);
      ee = difference(i.longitude, j.longitude, i.longitude, j.longitude);
    }
    c.relative = EllipseOf(nn, ne, ee);
    if (i.height && j.height) c.relative.sdHeight = Root(difference(i.height, j.height, i.height, j.height));
    // In height networks `a` carries the standard deviation of the height difference, in place of
    // what EllipseOf gave.
    if (run.settings.dimension == 1) c.relative.a = c.relative.sdHeight;
  }
}

// ---- criterion circles

// The criterion's variance of a distance, and from it the covariances between coordinate differences.
constexpr double kCriterionPerMetre = 1e-7;

struct Place {
  double north = 0, east = 0;
};
double Distance(Place a, Place b) { return std::hypot(a.north - b.north, a.east - b.east); }
double Criterion(Place a, Place b) { return kCriterionPerMetre * Distance(a, b); }
double Product(Place a, Place b, Place c, Place d) {  // of a - b and c - d
  return (a.north - b.north) * (c.north - d.north) + (a.east - b.east) * (c.east - d.east);
}

}  // namespace

Ellipse EllipseOf(double nn, double ne, double ee) {
  // The axes are the roots of the eigenvalues, mean plus and minus radius. For nn 5, ne 2 and ee 2
  // the mean is 3.5 and the radius 2.5, so the eigenvalues are 6 and 1, and the bearing is half of
  // atan2(4, 3), about 26.6 degrees from north. A circle has no direction of its own and gets a
  // quarter turn.
  const double mean = (nn + ee) / 2, half = (nn - ee) / 2, radius = std::hypot(half, ne);
  Ellipse ellipse;
  ellipse.a = Root(mean + radius);
  ellipse.b = Root(mean - radius);
  ellipse.bearing = radius > 1e-14 * mean ? 0.5 * std::atan2(2 * ne, nn - ee) : geodesy::kPi / 2;
  return ellipse;
}

void FindPrecision(Run& run) {
  FindStationPrecision(run);
  Connect(run);
  FindRelativePrecision(run);
  if (run.settings.phase == Phase::Free) FindCriterionCircles(run);
}

const Connection* FindConnection(const Run& run, uint32_t from, uint32_t to) {
  const auto found = run.connectionNumbers.find(PairKey(from, to));
  return found != run.connectionNumbers.end() ? &run.connections[found->second] : nullptr;
}

// With d12 the distance of the base stations 1 and 2 and k(d) the criterion of a distance, the variance of
// station s is that of its position relative to both, when 1 and 2 are held.
void FindCriterionCircles(Run& run) {
  std::vector<uint32_t> base;
  for (uint32_t known : run.activeKnown) {
    const Known& k = run.known[known];
    if (run.settings.dimension == 1 ? k.datum[2] : k.datum[0] && k.datum[1]) base.push_back(k.station);
  }
  const bool levelling = run.settings.dimension == 1;
  // Heights need one station to measure from, positions two; with fewer, no radius is set.
  if (base.size() < (levelling ? 1u : 2u)) return;
  const StationGeometry& origin = run.geometry[base[0]];
  auto place = [&](uint32_t s) {
    const StationGeometry& g = run.geometry[s];
    return Place{(origin.m + origin.h) * (g.lat - origin.lat),
                 (origin.n + origin.h) * origin.cosLat * Wrapped(g.lon - origin.lon)};
  };
  const Place one = place(base[0]), two = place(base[levelling ? 0 : 1]);
  const double d12 = std::max(Distance(one, two), 1e-32), k12 = Criterion(one, two);
  for (uint32_t s = 1; s < run.stations.size(); ++s) {
    const bool free = run.results[s].hasPosition || run.results[s].hasHeight;
    if (run.stations[s].use != Use::Used && !free) continue;
    Ellipse& ellipse = run.results[s].ellipse;
    const Place p = place(s);
    if (levelling) {
      ellipse.criterion = s == base[0] ? ellipse.sdHeight : std::sqrt(2 * Criterion(one, p));
    } else if (s == base[0] || s == base[1]) {
      // The formula below gives zero for a base station, so these two take their own semi-major
      // axis.
      ellipse.criterion = ellipse.a;
    } else if (run.geometry[s].latitude || run.results[s].hasPosition) {
      // Halfway between base stations 20000 m apart, k12 is 0.002 and the other two criteria are
      // 0.001. The terms are 2e5, -2e5 and -2e5, so `sum` is -2e5 and the radius sqrt(4e5) /
      // 20000, about 0.032.
      const double sum = -k12 * Product(p, one, p, two) - Criterion(one, p) * Product(one, two, p, two) +
                         Criterion(two, p) * Product(one, two, p, one);
      ellipse.criterion = std::sqrt(std::fabs(2 * sum)) / d12;
    }
  }
  for (Connection& c : run.connections) {
    const Place i = place(c.from), j = place(c.to);
    const double kij = Criterion(i, j);
    if (levelling) {
      c.relative.criterion = std::max(std::sqrt(2 * kij), 1e-32);
      continue;
    }
    const double sum =
        -k12 * (Product(j, two, i, one) + Product(j, one, i, two)) -
        Criterion(i, one) * Product(one, two, j, two) - Criterion(j, one) * Product(one, two, i, two) +
        Criterion(i, two) * Product(one, two, j, one) + Criterion(j, two) * Product(one, two, i, one);
    // Uses the station radii set in the loop above, which therefore has to run first.
    const double si = run.results[c.from].ellipse.criterion, sj = run.results[c.to].ellipse.criterion;
    c.relative.criterion =
        std::max(std::sqrt(std::fabs(si * si + sj * sj + 2 * (kij + sum / (d12 * d12)))), 1e-32);
  }
}

}  // namespace netfit
