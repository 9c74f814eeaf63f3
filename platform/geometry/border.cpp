/*
 * Tells on which side of a shape a point lies, and splits segments into pieces that are judged one
 * by one. The constructor flattens the shape into edges, their boxes and loose points, which the
 * queries only read. FindCuts gathers the lengths at which a segment meets the edges, CutAt turns
 * them into pieces and asks SideOf about the middle of each, and Cut runs both.
 */
#include "geometry/border.h"

#include <algorithm>

#include "geometry/intersection.h"

namespace geometry {

namespace {

// Dividing the offset across the major axis by the ratio turns the ellipse into a circle. With
// semiMajor 10 and ratio 0.5, a point 4 across gives 8 and is within; one 6 across gives 12 and is
// not.
bool IsWithin(const Ellipse& ellipse, Vec point) {
  const Vec axis = Direction(ellipse.rotation), radius = point - ellipse.centre;
  return std::hypot(Dot(axis, radius), Cross(axis, radius) / ellipse.ratio) < ellipse.semiMajor;
}

// Whether a ray from the point to the right meets the edge an odd number of times. Arcs count as their
// chords; between an arc and its chord the answer turns over once more.
bool Passes(const Segment& edge, Vec point) {
  const Vec from = edge.from().at(), chord = edge.to().at() - from;
  const double left = Cross(chord, point - from);
  const bool up = chord.y > 0;
  // An end level with the point counts as not above it, so a vertex between two rising edges is
  // counted once, not twice.
  bool passes = (from.y > point.y) != (from.y + chord.y > point.y) && (up ? left > 0 : left < 0);
  if (const Ellipse* arc = edge.arc()) {
    // A point on the chord's line takes the side where the test above counts no pass, so that
    // chord and arc agree.
    const bool right = left < 0 || (left == 0 && (up || (chord.y == 0 && chord.x < 0)));
    const bool full = std::abs(arc->sweep) >= 2 * kPi;
    if ((full || right == (arc->sweep > 0)) && IsWithin(*arc, point)) passes = !passes;
  }
  return passes;
}

}  // namespace

Border::Border(const Shape& shape) : points_(shape.points), isArea_(shape.IsArea()) {
  for (const auto& part : shape.parts) {
    if (part->lone) points_.push_back(*part->lone);
    for (const auto& segment : part->segments) edges_.push_back(*segment);
    if (isArea_ && !part->segments.empty() && !part->IsClosed()) {
      edges_.push_back(Segment::Line(part->segments.back()->to(), part->segments.front()->from()));
    }
  }
  Box bounds;
  // The boxes stay in step with the edges: SideOf and FindCuts use one index for both.
  for (const Segment& edge : edges_) bounds.Include(boxes_.emplace_back(edge.Bounds()));
  if (!bounds.IsEmpty()) size_ = std::max(bounds.Width(), bounds.Height());
}

Side Border::SideOf(Vec point) const {
  const double tolerance = Tolerance(point, size_);
  bool inside = false;
  for (std::size_t i = 0; i < edges_.size(); ++i) {
    const Segment& edge = edges_[i];
    if (boxes_[i].Widened(tolerance).Contains(point) &&
        Norm(edge.At(edge.NearestTo(point)) - point) <= tolerance) {
      return Side::kOnBorder;
    }
    if (Passes(edge, point)) inside = !inside;
  }
  for (const Vertex& other : points_) {
    if (Norm(other.at() - point) <= tolerance) return Side::kOnBorder;
  }
  return inside && isArea_ ? Side::kInside : Side::kOutside;
}

void Border::FindCuts(const Segment& segment, std::vector<double>* cuts) const {
  const double length = segment.Length(), tolerance = Tolerance(segment.from().at(), std::max(length, size_));
  const Box bounds = segment.Bounds().Widened(tolerance);
  for (std::size_t i = 0; i < edges_.size(); ++i) {
    if (!bounds.Intersects(boxes_[i])) continue;
    for (const Crossing& crossing :
         Intersect(segment, Extension::kNone, edges_[i], Extension::kNone).points) {
      cuts->push_back(std::clamp(crossing.onFirst, 0.0, length));
    }
    // Ends of edges that lie on the segment also cut it, so a stretch along the border is split
    // where an edge starts or stops.
    for (const Vec end : {edges_[i].from().at(), edges_[i].to().at()}) {
      if (!bounds.Contains(end)) continue;
      const double u = segment.NearestTo(end);
      if (Norm(segment.At(u) - end) <= tolerance) cuts->push_back(segment.LengthTo(u));
    }
  }
}

std::vector<Piece> Border::CutAt(const Segment& segment, std::vector<double> cuts) const {
  const double length = segment.Length(), shortest = Tolerance(segment.from().at(), length);
  cuts.push_back(length);
  std::ranges::sort(cuts);
  std::vector<Piece> pieces;
  double start = 0, from = 0;
  for (const double cut : cuts) {
    if (cut - start <= shortest) continue;
    // A cut this near the end counts as the end, so no sliver is left over and the last fraction
    // is exactly 1.
    const bool last = length - cut <= shortest;
    const double to = last ? 1 : segment.FractionAt(cut);
    pieces.push_back({from, to, SideOf(segment.At((from + to) / 2))});
    if (last) break;
    start = cut, from = to;
  }
  if (pieces.empty()) pieces.push_back({0, 1, SideOf(segment.from().at())});  // a segment without length
  return pieces;
}

std::vector<Piece> Border::Cut(const Segment& segment) const {
  std::vector<double> cuts;
  FindCuts(segment, &cuts);
  return CutAt(segment, std::move(cuts));
}

}  // namespace geometry
