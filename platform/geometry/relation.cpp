/*
 * Answers how shapes lie to one another (hits, distance, containment, overlap, area) and clips or
 * densifies them. An area is first turned into a Border, a list of edges with its rings closed,
 * which tells whether a point is inside, outside or on the border. Contains, Overlaps and Clip cut
 * segments where they meet such a Border and judge each piece by its middle. Distance measures
 * pairs of segments instead, and Intersects compares its result with a tolerance. Clipping one
 * area by another goes border edge by border edge and needs a convex border of straight edges.
 */
#include "geometry/relation.h"

#include <algorithm>

#include "geometry/curve.h"
#include "geometry/intersection.h"

namespace geometry {

namespace {

// IsInside, Contains and Clip count kOnBorder as part of the area. Overlaps asks for kInside
// alone, so areas that merely touch do not overlap.
enum class Side { kOutside, kOnBorder, kInside };

// The edges of an area, with those that close its rings.
class Border {
 public:
  // The edges are copies, so a Border does not follow later changes to the area. An open ring of
  // three lines gets a fourth, from its last end back to its first start.
  explicit Border(const Shape& area) {
    for (const auto& part : area.parts) {
      for (const auto& segment : part->segments) edges.push_back(*segment);
      if (!part->segments.empty() && !part->IsClosed()) {
        edges.push_back(Segment::Line(part->segments.back()->to(), part->segments.front()->from()));
      }
    }
    for (const Segment& edge : edges) bounds.Include(edge.Bounds());
  }

  double Size() const { return bounds.IsEmpty() ? 0 : std::max(bounds.Width(), bounds.Height()); }

  // Counts the edges to the right of the point, arcs as their chords; between an arc and its chord the answer
  // turns over once more.
  Side SideOf(Vec point) const {
    const double tolerance = Tolerance(point, Size());
    bool inside = false;
    for (const Segment& edge : edges) {
      // This comes before the count, because this close to an edge the side would hang on
      // rounding.
      if (Norm(edge.At(edge.NearestTo(point)) - point) <= tolerance) return Side::kOnBorder;
      const Vec from = edge.from().at(), chord = edge.to().at() - from;
      const double left = Cross(chord, point - from);
      const bool up = chord.y > 0;
      // An end at exactly the point's height counts as below it, so a vertex where the ring passes
      // through is counted once and a horizontal chord not at all. For the point (0,5) and a chord
      // from (10,0) to (10,10), left is 100 on a rising chord, so the answer turns over.
      if ((from.y > point.y) != (from.y + chord.y > point.y) && (up ? left > 0 : left < 0)) inside = !inside;
      if (const Ellipse* arc = edge.arc()) {
        // With left == 0 the chord has not been counted, so the point must pass as right of a
        // rising chord and left of a falling one. A horizontal chord follows the same rule for
        // heights: the point counts as just above it, which is the right side when the chord runs
        // towards smaller x.
        const bool right = left < 0 || (left == 0 && (up || (chord.y == 0 && chord.x < 0)));
        // A full ellipse starts and ends at one point, so its chord has no sides and IsWithin
        // decides alone.
        const bool full = std::abs(arc->sweep) >= 2 * kPi;
        // A counter-clockwise arc bulges to the right of its chord, a clockwise one to the left.
        if ((full || right == (arc->sweep > 0)) && IsWithin(*arc, point)) inside = !inside;
      }
    }
    return inside ? Side::kInside : Side::kOutside;
  }

  std::vector<Segment> edges;
  Box bounds;

