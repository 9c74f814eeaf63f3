/*
 * Draws lines, polygons, rectangles, ellipses and arcs with a context's pen and brush. Points are
 * moved by Place into the target's coordinates, gathered as spans within the visible bounds and
 * painted in one go, so that a mixing mode meets each pixel once. Straight thin lines and undashed
 * rectangles skip the spans and fill rectangles directly. Arc and Polygon pass their points on in
 * the caller's coordinates, since the functions they call do the moving.
 */
#include <cmath>
#include <numbers>
#include <utility>

#include "ui/drawing/device.h"
#include "ui/drawing/gdi.h"

namespace ui {

namespace {

// Dash and gap lengths in turn; other styles give an empty span, which means solid. The arrays are
// static, so the span outlives the call.
std::span<const uint8_t> DashesOf(const Pen& pen) {
  static constexpr uint8_t kDash[] = {12, 4}, kDot[] = {2, 2}, kDashDot[] = {9, 3, 2, 3},
                           kDashDotDot[] = {9, 3, 2, 3, 2, 3};
  switch (pen.style) {
    case PS_DASH:
      return kDash;
    case PS_DOT:
      return kDot;
    case PS_DASHDOT:
      return kDashDot;
    case PS_DASHDOTDOT:
      return kDashDotDot;
    default:
      return {};
  }
}

Rect VisibleBounds(const Context& context) {
  return context.now.clipBox.Intersect(Rect::At({}, context.now.target->picture.size));
}

bool HasPen(const Context& context) { return context.now.pen.style != PS_NULL; }

Mix PenMix(const Context& context) { return Mix(context.now.rop2, context.now.pen.color); }

// Points in the target's coordinates.
SpanSet StrokeSpans(const Context& context, std::span<const Point> points) {
  const Pen& pen = context.now.pen;
  SpanSet spans(VisibleBounds(context));
  if (!HasPen(context)) return spans;
  // One pattern for all segments, so that dashes run on round the corners.
  DashPattern dashes{DashesOf(pen)};
  for (std::size_t i = 0; i + 1 < points.size(); ++i) {
    if (pen.width > 1) {
      AddThickLine(&spans, points[i], points[i + 1], pen.width, &dashes);
    } else {
      AddLine(&spans, points[i], points[i + 1], &dashes);
    }
  }
  return spans;
}

void Stroke(Context* context, std::span<const Point> points) {
  SpanSet spans = StrokeSpans(*context, points);
  PaintSpans(context, &spans, PenMix(*context));
}

// The filling leaves out the outline, so that the two never combine.
void PaintShape(Context* context, SpanSet* inside, SpanSet* outline) {
  if (!context->now.brush.hollow) {
    // Without a pen the outline is empty and the brush gets the whole shape.
    SpanSet filling = inside->Without(outline);
    PaintSpansWithBrush(context, &filling);
  }
  PaintSpans(context, outline, PenMix(*context));
}

std::vector<Point> Moved(const Context& context, std::span<const Point> points) {
  std::vector<Point> moved(points.begin(), points.end());
  for (Point& point : moved) point = context.Place(point);
  return moved;
}

}  // namespace

Point MoveTo(HDC dc, Point point) {
  Context* context = FindContext(dc);
  return context ? std::exchange(context->now.position, point) : Point{};
}

void LineTo(HDC dc, Point point) {
  Context* context = FindContext(dc);
  if (!context) return;
  // The current position is kept in the caller's coordinates and placed only when used. The
  // exchange gives the old one as the start and leaves the new one for the next call.
  Point from = context->Place(std::exchange(context->now.position, point));
  Point to = context->Place(point);
  if (from.y == to.y && HasPen(*context) && context->now.pen.width <= 1 &&
      DashesOf(context->now.pen).empty()) {
    // The end point is left out in either direction, as in AddLine: from 5 to 2 fills columns 3 to
    // 5, and from 5 to 5 nothing.
    int32_t left = from.x <= to.x ? from.x : to.x + 1, right = from.x <= to.x ? to.x : from.x + 1;
    return FillMixed(context, {left, from.y, right, from.y + 1}, PenMix(*context));
  }
  if (from.x == to.x && HasPen(*context) && context->now.pen.width <= 1 &&
      DashesOf(context->now.pen).empty()) {
    int32_t top = from.y <= to.y ? from.y : to.y + 1, bottom = from.y <= to.y ? to.y : from.y + 1;
    return FillMixed(context, {from.x, top, from.x + 1, bottom}, PenMix(*context));
  }
  const Point points[] = {from, to};
  Stroke(context, points);
}

void Polyline(HDC dc, std::span<const Point> points) {
  if (Context* context = FindContext(dc)) Stroke(context, Moved(*context, points));
}

void Polygon(HDC dc, std::span<const Point> points) {
  const std::vector<Point> ring(points.begin(), points.end());
  Polygons(dc, {&ring, 1});
}

void Polygons(HDC dc, std::span<const std::vector<Point>> rings) {
  Context* context = FindContext(dc);
  if (!context) return;
  std::vector<std::vector<Point>> moved;
  for (const std::vector<Point>& ring : rings) {
    // Single points have no edge. Dropping empty rings also makes `front` below valid.
    if (ring.size() > 1) moved.push_back(Moved(*context, ring));
  }
  SpanSet inside(VisibleBounds(*context));
  AddPolygons(&inside, moved);
  SpanSet outline(VisibleBounds(*context));
  for (std::vector<Point>& ring : moved) {
    // Closed only now, for the stroke: AddPolygons joins the last point to the first by itself,
    // StrokeSpans doesn't. Each ring starts its dashes anew.
    ring.push_back(ring.front());
    outline.Add(StrokeSpans(*context, ring));
  }
  PaintShape(context, &inside, &outline);
}

void Rectangle(HDC dc, const Rect& rect) {
  Context* context = FindContext(dc);
  if (!context || rect.Empty()) return;
  Rect box = context->Place(rect);
  int width = HasPen(*context) ? std::max(1, context->now.pen.width) : 0;
  // The pen lies wholly inside the box, and the brush gets the rest: with width 3 a box of 10 by
  // 10 keeps 4 by 4.
  Rect inner = box.Deflate(width);
  if (!context->now.brush.hollow && !inner.Empty()) {
    FillMixed(context, inner, Mix(context->now.rop2, context->now.brush.color));
  }
  if (!width) return;
  if (!DashesOf(context->now.pen).empty()) {
    // The stroke runs through pixels, so it follows the last column and row inside the box. Its
    // gaps show what was there before, since the brush has left them out.
    int32_t right = box.right - 1, bottom = box.bottom - 1;
    const Point corners[] = {
        {box.left, box.top}, {right, box.top}, {right, bottom}, {box.left, bottom}, box.TopLeft()};
    return Stroke(context, corners);
  }
  Mix mix = PenMix(*context);
  // The pen uses up the whole box, as width 3 does in one 5 wide; the four strips would overlap.
  if (inner.Empty()) return FillMixed(context, box, mix);
  // Top and bottom take the corners and the sides only what lies between, so that no pixel is
  // mixed twice.
  FillMixed(context, {box.left, box.top, box.right, inner.top}, mix);
  FillMixed(context, {box.left, inner.bottom, box.right, box.bottom}, mix);
  FillMixed(context, {box.left, inner.top, inner.left, inner.bottom}, mix);
  FillMixed(context, {inner.right, inner.top, box.right, inner.bottom}, mix);
}

void Ellipse(HDC dc, const Rect& rect) {
  Context* context = FindContext(dc);
  if (!context || rect.Empty()) return;
  Rect box = context->Place(rect);
  bool dashed = HasPen(*context) && !DashesOf(context->now.pen).empty();
  SpanSet inside(VisibleBounds(*context)), outline(VisibleBounds(*context));
  AddEllipse(&inside, box);
  if (HasPen(*context)) AddEllipseOutline(&outline, box, context->now.pen.width);
  if (!dashed) return PaintShape(context, &inside, &outline);
  // The brush keeps clear of the whole outline, gaps included; Arc then draws the dashes. It gets
  // `rect` and not `box`, which would be moved a second time.
  SpanSet filling = inside.Without(&outline);
  PaintSpansWithBrush(context, &filling);
  Arc(dc, rect, 0, 360);
}

void Arc(HDC dc, const Rect& rect, double startDegrees, double sweepDegrees) {
  Context* context = FindContext(dc);
  if (!context || rect.Empty() || !std::isfinite(startDegrees) || !std::isfinite(sweepDegrees)) return;
  // Measured between the middles of the outer pixels, so the arc stays in the rectangle: a width
  // of 11 gives a radius of 5.
  double rx = (rect.Width() - 1) / 2.0, ry = (rect.Height() - 1) / 2.0;
  double cx = rect.left + rx, cy = rect.top + ry;
  double start = startDegrees * std::numbers::pi / 180;
  // More than a full turn is drawn as one. The steps below grow with the root of the radius, which
  // keeps the chords' error even: a full circle of radius 50 has 66 steps, each about 0.06 pixels
  // off.
  double sweep = std::clamp(sweepDegrees, -360.0, 360.0) * std::numbers::pi / 180;
  // Chords that leave the arc by less than a quarter pixel.
  int steps =
      static_cast<int>(std::clamp(std::fabs(sweep) * std::sqrt(std::max(rx, ry)) * 1.5, 8.0, 20000.0));
  std::vector<Point> points;
  for (int i = 0; i <= steps; ++i) {
    double angle = start + sweep * i / steps;
    // Angles go anticlockwise from the right; the minus is there because y grows downwards.
    Point point{static_cast<int32_t>(std::lround(cx + rx * std::cos(angle))),
                static_cast<int32_t>(std::lround(cy - ry * std::sin(angle)))};
    // On small arcs several steps round to the same pixel, and only one is kept.
    if (points.empty() || !(point == points.back())) points.push_back(point);
  }
  Polyline(dc, points);
}

Color GetPixel(HDC dc, Point point) {
  Context* context = FindContext(dc);
  if (!context) return kNoColor;
  Point at = context->Place(point);
  // Held until the pixel is read, so that size and pixels belong together.
  std::lock_guard lock(context->now.target->lock);
  const Bitmap& picture = context->now.target->picture;
  // Tested before Row is used, since a point outside has no memory behind it.
  if (!Rect::At({}, picture.size).Contains(at) || !context->now.clip.Contains(at)) return kNoColor;
  return picture.Row(at.y)[at.x] & 0xFFFFFF;
}

void FillSolid(HDC dc, const Rect& rect, Color color) {
  // Replaces the pixels whatever mixing mode the context has set.
  if (Context* context = FindContext(dc)) FillMixed(context, context->Place(rect), Mix(R2_COPYPEN, color));
}

void FillRect(HDC dc, const Rect& rect, HBRUSH brush) {
  auto* object = FindGdi<BrushObject>(brush);
  if (object && !object->brush.hollow) FillSolid(dc, rect, object->brush.color);
}

void FrameRect(HDC dc, const Rect& rect, Color color) {
  if (rect.Empty()) return;
  // The corners are filled twice, which doesn't show because FillSolid replaces and doesn't mix.
  FillSolid(dc, {rect.left, rect.top, rect.right, rect.top + 1}, color);
  FillSolid(dc, {rect.left, rect.bottom - 1, rect.right, rect.bottom}, color);
  FillSolid(dc, {rect.left, rect.top, rect.left + 1, rect.bottom}, color);
  FillSolid(dc, {rect.right - 1, rect.top, rect.right, rect.bottom}, color);
}

}  // namespace ui
