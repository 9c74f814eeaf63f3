// Shapes as rows of pixels. A set of spans holds each pixel once, however often a shape crosses itself, so
// that inverting drawing modes undo themselves.
#pragma once

#include <span>
#include <vector>

#include "ui/types.h"

namespace ui {

struct Span {
  int32_t y;
  int32_t left;
  int32_t right;  // excluded
};

class SpanSet {
 public:
  // Pixels outside `bounds` are dropped, so coordinates may be as large as they like.
  explicit SpanSet(const Rect& bounds) : bounds_(bounds) {}

  void Add(int64_t y, int64_t left, int64_t right) {
    if (y < bounds_.top || y >= bounds_.bottom) return;
    left = std::max<int64_t>(left, bounds_.left);
    right = std::min<int64_t>(right, bounds_.right);
    if (left < right) {
      spans_.push_back({static_cast<int32_t>(y), static_cast<int32_t>(left), static_cast<int32_t>(right)});
    }
  }
  void Add(const SpanSet& other) { spans_.insert(spans_.end(), other.spans_.begin(), other.spans_.end()); }
  // Sorted by row and column, without overlaps.
  const std::vector<Span>& Merged();
  SpanSet Without(SpanSet* other);
  const Rect& Bounds() const { return bounds_; }

 private:
  Rect bounds_;
  std::vector<Span> spans_;
};

// Lengths of dash and gap in turn; empty is solid.
struct DashPattern {
  std::span<const uint8_t> lengths;
  uint64_t position = 0;  // goes on from segment to segment
};

// One pixel wide, without the last point.
void AddLine(SpanSet* out, Point from, Point to, DashPattern* dashes);
// Wider lines, with round ends; the dashes are as many times longer.
void AddThickLine(SpanSet* out, Point from, Point to, int width, DashPattern* dashes);
// The area of all rings together: a ring inside another one is a hole.
void AddPolygons(SpanSet* out, std::span<const std::vector<Point>> rings);
void AddEllipse(SpanSet* out, const Rect& rect);
void AddEllipseOutline(SpanSet* out, const Rect& rect, int width);

}  // namespace ui