 private:
  static bool IsWithin(const Ellipse& ellipse, Vec point) {
    // Turns the point into the ellipse's own axes and stretches the minor one to a circle. With
    // semiMajor 10 and ratio 0.5, a point 4 along the minor axis gives 8 and is within; one at 6
    // gives 12 and is not.
    const Vec axis = Direction(ellipse.rotation), radius = point - ellipse.centre;
    return std::hypot(Dot(axis, radius), Cross(axis, radius) / ellipse.ratio) < ellipse.semiMajor;
  }
};

// A segment cut where it meets a border; no piece changes sides.
struct Piece {
  double from, to;  // fractions of the segment
  Side side;
};
// Cuts are kept as lengths along the segment and become fractions only at the end. With length 10,
// a shortest piece of 0.001 and cuts at 4, 4.0005 and 9.9995, the pieces are 0 to 4 and 4 to 10. A
// segment no longer than the tolerance yields no piece.
std::vector<Piece> CutAt(const Border& border, const Segment& segment) {
  const double length = segment.Length();
  std::vector<double> cuts{0, length};
  const Box bounds = segment.Bounds();
  for (const Segment& edge : border.edges) {
    // The boxes spare straight edges the costlier Intersect; arcs go there whatever their boxes
    // say.
    if (!edge.arc() && !bounds.Intersects(edge.Bounds())) continue;
    for (const Crossing& crossing : Intersect(segment, Extension::kNone, edge, Extension::kNone).points) {
      cuts.push_back(std::clamp(crossing.onFirst, 0.0, length));
    }
  }
  std::ranges::sort(cuts);
  const double shortest = Tolerance(segment.from().at(), length);
  std::vector<Piece> pieces;
  double start = 0;
  for (std::size_t i = 1; i < cuts.size(); ++i) {
    // start stays where it is, so a sliver is added to the piece that follows.
    if (cuts[i] - start <= shortest) continue;
    // A sliver at the far end joins this piece instead, and the fraction is then set to exactly 1
    // rather than computed.
    const double end = length - cuts[i] <= shortest ? length : cuts[i];
    const double from = segment.FractionAt(start), to = end == length ? 1 : segment.FractionAt(end);
    pieces.push_back({from, to, border.SideOf(segment.At((from + to) / 2))});
    start = end;
  }
  return pieces;
}

// Stops at the first piece that passes; without pieces the answer is false.
template <class Test>
bool AnyPiece(const std::vector<Segment>& segments, const Border& border, Test&& test) {
  return std::ranges::any_of(segments, [&](const Segment& segment) {
    return std::ranges::any_of(CutAt(border, segment), [&](const Piece& piece) { return test(piece.side); });
  });
}

std::vector<Segment> SegmentsOf(const Shape& shape) {
  // Going through Border adds the closing lines of open rings, so that distances see the whole
  // border.
  if (shape.IsArea()) return Border(shape).edges;
  std::vector<Segment> segments;
  shape.ForEachSegment([&](const Segment& segment, VertexPlace) { segments.push_back(segment); });
  return segments;
}

double SegmentDistance(const Segment& a, const Segment& b) {
  // Crossing segments must be caught first: the distances from the ends below would all be above
  // zero for two lines that cross in their middles.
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

// What lies on the left of a straight edge, seen from its start.
Path CutByLine(const Path& ring, Vec start, Vec direction) {
  // Walks the ring once, keeping vertices on or left of the line and adding a cut where an edge
  // changes sides. The result is left open for the caller to close; an empty ring gives an empty
  // path.
  Path kept;
  auto add = [&](const Vertex& vertex) { kept.InsertVertex(kept.VertexCount(), vertex); };
  const int count = ring.VertexCount() - 1;  // the ring is closed
  for (int i = 0; i < count; ++i) {
    const Vertex& from = ring.VertexAt(i);
    const Vertex& to = ring.VertexAt(i + 1);
    const double a = Cross(direction, from.at() - start), b = Cross(direction, to.at() - start);
    // A vertex on the line is kept here, so the test below is strict; otherwise the same place
    // would be added twice.
    if (a >= 0) add(from);
    if ((a > 0 && b < 0) || (a < 0 && b > 0)) {
      // a and b are proportional to the ends' distances from the line: with a = 3 and b = -1 the
      // cut is at 3 / 4 of the edge.
      Vertex cut = Segment::Line(from, to).VertexAt(a / (a - b));
      // The cut is neither end of the edge, so it must not pass as one by its id.
      cut.id = 0;
      add(cut);
    }
  }
  return kept;
}

void ReplaceArcs(Shape* shape) {
  for (const auto& part : shape->parts) {
    Path chords;
    for (const auto& segment : part->segments) {
      const int count = segment->ChordCount();
      for (int i = 0; i < count; ++i) {
        chords.AddSegment(
            Segment::Line(segment->VertexAt(double(i) / count), segment->VertexAt(double(i + 1) / count)));
      }
    }
    // A part without segments is left as it is; replacing it would drop a vertex it may hold.
    if (!chords.segments.empty()) *part = std::move(chords);
  }
}

// Cuts the shape by the line through each border edge in turn, which gives the common area only if
// the border is convex. An arc in the border or turns in both directions therefore give nullopt.
// The shape comes by value, so the caller's stays unchanged, and its arcs become chords because
// CutByLine knows straight edges only.
std::optional<Shape> ClipArea(Shape shape, const Border& border) {
  double sense = 0;
  for (std::size_t i = 0; i < border.edges.size(); ++i) {
    const Segment& edge = border.edges[i];
    // The sign tells which way the border turns here; a turn of 0, between edges in line, neither
    // sets nor breaks the sense.
    const double turn = Cross(edge.TangentAt(0), border.edges[(i + 1) % border.edges.size()].TangentAt(0));
    if (edge.arc() || turn * sense < 0) return std::nullopt;
    if (turn != 0) sense = turn;
  }
  shape.type = ShapeType::kPolygon;
  ReplaceArcs(&shape);
  shape.CloseRings();
  for (const Segment& edge : border.edges) {
    // CutByLine keeps the left, but the inside of a clockwise border is on the right, so its edges
    // are taken backwards.
    const Vec along = edge.TangentAt(0) * (sense < 0 ? -1 : 1);
    for (const auto& part : shape.parts) *part = CutByLine(*part, edge.from().at(), along);
    // Fewer than three vertices enclose nothing. The rings left over are closed again, since the
    // next CutByLine counts on it.
    std::erase_if(shape.parts, [](const auto& part) { return part->VertexCount() < 3; });
    shape.CloseRings();
  }
  return shape;
}

}  // namespace

std::optional<Hit> HitVertex(const Shape& shape, Vec point, double radius) {
  std::optional<Hit> best;
  auto consider = [&](const Vertex& vertex, VertexPlace place) {
    const double distance = Norm(vertex.at() - point);
    // The strict comparison lets the first of several equally near vertices win, so a ring's start
    // is reported rather than its repeated end.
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
  // Written as a negation so that a distance that is not a number is no hit either.
  if (!nearest || !(nearest->distance <= radius)) return std::nullopt;
  return Hit{nearest->point, nearest->distance, nearest->segment, nearest->right};
}

std::optional<double> Distance(const Shape& a, const Shape& b) {
  if (a.IsEmpty() || b.IsEmpty()) return std::nullopt;
  // Puts the points first, so the code below handles one order only; the swapped call cannot swap
  // again.
  if (b.HasPoints() && !a.HasPoints()) return Distance(b, a);
  double best = std::numeric_limits<double>::infinity();
  const std::vector<Segment> others = SegmentsOf(b);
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
  const std::vector<Segment> segments = SegmentsOf(a);
  // One vertex for each part is enough: a part that is only partly inside crosses the border, and
  // the segment pairs below then give 0.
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

// Builds a Border for each call; Contains and Clip keep one and ask SideOf for many points.
bool IsInside(const Shape& area, Vec point) { return Border(area).SideOf(point) != Side::kOutside; }

bool Contains(const Shape& a, const Shape& b) {
  if (a.IsEmpty() || b.IsEmpty()) return false;
  if (b.HasPoints()) {
    if (!a.IsArea()) {
      // Points on a line or among other points are matched by distance within the tolerance, as
      // there is no inside.
      return std::ranges::all_of(b.points,
                                 [&](const Vertex& point) { return Intersects(a, Shape::Point(point)); });
    }
    const Border border(a);
    return std::ranges::all_of(
        b.points, [&](const Vertex& point) { return border.SideOf(point.at()) != Side::kOutside; });
  }
  if (!a.IsArea()) return false;
  const Border border(a);
  if (AnyPiece(SegmentsOf(b), border, [](Side side) { return side == Side::kOutside; })) return false;
  // Border pieces of b may all lie within a while b covers a hole of a. If a has a hole from 4 to
  // 6 and b spans 2 to 8, the hole's edges are inside b and the answer is false.
  return !b.IsArea() || !AnyPiece(border.edges, Border(b), [](Side side) { return side == Side::kInside; });
}

bool Intersects(const Shape& a, const Shape& b) {
  const Box first = a.Bounds(), second = b.Bounds();
  // The coarser of the two tolerances applies, so the order of the arguments does not change it.
  const double tolerance =
      std::max(Tolerance({first.xMax, first.yMax}, std::max(first.Width(), first.Height())),
               Tolerance({second.xMax, second.yMax}, std::max(second.Width(), second.Height())));
  const auto distance = Distance(a, b);
  return distance && *distance <= tolerance;
}

bool Overlaps(const Shape& a, const Shape& b) {
  if (!a.IsArea() || !b.IsArea() || a.IsEmpty() || b.IsEmpty()) return false;
  const Border first(a), second(b);
  auto inside = [](Side side) { return side == Side::kInside; };
  // Contains is needed as well, since the border of an area nested in another is also inside it.
  return (AnyPiece(first.edges, second, inside) || AnyPiece(second.edges, first, inside)) &&
         !Contains(a, b) && !Contains(b, a);
}

double Area(const Shape& shape) {
  if (!shape.IsArea()) return 0;
  double left = 0;  // counter-clockwise is positive here
  for (const auto& part : shape.parts) {
    if (part->segments.empty()) continue;
    // Measuring from a vertex of the ring keeps the products small when coordinates are large. A
    // closing line that is absent would add 0, since it ends at this origin.
    const Vec origin = part->segments.front()->from().at();
    for (const auto& segment : part->segments) {
      left += Cross(segment->from().at() - origin, segment->to().at() - origin) / 2;
      if (const Ellipse* arc = segment->arc()) {
        // Adds the region between arc and chord, signed by the sweep: a half circle of radius 2
        // gives 4 * (pi - 0) / 2, or 2 * pi.
        left += arc->semiMajor * arc->semiMajor * arc->ratio * (arc->sweep - std::sin(arc->sweep)) / 2;
      }
    }
  }
  // Clockwise rings count as positive and counter-clockwise ones, such as holes, are subtracted.
  // The clockwise square of side 10 has left = -100 and returns 100.
  return -left;
}

std::optional<Shape> Clip(const Shape& shape, const Shape& area) {
  const Border border(area);
  if (shape.HasPoints()) {
    Shape inside = shape;
    std::erase_if(inside.points,
                  [&](const Vertex& point) { return border.SideOf(point.at()) == Side::kOutside; });
    return inside;
  }
  // Returns nullopt for a border that ClipArea cannot handle, so callers must tell this from an
  // empty result.
  if (shape.IsArea()) return ClipArea(shape, border);
  Shape inside(ShapeType::kPolyline);
  inside.heights = shape.heights, inside.vertexIds = shape.vertexIds;
  for (const auto& part : shape.parts) {
    Path path;
    // Ends the current path at a gap. The path is reset because it has just been moved from, and a
    // path without segments is not stored.
    auto finish = [&] {
      if (!path.segments.empty()) inside.parts.push_back(std::move(path));
      path = Path();
    };
    for (const auto& segment : part->segments) {
      std::vector<Piece> pieces = CutAt(border, *segment);
      for (std::size_t i = 0; i < pieces.size(); ++i) {
        if (pieces[i].side == Side::kOutside) {
          finish();
          continue;
        }
        const double from = pieces[i].from;  // neighbours inside become one piece again
        while (i + 1 < pieces.size() && pieces[i + 1].side != Side::kOutside) ++i;
        // i now stands at the last piece of the run. The path goes on into the next segment unless
        // an outside piece ends it.
        path.AddSegment(segment->Part(from, pieces[i].to));
      }
    }
    finish();
  }
  return inside;
}

void Densify(Shape* shape, double step) {
  if (!(step > 0)) return;
  for (const auto& part : shape->parts) {
    Path dense;
    for (const auto& segment : part->segments) {
      const double steps = std::ceil(segment->Length() / step);
      // A line of length 25 with step 10 gives 3 equal parts. Arcs stay whole, and the cap keeps a
      // tiny step from flooding memory or overflowing the int.
      const int count = segment->arc() || !(steps > 1) ? 1 : static_cast<int>(std::min(steps, 1e5));
      for (int i = 0; i < count; ++i)
        dense.AddSegment(segment->Part(double(i) / count, double(i + 1) / count));
    }
    // An equal count means nothing was split, so the part keeps its own segments.
    if (dense.segments.size() != part->segments.size()) *part = std::move(dense);
  }
}

}  // namespace geometry
