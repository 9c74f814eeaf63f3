#include "geometry/clip.h"

#include <algorithm>

#include "geometry/border.h"

namespace geometry {

namespace {

Shape ClipLine(const Shape& shape, const Border& cover) {
  Shape inside(ShapeType::kPolyline);
  for (const auto& part : shape.parts) {
    Path path;
    auto finish = [&] {
      if (!path.segments.empty()) inside.parts.push_back(std::move(path));
      path = Path();
    };
    for (const auto& segment : part->segments) {
      const std::vector<Piece> pieces = cover.Cut(*segment);
      for (std::size_t i = 0; i < pieces.size(); ++i) {
        if (pieces[i].side == Side::kOutside) {
          finish();
          continue;
        }
        const double from = pieces[i].from;  // neighbours inside become one piece again
        while (i + 1 < pieces.size() && pieces[i + 1].side != Side::kOutside) ++i;
        path.AddSegment(segment->Part(from, pieces[i].to));
      }
    }
    finish();
  }
  return inside;
}

// Whether an area lies right of the middle of a segment of its border, and left of it.
std::pair<bool, bool> SidesOf(const Border& border, const Segment& segment) {
  const Vec middle = segment.At(0.5), left = LeftOf(segment.TangentAt(0.5));
  const double length = segment.Length(), step = std::max(1e-4 * length, 8 * Tolerance(middle, length));
  return {border.SideOf(middle - left * step) == Side::kInside,
          border.SideOf(middle + left * step) == Side::kInside};
}

// Collects the pieces of one area's border that bound what both areas share, that on their right. Where both
// borders run together, only the first area gives its piece.
void AddShared(const Border& own, const Border& other, bool first, std::vector<Segment>* shared) {
  for (const Segment& edge : own.edges()) {
    std::vector<double> cuts;
    other.FindCuts(edge, &cuts);
    own.FindCuts(edge, &cuts);  // the border may cross itself
    for (const Piece& piece : other.CutAt(edge, std::move(cuts))) {
      if (piece.side == Side::kOutside || (piece.side == Side::kOnBorder && !first)) continue;
      Segment part = edge.Part(piece.from, piece.to);
      const auto sides = SidesOf(own, part);
      if (sides.first == sides.second) continue;  // nothing ends here
      if (piece.side == Side::kOnBorder && SidesOf(other, part) != sides) continue;
      if (!first) part.SetIds(0, 0);  // they name vertices of the cover
      shared->push_back(sides.first ? part : part.Reversed());
    }
  }
}

// The piece that starts nearest to a place; the next one in order nearly always starts right there.
std::size_t NextPiece(const std::vector<Segment>& pieces, const std::vector<bool>& used, std::size_t last,
                      Vec end) {
  auto distance = [&](std::size_t i) { return Norm(pieces[i].from().at() - end); };
  if (last + 1 < pieces.size() && !used[last + 1] && distance(last + 1) == 0) return last + 1;
  std::size_t best = pieces.size();
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    if (!used[i] && (best == pieces.size() || distance(i) < distance(best))) best = i;
  }
  return best;
}

// Joins pieces into rings, each going on where the one before ended.
void AddRings(const std::vector<Segment>& pieces, Shape* area) {
  std::vector<bool> used(pieces.size());
  for (std::size_t start = 0; start < pieces.size(); ++start) {
    if (used[start]) continue;
    Path ring;
    std::size_t at = start;
    for (;;) {
      used[at] = true;
      ring.AddSegment(pieces[at]);
      const Vec end = pieces[at].to().at();
      const std::size_t next = NextPiece(pieces, used, at, end);
      const double gap = Norm(pieces[start].from().at() - end);
      if (next == pieces.size() || gap <= Norm(pieces[next].from().at() - end)) break;
      at = next;
    }
    // Both borders computed their common points; from now on there is one of each.
    const int count = static_cast<int>(ring.segments.size());
    for (int i = 0; count > 1 && i < count; ++i) {
      Segment& before = *ring.segments[i];
      Segment& after = *ring.segments[(i + 1) % count];
      const Vertex& kept = after.from().id || !std::isnan(after.from().z) ? after.from() : before.to();
      const Vertex joint = kept;
      before.SetEnds(before.from(), joint);
      after.SetEnds(joint, after.to());
    }
    area->parts.push_back(std::move(ring));
  }
}

}  // namespace

Shape Clip(const Shape& shape, const Shape& cover) {
  const Border border(cover);
  Shape inside(shape.IsArea() ? ShapeType::kPolygon : shape.type);
  if (shape.HasPoints()) {
    inside = shape;
    std::erase_if(inside.points,
                  [&](const Vertex& point) { return border.SideOf(point.at()) == Side::kOutside; });
    if (inside.points.empty()) inside.Clear();
  } else if (shape.IsArea()) {
    const Border own(shape);
    std::vector<Segment> pieces;
    AddShared(own, border, true, &pieces);
    AddShared(border, own, false, &pieces);
    AddRings(pieces, &inside);
  } else {
    inside = ClipLine(shape, border);
  }
  inside.heights = shape.heights, inside.vertexIds = shape.vertexIds;
  return inside;
}

}  // namespace geometry
