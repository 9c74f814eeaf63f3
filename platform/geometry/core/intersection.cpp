/*
 * Finds crossings in two stages: first the candidates where the whole lines or circles meet, then
 * those that lie within the reach of both segments. The filter keeps the order of the candidates,
 * so the order callers rely on is set where they are made. Elliptic arcs take another way: they
 * are split into chords, and each chord goes through Intersect again as a line.
 */
#include "geometry/core/intersection.h"

#include <algorithm>

namespace geometry {

namespace {

// The length along a segment where a point of its line or circle lies; nothing outside its reach.
std::optional<double> Reach(const Segment& segment, Extension extension, Vec at, double tolerance) {
  // Arcs ignore the extension: a candidate counts only if it lies within the tolerance of the arc
  // itself. Radius times angle gives the length, so this holds for circles only.
  if (const Ellipse* circle = segment.arc()) {
    const double u = segment.NearestTo(at);
    if (Norm(segment.At(u) - at) > tolerance) return std::nullopt;
    return u * circle->semiMajor * std::abs(circle->sweep);
  }
  // The candidate is already known to be on the line, so only its position along it is tested. The
  // result isn't clamped and may lie outside the segment by up to the tolerance.
  const double along = Dot(at - segment.from().at(), segment.TangentAt(0)), length = segment.Length();
  if (along < -tolerance && extension != Extension::kBoth) return std::nullopt;
  if (along > length + tolerance && extension == Extension::kNone) return std::nullopt;
  return along;
}

struct Candidates {
  Vec at[2];
  int count = 0;
};

Candidates LineWithLine(const Segment& first, const Segment& second, double tolerance) {
  Candidates found;
  const Vec u = first.TangentAt(0), v = second.TangentAt(0);
  const double sine = Cross(u, v);
  // For a first line from (0,0) along x and a second from (3,-2) along y, the quotient is 3 / 1
  // and the point (3,0).
  if (std::abs(sine) > 1e-12) {
    found.at[found.count++] =
        first.from().at() + u * (Cross(second.from().at() - first.from().at(), v) / sine);
    return found;
  }
  // Parallel lines have no single crossing, so only ends that coincide count, two at the most,
  // whatever the extensions.
  for (const Vec end : {first.from().at(), first.to().at()}) {
    for (const Vec other : {second.from().at(), second.to().at()}) {
      if (found.count < 2 && Norm(end - other) <= tolerance) found.at[found.count++] = end;
    }
  }
  return found;
}

Candidates LineWithCircle(const Segment& line, const Ellipse& circle, double tolerance) {
  Candidates found;
  const Vec u = line.TangentAt(0);
  const double radius = circle.semiMajor;
  const Vec foot = line.from().at() + u * Dot(circle.centre - line.from().at(), u);
  const double distance = Norm(foot - circle.centre);
  if (distance > radius + tolerance) return found;
  // Near touching, the root below would give two points close together or none; the foot of the
  // perpendicular stands for both.
  if (distance >= radius - tolerance) {
    found.at[found.count++] = foot;
    return found;
  }
  // Radius 5 and distance 3 give the root of 2 * 8, so 4 to either side of the foot. The point
  // earlier along the line goes first.
  const double half = std::sqrt((radius - distance) * (radius + distance));
  found.at[found.count++] = foot - u * half;
  found.at[found.count++] = foot + u * half;
  return found;
}

Candidates CircleWithCircle(const Ellipse& first, const Ellipse& second, double tolerance) {
  Candidates found;
  const Vec way = second.centre - first.centre;
  const double distance = Norm(way), r = first.semiMajor, s = second.semiMajor;
  // Circles with a common centre have to leave here, before the division by the distance.
  if (distance <= tolerance || distance > r + s + tolerance || distance < std::abs(r - s) - tolerance)
    return found;
  const Vec u = way * (1 / distance);
  // Distance from the first centre to the chord shared by both circles: radii 5 and 5 with centres
  // 6 apart give 3, and `aside` becomes 4.
  const double along = (distance * distance + (r - s) * (r + s)) / (2 * distance);
  if (distance >= r + s - tolerance || distance <= std::abs(r - s) + tolerance) {
    // The sign matters when the first circle touches the second from inside: radii 2 and 5 with
    // centres 3 apart give `along` -2, a point behind the first centre.
    found.at[found.count++] = first.centre + u * std::copysign(r, along);
    return found;
  }
  const double aside = std::sqrt(std::max((r - along) * (r + along), 0.0));
  found.at[found.count++] = first.centre + u * along + LeftOf(u) * aside;
  found.at[found.count++] = first.centre + u * along - LeftOf(u) * aside;
  return found;
}

Crossings WithChords(const Segment& curve, const Segment& other, Extension extension, bool curveFirst) {
  Crossings all;
  const int count = curve.ChordCount();
  for (int i = 0; i < count; ++i) {
    const double start = curve.LengthTo(double(i) / count);
    const Segment chord =
        Segment::Line(curve.VertexAt(double(i) / count), curve.VertexAt(double(i + 1) / count));
    const Crossings some = Intersect(chord, Extension::kNone, other, extension);
    for (Crossing crossing : some.points) {
      const double tolerance = Tolerance(crossing.at, chord.Length());
      // A crossing at the joint of two chords is found on both; the second find is dropped.
      if (!all.points.empty() && Norm(all.points.back().at - crossing.at) <= tolerance) continue;
      crossing.onFirst += start;
      all.points.push_back(crossing);
    }
  }
  // Crossings come in order along the curve, but a line sets the order by itself. This must
  // precede the swap, while `onSecond` still belongs to `other`.
  if (!other.arc()) std::ranges::sort(all.points, {}, &Crossing::onSecond);
  if (!curveFirst) {
    for (Crossing& crossing : all.points) std::swap(crossing.onFirst, crossing.onSecond);
  }
  return all;
}

}  // namespace

Crossings Intersect(const Segment& first, Extension firstExtension, const Segment& second,
                    Extension secondExtension) {
  Crossings crossings;
  const double firstLength = first.Length(), secondLength = second.Length();
  if (!(firstLength > 0 && secondLength > 0)) return crossings;
  const Ellipse* a = first.arc();
  const Ellipse* b = second.arc();
  if (a && !a->IsCircle()) return WithChords(first, second, secondExtension, true);
  if (b && !b->IsCircle()) return WithChords(second, first, firstExtension, false);

  const double tolerance = Tolerance(first.from().at(), std::max(firstLength, secondLength));
  Candidates candidates;
  if (a && b) {
    candidates = CircleWithCircle(*a, *b, tolerance);
  } else if (a) {
    candidates = LineWithCircle(second, *a, tolerance);
  } else if (b) {
    candidates = LineWithCircle(first, *b, tolerance);
  } else {
    candidates = LineWithLine(first, second, tolerance);
  }
  for (int i = 0; i < candidates.count; ++i) {
    const auto onFirst = Reach(first, firstExtension, candidates.at[i], tolerance);
    const auto onSecond = Reach(second, secondExtension, candidates.at[i], tolerance);
    if (onFirst && onSecond) crossings.points.push_back({candidates.at[i], *onFirst, *onSecond});
  }
  // Two lines also give a single candidate, hence the test for an arc. Results from chords never
  // get this mark.
  crossings.tangent = (a || b) && candidates.count == 1 && !crossings.points.empty();
  return crossings;
}

}  // namespace geometry
