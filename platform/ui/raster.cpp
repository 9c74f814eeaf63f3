/*
 * Turns lines, polygons, ellipses and rounded rectangles into horizontal spans of pixels, one row
 * at a time, and collects them in a `SpanSet`. Spans are half open: `left` belongs to them and
 * `right` doesn't. Ellipses and rounded rectangles first become a table of free columns per row,
 * from which fillings and outlines are both made. Lines and polygons visit only the rows or steps
 * inside the set's bounds. `Merged` sorts and joins the spans, and `Without` relies on that order
 * to subtract one set from another.
 */
#include "ui/raster.h"

#include <cmath>
#include <cstdlib>

namespace ui {

namespace {

// Products of two 32-bit distances, doubled, can exceed 64 bits.
__extension__ typedef __int128 Wide;

int64_t FloorDiv(Wide a, Wide b) {
  // C++ division rounds towards zero, so a negative quotient with a remainder goes one lower: -7 /
  // 2 gives -3 and becomes -4. `b` must not be 0.
  Wide quotient = a / b;
  if (a % b != 0 && (a < 0) != (b < 0)) --quotient;
  return static_cast<int64_t>(quotient);
}

bool DashIsOn(const DashPattern& dashes) {
  uint32_t total = 0;
  for (uint8_t length : dashes.lengths) total += length;
  if (!total) return true;
  // The lengths are on and off by turns. With 3 and 1 the pattern repeats every 4 steps: position
  // 5 falls on 1 and is on, position 7 falls on 3 and is off. A pattern without any length counts
  // as solid.
  uint32_t at = static_cast<uint32_t>(dashes.position % total);
  bool on = true;
  for (uint8_t length : dashes.lengths) {
    if (at < length) return on;
    at -= length;
    on = !on;
  }
  return on;
}

// The columns of an ellipse in the row `y` of `height`, as the distance from the left and right edge of its
// box.
double EllipseInset(double width, double height, double y) {
  // The row is taken at its middle and scaled to -1 to 1. In a box of 4 by 4, row 0 gives -0.75
  // and an inset of about 0.68, which callers round to 1.
  double fromMiddle = (2 * y + 1 - height) / height;
  return width / 2 * (1 - std::sqrt(std::max(0.0, 1 - fromMiddle * fromMiddle)));
}

// Rows of a shape that is mirrored left to right: `inset(row)` columns are left free at each side.
struct RowInsets {
  Rect rect;
  std::vector<int32_t> insets;

