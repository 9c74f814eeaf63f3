/*
 * Turns a shape into bytes and back. Encode writes version, type, flags and a count, then the
 * points or the paths, each with its arcs behind its vertices, and last the through points of the
 * arcs. FlagsOf decides beforehand which optional values are present, and Decode has to read in
 * the same order by the same flags. Writer and Reader go on after bad values but clear `valid`,
 * and the result is then empty.
 */
#include "geometry/core/shape_stream.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace geometry {

// Values are copied as they lie in memory, so the machine's byte order is that of the data.
static_assert(std::endian::native == std::endian::little);

namespace {

constexpr uint8_t kVersion = 1;
// The first two are the shape's own settings, the others tell which values follow. Both are
// needed: a shape meant to have heights may have none in its vertices.
enum : uint8_t { kHeightsMeant = 1, kIdsReadable = 2, kHeights = 4, kIds = 8, kThrough = 16 };

class Writer {
 public:
  template <class T>
  void Put(T value) {
    const auto* bytes = reinterpret_cast<const std::byte*>(&value);
    data.insert(data.end(), bytes, bytes + sizeof(T));
  }
  void PutVertex(const Vertex& vertex, uint8_t flags) {
    // NaN is let through for z, where it stands for no height; an infinite one isn't.
    valid = valid && std::isfinite(vertex.x) && std::isfinite(vertex.y) && !std::isinf(vertex.z);
    Put(vertex.x);
    Put(vertex.y);
    if (flags & kHeights) Put(vertex.z);
    if (flags & kIds) Put(vertex.id);
  }
  std::vector<std::byte> data;
  bool valid = true;
};

// Reads zeros past the end, which makes the data invalid.
class Reader {
 public:
  explicit Reader(std::span<const std::byte> data) : data_(data) {}
  template <class T>
  T Get() {
    T value{};
    // `at_` never passes the end, so the subtraction can't wrap. After a failure it stays at the
    // end, and later reads fail too.
    if (data_.size() - at_ < sizeof(T)) {
      valid = false;
      at_ = data_.size();
      return value;
    }
    std::memcpy(&value, data_.data() + at_, sizeof(T));
    at_ += sizeof(T);
    return value;
  }
  Vertex GetVertex(uint8_t flags) {
    Vertex vertex;
    vertex.x = Get<double>();
    vertex.y = Get<double>();
    if (flags & kHeights) vertex.z = Get<double>();
    if (flags & kIds) vertex.id = Get<int32_t>();
    valid = valid && std::isfinite(vertex.x) && std::isfinite(vertex.y) && !std::isinf(vertex.z);
    return vertex;
  }
  // A count of things that take at least `size` bytes each.
  uint32_t GetCount(std::size_t size) {
    const auto count = Get<uint32_t>();
    // Dividing avoids the overflow of count * size. With 40 bytes left and 16 for each vertex, a
    // count of 3 is refused before memory is reserved for it.
    if (count > (data_.size() - at_) / size) valid = false;
    return valid ? count : 0;
  }
  std::size_t at() const { return at_; }
  bool valid = true;

 private:
  std::span<const std::byte> data_;
  std::size_t at_ = 0;
};

uint8_t FlagsOf(const Shape& shape) {
  uint8_t flags = (shape.heights ? kHeightsMeant : 0) | (shape.vertexIds ? kIdsReadable : 0);
  auto look = [&](const Vertex& vertex) {
    if (!std::isnan(vertex.z)) flags |= kHeights;
    if (vertex.id != 0) flags |= kIds;
  };
  for (const Vertex& point : shape.points) look(point);
  for (const auto& part : shape.parts) {
    for (int i = 0, count = part->VertexCount(); i < count; ++i) look(part->VertexAt(i));
  }
  // One id is enough to have the through points of all arcs written; without any they are left
  // out, and arcs are read back with the default middle.
  shape.ForEachSegment([&](const Segment& segment, VertexPlace) {
    if (segment.through().id != 0) flags |= kThrough;
  });
  return flags;
}

std::size_t SizeOfVertex(uint8_t flags) { return 16 + (flags & kHeights ? 8 : 0) + (flags & kIds ? 4 : 0); }

// Joints are written once, and only arcs need more: the segment's index and seven doubles, 60
// bytes. A closed ring of two lines and an arc takes 8 + 4 * 16 + 60 = 132 bytes without heights
// and ids.
void PutPath(Writer& out, const Path& path, uint8_t flags) {
  uint32_t arcs = 0;
  for (const auto& segment : path.segments) arcs += segment->arc() ? 1 : 0;
  const int count = path.VertexCount();
  out.Put(static_cast<uint32_t>(count));
  out.Put(arcs);
  for (int i = 0; i < count; ++i) out.PutVertex(path.VertexAt(i), flags);
  for (uint32_t i = 0; i < path.segments.size(); ++i) {
    const Ellipse* arc = path.segments[i]->arc();
    if (!arc) continue;
    out.Put(i);
    for (const double value :
         {arc->centre.x, arc->centre.y, arc->semiMajor, arc->ratio, arc->rotation, arc->start, arc->sweep}) {
      out.Put(value);
    }
  }
}

Path GetPath(Reader& in, uint8_t flags) {
  Path path;
  const uint32_t count = in.GetCount(SizeOfVertex(flags));
  const auto arcs = in.Get<uint32_t>();
  if (count > 0) path.lone = in.GetVertex(flags);
  if (count > 1) {
    path.segments.reserve(count - 1);
    Vertex from = *path.lone;
    path.lone.reset();
    for (uint32_t i = 1; i < count; ++i) {
      const Vertex to = in.GetVertex(flags);
      path.segments.push_back(Segment::Line(from, to));
      from = to;
    }
  }
  // The number of arcs may be anything; a read past the end clears `valid` and ends the loop.
  for (uint32_t i = 0; i < arcs && in.valid; ++i) {
    const auto index = in.Get<uint32_t>();
    Ellipse arc;
    for (double* value :
         {&arc.centre.x, &arc.centre.y, &arc.semiMajor, &arc.ratio, &arc.rotation, &arc.start, &arc.sweep}) {
      *value = in.Get<double>();
    }
    in.valid = in.valid && index < path.segments.size() && arc.IsValid();
    if (!in.valid) break;
    // Every segment has started as a line; an arc replaces it here and keeps its vertices.
    Segment& segment = *path.segments[index];
    segment = Segment::OnEllipse(segment.from(), segment.to(), arc);
  }
  return path;
}

bool IsKnown(ShapeType type) {
  switch (type) {
    case ShapeType::kNull:
    case ShapeType::kPoint:
    case ShapeType::kMultipoint:
    case ShapeType::kPolyline:
    case ShapeType::kPolygon:
    case ShapeType::kPath:
    case ShapeType::kRing:
    case ShapeType::kLine:
    case ShapeType::kCircularArc:
    case ShapeType::kEllipticArc:
      return true;
  }
  return false;
}

}  // namespace

