// The points and edges of a shape, against which other shapes are held to tell what lies inside, on or
// outside it. Rings are closed here even where they aren't; areas may cross themselves, and then what lies
// within an even number of rings is outside.
#pragma once

#include "geometry/core/shape.h"

namespace geometry {

enum class Side { kOutside, kOnBorder, kInside };

// A part of a segment that doesn't change sides; by fractions of the segment.
struct Piece {
  double from, to;
  Side side;
};

class Border {
 public:
  explicit Border(const Shape& shape);

  const std::vector<Segment>& edges() const { return edges_; }
  const std::vector<Vertex>& points() const { return points_; }  // those without edges
  Side SideOf(Vec point) const;
  std::vector<Piece> Cut(const Segment& segment) const;

  // Adds the lengths along a segment where an edge meets it, and where one that runs along it begins or ends.
  void FindCuts(const Segment& segment, std::vector<double>* cuts) const;
  // Cuts there; the pieces' sides are those of their middles.
  std::vector<Piece> CutAt(const Segment& segment, std::vector<double> cuts) const;

 private:
  std::size_t RowAt(double y) const;

  std::vector<Segment> edges_;
  std::vector<Box> boxes_;  // of the edges
  // Edges by height, in rows of equal width from the lowest edge to the highest: a search looks into few
  // rows.
  std::vector<std::vector<uint32_t>> rows_;
  double lowest_ = 0, rowHeight_ = 0;
  std::vector<Vertex> points_;
  bool isArea_;
  double size_ = 0;
};

}  // namespace geometry
