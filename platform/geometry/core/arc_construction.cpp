/*
 * Completes the sizes of circular arcs and turns arcs into segments. Each ArcOf... function
 * derives the missing sizes from two known ones and leaves the final verdict to Checked, so a
 * division by zero on the way surfaces there as an empty result. PlaceArc and Fillet build a
 * circle as an Ellipse with signed sweep and test it before making the segment, while ArcThrough
 * computes only a centre and a direction of turn. Nothing here keeps state between calls.
 */
#include "geometry/core/arc_construction.h"

namespace geometry {

namespace {

constexpr double kFullTurn = 2 * kPi * (1 + 1e-12);  // sizes that make a full circle may be rounded

// A NaN in any size fails its comparison, so callers needn't test for it. The chord alone may be
// 0, as in a full circle.
std::optional<ArcSizes> Checked(const ArcSizes& sizes) {
  const bool valid = std::isfinite(sizes.radius) && sizes.radius > 0 && std::isfinite(sizes.arc) &&
                     sizes.arc > 0 && sizes.angle > 0 && sizes.angle <= kFullTurn && sizes.chord >= 0;
  return valid ? std::optional(sizes) : std::nullopt;
}

// The sine turns slightly negative for angles that rounding has put above a full turn, hence the
// absolute value.
double ChordOf(double radius, double angle) { return std::abs(2 * radius * std::sin(angle / 2)); }

}  // namespace

std::optional<ArcSizes> ArcOfChordAndArc(double chord, double arc) {
  // Written as a negation so that NaN is refused too. A chord as long as its arc would be a
  // straight line without a radius.
  if (!(chord >= 0 && chord < arc && std::isfinite(arc))) return std::nullopt;
  const double ratio = chord / arc;
  // sin(u) = ratio u has one root in (0, pi], right of the function's maximum; Newton from pi keeps right of
  // it.
  double u = kPi;
  // The function is concave here, so each step moves left and stops short of the root; the first
  // step that no longer does is rounding. For chord 2 and arc pi, u goes from 3.14 to 1.92 and on
  // to pi/2, which gives radius 1 and angle pi.
  for (int i = 0; i < 100; ++i) {
    const double next = u - (std::sin(u) - ratio * u) / (std::cos(u) - ratio);
    if (!(next < u)) break;
    u = next;
  }
  // Next to a straight line the sine's rounding counts: the series sin(u)/u = 1 - u^2/6 + u^4/120 is better.
  if (u < 1e-2) {
    const double gap = (arc - chord) / arc;
    double square = 6 * gap;
    // Solves the series for u squared by putting the last estimate into the higher terms, which
    // are tiny at this size.
    for (int i = 0; i < 5; ++i) square = 6 * gap + square * square / 20 - square * square * square / 840;
    u = std::sqrt(square);
  }
  return Checked({chord, arc, arc / (2 * u), 2 * u});
}

std::optional<ArcSizes> ArcOfAngleAndArc(double angle, double arc) {
  return Checked({ChordOf(arc / angle, angle), arc, arc / angle, angle});
}

std::optional<ArcSizes> ArcOfRadiusAndArc(double radius, double arc) {
  return Checked({ChordOf(radius, arc / radius), arc, radius, arc / radius});
}

std::optional<ArcSizes> ArcOfRadiusAndChord(double radius, double chord, bool minor) {
  double sine = chord / (2 * radius);
  if (sine > 1 && sine < 1 + 1e-12) sine = 1;
  if (!(sine > 0 && sine <= 1)) return std::nullopt;
  // Radius 10 and chord 10 give a sine of 0.5: 60 degrees for the minor arc, 300 for the other.
  const double angle = minor ? 2 * std::asin(sine) : 2 * kPi - 2 * std::asin(sine);
  return Checked({chord, radius * angle, radius, angle});
}

std::optional<ArcSizes> ArcOfAngleAndChord(double angle, double chord) {
  const double radius = chord / (2 * std::sin(angle / 2));
  // After a full turn the chord is 0 whatever the radius, so such an angle determines nothing.
  if (!(chord > 0 && angle < 2 * kPi)) return std::nullopt;
  return Checked({chord, radius * angle, radius, angle});
}

std::optional<ArcSizes> ArcOfRadiusAndAngle(double radius, double angle) {
  return Checked({ChordOf(radius, angle), radius * angle, radius, angle});
}

std::optional<Segment> PlaceArc(const ArcSizes& sizes, const Vertex& from, double chordDirection,
                                bool counterClockwise) {
  if (!std::isfinite(chordDirection) || from.IsEmpty()) return std::nullopt;
  const double sense = counterClockwise ? 1 : -1;
  // A chord leaves the tangent at its start by half the arc's angle. A counterclockwise quarter
  // turn with chord direction 0 starts at -45 degrees.
  const double tangent = chordDirection - sense * sizes.angle / 2;
  const Vec centre = from.at() + LeftOf(Direction(tangent)) * (sense * sizes.radius);
  const Ellipse circle{.centre = centre,
                       .semiMajor = sizes.radius,
                       .start = tangent - sense * kPi / 2,
                       .sweep = sense * sizes.angle};
  if (!circle.IsValid()) return std::nullopt;
  Vertex to = from;
  to.id = 0;
  // A full circle ends exactly where it starts, without the rounding error of a computed end.
  if (sizes.angle < 2 * kPi) to.MoveTo(from.at() + Direction(chordDirection) * sizes.chord);
  return Segment::OnEllipse(from, to, circle);
}

std::optional<Segment> Fillet(const Segment& first, const Segment& second, double radius, Vec hint) {
  if (first.arc() || second.arc() || !(radius > 0) || !std::isfinite(radius)) return std::nullopt;
  const Vec u = first.TangentAt(0), v = second.TangentAt(0);
  const double sine = Cross(u, v);
  if (!(std::abs(sine) > 1e-12)) return std::nullopt;
  const Vec corner = first.from().at() + u * (Cross(second.from().at() - first.from().at(), v) / sine);

  // The hint in the lines' own coordinates names the angle; on a line, the side of that line's middle counts.
  auto side = [&](double share, const Segment& line, Vec direction) {
    // A share near 0 for one line means that the hint lies on the other one, so this line's own
    // middle has to decide.
    if (std::abs(share) <= Tolerance(corner, radius)) share = Dot(line.At(0.5) - corner, direction);
    return direction * (share < 0 ? -1 : 1);
  };
  const Vec a = side(Cross(hint - corner, v) / sine, first, u);
  const Vec b = side(Cross(u, hint - corner) / sine, second, v);

  const double half = std::atan2(std::abs(Cross(a, b)), Dot(a, b)) / 2;
  const Vec middle = (a + b) * (1 / Norm(a + b));
  Vertex from, to;
  from.MoveTo(corner + a * (radius / std::tan(half)));
  to.MoveTo(corner + b * (radius / std::tan(half)));
  const Vec centre = corner + middle * (radius / std::sin(half));
  const double sense = Cross(from.at() - centre, to.at() - centre) > 0 ? 1 : -1;
  const Ellipse circle{.centre = centre,
                       .semiMajor = radius,
                       .start = AngleOf(from.at() - centre),
                       .sweep = sense * (kPi - 2 * half)};
  if (!circle.IsValid()) return std::nullopt;
  return Segment::OnEllipse(from, to, circle);
}

std::optional<Segment> ArcThrough(const Vertex& from, Vec through, const Vertex& to) {
  const Vec a = through - from.at(), b = to.at() - from.at();
  const double area = Cross(a, b);
  // The limit grows with both lengths, so it bounds the sine of the angle between them, not an
  // area.
  if (!(std::abs(area) > 1e-12 * Norm(a) * Norm(b)) || through == to.at()) return std::nullopt;
  const double aa = Dot(a, a), bb = Dot(b, b);
  // From (0, 0) through (1, 1) to (2, 0), area is -2 and the centre (1, 0); the negative sign
  // makes the arc clockwise.
  const Vec centre = from.at() + Vec{b.y * aa - a.y * bb, a.x * bb - b.x * aa} * (1 / (2 * area));
  return Segment::CircularArc(centre, from, to, area > 0);
}

}  // namespace geometry
