/*
 * Turns lines, polygons and ellipses into rows of pixels. The functions add spans to a SpanSet,
 * which cuts them to its bounds and may hold overlaps until Merged sorts and joins them; Without
 * works on two merged sets. Thin lines and the rows of shapes are narrowed to the bounds before
 * their loops, so far-off coordinates cost no steps there. Dashes keep their position in the
 * caller's DashPattern, so segments must be added in drawing order for the pattern to run on.
 */
#include "ui/drawing/raster.h"

#include <cmath>
#include <cstdlib>

namespace ui {

namespace {

// Differences of 32-bit coordinates need up to 33 bits with their sign, so twice the product of
// two can overflow 64 bits.
__extension__ typedef __int128 Wide;

// Rounds down where `/` rounds towards zero: -7 / 2 gives -3 with a remainder, the signs differ,
// so the result is -4.
int64_t FloorDiv(Wide a, Wide b) {
  Wide quotient = a / b;
  if (a % b != 0 && (a < 0) != (b < 0)) --quotient;
  return static_cast<int64_t>(quotient);
}

// Finds the length that the position falls in, the first one being on. With {9, 3, 2, 3} the sum
// is 17 and position 29 becomes 12; taking off 9 and 3 leaves 0 in the third length, after two
// changes, so it's on. Lengths that are missing or all zero count as solid, which also avoids a
// remainder by zero.
bool DashIsOn(const DashPattern& dashes) {
  uint32_t total = 0;
  for (uint8_t length : dashes.lengths) total += length;
  if (!total) return true;
  uint32_t at = static_cast<uint32_t>(dashes.position % total);
  bool on = true;
  for (uint8_t length : dashes.lengths) {
    if (at < length) return on;
    at -= length;
    on = !on;
  }
  return on;
}

constexpr double kLongestDashed = 100000;  // pixels; beyond that a wide line is solid

// A line's body with a disc at each end. Rows are cut at their middle.
void AddCapsule(SpanSet* out, double x0, double y0, double x1, double y1, double radius) {
  const Rect& bounds = out->Bounds();
  const double dx = x1 - x0, dy = y1 - y0, length = std::hypot(dx, dy);
  // Cut to the bounds while still a double, so that the conversion and the loop see only rows that
  // can show.
  int64_t top = static_cast<int64_t>(std::floor(std::max<double>(bounds.top, std::min(y0, y1) - radius)));
  int64_t bottom =
      static_cast<int64_t>(std::ceil(std::min<double>(bounds.bottom, std::max(y0, y1) + radius)));
  for (int64_t y = top; y < bottom; ++y) {
    double middle = static_cast<double>(y) + 0.5;
    // An impossible range: if neither disc nor body touches the row, left stays above right and
    // the row is skipped.
    double left = 1e18, right = -1e18;
    auto disc = [&](double cx, double cy) {
      double distance = middle - cy;
      if (std::fabs(distance) > radius) return;
      double half = std::sqrt(radius * radius - distance * distance);
      left = std::min(left, cx - half);
      right = std::max(right, cx + half);
    };
    disc(x0, y0);
    disc(x1, y1);
    // Without a length there is no direction to divide by, and the two discs coincide. At (10.5,
    // 10.5) with radius 1.5 they fill rows 9 to 11 in columns 9 to 11.
    if (length > 0) {
      double nx = -dy / length * radius, ny = dx / length * radius;
      const double corners[4][2] = {
          {x0 + nx, y0 + ny}, {x1 + nx, y1 + ny}, {x1 - nx, y1 - ny}, {x0 - nx, y0 - ny}};
      for (int i = 0; i < 4; ++i) {
        const double* a = corners[i];
        const double* b = corners[(i + 1) % 4];
        // Both ends on the same side of the middle: no crossing. This also skips level edges,
        // which would divide by zero below.
        if ((a[1] <= middle) == (b[1] <= middle)) continue;
        double x = a[0] + (middle - a[1]) * (b[0] - a[0]) / (b[1] - a[1]);
        left = std::min(left, x);
        right = std::max(right, x);
      }
    }
    if (left > right) continue;
    // Rounding keeps the columns whose middle is covered. The clamp holds the values in the range
    // of `llround`; Add cuts them to the bounds.
    out->Add(y, std::llround(std::clamp(left, -1e9, 1e9)), std::llround(std::clamp(right, -1e9, 1e9)));
  }
}

// The columns of an ellipse in the row `y` of `height`, as the distance from the left and right edge of its
// box.
double EllipseInset(double width, double height, double y) {
  // The row's middle on a scale from -1 to 1. For a 10 by 10 box row 0 gives -0.9, and the inset
  // is 5 * (1 - 0.436) = 2.8, which Oval rounds to 3.
  double fromMiddle = (2 * y + 1 - height) / height;
  return width / 2 * (1 - std::sqrt(std::max(0.0, 1 - fromMiddle * fromMiddle)));
}

class Oval {
 public:
  explicit Oval(const Rect& rect) : rect_(rect) {}

