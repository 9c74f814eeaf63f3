/*
 * Solves the small constructions that place a point from bearings, readings and distances, and
 * fits one set of points to another. Circle crossings are shared by the functions that use two
 * distances; a mirrored pair of solutions is settled by a further distance, by the angle read, or
 * by the caller's choice of side. Weak geometry gives null instead of a far-off point. Fit
 * shortens the caller's list as it rejects pairs.
 */
#include "netfit/approximation/plane.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace netfit {
namespace {

using geodesy::kPi;

constexpr double kWeakAngle = 1e-3;  // rays that cross under less place a point badly
constexpr double kMostScale = 0.01;  // two points always fit, but measured figures don't stretch

PlanePoint operator-(const PlanePoint& a, const PlanePoint& b) { return {a.x - b.x, a.y - b.y}; }
PlanePoint operator+(const PlanePoint& a, const PlanePoint& b) { return {a.x + b.x, a.y + b.y}; }
PlanePoint operator*(double f, const PlanePoint& a) { return {f * a.x, f * a.y}; }
double Dot(const PlanePoint& a, const PlanePoint& b) { return a.x * b.x + a.y * b.y; }
double Cross(const PlanePoint& a, const PlanePoint& b) { return a.x * b.y - a.y * b.x; }

// The crossings of two circles: left and right of the line between their centres.
std::optional<std::pair<PlanePoint, PlanePoint>> Crossings(const Sight& a, const Sight& b) {
  const double d = Distance(a.point, b.point);
  if (d < 1e-6) return std::nullopt;
  // Distance from a to the foot of the perpendicular through the crossings. Radii of 5 with
  // centres 6 apart give 36 / 12 = 3 along and 4 across.
  const double along = (a.value * a.value - b.value * b.value + d * d) / (2 * d);
  // Circles that miss each other would need the root of a negative number. With 0 instead, both
  // crossings fall on the foot: radii of 2 with centres 6 apart meet at 3.
  const double across = std::sqrt(std::max(a.value * a.value - along * along, 0.0));
  const PlanePoint line = 1 / d * (b.point - a.point), left{-line.y, line.x};
  const PlanePoint foot = a.point + along * line;
  return std::pair(foot + across * left, foot + -across * left);
}

// How far the angle from a to b at the point is from the one read there.
double AngleError(const PlanePoint& p, const Sight& a, const Sight& b) {
  const double angle = Bearing(p, b.point) - Bearing(p, a.point);
  // The remainder removes whole turns, so angles on either side of the cut at pi still compare as
  // close.
  return std::fabs(std::remainder(angle - (b.value - a.value), 2 * kPi));
}

}  // namespace

double Distance(const PlanePoint& a, const PlanePoint& b) { return std::hypot(a.x - b.x, a.y - b.y); }

double Bearing(const PlanePoint& from, const PlanePoint& to) {
  return std::atan2(to.x - from.x, to.y - from.y);
}

PlanePoint Polar(const PlanePoint& from, double bearing, double distance) {
  return {from.x + distance * std::sin(bearing), from.y + distance * std::cos(bearing)};
}

std::optional<PlanePoint> Intersection(const Sight& a, const Sight& b) {
  const double sine = std::sin(a.value - b.value);
  const double base = Distance(a.point, b.point);
  if (std::fabs(sine) < kWeakAngle || base == 0) return std::nullopt;
  // Sine rule in the triangle of both points and the crossing. From (0, 0) to the north-east and
  // from (10, 0) to the north-west, it is 0.707 * 10 / 1 = 7.07, which gives (5, 5).
  const double distance = std::sin(Bearing(a.point, b.point) - b.value) * base / sine;
  if (distance < 0) return std::nullopt;  // the rays leave each other
  return Polar(a.point, a.value, distance);
}

std::optional<PlanePoint> FromDistances(const std::vector<Sight>& distances) {
  if (distances.size() < 3) return std::nullopt;
  const auto found = Crossings(distances[0], distances[1]);
  if (!found) return std::nullopt;
  double left = 0, right = 0;
  for (size_t i = 2; i < distances.size(); ++i) {
    left += std::fabs(Distance(found->first, distances[i].point) - distances[i].value);
    right += std::fabs(Distance(found->second, distances[i].point) - distances[i].value);
  }
  // The further distances must prefer one side clearly: with crossings 8 m apart, the sums have to
  // differ by at least 8 mm. Centres in one line give equal sums and end here.
  if (std::fabs(left - right) < kWeakAngle * Distance(found->first, found->second)) return std::nullopt;
  return left < right ? found->first : found->second;
}

std::optional<PlanePoint> TwoDistances(const Sight& a, const Sight& b, bool left) {
  const auto found = Crossings(a, b);
  if (!found) return std::nullopt;
  return left ? found->first : found->second;
}