std::vector<std::byte> Encode(const Shape& given) {
  std::optional<Shape> closed;
  if (given.IsArea() &&
      std::ranges::any_of(given.parts, [](const auto& part) { return !part->IsClosed(); })) {
    closed = given;
    closed->CloseRings();
  }
  const Shape& shape = closed ? *closed : given;
  // Written as a count of 0, since the blank vertex that an empty point still has carries no
  // coordinates to write.
  const bool empty = shape.IsEmpty();
  const uint8_t flags = FlagsOf(shape);
  Writer out;
  out.data.reserve(8 + shape.points.size() * SizeOfVertex(flags));
  out.Put(kVersion);
  out.Put(static_cast<uint8_t>(shape.type));
  out.Put(flags);
  out.Put(uint8_t{0});
  out.Put(static_cast<uint32_t>(empty ? 0 : shape.HasPoints() ? shape.points.size() : shape.parts.size()));
  if (!empty) {
    for (const Vertex& point : shape.points) out.PutVertex(point, flags);
    for (const auto& part : shape.parts) PutPath(out, *part, flags);
    shape.ForEachSegment([&](const Segment& segment, VertexPlace) {
      if (!(flags & kThrough) || !segment.arc()) return;
      out.Put(segment.through().id);
      out.Put(segment.through().u);
    });
  }
  return out.valid ? std::move(out.data) : std::vector<std::byte>();
}

std::optional<Shape> Decode(std::span<const std::byte> data, std::size_t* size) {
  Reader in(data);
  if (in.Get<uint8_t>() != kVersion) return std::nullopt;
  Shape shape(static_cast<ShapeType>(in.Get<uint8_t>()));
  const auto flags = in.Get<uint8_t>();
  in.Get<uint8_t>();
  if (!in.valid || !IsKnown(shape.type)) return std::nullopt;
  shape.heights = flags & kHeightsMeant;
  shape.vertexIds = flags & kIdsReadable;
  // A part takes at least 8 bytes, its two counts.
  const uint32_t count = in.GetCount(shape.HasPoints() ? SizeOfVertex(flags) : 8);
  const bool many = shape.type == ShapeType::kMultipoint || shape.type == ShapeType::kPolyline ||
                    shape.type == ShapeType::kPolygon;
  if (count > 1 && !many) return std::nullopt;
  // With a count of 0 the shape stays as its constructor made it, with the blank vertex or segment
  // of its type.
  if (count > 0) {
    shape.points.clear();
    shape.parts.clear();
    if (shape.HasPoints()) shape.points.reserve(count);
  }
  for (uint32_t i = 0; i < count && in.valid; ++i) {
    if (shape.HasPoints()) {
      shape.points.push_back(in.GetVertex(flags));
    } else {
      shape.parts.push_back(GetPath(in, flags));
    }
  }
  for (const auto& part : shape.parts) {
    for (const auto& segment : part->segments) {
      if (!(flags & kThrough) || !segment->arc()) continue;
      const auto id = in.Get<int32_t>();
      const auto u = in.Get<double>();
      // NaN is refused too, as it fails both comparisons.
      in.valid = in.valid && u >= 0 && u <= 1;
      segment->PutThrough({id, u});
    }
  }
  // `parts[0]` exists here: GetCount gives more than 0 only while the data is valid, so the loop
  // has run at least once.
  if (shape.IsSegment() && count > 0 && (count != 1 || shape.parts[0]->segments.size() != 1))
    return std::nullopt;
  if (!in.valid) return std::nullopt;
  // Bytes behind the shape aren't an error; the caller learns where it ended.
  if (size) *size = in.at();
  return shape;
}

}  // namespace geometry
