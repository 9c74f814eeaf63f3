/*
 * Moves shapes and boxes through a point map, and fits plane transformations to pairs of points.
 * For a shape, MovedPath sends the ends, probes and centres of a path through the map in one call
 * and rebuilds the segments from the results in the same order. An arc is first tried as an exact
 * circle by MovedArc, then as a near one by FittedArc, and is otherwise cut into chords. A box is
 * moved by points along its border. The fits work on offsets from the centroids, which Forward and
 * Reverse subtract and add again.
 */
#include "geometry/core/transform.h"

#include <algorithm>

#include "geometry/core/arc_construction.h"

namespace geometry {

namespace {

// Not only quarters: those of a whole circle may lie on a circle again, however it was squeezed.
constexpr double kProbes[] = {0.2, 0.4, 0.5, 0.6, 0.8};
// kMiddle is 2, the probe at 0.5. FittedArc relies on that, so the probes must stay sorted, odd in
// number and symmetrical.
constexpr int kProbeCount = std::size(kProbes), kMiddle = kProbeCount / 2;

// The image of an arc whose ends, probes and centre have been moved; nothing when it isn't a circle's.
std::optional<Segment> MovedArc(const Ellipse& arc, const Vertex& from, const Vertex& to,
                                std::span<const Vertex> probes, Vec centre) {
  if (!arc.IsCircle()) return std::nullopt;
  const double radius = Norm(from.at() - centre);
  const double tolerance = 1e-9 * radius + Tolerance(centre, 0);
  const auto isOff = [&](const Vertex& at) {
    // Written as a negated comparison so that a NaN distance counts as off the circle.
    return !(std::abs(Norm(at.at() - centre) - radius) <= tolerance);
  };
  if (isOff(to) || std::ranges::any_of(probes, isOff)) return std::nullopt;
  Ellipse circle = arc;
  circle.centre = centre;
  circle.semiMajor = radius;
  circle.start = AngleOf(from.at() - centre);
  // A mirrored arc turns the other way; up to the first probe it is less than a right angle.
  if (Cross(from.at() - centre, probes[0].at() - centre) * arc.sweep < 0) circle.sweep = -arc.sweep;
  return circle.IsValid() ? std::optional(Segment::OnEllipse(from, to, circle)) : std::nullopt;
}

// On the circle through three of its moved points. Nothing when it leaves that by more than chords would
// leave the arc, unless it has to be one.
std::optional<Segment> FittedArc(const Vertex& from, const Vertex& to, std::span<const Vertex> probes,
                                 bool anyway) {
  // With a radius of 1000, a probe may lie 0.01 beside the circle.
  constexpr double kAsChords = 1e-5;  // of the radius
  const Vec middle = probes[kMiddle].at();
  const bool isClosed = Norm(to.at() - from.at()) <= Tolerance(from.at(), Norm(middle - from.at()));
  // The ends of a whole circle coincide and can't both help to define it. The first probe and the
  // middle stand in, and since that arc stops at the middle, its sweep is then widened to a full
  // turn in the same direction.
  const auto through =
      isClosed ? ArcThrough(from, probes.front().at(), probes[kMiddle]) : ArcThrough(from, middle, to);
  if (!through) return std::nullopt;
  Ellipse circle = *through->arc();
  if (isClosed) circle.sweep = std::copysign(2 * kPi, circle.sweep);
  for (const Vertex& probe : probes) {
    const double away = std::abs(Norm(probe.at() - circle.centre) - circle.semiMajor);
    if (!anyway && !(away <= kAsChords * circle.semiMajor)) return std::nullopt;
  }
  return Segment::OnEllipse(from, to, circle);
}

// `lone` says that the shape is a single segment, which has to stay one; `path.lone` is a vertex
// without segments.
std::optional<Path> MovedPath(const Path& path, bool lone, const PointMap& map) {
  std::vector<Vertex> points;
  if (path.lone) points.push_back(*path.lone);
  for (const auto& segment : path.segments) {
    points.push_back(segment->from());
    points.push_back(segment->to());
    if (!segment->arc()) continue;
    for (const double u : kProbes) points.push_back(segment->VertexAt(u));
    // An arc thus adds eight points: two ends, five probes and the centre. The loop that rebuilds
    // the path must take them in just this order.
    points.emplace_back().MoveTo(segment->arc()->centre);
  }
  if (!map(points)) return std::nullopt;

  Path moved;
  std::size_t next = 0;
  if (path.lone) moved.lone = points[next++];
  for (const auto& segment : path.segments) {
    const Vertex from = points[next++], to = points[next++];
    if (!segment->arc()) {
      // Only the ends of a straight segment are moved; it stays straight even where the map would
      // bend it.
      moved.AddSegment(Segment::Line(from, to));
      continue;
    }
    const auto probes = std::span(points).subspan(next, kProbeCount);
    next += kProbeCount;
    auto arc = MovedArc(*segment->arc(), from, to, probes, points[next++].at());
    // Part of an ellipse isn't fitted to a circle unless it stands alone; within a path it goes on
    // to the chords.
    if (!arc && (lone || segment->arc()->IsCircle())) arc = FittedArc(from, to, probes, lone);
    if (arc) {
      arc->PutThrough(segment->through());
      moved.AddSegment(*arc);
    } else if (lone) {
      return std::nullopt;
    } else {
      const int count = segment->ChordCount();
      std::vector<Vertex> chords;
      // The points are taken from the curve before the change and then moved. For a count of 4
      // they lie at 0.25, 0.5 and 0.75.
      for (int i = 1; i < count; ++i) chords.push_back(segment->VertexAt(double(i) / count));
      if (!map(chords)) return std::nullopt;
      // Added after the call, because it has been moved already.
      chords.push_back(to);
      Vertex start = from;
      for (const Vertex& end : chords) {
        moved.AddSegment(Segment::Line(start, end));
        start = end;
      }
    }
  }
  return moved;
}

}  // namespace

bool Transform(Shape* shape, const PointMap& map) {
  if (shape->IsEmpty()) return true;
  Shape moved(ShapeType::kNull);
  moved.points = shape->points;
  if (!moved.points.empty() && !map(moved.points)) return false;
  for (const auto& part : shape->parts) {
    auto path = MovedPath(*part, shape->IsSegment(), map);
    if (!path) return false;
    moved.parts.push_back(*std::move(path));
  }
  // The shape is first touched here, once all its points and parts have been moved.
  shape->Replace(std::move(moved));
  return true;
}

std::optional<Box> Transform(const Box& box, const PointMap& map, double turn) {
  if (box.IsEmpty()) return box;
  constexpr int kSteps = 16, kSides = 4;
  std::vector<Vertex> border;
  for (int i = 0; i <= kSteps; ++i) {
    const double x = box.xMin + box.Width() * i / kSteps, y = box.yMin + box.Height() * i / kSteps;
    for (const Vec at : {Vec{x, box.yMin}, Vec{x, box.yMax}, Vec{box.xMin, y}, Vec{box.xMax, y}}) {
      border.emplace_back().MoveTo(at);
    }
  }
  // Heights travel with two opposite corners: the first point is the lower left, the last the
  // upper right.
  border.front().z = box.zMin;
  border.back().z = box.zMax;
  if (!map(border)) return std::nullopt;
  Box moved;
  for (const Vertex& vertex : border) moved.Include(vertex);
  // Points four apart are neighbours on the same side. In degrees, with a turn of 360, a step from
  // 179 to -179 is 358, more than half the turn, so the box gets all longitudes from -180 to 180.
  for (std::size_t i = kSides; i < border.size() && turn > 0; ++i) {
    if (std::abs(border[i].x - border[i - kSides].x) <= turn / 2) continue;
    moved.xMin = -turn / 2;
    moved.xMax = turn / 2;
    break;
  }
  return moved;
}

namespace {

// The callers see to it that there are points; none would give NaN.
Vec Centre(std::span<const Vec> points) {
  Vec sum;
  for (const Vec point : points) sum = sum + point;
  return sum * (1.0 / points.size());
}

}  // namespace

std::optional<PlaneTransformation> PlaneTransformation::Affine(std::span<const Vec> from,
                                                               std::span<const Vec> to) {
  if (from.size() < 3 || from.size() != to.size()) return std::nullopt;
  PlaneTransformation fit;
  fit.fromCentre_ = Centre(from);
  fit.toCentre_ = Centre(to);
  double xx = 0, xy = 0, yy = 0;
  Vec bx, by;  // sums of the images, weighted by x and by y
  for (std::size_t i = 0; i < from.size(); ++i) {
    const Vec a = from[i] - fit.fromCentre_, b = to[i] - fit.toCentre_;
    xx += a.x * a.x;
    xy += a.x * a.y;
    yy += a.y * a.y;
    bx = bx + b * a.x;
    by = by + b * a.y;
  }
  // Points on a line don't tell what becomes of places beside it. Measured ones are never quite on it, and
  // their millimetres would be stretched to kilometres.
  constexpr double kSlimmest = 1e-3;  // how far they spread across to along
  // For sums of 100 along and yy across, with xy 0, yy must exceed 0.0001: a spread of 0.01
  // against 10.
  const double determinant = xx * yy - xy * xy, spread = kSlimmest * (xx + yy);
  if (!(determinant > spread * spread)) return std::nullopt;
  // Cramer's rule on the normal equations, x_ xx + y_ xy = bx and x_ xy + y_ yy = by.
  fit.x_ = (bx * yy - by * xy) * (1 / determinant);
  fit.y_ = (by * xx - bx * xy) * (1 / determinant);
  return fit.IsValid() ? std::optional(fit) : std::nullopt;
}

std::optional<PlaneTransformation> PlaneTransformation::Helmert(std::span<const Vec> from,
                                                                std::span<const Vec> to) {
  if (from.size() < 2 || from.size() != to.size()) return std::nullopt;
  PlaneTransformation fit;
  fit.fromCentre_ = Centre(from);
  fit.toCentre_ = Centre(to);
  double square = 0, along = 0, aside = 0;
  for (std::size_t i = 0; i < from.size(); ++i) {
    const Vec a = from[i] - fit.fromCentre_, b = to[i] - fit.toCentre_;
    square += Dot(a, a);
    along += Dot(a, b);
    aside += Cross(a, b);
  }
  if (!(std::sqrt(square) > Tolerance(fit.fromCentre_, 0))) return std::nullopt;
  // Scale times cosine and scale times sine. Offsets (1, 0) and (-1, 0) that go to (0, 2) and (0,
  // -2) give square 2, along 0 and aside 4, so x_ is (0, 2): a quarter turn to the left at double
  // size.
  fit.x_ = {along / square, aside / square};
  // Being derived from x_, this axis can bring in neither skew nor mirroring.
  fit.y_ = LeftOf(fit.x_);
  return fit.IsValid() ? std::optional(fit) : std::nullopt;
}

// Finite, and with a way back.
bool PlaneTransformation::IsValid() const {
  const double area = Cross(x_, y_);
  return std::isfinite(area) && area != 0 && std::isfinite(toCentre_.x) && std::isfinite(toCentre_.y);
}

Vec PlaneTransformation::Forward(Vec point) const {
  const Vec a = point - fromCentre_;
  return toCentre_ + x_ * a.x + y_ * a.y;
}

Vec PlaneTransformation::Reverse(Vec point) const {
  const Vec b = point - toCentre_;
  const double area = Cross(x_, y_);
  // Crossing b with one image cancels that image's share and leaves the other coordinate times the
  // area. IsValid has ruled out an area of 0 for fitted transformations.
  return fromCentre_ + Vec{Cross(b, y_) / area, Cross(x_, b) / area};
}

}  // namespace geometry
