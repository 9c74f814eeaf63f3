// An area of the screen as a list of rectangles that don't overlap: what remains of a window under others.
#pragma once

#include <vector>

#include "ui/types.h"

namespace ui {

class UI_EXPORT Region {
 public:
  Region() = default;
  Region(const Rect& rect) {
    if (!rect.Empty()) rects_.push_back(rect);
  }

  void Add(const Rect& rect);
  void Add(const Region& region);
  void Subtract(const Rect& rect);
  void Subtract(const Region& region);
  void Intersect(const Rect& rect);
  void Intersect(const Region& region);
  void Offset(int32_t dx, int32_t dy);
  void Clear() { rects_.clear(); }

  bool Empty() const { return rects_.empty(); }
  bool Contains(Point point) const;
  bool Meets(const Rect& rect) const;
  Rect Bounds() const;
  const std::vector<Rect>& Rects() const { return rects_; }

 private:
  std::vector<Rect> rects_;
};

}  // namespace ui
