#include "netfit/approximation/new_point.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace netfit {
namespace {

using geodesy::kPi;

// Radians squared. Approximate neighbours explain less than the first. No other place is better where each
// observation is off by less than the second, and two or more are too many.
constexpr double kPoorFit = 1e-3, kGoodFit = 1e-8;

// Two directions and one distance may fit two places. `acute`: the angle at the target without a distance.
std::optional<PlanePoint> Resect(const PointSights& sights, bool acute) {
  const auto most = std::max_element(sights.rounds.begin(), sights.rounds.end(),
                                     [](const auto& a, const auto& b) { return a.size() < b.size(); });
  if (most == sights.rounds.end()) return std::nullopt;
  const std::vector<Sight>& round = *most;
  for (size_t i = 2; i < round.size(); ++i)
    if (const auto point = Resection(round[i - 2], round[i - 1], round[i])) return point;
  if (round.size() < 2) return std::nullopt;

  auto distance = [&](const Sight& target) {
    for (const Sight& d : sights.distances)
      if (Distance(d.point, target.point) < 1e-6) return d.value;
    return 0.0;
  };
  const double a = distance(round[0]), b = distance(round[1]);
  if (a > 0 && b > 0) return Resection(round[0], round[1], a, b);
  if (a > 0) return Resection(round[0], round[1], a, acute);
  if (b > 0) return Resection(round[1], round[0], b, acute);
  return std::nullopt;
}

// The first ray and the one that crosses it best. When it is the only one, but answered by a reading at the
// new point, it orients the others there: they make rays, too.
std::optional<PlanePoint> Intersect(const PointSights& sights) {
  std::vector<Sight> rays = sights.rays;
  if (rays.empty()) return std::nullopt;
  if (rays.size() == 1)
    for (const std::vector<Sight>& round : sights.rounds)
      for (const Sight& back : round)
        if (Distance(back.point, sights.rays[0].point) < 1e-6)
          for (const Sight& other : round)
            rays.push_back({other.point, sights.rays[0].value + other.value - back.value});
  auto crossing = [&](const Sight& ray) { return std::fabs(std::sin(ray.value - rays[0].value)); };
  return Intersection(
      rays[0], *std::max_element(rays.begin(), rays.end(),
                                 [&](const Sight& a, const Sight& b) { return crossing(a) < crossing(b); }));
}

// Normal equations of a correction of the point.
class Equations {
 public:
  void Add(double x, double y, double error, double weight = 1) {
    xx_ += weight * x * x;
    xy_ += weight * x * y;
    yy_ += weight * y * y;
    x_ += weight * x * error;
    y_ += weight * y * error;
    misfit_ += weight * error * error;
  }
  double Misfit() const { return misfit_; }  // sum of the squares
  // False when they don't fix the point.
  bool Solve(PlanePoint& correction, double& variance) const {
    const double determinant = xx_ * yy_ - xy_ * xy_, trace = xx_ + yy_;
    if (!(determinant > 1e-9 * trace * trace)) return false;
    correction = {(yy_ * x_ - xy_ * y_) / determinant, (xx_ * y_ - xy_ * x_) / determinant};
    variance = trace / determinant;
    return true;
  }

 private:
  double xx_ = 0, xy_ = 0, yy_ = 0, x_ = 0, y_ = 0, misfit_ = 0;
};

// What a displacement of the point changes in the bearing between it and another.
struct Direction {
  double bearing, length, x, y;
  Direction(const PlanePoint& from, const PlanePoint& to)
      : bearing(Bearing(from, to)),
        length(std::max(Distance(from, to), 1e-3)),
        x(std::cos(bearing) / length),
        y(-std::sin(bearing) / length) {}
};

Equations Linearise(const PointSights& sights, const PlanePoint& point) {
  Equations equations;
  for (const Sight& ray : sights.rays) {
    const Direction d(ray.point, point);
    equations.Add(d.x, d.y, std::remainder(ray.value - d.bearing, 2 * kPi));
  }
  for (const std::vector<Sight>& round : sights.rounds) {
    double x = 0, y = 0, error = 0, first = 0;
    for (const Sight& reading : round) {
      const Direction d(point, reading.point);
      if (&reading == round.data()) first = reading.value - d.bearing;
      const double e = std::remainder(reading.value - d.bearing - first, 2 * kPi);
      equations.Add(-d.x, -d.y, e);
      x -= d.x;
      y -= d.y;
      error += e;
    }
    const double count = static_cast<double>(round.size());  // takes the orientation out
    equations.Add(x / count, y / count, error / count, -count);
  }
  for (const Sight& distance : sights.distances) {
    const Direction d(distance.point, point);
    equations.Add(-d.y, d.x, distance.value / d.length - 1);
  }
  return equations;
}

struct Solution {
  NewPoint found;
  double misfit;
};
Solution Improve(const PointSights& sights, const PlanePoint& start) {
  PlanePoint point = start;
  for (int step = 0; step < 10; ++step) {
    PlanePoint correction;
    double variance;
    if (!Linearise(sights, point).Solve(correction, variance)) break;
    point = {point.x + correction.x, point.y + correction.y};
    if (std::hypot(correction.x, correction.y) < 1e-3)
      return {{point, variance}, Linearise(sights, point).Misfit()};
  }
  return {{start, std::numeric_limits<double>::infinity()}, Linearise(sights, start).Misfit()};
}

}  // namespace

std::optional<NewPoint> FindPoint(const PointSights& sights) {
  std::optional<PlanePoint> start = Resect(sights, true);
  if (!start) start = FromDistances(sights.distances);
  if (!start) start = Intersect(sights);
  size_t count = sights.rays.size() + sights.distances.size();
  for (const std::vector<Sight>& round : sights.rounds) count += round.size() - 1;
  if (!start && count > 2 && sights.distances.size() == 2)  // on either side: a third sight decides below
    start = TwoDistances(sights.distances[0], sights.distances[1], true);
  if (!start) return std::nullopt;
  Solution best = Improve(sights, *start);
  if (sights.distances.empty() || (count > 3 && best.misfit < kGoodFit * static_cast<double>(count)))
    return best.found;

  // With a distance there may be two solutions. The other one lies elsewhere on the circle.
  constexpr int kStarts = 8;
  const double alike = count <= 2 ? kPoorFit : kGoodFit * static_cast<double>(count);
  const Sight& distance = sights.distances[0];
  std::vector<PlanePoint> starts;
  if (const auto other = Resect(sights, false)) starts.push_back(*other);
  if (sights.distances.size() > 1)  // exact, for places so close to a target that no other start leads there
    for (const bool left : {true, false})
      if (const auto crossing = TwoDistances(distance, sights.distances[1], left))
        starts.push_back(*crossing);
  for (int k = 0; k < kStarts; ++k)
    starts.push_back(Polar(distance.point, 2 * kPi * k / kStarts, distance.value));
  for (const PlanePoint& from : starts) {
    const Solution other = Improve(sights, from);
    const bool elsewhere = Distance(other.found.point, best.found.point) > 1;
    if (elsewhere && std::max(other.misfit, best.misfit) < alike) return std::nullopt;
    if (other.misfit < best.misfit) best = other;
  }
  return best.found;
}

}  // namespace netfit
