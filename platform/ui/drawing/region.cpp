/*
 * Keeps an area as a list of rectangles and cuts them up as areas are added, removed or
 * intersected. Everything rests on the pieces never overlapping: adding first subtracts the new
 * rectangle from the old ones, and subtracting replaces each piece by what is left of it. The
 * list's order means nothing, and neighbouring pieces aren't joined again.
 */
#include "ui/drawing/region.h"

namespace ui {

namespace {

// What `hole` leaves of `rect`: up to four pieces, full-width ones above and below.
void AppendRest(std::vector<Rect>* out, const Rect& rect, const Rect& hole) {
  // For {0, 0, 10, 10} and a hole {3, 4, 6, 8} the pieces are {0, 0, 10, 4}, {0, 4, 3, 8}, {6, 4,
  // 10, 8} and {0, 8, 10, 10}.
  Rect cut = rect.Intersect(hole);
  if (cut.Empty()) {
    out->push_back(rect);
    return;
  }
  if (rect.top < cut.top) out->push_back({rect.left, rect.top, rect.right, cut.top});
  if (rect.left < cut.left) out->push_back({rect.left, cut.top, cut.left, cut.bottom});
  if (cut.right < rect.right) out->push_back({cut.right, cut.top, rect.right, cut.bottom});
  if (cut.bottom < rect.bottom) out->push_back({rect.left, cut.bottom, rect.right, rect.bottom});
}

}  // namespace

void Region::Add(const Rect& rect) {
  if (rect.Empty()) return;
  // Covered by a single piece already, so nothing needs splitting.
  for (const Rect& mine : rects_) {
    if (mine.Contains(rect)) return;
  }
  Subtract(rect);
  rects_.push_back(rect);
}

void Region::Add(const Region& region) {
  for (const Rect& rect : region.rects_) Add(rect);
}

void Region::Subtract(const Rect& rect) {
  if (rect.Empty() || !Meets(rect)) return;
  std::vector<Rect> rest;
  rest.reserve(rects_.size() + 4);
  for (const Rect& mine : rects_) AppendRest(&rest, mine, rect);
  rects_ = std::move(rest);
}

void Region::Subtract(const Region& region) {
  // The loop below would walk a list that Subtract replaces under it.
  if (&region == this) return Clear();
  for (const Rect& rect : region.rects_) Subtract(rect);
}

void Region::Intersect(const Rect& rect) { Intersect(Region(rect)); }

void Region::Intersect(const Region& region) {
  // Built aside, so `region` may be this one. Pieces of two lists without overlaps have none in
  // common either.
  std::vector<Rect> common;
  for (const Rect& mine : rects_) {
    for (const Rect& other : region.rects_) {
      Rect both = mine.Intersect(other);
      if (!both.Empty()) common.push_back(both);
    }
  }
  rects_ = std::move(common);
}

void Region::Offset(int32_t dx, int32_t dy) {
  for (Rect& rect : rects_) rect = rect.Offset(dx, dy);
}

bool Region::Contains(Point point) const {
  return std::any_of(rects_.begin(), rects_.end(), [&](const Rect& rect) { return rect.Contains(point); });
}

bool Region::Meets(const Rect& rect) const {
  return std::any_of(rects_.begin(), rects_.end(), [&](const Rect& r) { return !r.Intersect(rect).Empty(); });
}

Rect Region::Bounds() const {
  Rect bounds;
  for (const Rect& rect : rects_) bounds = bounds.Union(rect);
  return bounds;
}

}  // namespace ui
