/*
 * Edits and measures geometries held as points or as paths of segments. Neighbouring segments each
 * store the vertex where they meet, so moving it has to change both. Shape turns an index over all
 * parts into a part and a vertex, then leaves the work to Path. Moves are written into the
 * existing segments, so that others who hold them see the change, while inserting and removing put
 * new segments in place. A ring counts as closed only if its last vertex repeats the coordinates
 * of the first exactly.
 */
#include "geometry/core/shape.h"

#include <algorithm>

namespace geometry {

const Vertex& Path::VertexAt(int index) const {
  // The index must be below VertexCount(), as an empty path has no `lone` to give. Vertex i is the
  // end of segment i - 1; only vertex 0 is read from a start.
  if (segments.empty()) return *lone;
  return index == 0 ? segments[0]->from() : segments[index - 1]->to();
}

bool Path::SetVertex(int index, const Vertex& vertex) {
  if (segments.empty()) {
    lone = vertex;
    return true;
  }
  const int count = static_cast<int>(segments.size());
  std::optional<Segment> before, after;
  // Both neighbours are tried on copies, so that a refusal by the second leaves the first unmoved
  // as well.
  if (index > 0) before = *segments[index - 1];
  if (index < count) after = *segments[index];
  if (before && !before->SetEnds(before->from(), vertex)) return false;
  if (after && !after->SetEnds(vertex, after->to())) return false;
  if (before) *segments[index - 1] = *std::move(before);
  if (after) *segments[index] = *std::move(after);
  return true;
}

// What led to the vertex after it goes on from `from`.
static Held<Segment> GoingOn(const Segment& segment, const Vertex& from) {
  Segment on = segment;
  return Held<Segment>(on.SetEnds(from, segment.to()) ? on : Segment::Line(from, segment.to()));
}

void Path::InsertVertex(int index, const Vertex& vertex) {
  const int count = VertexCount();
  if (count == 0) {
    lone = vertex;
  } else if (index == 0) {
    segments.insert(segments.begin(), Segment::Line(vertex, VertexAt(0)));
  } else if (index == count) {
    segments.push_back(Segment::Line(VertexAt(count - 1), vertex));
  } else {
    // A copy, because at index 1 this vertex lies in the segment that the next line replaces.
    // Inserting X between A and B turns A to B into X to B and puts a line from A to X before it.
    const Vertex before = VertexAt(index - 1);
    segments[index - 1] = GoingOn(*segments[index - 1], vertex);
    segments.insert(segments.begin() + index - 1, Segment::Line(before, vertex));
  }
  if (!segments.empty()) lone.reset();
}

void Path::RemoveVertex(int index) {
  const int count = VertexCount();
  if (count <= 1) {
    lone.reset();
  } else if (count == 2) {
    lone = VertexAt(1 - index);
    segments.clear();
  } else if (index == 0) {
    segments.erase(segments.begin());
  } else if (index == count - 1) {
    segments.pop_back();
  } else {
    // Removing B from A, B, C, D makes B to C start at A, still as an arc if it can follow, and
    // drops A to B.
    segments[index] = GoingOn(*segments[index], VertexAt(index - 1));
    segments.erase(segments.begin() + index - 1);
  }
}

void Path::AddSegment(Held<Segment> segment) {
  lone.reset();
  segments.push_back(std::move(segment));
}

bool Path::IsClosed() const {
  return !segments.empty() && segments.front()->from().at() == segments.back()->to().at();
}

void Path::Reverse() {
  std::reverse(segments.begin(), segments.end());
  for (const auto& segment : segments) *segment = segment->Reversed();
}

double Path::Length() const {
  double length = 0;
  for (const auto& segment : segments) length += segment->Length();
  return length;
}

void Path::Replace(Path&& other) {
  lone = other.lone;
  if (segments.size() != other.segments.size()) {
    segments = std::move(other.segments);
    return;
  }
  for (std::size_t i = 0; i < segments.size(); ++i) *segments[i] = std::move(*other.segments[i]);
}

// Parts and segments that exist are emptied in place, so that their holders see it. The
// constructor relies on this to give a point its vertex and a line its segment; Point writes into
// that vertex at once.
void Shape::Clear() {
  if (type == ShapeType::kPoint) {
    points.assign(1, Vertex());
  } else if (type == ShapeType::kPath || type == ShapeType::kRing) {
    if (parts.empty()) parts.push_back(Path());
    *parts[0] = Path();
  } else if (IsSegment()) {
    if (parts.empty()) {
      parts.push_back(Path());
      parts[0]->AddSegment(Segment());
    }
    *parts[0]->segments[0] = Segment();
  } else {
    points.clear();
    parts.clear();
  }
}

void Shape::Replace(Shape&& other) {
  points = std::move(other.points);
  if (parts.size() != other.parts.size()) {
    parts = std::move(other.parts);
    return;
  }
  for (std::size_t i = 0; i < parts.size(); ++i) parts[i]->Replace(std::move(*other.parts[i]));
}

Shape Shape::Point(const Vertex& vertex) {
  Shape shape(ShapeType::kPoint);
  shape.points[0] = vertex;
  return shape;
}

ShapeType TypeOf(const Segment& segment) {
  if (!segment.arc()) return ShapeType::kLine;
  return segment.arc()->IsCircle() ? ShapeType::kCircularArc : ShapeType::kEllipticArc;
}

Shape Shape::Border(const Box& box) {
  Shape shape(ShapeType::kPolygon);
  if (box.IsEmpty()) return shape;
  shape.parts.push_back(Path());
  // Clockwise, as an outer ring runs; the fifth round wraps to the first corner and closes it. For
  // x 0 to 2 and y 0 to 1: (0, 0), (0, 1), (2, 1), (2, 0), (0, 0).
  const Vec corners[] = {
      {box.xMin, box.yMin}, {box.xMin, box.yMax}, {box.xMax, box.yMax}, {box.xMax, box.yMin}};
  for (int i = 0; i <= 4; ++i) {
    Vertex vertex;
    vertex.MoveTo(corners[i % 4]);
    shape.parts[0]->InsertVertex(i, vertex);
  }
  return shape;
}

namespace {

// True for a shape without vertices, which thus is empty and also has all ids. Path::VertexAt
// gives a joint once and a lone vertex too.
template <class Test>
bool AllVertices(const Shape& shape, Test&& test) {
  return std::all_of(shape.points.begin(), shape.points.end(), test) &&
         std::all_of(shape.parts.begin(), shape.parts.end(), [&](const auto& part) {
           for (int i = 0, count = part->VertexCount(); i < count; ++i) {
             if (!test(part->VertexAt(i))) return false;
           }
           return true;
         });
}

}  // namespace

bool Shape::IsEmpty() const {
  return AllVertices(*this, [](const Vertex& vertex) { return vertex.IsEmpty(); });
}

bool Shape::HasAllIds() const {
  return AllVertices(*this, [](const Vertex& vertex) { return vertex.id != 0; });
}

Box Shape::Bounds() const {
  Box box;
  for (const Vertex& point : points) box.Include(point);
  for (const auto& part : parts) {
    // A path of one vertex has no segment, so the visit below would miss it.
    if (part->lone) box.Include(*part->lone);
  }
  ForEachSegment([&](const Segment& segment, VertexPlace) { box.Include(segment.Bounds()); });
  return box;
}

double Shape::Length() const {
  double length = 0;
  for (const auto& part : parts) length += part->Length();
  return length;
}

int Shape::VertexCount() const {
  int count = static_cast<int>(points.size());
  for (const auto& part : parts) count += part->VertexCount();
  return count;
}

std::optional<VertexPlace> Shape::PlaceOf(int index) const {
  if (index < 0) return std::nullopt;
  if (HasPoints()) {
    if (index >= static_cast<int>(points.size())) return std::nullopt;
    return VertexPlace{0, index};
  }
  for (int part = 0; part < static_cast<int>(parts.size()); ++part) {
    const int count = parts[part]->VertexCount();
    if (index < count) return VertexPlace{part, index};
    // With parts of 5 and 4 vertices, index 6 becomes vertex 1 of part 1. Index 9 is past the end,
    // which InsertVertex takes as appending.
    index -= count;
  }
  return std::nullopt;
}

const Vertex* Shape::VertexAt(VertexPlace place) const {
  if (place.part < 0 || place.vertex < 0) return nullptr;
  if (HasPoints()) {
    return place.part == 0 && place.vertex < static_cast<int>(points.size()) ? &points[place.vertex]
                                                                             : nullptr;
  }
  if (place.part >= static_cast<int>(parts.size())) return nullptr;
  const Path& path = *parts[place.part];
  return place.vertex < path.VertexCount() ? &path.VertexAt(place.vertex) : nullptr;
}

Segment* Shape::ArcAt(int index) const {
  for (const auto& part : parts) {
    for (const auto& segment : part->segments) {
      if (segment->arc() && segment->arc()->IsCircle() && index-- == 0) return &*segment;
    }
  }
  return nullptr;
}

// Of a survey: they have met by chance, and each goes where its point goes.
static bool AreTwoPoints(const Vertex& a, const Vertex& b) { return a.id && b.id && a.id != b.id; }

bool Shape::SetVertex(VertexPlace place, const Vertex& vertex) {
  if (!VertexAt(place)) return false;
  if (HasPoints()) {
    points[place.vertex] = vertex;
    return true;
  }
  Path& path = *parts[place.part];
  const int last = path.VertexCount() - 1;
  // A ring's first and last vertex move as one unless their ids tell two survey points apart;
  // then, like any other vertex, each moves alone.
  if (!IsArea() || !path.IsClosed() || (place.vertex != 0 && place.vertex != last) ||
      AreTwoPoints(path.VertexAt(0), path.VertexAt(last))) {
    return path.SetVertex(place.vertex, vertex);
  }
  Path moved = path;  // both ends or none
  // A full circle must get both ends in one call, since SetEnds refuses to tear it open, even for
  // a moment.
  if (last == 1) {
    if (!moved.segments[0]->SetEnds(vertex, vertex)) return false;
  } else if (!moved.SetVertex(0, vertex) || !moved.SetVertex(last, vertex)) {
    return false;
  }
  path.Replace(std::move(moved));
  return true;
}

bool Shape::InsertVertex(int index, const Vertex& vertex) {
  const int count = VertexCount();
  if (index < 0 || index > count || IsSegment()) return false;
  if (HasPoints()) {
    if (type == ShapeType::kPoint) return false;
    points.insert(points.begin() + index, vertex);
    return true;
  }
  if (parts.empty()) parts.push_back(Path());
  const auto place = PlaceOf(index);
  Path& path = place ? *parts[place->part] : *parts.back();
  // An index on the border between two parts goes to the front of the later one: with 5 and 4
  // vertices, index 5 is vertex 0 of part 1.
  path.InsertVertex(place ? place->vertex : path.VertexCount(), vertex);
  return true;
}

bool Shape::RemoveVertices(int index, int count) {
  // Subtracting avoids the overflow that index + count could have; an index past the end makes the
  // right side negative and fails too.
  if (index < 0 || count < 0 || count > VertexCount() - index || IsSegment()) return false;
  if (count == VertexCount()) {
    Clear();
    return true;
  }
  if (HasPoints()) {
    points.erase(points.begin() + index, points.begin() + index + count);
    return true;
  }
  for (int i = index + count - 1; i >= index; --i) {  // from behind, where less has to move up
    const VertexPlace place = *PlaceOf(i);
    parts[place.part]->RemoveVertex(place.vertex);
    if (parts[place.part]->VertexCount() == 0 && parts.size() > 1) parts.erase(parts.begin() + place.part);
  }
  return true;
}

void Shape::DropIds() {
  for (Vertex& point : points) point.id = 0;
  for (const auto& part : parts) {
    if (part->lone) part->lone->id = 0;
    for (const auto& segment : part->segments) segment->SetIds(0, 0);
  }
}

void Shape::Reverse() {
  std::reverse(parts.begin(), parts.end());
  for (const auto& part : parts) part->Reverse();
}

void Shape::CloseRings() {
  if (!IsArea()) return;
  for (const auto& part : parts) {
    const bool bends =
        std::ranges::any_of(part->segments, [](const auto& its) { return its->arc() != nullptr; });
    // Two vertices joined by a line enclose nothing and stay open; with an arc between them, the
    // closing line makes an area. The added vertex has the id of the first, so SetVertex moves
    // both together later.
    if ((part->VertexCount() > 2 || bends) && !part->IsClosed()) {
      part->InsertVertex(part->VertexCount(), Vertex(part->VertexAt(0)));
    }
  }
}

void Shape::Simplify() {
  if (IsSegment()) return;
  CloseRings();
  for (const auto& part : parts) {
    // The neighbours still meet afterwards, since a segment of no length ends where it starts. The
    // negated test also drops a length that is NaN.
    std::erase_if(part->segments, [](const auto& segment) { return !(segment->Length() > 0); });
  }
  // A path or ring keeps its one part, even without segments.
  if (type == ShapeType::kPolyline || type == ShapeType::kPolygon) {
    std::erase_if(parts, [](const auto& part) { return part->segments.empty(); });
  }
}

}  // namespace geometry
