/*
 * Measures along a curve by walking its segments in order and adding up their lengths. Looking up
 * a point by distance and searching for the nearest point share one measure: empty segments are
 * skipped, and positions before the start are negative. A length found by the search can therefore
 * be given back to the lookup with the same extension. Cutting out a piece walks the parts in the
 * same order.
 */
#include "geometry/core/curve.h"

#include <algorithm>

namespace geometry {

namespace {

// The pointers are used after the walk has ended, so the curve must stay alive and unchanged as
// long as they are.
std::vector<const Segment*> SegmentsOf(const Shape& curve) {
  std::vector<const Segment*> segments;
  curve.ForEachSegment([&](const Segment& segment, VertexPlace) {
    if (!segment.IsEmpty()) segments.push_back(&segment);
  });
  return segments;
}

}  // namespace

std::optional<Vertex> PointAlong(const Shape& curve, Extension extension, double distance, double offset) {
  const auto segments = SegmentsOf(curve);
  if (segments.empty() || !std::isfinite(distance) || !std::isfinite(offset)) return std::nullopt;

  const Segment* segment = segments.front();
  double u = 0, beyond = 0;
  if (distance < 0) {
    if (extension == Extension::kBoth) beyond = distance;
  } else {
    // With segments of length 3 and 4, distance 5 leaves 2 for the second, and distance 9 leaves 2
    // beyond the end. A distance right at a joint stops at the end of the earlier segment, whose
    // tangent then gives the direction for an offset.
    double left = distance;
    for (const Segment* next : segments) {
      segment = next;
      const double length = segment->Length();
      if (left <= length) {
        u = segment->FractionAt(left);
        left = 0;
        break;
      }
      u = 1;
      left -= length;
    }
    if (extension != Extension::kNone) beyond = left;
  }

  Vertex vertex = segment->VertexAt(u);
  vertex.id = 0;
  if (beyond != 0 || offset != 0) {
    const Vec tangent = segment->TangentAt(u);
    if (tangent == Vec{}) return std::nullopt;
    // `beyond` is negative before the start, so one formula serves both ends.
    vertex.MoveTo(vertex.at() + tangent * beyond - LeftOf(tangent) * offset);
  }
  return vertex;
}

std::optional<NearestPoint> NearestOn(const Shape& curve, Vec point, Extension extension) {
  std::optional<NearestPoint> best;
  double start = 0;
  const Segment* first = nullptr;
  const Segment* last = nullptr;
  VertexPlace firstPlace, lastPlace;
  auto consider = [&](const Vertex& at, Vec tangent, double along, VertexPlace place) {
    const double distance = Norm(at.at() - point);
    // Only a strictly shorter distance replaces the best, so at a joint the earlier of the two
    // segments is reported.
    if (best && !(distance < best->distance)) return;
    best = NearestPoint{at, along, distance, Cross(tangent, point - at.at()) < 0, place};
  };
  curve.ForEachSegment([&](const Segment& segment, VertexPlace place) {
    if (segment.IsEmpty()) return;
    if (!first) {
      first = &segment;
      firstPlace = place;
    }
    last = &segment;
    lastPlace = place;
    const double u = segment.NearestTo(point);
    consider(segment.VertexAt(u), segment.TangentAt(u), start + segment.LengthTo(u), place);
    start += segment.Length();
  });
  if (!first) return std::nullopt;

  if (extension != Extension::kNone) {
    const Vec tangent = last->TangentAt(1);
    const double beyond = Dot(point - last->to().at(), tangent);
    if (beyond > 0) {
      Vertex at = last->to();
      at.MoveTo(at.at() + tangent * beyond);
      consider(at, tangent, start + beyond, lastPlace);
    }
  }
  if (extension == Extension::kBoth) {
    const Vec tangent = first->TangentAt(0);
    const double before = Dot(point - first->from().at(), tangent);
    if (before < 0) {
      Vertex at = first->from();
      at.MoveTo(at.at() + tangent * before);
      // `before` is negative and serves as the position itself, just as PointAlong takes it with
      // kBoth.
      consider(at, tangent, before, firstPlace);
    }
  }
  return best;
}

Shape SubCurve(const Shape& curve, double from, double to) {
  Shape piece(ShapeType::kPolyline);
  piece.heights = curve.heights;
  piece.vertexIds = curve.vertexIds;
  const double low = std::min(from, to), high = std::max(from, to);
  double start = 0;
  for (const auto& part : curve.parts) {
    Path path;
    for (const auto& segment : part->segments) {
      const double length = segment->Length();
      // Bounds counted from this segment's own start. For segments of 4 and 6 and the range 3 to
      // 7, the first gives 3 to 4 and the second 0 to 3.
      const double begin = std::max(low - start, 0.0), end = std::min(high - start, length);
      start += length;
      // Drops segments outside the range or merely touching it; `start` has already moved past
      // them.
      if (!(begin < end)) continue;
      path.AddSegment(
          begin == 0 && end == length
              ? *segment
              : segment->Part(segment->FractionAt(begin), end == length ? 1 : segment->FractionAt(end)));
    }
    if (!path.segments.empty()) piece.parts.push_back(std::move(path));
  }
  if (from > to) piece.Reverse();
  return piece;
}

}  // namespace geometry
