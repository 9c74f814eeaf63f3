/*
 * Answers how shapes lie to each other, mostly by looking at their borders. Distance takes the
 * least over all pairs of edges after ruling out that one shape lies inside the other, and
 * Intersects is that distance held against a tolerance. Contains cuts the edges of one shape at
 * the border of the other and asks on which side the pieces fall. Overlaps builds on Contains and
 * Clip, while Area and Densify work on a single shape.
 */
#include "geometry/core/relation.h"

#include <algorithm>

#include "geometry/core/border.h"
#include "geometry/core/clip.h"
#include "geometry/core/curve.h"
#include "geometry/core/intersection.h"

namespace geometry {

namespace {

template <class Test>
bool AnyPiece(const std::vector<Segment>& segments, const Border& border, Test&& test) {
  return std::ranges::any_of(segments, [&](const Segment& segment) {
    return std::ranges::any_of(border.Cut(segment), [&](const Piece& piece) { return test(piece.side); });
  });
}

// Each value compared is the distance between real points of both segments, so none can come out
// too short. For an arc of radius 2 around the origin and a line passing it at 5, the line's point
// nearest to the centre gives 3.
double SegmentDistance(const Segment& a, const Segment& b) {
  if (!Intersect(a, Extension::kNone, b, Extension::kNone).points.empty()) return 0;
  auto to = [](const Segment& segment, Vec point) {
    return Norm(segment.At(segment.NearestTo(point)) - point);
  };
  double best =
      std::min({to(b, a.from().at()), to(b, a.to().at()), to(a, b.from().at()), to(a, b.to().at())});
  // Between the ends, the shortest way from an arc runs through its centre.
  if (a.arc()) best = std::min(best, to(a, b.At(b.NearestTo(a.arc()->centre))));
  if (b.arc()) best = std::min(best, to(b, a.At(a.NearestTo(b.arc()->centre))));
  return best;
}

}  // namespace

std::optional<Hit> HitVertex(const Shape& shape, Vec point, double radius) {
  std::optional<Hit> best;
  auto consider = [&](const Vertex& vertex, VertexPlace place) {
    const double distance = Norm(vertex.at() - point);
    // The radius itself still counts as a hit, and among vertices equally near the first one wins.
    if (distance <= radius && (!best || distance < best->distance)) best = Hit{vertex, distance, place};
  };
  for (int i = 0; i < static_cast<int>(shape.points.size()); ++i) consider(shape.points[i], {0, i});
  for (int part = 0; part < static_cast<int>(shape.parts.size()); ++part) {
    const int count = shape.parts[part]->VertexCount();
    for (int i = 0; i < count; ++i) consider(shape.parts[part]->VertexAt(i), {part, i});
  }
  return best;
}

std::optional<Hit> HitBoundary(const Shape& shape, Vec point, double radius) {
  if (shape.HasPoints()) return HitVertex(shape, point, radius);
  const auto nearest = NearestOn(shape, point);
  if (!nearest || !(nearest->distance <= radius)) return std::nullopt;
  return Hit{nearest->point, nearest->distance, nearest->segment, nearest->right};
}

std::optional<double> Distance(const Shape& a, const Shape& b) {
  if (a.IsEmpty() || b.IsEmpty()) return std::nullopt;
  // Leaves only two cases below: `a` has points, or neither shape has.
  if (b.HasPoints() && !a.HasPoints()) return Distance(b, a);
  double best = std::numeric_limits<double>::infinity();
  const std::vector<Segment> others = Border(b).edges();
  if (a.HasPoints()) {
    for (const Vertex& point : a.points) {
      if (b.IsArea() && IsInside(b, point.at())) return 0;
      for (const Vertex& other : b.points) best = std::min(best, Norm(other.at() - point.at()));
      for (const Segment& other : others) {
        best = std::min(best, Norm(other.At(other.NearestTo(point.at())) - point.at()));
      }
    }
    return best;
  }
  // An area holds the other shape whole or is met at its border.
  const std::vector<Segment> segments = Border(a).edges();
  // One vertex for each part is enough. If the rest of the part lies on the other side, its edges
  // cross the border, and the loop over the edges finds 0.
  for (const auto& part : b.parts) {
    if (a.IsArea() && part->VertexCount() > 0 && IsInside(a, part->VertexAt(0).at())) return 0;
  }
  for (const auto& part : a.parts) {
    if (b.IsArea() && part->VertexCount() > 0 && IsInside(b, part->VertexAt(0).at())) return 0;
  }
  for (const Segment& segment : segments) {
    for (const Segment& other : others) {
      best = std::min(best, SegmentDistance(segment, other));
      if (best == 0) return 0;
    }
  }
  return best;
}

// A point on the border counts as inside. The border is built anew for each call, so for many
// points it is better to keep one Border, as Contains does.
bool IsInside(const Shape& area, Vec point) { return Border(area).SideOf(point) != Side::kOutside; }

// Shared borders are allowed, so an area contains itself. Edges alone don't settle it for areas:
// if `b` covers a hole of `a`, no edge of `b` need be outside, but the edges of the hole run
// inside `b`.
bool Contains(const Shape& a, const Shape& b) {
  if (a.IsEmpty() || b.IsEmpty() || a.Dimension() < b.Dimension()) return false;
  const Border border(a), other(b);
  const auto outside = [](Side side) { return side == Side::kOutside; };
  for (const Vertex& point : other.points()) {
    if (outside(border.SideOf(point.at()))) return false;
  }
  if (AnyPiece(other.edges(), border, outside)) return false;
  // A hole of the one may still lie inside the other.
  return !b.IsArea() || !AnyPiece(border.edges(), other, [](Side side) { return side == Side::kInside; });
}

bool Intersects(const Shape& a, const Shape& b) {
  const Box first = a.Bounds(), second = b.Bounds();
  const double tolerance =
      std::max(Tolerance({first.xMax, first.yMax}, std::max(first.Width(), first.Height())),
               Tolerance({second.xMax, second.yMax}, std::max(second.Width(), second.Height())));
  // The boxes spare the costly comparison of edges. They are widened by the same tolerance that is
  // used below, otherwise shapes that just touch could be lost here.
  if (!first.Widened(tolerance).Intersects(second)) return false;
  const auto distance = Distance(a, b);
  return distance && *distance <= tolerance;
}

bool Overlaps(const Shape& a, const Shape& b) {
  return a.Dimension() == b.Dimension() && !Contains(a, b) && !Contains(b, a) && !Clip(a, b).IsEmpty();
}

double Area(const Shape& shape) {
  if (!shape.IsArea()) return 0;
  double left = 0;  // counter-clockwise is positive here
  for (const auto& part : shape.parts) {
    if (part->segments.empty()) continue;
    // Measuring from a vertex of the part keeps the products small, so large coordinates don't eat
    // up the digits of the area.
    const Vec origin = part->segments.front()->from().at();
    for (const auto& segment : part->segments) {
      // Adds the triangle between the origin and the segment. The clockwise square (0,0), (0,1),
      // (1,1), (1,0) sums to -1 and is returned as 1; parts running the other way are subtracted.
      left += Cross(segment->from().at() - origin, segment->to().at() - origin) / 2;
      if (const Ellipse* arc = segment->arc()) {
        // Adds what lies between the chord and the arc, with the sign of the sweep. A half circle
        // of radius 2 has the sweep pi and gives 2 pi.
        left += arc->semiMajor * arc->semiMajor * arc->ratio * (arc->sweep - std::sin(arc->sweep)) / 2;
      }
    }
  }
  return -left;
}

void Densify(Shape* shape, double step) {
  if (!(step > 0)) return;
  for (const auto& part : shape->parts) {
    Path dense;
    for (const auto& segment : part->segments) {
      const double steps = std::ceil(segment->Length() / step);
      // Length 10 and step 3 give 4 pieces of 2.5. Arcs stay whole, and the cap is applied before
      // the cast because a huge quotient wouldn't fit an int.
      const int count = segment->arc() || !(steps > 1) ? 1 : static_cast<int>(std::min(steps, 1e5));
      for (int i = 0; i < count; ++i)
        dense.AddSegment(segment->Part(double(i) / count, double(i + 1) / count));
    }
    // Splitting can only add segments, so an equal count means that nothing was split and the part
    // is left as it is.
    if (dense.segments.size() != part->segments.size()) *part = std::move(dense);
  }
}

}  // namespace geometry
