// Every geometry as one value: points, or parts made of segments.
//
//   point, multipoint      points
//   polyline, polygon      parts (paths, rings)
//   path, ring             one part
//   line, arcs             one part of one segment
//
// Vertices are counted over all parts. A ring ends with its first vertex again.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "geometry/core/segment.h"

namespace geometry {

// A value inside another one that others may hold as well. Copies of the whole get a copy; `share` hands out
// the very value, so that what is done to it shows in the whole.
template <class T>
class Held {
 public:
  Held(T value) : value_(std::make_shared<T>(std::move(value))) {}
  explicit Held(std::shared_ptr<T> shared) : value_(std::move(shared)) {}
  Held(const Held& other) : value_(std::make_shared<T>(*other.value_)) {}
  Held(Held&&) noexcept = default;
  Held& operator=(Held other) noexcept {
    value_.swap(other.value_);
    return *this;
  }
  T& operator*() const { return *value_; }
  T* operator->() const { return value_.get(); }
  const std::shared_ptr<T>& share() const { return value_; }

 private:
  std::shared_ptr<T> value_;
};

class GEOMETRY_EXPORT Path {
 public:
  std::vector<Held<Segment>> segments;
  std::optional<Vertex> lone;  // the only vertex of a path without segments

  int VertexCount() const {
    return segments.empty() ? (lone ? 1 : 0) : static_cast<int>(segments.size()) + 1;
  }
  const Vertex& VertexAt(int index) const;
  // Moves the segments that meet there. False, with nothing changed, when an arc can't follow.
  bool SetVertex(int index, const Vertex& vertex);
  // A line leads to the new vertex, and what led to the next one goes on from there; an arc stays one.
  void InsertVertex(int index, const Vertex& vertex);
  void RemoveVertex(int index);  // with what led to it
  void AddSegment(Held<Segment> segment);
  bool IsClosed() const;
  void Reverse();
  double Length() const;
  // Takes over the content of another path; segments that others hold change with it where their number
  // stays.
  void Replace(Path&& other);
};

enum class ShapeType : int32_t {
  kNull = 0,
  kPoint = 1,
  kMultipoint = 2,
  kPolyline = 3,
  kPolygon = 4,
  kPath = 6,
  kRing = 11,
  kLine = 13,
  kCircularArc = 14,
  kEllipticArc = 16,
};

struct VertexPlace {
  int part = 0, vertex = 0;
};

GEOMETRY_EXPORT ShapeType TypeOf(const Segment& segment);

class GEOMETRY_EXPORT Shape {
 public:
  Shape() = default;
  explicit Shape(ShapeType type) : type(type) { Clear(); }
  static Shape Point(const Vertex& vertex);
  static Shape Border(const Box& box);  // a polygon

  ShapeType type = ShapeType::kNull;
  bool heights = false;    // the shape is meant to have heights
  bool vertexIds = false;  // identifiers are readable
  std::vector<Vertex> points;
  std::vector<Held<Path>> parts;

  bool HasPoints() const { return type == ShapeType::kPoint || type == ShapeType::kMultipoint; }
  bool IsArea() const { return type == ShapeType::kPolygon || type == ShapeType::kRing; }
  bool IsSegment() const { return type >= ShapeType::kLine; }
  int Dimension() const { return HasPoints() ? 0 : IsArea() ? 2 : 1; }
  bool IsEmpty() const;
  // Nothing left but the one vertex, part or segment that the type always has, without coordinates.
  void Clear();
  // Takes over the coordinates of another shape of this type; parts and segments that others hold change with
  // it where their number stays.
  void Replace(Shape&& other);
  Box Bounds() const;
  double Length() const;

  int VertexCount() const;
  std::optional<VertexPlace> PlaceOf(int index) const;
  const Vertex* VertexAt(VertexPlace place) const;
  Segment* ArcAt(int index) const;  // of a circle, counted over all parts; null: there are fewer
  // A ring's first and closing vertex move together. False: no such vertex, or an arc can't follow.
  bool SetVertex(VertexPlace place, const Vertex& vertex);
  bool InsertVertex(int index, const Vertex& vertex);
  bool RemoveVertices(int index, int count);
  bool HasAllIds() const;
  void DropIds();

  // Every segment with its place, part after part.
  template <class Visit>
  void ForEachSegment(Visit&& visit) const {
    for (int part = 0; part < static_cast<int>(parts.size()); ++part) {
      const auto& segments = parts[part]->segments;
      for (int i = 0; i < static_cast<int>(segments.size()); ++i) visit(*segments[i], VertexPlace{part, i});
    }
  }

  void Reverse();     // parts, their segments and each segment
  void CloseRings();  // does nothing to other shapes
  void Simplify();    // closes rings; drops segments without length, then parts without segments
};

}  // namespace geometry
