/*
 * Turns rays and circles into finite geometry segments, has the geometry library cross or fillet
 * them, and hands the results back as plain positions. A ray becomes a line of kReach, so each
 * intersection call must say at which ends it may be extended: ahead only for crossings, both ways
 * for fillets. Arcs need two steps: FindArcSizes completes the sizes from two of them, then
 * PlaceArc lays them out from a start point with Polar. No state is kept between calls.
 */
#include "common/constructions/constructions.h"

#include <cmath>

#include "common/values/directions.h"
#include "geometry/core/intersection.h"

namespace common {

namespace {

constexpr double kPi = std::numbers::pi;
constexpr double kReach = 10;  // of the lines that are extended

geometry::Vertex At(Vec place) { return {.x = place.x, .y = place.y}; }

// The offset is applied first, at a right angle to the azimuth, and the line then runs parallel to
// the ray. From (0, 0) with azimuth 0 and offset 2 it goes from (2, 0) to (2, 10).
geometry::Segment LineOf(const Ray& ray) {
  const Vec start = Polar(ray.from, ray.azimuth + kPi / 2, ray.offset);
  return geometry::Segment::Line(At(start), At(Polar(start, ray.azimuth, kReach)));
}

std::optional<geometry::Segment> CircleOf(Vec centre, double radius) {
  // Written as a negation so that NaN is refused along with zero and negative radii.
  if (!(radius > 0)) return std::nullopt;
  return geometry::Segment::Arc({.centre = centre, .semiMajor = radius, .sweep = 2 * kPi});
}

// Lines that run on each other meet everywhere. Directions taken from points of one line differ as
// coordinates are rounded.
bool AreParallel(const Ray& first, const Ray& second) {
  // The sine is near zero for equal and for opposite directions alike, and needs no normalized
  // azimuths.
  return std::abs(std::sin(first.azimuth - second.azimuth)) < 1e-8;
}

std::vector<Vec> Places(const geometry::Crossings& crossings) {
  std::vector<Vec> places;
  for (const geometry::Crossing& crossing : crossings.points) places.push_back(crossing.at);
  return places;
}

}  // namespace

Vec Polar(Vec from, double azimuth, double distance) {
  // Sine belongs to x and cosine to y because azimuths count clockwise from +y: azimuth pi/2 and
  // distance 5 add 5 to x.
  return {from.x + distance * std::sin(azimuth), from.y + distance * std::cos(azimuth)};
}

double Azimuth(Vec from, Vec to) { return AzimuthFromCoordinates(from.x, from.y, to.x, to.y); }
double Distance(Vec from, Vec to) { return std::hypot(to.x - from.x, to.y - from.y); }

double NormalAzimuth(double azimuth) {
  // fmod keeps the sign of its first operand, so -pi/2 stays negative here and becomes 3 pi/2 in
  // the next step.
  const double rest = std::fmod(azimuth, 2 * kPi);
  const double positive = rest < 0 ? rest + 2 * kPi : rest;
  return positive < 2 * kPi ? positive : 0;  // a tiny negative one rounds to the full circle
}

std::optional<Vec> Intersect(const Ray& first, const Ray& second) {
  using geometry::Extension;
  if (AreParallel(first, second)) return std::nullopt;
  const auto places =
      Places(geometry::Intersect(LineOf(first), Extension::kTo, LineOf(second), Extension::kTo));
  return places.empty() ? std::nullopt : std::optional(places.front());
}

std::vector<Vec> IntersectCircle(const Ray& ray, Vec centre, double radius) {
  using geometry::Extension;
  const auto circle = CircleOf(centre, radius);
  if (!circle) return {};
  return Places(geometry::Intersect(LineOf(ray), Extension::kTo, *circle, Extension::kNone));
}

std::vector<Vec> IntersectCircles(Vec first, double firstRadius, Vec second, double secondRadius) {
  using geometry::Extension;
  const auto a = CircleOf(first, firstRadius), b = CircleOf(second, secondRadius);
  if (!a || !b) return {};
  return Places(geometry::Intersect(*a, Extension::kNone, *b, Extension::kNone));
}

// ---- arcs

std::optional<geometry::ArcSizes> FindArcSizes(ArcSize first, double firstValue, ArcSize second,
                                               double secondValue) {
  // Half angles are doubled before the kinds are compared, so a half angle given with an angle
  // also counts as two of a kind.
  if (first == ArcSize::kHalfAngle) return FindArcSizes(ArcSize::kAngle, 2 * firstValue, second, secondValue);
  if (second == ArcSize::kHalfAngle) return FindArcSizes(first, firstValue, ArcSize::kAngle, 2 * secondValue);
  if (first == second) return std::nullopt;
  // Sorting by the order of the enum leaves the switch only pairs whose first kind comes earlier.
  // Its default is therefore radius with angle.
  if (first > second) return FindArcSizes(second, secondValue, first, firstValue);
  if (!(firstValue > 0) || !(secondValue > 0)) return std::nullopt;
  switch (first) {
    case ArcSize::kChord:
      // The geometry functions take the radius or the angle before the chord or arc, hence the
      // exchanged values.
      return second == ArcSize::kArc      ? geometry::ArcOfChordAndArc(firstValue, secondValue)
             : second == ArcSize::kRadius ? geometry::ArcOfRadiusAndChord(secondValue, firstValue, true)
                                          : geometry::ArcOfAngleAndChord(secondValue, firstValue);
    case ArcSize::kArc:
      return second == ArcSize::kRadius ? geometry::ArcOfRadiusAndArc(secondValue, firstValue)
                                        : geometry::ArcOfAngleAndArc(secondValue, firstValue);
    default:
      return geometry::ArcOfRadiusAndAngle(firstValue, secondValue);
  }
}

// Everything is derived from the tangent at `from`. With tangent azimuth 0, radius 10, angle pi/2
// and a right turn, the chord has azimuth pi/4 and length 14.14, the end is (10, 10) and the
// centre (10, 0).
ArcPlace PlaceArc(Vec from, ArcReference reference, double azimuth, const geometry::ArcSizes& sizes,
                  bool right) {
  const double side = right ? 1 : -1;
  const double tangent = reference == ArcReference::kTangent ? azimuth
                         : reference == ArcReference::kChord ? azimuth - side * sizes.angle / 2
                                                             : azimuth - side * kPi / 2;
  const double chord = tangent + side * sizes.angle / 2;
  return {.from = from,
          .end = Polar(from, chord, 2 * sizes.radius * std::sin(sizes.angle / 2)),
          .centre = Polar(from, tangent + side * kPi / 2, sizes.radius),
          .chordAzimuth = NormalAzimuth(chord),
          .right = right};
}

std::optional<FilletPlace> FitFillet(const Ray& first, const Ray& second, double radius) {
  using geometry::Extension;
  const geometry::Segment a = LineOf(first), b = LineOf(second);
  // Extended both ways, unlike in Intersect: the lines may also cross behind their starts.
  const auto crossings = Places(geometry::Intersect(a, Extension::kBoth, b, Extension::kBoth));
  if (!(radius > 0) || AreParallel(first, second) || crossings.empty()) return std::nullopt;
  // Along each line to where its point lies; from the crossing itself, ahead.
  const auto towards = [&](const geometry::Segment& line) {
    const Vec ahead = line.TangentAt(0);
    const double along = geometry::Dot(line.from().at() - crossings.front(), ahead);
    // A start behind the crossing turns the direction round: crossing (0, 0), start (0, -5) and
    // azimuth 0 give -5, so the way is south. The tolerance keeps a start on the crossing from
    // being turned by rounding.
    return along < -1e-9 * kReach ? ahead * -1 : ahead;
  };
  // The last argument picks one of the four corners. Directions (0, -1) and (1, 0) from a crossing
  // at (0, 0) give (1, -1), which lies between them.
  const auto arc = geometry::Fillet(a, b, radius, crossings.front() + towards(a) + towards(b));
  if (!arc || !arc->arc()) return std::nullopt;
  return FilletPlace{arc->from().at(), arc->to().at(), arc->arc()->centre};
}

}  // namespace common
