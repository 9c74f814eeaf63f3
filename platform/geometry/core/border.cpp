/*
 * Tells on which side of a shape points and pieces of segments lie. The constructor copies the
 * shape's edges and sorts their indices into horizontal rows, and later calls only read these.
 * SideOf counts the edges that a ray crosses within a single row; FindCuts collects the places
 * where edges meet a segment, and CutAt splits it there and asks SideOf about each middle. All
 * comparisons use a tolerance that depends on the place and the size involved.
 */
#include "geometry/core/border.h"

#include <algorithm>

#include "geometry/core/intersection.h"

namespace geometry {

namespace {

// Dividing the part across the major axis by the ratio turns the ellipse into a circle of radius
// semiMajor.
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
  // An end at exactly the point's height counts as below it, so two edges that meet there are
  // counted once between them, and level edges never count.
  bool passes = (from.y > point.y) != (from.y + chord.y > point.y) && (up ? left > 0 : left < 0);
  if (const Ellipse* arc = edge.arc()) {
    // A counterclockwise arc bulges to the right of its chord. A point on the chord's line goes to
    // the side that the test above has given it, or the two answers would contradict each other.
    const bool right = left < 0 || (left == 0 && (up || (chord.y == 0 && chord.x < 0)));
    const bool full = std::abs(arc->sweep) >= 2 * kPi;
    if ((full || right == (arc->sweep > 0)) && IsWithin(*arc, point)) passes = !passes;
  }
  return passes;
}

// Both ends of an edge lie clearly on one side of a line.
bool IsAside(const Segment& edge, const Segment& line, double length, double tolerance) {
  const Vec from = line.from().at(), along = line.to().at() - from;
  const double a = Cross(along, edge.from().at() - from), b = Cross(along, edge.to().at() - from);
  // The cross products are distances times the line's length, which is why the tolerance is
  // multiplied by it as well.
  return std::min(std::abs(a), std::abs(b)) > tolerance * length && (a > 0) == (b > 0);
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
  // Boxes keep the order of the edges, so one index serves both.
  for (const Segment& edge : edges_) bounds.Include(boxes_.emplace_back(edge.Bounds()));
  if (!bounds.IsEmpty()) size_ = std::max(bounds.Width(), bounds.Height());

  // With the square root of their number, tall edges, which stand in every row, still take little room.
  rows_.resize(edges_.size() < 64 ? 1 : static_cast<std::size_t>(std::sqrt(edges_.size())));
  if (!bounds.IsEmpty()) {
    lowest_ = bounds.yMin;
    rowHeight_ = bounds.Height() / rows_.size();
  }
  // Edges also enter rows they merely come close to. SideOf looks into one row only and would
  // otherwise miss an edge just across the boundary.
  const double margin = 2 * Tolerance({bounds.xMax, bounds.yMax}, size_) + 1e-9 * rowHeight_;
  for (uint32_t i = 0; i < edges_.size(); ++i) {
    const std::size_t last = RowAt(boxes_[i].yMax + margin);
    for (std::size_t row = RowAt(boxes_[i].yMin - margin); row <= last; ++row) rows_[row].push_back(i);
  }
}

std::size_t Border::RowAt(double y) const {
  const double row = (y - lowest_) / rowHeight_;
  // Heights beyond the edges go to the first or last row. The limit is applied before the cast
  // because level edges give a row height of 0 and so an infinite quotient; a NaN ends in row 0.
  return row > 0 ? static_cast<std::size_t>(std::min(row, static_cast<double>(rows_.size() - 1))) : 0;
}

Side Border::SideOf(Vec point) const {
  const double tolerance = Tolerance(point, size_);
  bool inside = false;
  // Each edge stands in a row at most once, so none upsets the count.
  for (const uint32_t i : rows_[RowAt(point.y)]) {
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
  const auto add = [&](const Segment& edge) {
    if (!edge.arc() && !segment.arc() && IsAside(edge, segment, length, tolerance)) return;
    for (const Crossing& crossing : Intersect(segment, Extension::kNone, edge, Extension::kNone).points) {
      cuts->push_back(std::clamp(crossing.onFirst, 0.0, length));
    }
    for (const Vec end : {edge.from().at(), edge.to().at()}) {
      if (!bounds.Contains(end)) continue;
      const double u = segment.NearestTo(end);
      // NearestTo gives a fraction of the segment, but cuts are lengths along it.
      if (Norm(segment.At(u) - end) <= tolerance) cuts->push_back(segment.LengthTo(u));
    }
  };
  const std::size_t last = RowAt(bounds.yMax);
  for (std::size_t row = RowAt(bounds.yMin); row <= last; ++row) {
    for (const uint32_t i : rows_[row]) {  // an edge in several rows cuts the same places again
      if (bounds.Intersects(boxes_[i])) add(edges_[i]);
    }
  }
}

// Here `start` and `from` are the same place, as a length and as a fraction. Cuts closer than
// `shortest` to the last one are dropped, duplicates among them. On a straight segment of length
// 10, cuts at 4, 4 and 10 give the pieces 0 to 0.4 and 0.4 to 1.
std::vector<Piece> Border::CutAt(const Segment& segment, std::vector<double> cuts) const {
  const double length = segment.Length(), shortest = Tolerance(segment.from().at(), length);
  cuts.push_back(length);
  std::ranges::sort(cuts);
  std::vector<Piece> pieces;
  double start = 0, from = 0;
  for (const double cut : cuts) {
    if (cut - start <= shortest) continue;
    // A cut just before the end becomes the end, so the last piece reaches exactly 1 and no sliver
    // follows.
    const bool last = length - cut <= shortest;
    const double to = last ? 1 : segment.FractionAt(cut);
    pieces.push_back({from, to, SideOf(segment.At((from + to) / 2))});
    if (last) break;
    start = cut;
    from = to;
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