// The points that see a chord under an angle lie on a circle. With b as the origin, on both circles:
// sin(angle) p² + p·l = 0, where l follows from the chord. Taking p² out of the two leaves a line through b.
std::optional<PlanePoint> Resection(const Sight& a, const Sight& b, const Sight& c) {
  auto circle = [&](const Sight& other, double angle, double& sine) {  // angle from `other` to b
    sine = std::sin(angle);
    const PlanePoint chord = other.point - b.point;
    return PlanePoint{-sine * chord.x + std::cos(angle) * chord.y,
                      -sine * chord.y - std::cos(angle) * chord.x};
  };
  double sine1, sine2;
  const PlanePoint l1 = circle(a, b.value - a.value, sine1), l2 = circle(c, b.value - c.value, sine2);
  // Perpendicular to the line through b and the new point. Targets at (-1, 0), (0, 1), (1, 0),
  // read at -90, 0 and 90 degrees, give (-2, 0): the line runs south from b, and a step of 1 leads
  // to (0, 0).
  const PlanePoint normal = sine2 * l1 - sine1 * l2;
  const double length = std::sqrt(Dot(normal, normal)),
               size = std::max(Distance(a.point, b.point), Distance(c.point, b.point));
  if (length < kWeakAngle * size || size == 0) return std::nullopt;  // all four on one circle, or in a line
  const PlanePoint along{-normal.y / length, normal.x / length};
  // The circle with the larger sine gives the step along the line, as a target in line with b has
  // a sine near 0. They can't both be 0 here: the normal would have vanished, too.
  const bool first = std::fabs(sine1) > std::fabs(sine2);
  return b.point + -(Dot(first ? l1 : l2, along) / (first ? sine1 : sine2)) * along;
}

std::optional<PlanePoint> Resection(const Sight& a, const Sight& b, double distanceA, double distanceB) {
  const auto found = Crossings({a.point, distanceA}, {b.point, distanceB});
  if (!found) return std::nullopt;
  // The crossings are mirror images that see the two targets in opposite order, so the sign of the
  // angle read tells them apart.
  return AngleError(found->second, a, b) <= AngleError(found->first, a, b) ? found->second : found->first;
}

std::optional<PlanePoint> Resection(const Sight& a, const Sight& b, double distanceA, bool acute) {
  const double base = Distance(a.point, b.point);
  if (base < 1e-6) return std::nullopt;
  const double angle = std::fabs(std::remainder(b.value - a.value, 2 * kPi));
  // Sine rule for the angle at b, held to 1 because measuring errors can push it over. A base of
  // 10, an angle of 30 degrees and a distance of 17.32 give 60 degrees, or 120 when not acute,
  // which leaves 90 or 30 at a.
  const double sharp = std::asin(std::min(std::sin(angle) * distanceA / base, 1.0));
  const double atB = acute ? sharp : kPi - sharp;
  const double atA = kPi - angle - atB, line = Bearing(a.point, b.point);
  const PlanePoint one = Polar(a.point, line - atA, distanceA), two = Polar(a.point, line + atA, distanceA);
  return AngleError(one, a, b) <= AngleError(two, a, b) ? one : two;
}

PlanePoint Similarity::operator()(const PlanePoint& p) const {
  const PlanePoint d = p - from;
  return to + PlanePoint{a * d.x - b * d.y, b * d.x + a * d.y};
}

std::optional<Similarity> Fit(std::vector<PointPair>& pairs, double tolerance, bool mayStretch) {
  // Each round computes centres and coefficients anew, since a bad pair has distorted both. The
  // pairs left in the caller's vector are those the result rests on.
  while (pairs.size() >= 2) {
    Similarity s;
    const double part = 1.0 / static_cast<double>(pairs.size());
    for (const PointPair& pair : pairs) {
      s.from = s.from + part * pair.from;
      s.to = s.to + part * pair.to;
    }
    double square = 0;
    // The default of 1 stands for no change and would add to the sum.
    s.a = 0;
    for (const PointPair& pair : pairs) {
      const PlanePoint from = pair.from - s.from, to = pair.to - s.to;
      s.a += Dot(from, to);
      s.b += Cross(from, to);
      square += Dot(from, from);
    }
    // a and b are the scale times the cosine and sine of the rotation. The lower bound keeps the
    // division defined when all points coincide.
    s.a /= std::max(square, 1e-32);
    s.b /= std::max(square, 1e-32);
    auto error = [&](const PointPair& pair) {
      const PlanePoint off = s(pair.from) - pair.to;
      return std::max(std::fabs(off.x), std::fabs(off.y));
    };
    const auto worst =
        std::max_element(pairs.begin(), pairs.end(),
                         [&](const PointPair& p, const PointPair& q) { return error(p) < error(q); });
    if (error(*worst) <= tolerance) {
      // The length of (a, b) is the scale: 1.02 is refused, 1.005 passes.
      if (!mayStretch && std::fabs(std::hypot(s.a, s.b) - 1) > kMostScale) return std::nullopt;
      return s;
    }
    pairs.erase(worst);
  }
  return std::nullopt;
}

}  // namespace netfit