  const Rect& Box() const { return rect_; }
  // Columns left free at each side of a row; all of them outside the ellipse.
  int64_t Inset(int64_t y) const {
    const int64_t row = y - rect_.top;
    // AddOutline counts on this when it asks for the rows just above and below the box.
    if (row < 0 || row >= rect_.Height()) return rect_.Width();
    // Counted from the nearer end, so that the lower half mirrors the upper one exactly.
    const double fromEnd = static_cast<double>(std::min(row, rect_.Height() - 1 - row));
    const int64_t inset = std::llround(EllipseInset(rect_.Width(), rect_.Height(), fromEnd));
    // Leaves each row at least one column: an inset of 5 in a width of 10 becomes 4, with two
    // columns left.
    return inset * 2 >= rect_.Width() ? (rect_.Width() - 1) / 2 : inset;
  }

 private:
  Rect rect_;
};

// Calls `add(y, left, right)` for the visible rows of a shape.
template <class Add>
void ForRows(const SpanSet& out, const Oval& shape, Add add) {
  const Rect& box = shape.Box();
  const int32_t bottom = std::min(box.bottom, out.Bounds().bottom);
  for (int32_t y = std::max(box.top, out.Bounds().top); y < bottom; ++y) {
    add(y, box.left + shape.Inset(y), box.right - shape.Inset(y));
  }
}

void AddShape(SpanSet* out, const Oval& shape) {
  ForRows(*out, shape, [&](int32_t y, int64_t left, int64_t right) { out->Add(y, left, right); });
}

// The pixels that have a neighbour outside.
void AddOutline(SpanSet* out, const Oval& shape) {
  const Rect& box = shape.Box();
  ForRows(*out, shape, [&](int32_t y, int64_t left, int64_t right) {
    // A pixel is on the rim if its neighbour to the side, above or below is outside, so the
    // largest of the three insets counts. In a 10 by 10 box row 1 has inset 1 and row 0 has 3:
    // columns 1, 2, 7 and 8 are drawn, and they join up with row 0.
    const int64_t inner = std::max({shape.Inset(y) + 1, shape.Inset(y - 1), shape.Inset(y + 1)});
    if (inner * 2 >= box.Width()) {
      out->Add(y, left, right);
    } else {
      out->Add(y, left, box.left + inner);
      out->Add(y, box.right - inner, right);
    }
  });
}

// `outer` without `inner`.
void AddBetween(SpanSet* out, const Oval& outer, const Oval& inner) {
  const Rect& hole = inner.Box();
  ForRows(*out, outer, [&](int32_t y, int64_t left, int64_t right) {
    // Above and below the hole the ring is solid; an empty hole makes it solid throughout.
    if (hole.Empty() || y < hole.top || y >= hole.bottom) {
      out->Add(y, left, right);
    } else {
      out->Add(y, left, hole.left + inner.Inset(y));
      out->Add(y, hole.right - inner.Inset(y), right);
    }
  });
}

}  // namespace

// Joins in place: `last` never passes `i`, so no unread span is overwritten. Spans that only touch
// are joined too, 2 to 5 and 5 to 8 becoming 2 to 8. The result is the set's own list and changes
// with the next Add.
const std::vector<Span>& SpanSet::Merged() {
  if (spans_.size() < 2) return spans_;
  std::sort(spans_.begin(), spans_.end(),
            [](const Span& a, const Span& b) { return a.y != b.y ? a.y < b.y : a.left < b.left; });
  std::size_t last = 0;
  for (std::size_t i = 1; i < spans_.size(); ++i) {
    if (spans_[i].y == spans_[last].y && spans_[i].left <= spans_[last].right) {
      spans_[last].right = std::max(spans_[last].right, spans_[i].right);
    } else {
      spans_[++last] = spans_[i];
    }
  }
  spans_.resize(last + 1);
  return spans_;
}

SpanSet SpanSet::Without(SpanSet* other) {
  SpanSet rest(bounds_);
  const std::vector<Span>& holes = other->Merged();
  // Both lists are sorted, so holes that end before this span can't matter to later ones and `at`
  // only moves on.
  std::size_t at = 0;
  for (Span span : Merged()) {
    while (at < holes.size() &&
           (holes[at].y < span.y || (holes[at].y == span.y && holes[at].right <= span.left))) {
      ++at;
    }
    // Uses its own index, since a hole may be needed again. A span 0 to 10 with holes 3 to 5 and 8
    // to 12 leaves 0 to 3 and 5 to 8; the start is then 12, and the last Add drops the reversed
    // rest.
    for (std::size_t i = at; i < holes.size() && holes[i].y == span.y && holes[i].left < span.right; ++i) {
      rest.Add(span.y, span.left, holes[i].left);
      span.left = std::max(span.left, holes[i].right);
    }
    rest.Add(span.y, span.left, span.right);
  }
  return rest;
}

void AddLine(SpanSet* out, Point from, Point to, DashPattern* dashes) {
  int64_t dx = int64_t{to.x} - from.x, dy = int64_t{to.y} - from.y;
  bool steep = std::llabs(dy) > std::llabs(dx);
  int64_t length = steep ? std::llabs(dy) : std::llabs(dx);
  int64_t across = steep ? std::llabs(dx) : std::llabs(dy);
  if (length == 0) return;
  int64_t along = (steep ? dy : dx) < 0 ? -1 : 1, aside = (steep ? dx : dy) < 0 ? -1 : 1;

  // Only the steps whose long coordinate lies inside the bounds.
  const Rect& bounds = out->Bounds();
  int64_t start = steep ? from.y : from.x;
  int64_t low = steep ? bounds.top : bounds.left, high = steep ? bounds.bottom : bounds.right;
  // From x = 150 leftwards with bounds 0 to 100, the steps are 51 (x = 99) up to but not including
  // 151 (x = 0 is step 150).
  int64_t first = along > 0 ? low - start : start - high + 1;
  int64_t end = along > 0 ? high - start : start - low + 1;
  first = std::max<int64_t>(first, 0);
  end = std::min(end, length);

  uint64_t dashStart = dashes ? dashes->position : 0;
  int64_t offset = 0, error = 0;  // the aside coordinate is offset + error / (2 * length), rounded down
  // Jumps to the state that the loop would have at step `first`, so that a cut line has the same
  // pixels as a whole one.
  if (first < end) {
    Wide scaled = Wide{2} * first * across + length;
    offset = FloorDiv(scaled, Wide{2} * length);
    error = static_cast<int64_t>(scaled - Wide{2} * offset * length);
  }
  bool solid = !dashes || dashes->lengths.empty();
  int64_t runStart = first;
  for (int64_t step = first; step < end; ++step) {
    bool on = true;
    if (!solid) {
      // Counted from the line's start, so that steps outside the bounds use up their dashes too.
      dashes->position = dashStart + static_cast<uint64_t>(step);
      on = DashIsOn(*dashes);
    }
    int64_t major = start + along * step;
    int64_t minor = (steep ? from.x : from.y) + aside * offset;
    error += 2 * across;
    bool turns = error >= 2 * length;
    if (steep || !solid) {
      // Steep lines change row at each step and dashes may break anywhere, so these go pixel by
      // pixel.
      if (on) out->Add(steep ? major : minor, steep ? minor : major, (steep ? minor : major) + 1);
    } else if (turns || step + 1 == end) {
      int64_t other = start + along * runStart;
      out->Add(minor, std::min(major, other), std::max(major, other) + 1);
      runStart = step + 1;
    }
    if (turns) {
      error -= 2 * length;
      ++offset;
    }
  }
  // The full length, whatever was visible, so that the next segment's dashes don't depend on the
  // bounds.
  if (dashes) dashes->position = dashStart + static_cast<uint64_t>(length);
}

void AddThickLine(SpanSet* out, Point from, Point to, int width, DashPattern* dashes) {
  const double shift = width % 2 ? 0.5 : 0.0;  // odd widths lie around the pixels' middles
  const double x0 = from.x + shift, y0 = from.y + shift, x1 = to.x + shift, y1 = to.y + shift;
  const double length = std::hypot(x1 - x0, y1 - y0);
  if (!dashes || dashes->lengths.empty() || length > kLongestDashed)
    return AddCapsule(out, x0, y0, x1, y1, width / 2.0);
  // Round ends make each dash longer by the pen's width, at the cost of the gaps.
  auto point = [&](double at, bool y) {
    return y ? y0 + (y1 - y0) * at / length : x0 + (x1 - x0) * at / length;
  };
  const auto end = static_cast<uint64_t>(length);
  // Between calls the position counts pixels; in the loop it holds multiples of the width for
  // DashIsOn and is put back at the end. With width 3 and lengths {2, 2}, a dash runs from 0 to 6
  // and the next starts at 12; the round ends narrow the gap from 6 pixels to 3.
  const uint64_t unit = static_cast<uint64_t>(width), start = dashes->position;
  uint64_t runStart = 0;
  bool was = false;
  for (uint64_t step = 0; step <= end; ++step) {
    dashes->position = (start + step) / unit;
    // The extra step at `end` is always off, which closes a dash that is still open.
    const bool on = step < end && DashIsOn(*dashes);
    if (on && !was) runStart = step;
    if (!on && was) {
      const double first = static_cast<double>(runStart), last = static_cast<double>(step);
      AddCapsule(out, point(first, false), point(first, true), point(last, false), point(last, true),
                 width / 2.0);
    }
    was = on;
  }
  dashes->position = start + end;
}

void AddPolygons(SpanSet* out, std::span<const std::vector<Point>> rings) {
  // Without points top stays above bottom, and no row is visited.
  int32_t top = INT32_MAX, bottom = INT32_MIN;
  for (const std::vector<Point>& ring : rings) {
    for (Point p : ring) {
      top = std::min(top, p.y);
      bottom = std::max(bottom, p.y);
    }
  }
  top = std::max(top, out->Bounds().top);
  bottom = std::min(bottom, out->Bounds().bottom);
  std::vector<int64_t> crossings;
  for (int64_t y = top; y < bottom; ++y) {
    crossings.clear();
    for (const std::vector<Point>& ring : rings) {
      for (std::size_t i = 0; i < ring.size(); ++i) {
        Point a = ring[i], b = ring[(i + 1) % ring.size()];
        if (a.y > b.y) std::swap(a, b);
        // The lower end is excluded, so a corner between two edges counts once and level edges,
        // whose rise is zero, drop out. A square from 0 to 4 fills rows 0 to 3.
        if (y < a.y || y >= b.y) continue;
        // The edge's column in the row's own height, rounded up: pixels on a left edge are inside.
        int64_t rise = int64_t{b.y} - a.y;
        // Negating twice turns rounding down into rounding up: the edge from (0, 0) to (5, 2) is
        // at 2.5 in row 1 and gives column 3.
        crossings.push_back(a.x - FloorDiv(-Wide{y - a.y} * (int64_t{b.x} - a.x), rise));
      }
    }
    std::sort(crossings.begin(), crossings.end());
    // Between an odd crossing and the next one is inside, counted over all rings, which is what
    // makes holes.
    for (std::size_t i = 0; i + 1 < crossings.size(); i += 2) out->Add(y, crossings[i], crossings[i + 1]);
  }
}

void AddEllipse(SpanSet* out, const Rect& rect) {
  if (!rect.Empty()) AddShape(out, Oval(rect));
}

void AddEllipseOutline(SpanSet* out, const Rect& rect, int width) {
  if (rect.Empty()) return;
  if (width <= 1) return AddOutline(out, Oval(rect));
  // A wide outline lies across the box's edge: width 3 reaches 1 pixel out and 2 in. A thin one
  // stays inside the box.
  const Rect outer = rect.Inflate(width / 2, width / 2), inner = outer.Deflate(width);
  AddBetween(out, Oval(outer), Oval(inner));
}

}  // namespace ui