  int32_t At(int32_t row) const {
    // Rows outside the shape count as wholly free, so the outline closes at the top and bottom.
    if (row < 0 || row >= rect.Height()) return rect.Width();
    return insets[row];
  }
};

RowInsets EllipseRows(const Rect& rect) {
  RowInsets rows{rect, std::vector<int32_t>(std::max(0, rect.Height()))};
  for (int32_t row = 0; row < rect.Height(); ++row) {
    rows.insets[row] = static_cast<int32_t>(std::lround(EllipseInset(rect.Width(), rect.Height(), row)));
    // Rounding must not make a row vanish: at a width of 5 an inset of 3 becomes 2 and leaves one
    // pixel.
    if (rows.insets[row] * 2 >= rect.Width()) rows.insets[row] = (rect.Width() - 1) / 2;
  }
  return rows;
}

RowInsets RoundRectRows(const Rect& rect, Size corner) {
  int32_t cx = std::min(corner.cx, rect.Width());
  int32_t cy = std::min(corner.cy, rect.Height());
  RowInsets rows{rect, std::vector<int32_t>(std::max(0, rect.Height()))};
  for (int32_t row = 0; row < rect.Height(); ++row) {
    // `corner` is the size of the whole ellipse whose quarters form the corners. Rows are counted
    // from the nearer end: with a height of 6 for it, the first and last three rows are rounded
    // and those between keep an inset of 0.
    int32_t inCorner = std::min(row, rect.Height() - 1 - row);
    if (inCorner * 2 < cy)
      rows.insets[row] = static_cast<int32_t>(std::lround(EllipseInset(cx, cy, inCorner)));
  }
  return rows;
}

void AddRows(SpanSet* out, const RowInsets& rows) {
  for (int32_t row = 0; row < rows.rect.Height(); ++row) {
    out->Add(rows.rect.top + row, rows.rect.left + rows.insets[row], rows.rect.right - rows.insets[row]);
  }
}

// The pixels that have a neighbour outside.
void AddRowsOutline(SpanSet* out, const RowInsets& rows) {
  for (int32_t row = 0; row < rows.rect.Height(); ++row) {
    int32_t inset = rows.At(row);
    // The border of a row reaches in until the rows above and below both cover the column. With an
    // inset of 2, and 5 above and 1 below, columns 2 to 4 are drawn, and their mirror image. If
    // both sides meet, one span covers the row.
    int32_t inner = std::max({inset + 1, rows.At(row - 1), rows.At(row + 1)});
    int64_t left = rows.rect.left + inset, right = rows.rect.right - inset;
    int64_t y = rows.rect.top + row;
    if (inner * 2 >= rows.rect.Width()) {
      out->Add(y, left, right);
    } else {
      out->Add(y, left, rows.rect.left + inner);
      out->Add(y, rows.rect.right - inner, right);
    }
  }
}

// `outer` without `inner`.
void AddRowsBetween(SpanSet* out, const RowInsets& outer, const RowInsets& inner) {
  for (int32_t row = 0; row < outer.rect.Height(); ++row) {
    int32_t y = outer.rect.top + row;
    int64_t left = outer.rect.left + outer.insets[row], right = outer.rect.right - outer.insets[row];
    int32_t innerRow = y - inner.rect.top;
    // Rows that the inner shape doesn't reach are filled across; an empty inner shape thus gives
    // the full outer one.
    if (inner.rect.Empty() || innerRow < 0 || innerRow >= inner.rect.Height()) {
      out->Add(y, left, right);
    } else {
      out->Add(y, left, inner.rect.left + inner.insets[innerRow]);
      out->Add(y, inner.rect.right - inner.insets[innerRow], right);
    }
  }
}

}  // namespace

const std::vector<Span>& SpanSet::Merged() {
  if (spans_.size() < 2) return spans_;
  std::sort(spans_.begin(), spans_.end(),
            [](const Span& a, const Span& b) { return a.y != b.y ? a.y < b.y : a.left < b.left; });
  std::size_t last = 0;
  for (std::size_t i = 1; i < spans_.size(); ++i) {
    // Spans that merely touch are joined as well: 2 to 5 and 5 to 8 become 2 to 8. The result is
    // written over the front of the same list, which works as `last` never passes `i`.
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
  std::size_t at = 0;
  for (Span span : Merged()) {
    // Holes that end before this span can't meet a later one either, so `at` only moves forward.
    // The loop below uses its own index, because a hole may reach on into the next span.
    while (at < holes.size() &&
           (holes[at].y < span.y || (holes[at].y == span.y && holes[at].right <= span.left))) {
      ++at;
    }
    for (std::size_t i = at; i < holes.size() && holes[i].y == span.y && holes[i].left < span.right; ++i) {
      rest.Add(span.y, span.left, holes[i].left);
      // For a span 0 to 10 and holes 2 to 4 and 6 to 12, this leaves 0 to 2 and 4 to 6. The last
      // piece then runs from 12 to 10, so `Add` has to drop spans that are empty or reversed.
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
  // The end point isn't drawn, so a line without length draws nothing and leaves the dashes where
  // they are.
  if (length == 0) return;
  int64_t along = (steep ? dy : dx) < 0 ? -1 : 1, aside = (steep ? dx : dy) < 0 ? -1 : 1;

  // Only the steps whose long coordinate lies inside the bounds.
  const Rect& bounds = out->Bounds();
  int64_t start = steep ? from.y : from.x;
  int64_t low = steep ? bounds.top : bounds.left, high = steep ? bounds.bottom : bounds.right;
  // Steps count from the start point in the line's own direction. Going left from x 5 with columns
  // 0 to 3 in bounds, the first step is 2, at x 3, and the end is 6.
  int64_t first = along > 0 ? low - start : start - high + 1;
  int64_t end = along > 0 ? high - start : start - low + 1;
  first = std::max<int64_t>(first, 0);
  end = std::min(end, length);

  uint64_t dashStart = dashes ? dashes->position : 0;
  int64_t offset = 0, error = 0;  // the aside coordinate is offset + error / (2 * length), rounded down
  if (first < end) {
    // The state at the first visible step is computed at once, so a cut line meets the same pixels
    // as a whole one. Adding `length` rounds to the nearest: for 4 along and 1 across, steps 0 and
    // 1 stay and steps 2 and 3 lie one aside.
    Wide scaled = Wide{2} * first * across + length;
    offset = FloorDiv(scaled, Wide{2} * length);
    error = static_cast<int64_t>(scaled - Wide{2} * offset * length);
  }
  bool solid = !dashes || dashes->lengths.empty();
  int64_t runStart = first;
  for (int64_t step = first; step < end; ++step) {
    bool on = true;
    if (!solid) {
      dashes->position = dashStart + static_cast<uint64_t>(step);
      on = DashIsOn(*dashes);
    }
    int64_t major = start + along * step;
    int64_t minor = (steep ? from.x : from.y) + aside * offset;
    error += 2 * across;
    bool turns = error >= 2 * length;
    // Steep and dashed lines add single pixels. A flat solid line gathers the steps of a row and
    // adds them as one span when it changes rows or ends.
    if (steep || !solid) {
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
  // The whole length counts, also the part out of bounds, so that a following line continues the
  // pattern.
  if (dashes) dashes->position = dashStart + static_cast<uint64_t>(length);
}

void AddThickLine(SpanSet* out, Point from, Point to, int width) {
  // Rows are cut at their middle: the line's body and a disc at each end.
  const Rect& bounds = out->Bounds();
  double radius = width / 2.0;
  double shift = width % 2 ? 0.5 : 0.0;  // odd widths lie around the pixels' middles
  double x0 = from.x + shift, y0 = from.y + shift, x1 = to.x + shift, y1 = to.y + shift;
  double dx = x1 - x0, dy = y1 - y0, length = std::hypot(dx, dy);
  int64_t top = static_cast<int64_t>(std::floor(std::max<double>(bounds.top, std::min(y0, y1) - radius)));
  int64_t bottom =
      static_cast<int64_t>(std::ceil(std::min<double>(bounds.bottom, std::max(y0, y1) + radius)));
  for (int64_t y = top; y < bottom; ++y) {
    double middle = static_cast<double>(y) + 0.5;
    // These stand for nothing found yet. The line with its round ends is convex, so the leftmost
    // and rightmost place found in a row describe it fully.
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
    if (length > 0) {
      double nx = -dy / length * radius, ny = dx / length * radius;
      const double corners[4][2] = {
          {x0 + nx, y0 + ny}, {x1 + nx, y1 + ny}, {x1 - nx, y1 - ny}, {x0 - nx, y0 - ny}};
      for (int i = 0; i < 4; ++i) {
        const double* a = corners[i];
        const double* b = corners[(i + 1) % 4];
        // An edge counts only if its ends lie on different sides of the row's middle. That leaves
        // out level edges, for which the division below would be by 0.
        if ((a[1] <= middle) == (b[1] <= middle)) continue;
        double x = a[0] + (middle - a[1]) * (b[0] - a[0]) / (b[1] - a[1]);
        left = std::min(left, x);
        right = std::max(right, x);
      }
    }
    if (left > right) continue;
    left = std::clamp(left, -1e9, 1e9);
    right = std::clamp(right, -1e9, 1e9);
    out->Add(y, std::llround(left), std::llround(right));
  }
}

void AddPolygon(SpanSet* out, std::span<const Point> points) {
  if (points.size() < 3) return;
  int32_t top = INT32_MAX, bottom = INT32_MIN;
  for (Point p : points) {
    top = std::min(top, p.y);
    bottom = std::max(bottom, p.y);
  }
  top = std::max(top, out->Bounds().top);
  bottom = std::min(bottom, out->Bounds().bottom);
  std::vector<int64_t> crossings;
  for (int64_t y = top; y < bottom; ++y) {
    crossings.clear();
    for (std::size_t i = 0; i < points.size(); ++i) {
      Point a = points[i], b = points[(i + 1) % points.size()];
      if (a.y > b.y) std::swap(a, b);
      // The lower end is left out, so a corner shared by two edges counts once and level edges not
      // at all. Each row then has an even number of crossings, which are filled in pairs.
      if (y < a.y || y >= b.y) continue;
      // The edge's column in the row's own height, rounded up: pixels on a left edge are inside.
      int64_t rise = int64_t{b.y} - a.y;
      // Negating before and after `FloorDiv` rounds up: on the edge from (0, 0) to (5, 2), row 1
      // crosses at 2.5 and gives 3.
      crossings.push_back(a.x - FloorDiv(-Wide{y - a.y} * (int64_t{b.x} - a.x), rise));
    }
    std::sort(crossings.begin(), crossings.end());
    for (std::size_t i = 0; i + 1 < crossings.size(); i += 2) out->Add(y, crossings[i], crossings[i + 1]);
  }
}

void AddEllipse(SpanSet* out, const Rect& rect) {
  if (!rect.Empty()) AddRows(out, EllipseRows(rect));
}

void AddEllipseOutline(SpanSet* out, const Rect& rect, int width) {
  if (rect.Empty()) return;
  if (width <= 1) {
    AddRowsOutline(out, EllipseRows(rect));
  } else {
    // The stroke lies around the box's edge: a width of 3 goes 1 pixel outwards and 2 inwards. In
    // `AddRoundRect` it lies wholly inside.
    Rect outer = rect.Inflate(width / 2, width / 2);
    Rect inner = outer.Deflate(width);
    AddRowsBetween(out, EllipseRows(outer), inner.Empty() ? RowInsets{} : EllipseRows(inner));
  }
}

void AddRoundRect(SpanSet* out, const Rect& rect, Size corner, bool outlineOnly, int width) {
  if (rect.Empty()) return;
  RowInsets rows = RoundRectRows(rect, corner);
  if (!outlineOnly) {
    AddRows(out, rows);
  } else if (width <= 1) {
    AddRowsOutline(out, rows);
  } else {
    Rect inner = rect.Deflate(width);
    // The corner is a full diameter, so it loses the width at both sides: 10 with a stroke of 2
    // leaves 6. Below 0 the inner corners are square.
    Size innerCorner{std::max(0, corner.cx - 2 * width), std::max(0, corner.cy - 2 * width)};
    AddRowsBetween(out, rows, inner.Empty() ? RowInsets{} : RoundRectRows(inner, innerCorner));
  }
}

}  // namespace ui
