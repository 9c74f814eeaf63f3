#include "geometry/core/clip.h"

#include <algorithm>
#include <map>

#include "geometry/core/border.h"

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

// Pieces that aren't in a ring yet, by the x of their starts.
class Waiting {
 public:
  explicit Waiting(const std::vector<Segment>& pieces) {
    for (const Segment& piece : pieces) starts_.emplace(piece.from().x, &piece);
  }

  // Takes out the piece that starts nearest to a place, if one starts nearer than `within`.
  const Segment* Take(Vec place, double within) {
    auto best = starts_.end();
    const auto isNear = [&](auto at) {
      if (std::abs(at->first - place.x) >= within) return false;
      if (const double distance = Norm(at->second->from().at() - place); distance < within) {
        within = distance;
        best = at;
      }
      return true;
    };
    const auto middle = starts_.lower_bound(place.x);
    for (auto at = middle; at != starts_.end() && isNear(at);) ++at;
    for (auto at = middle; at != starts_.begin() && isNear(--at);) {
    }
    if (best == starts_.end()) return nullptr;
    const Segment* piece = best->second;
    starts_.erase(best);
    return piece;
  }
  const Segment* TakeAny() { return starts_.empty() ? nullptr : starts_.extract(starts_.begin()).mapped(); }

 private:
  std::multimap<double, const Segment*> starts_;
};

// Joins pieces into rings, each going on where the one before ended until it is back at the start.
void AddRings(const std::vector<Segment>& pieces, Shape* area) {
  Waiting waiting(pieces);
  while (const Segment* piece = waiting.TakeAny()) {
    const Vec start = piece->from().at();
    Path ring;
    for (; piece; piece = waiting.Take(piece->to().at(), Norm(start - piece->to().at()))) {
      ring.AddSegment(*piece);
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
  inside.heights = shape.heights;
  inside.vertexIds = shape.vertexIds;
  return inside;
}

}  // namespace geometry
