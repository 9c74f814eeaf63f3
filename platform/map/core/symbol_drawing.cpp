/*
 * Turns shapes from map coordinates into device pixels and draws them as markers, lines, areas or
 * texts. `Prepare` has to come first: it stores the style, view and context that the drawing
 * methods share, and for markers on a writable picture it also finds the stamp that `DrawPoint`
 * then copies. Lines and borders become chords in floating point, are cut to a box far around the
 * frame where they leave it, and only then are rounded to pixels. How far drawing goes beyond the
 * shapes is gathered by `NoteReach`.
 */
#include "map/core/symbol_drawing.h"

#include <optional>

#include "ui/drawing/canvas.h"

namespace map {

using geometry::Box;
using geometry::Segment;
using geometry::Shape;
using geometry::Vec;

namespace {

// Pixels around the frame beyond which coordinates are cut off, before they become whole numbers. Solid lines
// may be very long; dashed ones are walked along.
constexpr double kFar = 1 << 28, kFarDashed = 1 << 15;

// How far chords leave their arc, in pixels. Corners are rounded to whole ones, which shows where chords are
// long.
constexpr double kChordHeight = 1.0 / 64;

// At least 1, so that a symbol which shrinks with the scale doesn't vanish.
int WidthInPixels(const ViewTransform& view, double points) {
  return std::clamp(static_cast<int>(std::lround(view.PointsToPixels(points))), 1, 2000);
}

bool Draws(const LineStyle& line) { return line.color != ui::kNoColor; }

// The chords of one part, on the device. An empty segment ends it.
std::vector<Vec> DevicePath(const ViewTransform& view, const geometry::Path& path) {
  std::vector<Vec> points;
  const auto add = [&](Vec map) { points.push_back(view.ToDevice(map)); };
  if (path.lone && !path.lone->IsEmpty()) add(path.lone->at());
  for (const auto& held : path.segments) {
    const Segment& segment = *held;
    if (segment.IsEmpty()) break;
    // Only the first segment adds its start; a later one is taken to begin where the one before it
    // ended.
    if (points.empty()) add(segment.from().at());
    if (const geometry::Ellipse* arc = segment.arc()) {
      const double radius = std::max(arc->semiMajor, arc->semiMajor * arc->ratio) / view.Step();
      // A chord over the angle s leaves its arc by radius * (1 - cos(s / 2)), solved here for s. A
      // radius of 100 pixels gives about 0.035 radians, so 178 chords for a full circle. For tiny
      // radii the argument would fall below -1, where acos has no value, hence the fixed step.
      const double step = radius > 0.5 ? 2 * std::acos(1 - kChordHeight / radius) : 1;
      const int count = static_cast<int>(std::clamp(std::ceil(std::abs(arc->sweep) / step), 1.0, 5000.0));
      for (int i = 1; i < count; ++i) add(segment.At(static_cast<double>(i) / count));
    }
    add(segment.to().at());
  }
  return points;
}

std::vector<ui::Point> Pixels(std::span<const Vec> points) {
  std::vector<ui::Point> pixels;
  pixels.reserve(points.size());
  for (Vec point : points) {
    const ui::Point pixel = ViewTransform::Pixel(point);
    // Only neighbours are compared, so a ring keeps its closing point. A path smaller than a pixel
    // shrinks to a single point, which the callers draw as a dot.
    if (pixels.empty() || !(pixels.back() == pixel)) pixels.push_back(pixel);
  }
  return pixels;
}

Box Around(const ui::Rect& frame, double by) {
  return Box{static_cast<double>(frame.left), static_cast<double>(frame.top),
             static_cast<double>(frame.right), static_cast<double>(frame.bottom)}
      .Widened(by);
}

bool AllInside(std::span<const Vec> points, const Box& box) {
  return std::all_of(points.begin(), points.end(), [&](Vec point) { return box.Contains(point); });
}

// The part of a line inside a box, as fractions of it.
std::optional<std::pair<double, double>> Inside(Vec from, Vec to, const Box& box) {
  // Both axes narrow the same range of fractions, and once it is empty the line misses the box.
  // From x = -10 to 30 with a box from 0 to 10, the line enters at 0.25 and leaves at 0.5.
  double first = 0, last = 1;
  const Vec way = to - from;
  const auto cut = [&](double start, double length, double low, double high) {
    // Parallel to these two borders there is no crossing to divide for: the line is between them
    // as a whole or not at all.
    if (length == 0) return start >= low && start <= high;
    double enter = (low - start) / length, leave = (high - start) / length;
    if (enter > leave) std::swap(enter, leave);
    first = std::max(first, enter);
    last = std::min(last, leave);
    return first <= last;
  };
  if (!cut(from.x, way.x, box.xMin, box.xMax) || !cut(from.y, way.y, box.yMin, box.yMax)) return {};
  return std::pair(first, last);
}

// The parts of a path inside a box. `period` is the length of a dash pattern (0: solid): where a part begins
// in the middle of it, it begins early enough for the dashes to fall where they would have.
std::vector<std::vector<Vec>> RunsInside(std::span<const Vec> path, const Box& box, double period,
                                         bool thin) {
  std::vector<std::vector<Vec>> runs;
  double travelled = 0;
  // Whether the last run ends exactly where the next segment starts, so that it can be continued
  // instead of a new one begun.
  bool open = false;
  for (std::size_t i = 0; i + 1 < path.size(); ++i) {
    const Vec from = path[i], way = path[i + 1] - from;
    // Dashes of thin lines are counted along the longer axis, others along the line itself: a
    // segment of 3 by 4 pixels counts as 4 or as 5.
    const double length = thin ? std::max(std::abs(way.x), std::abs(way.y)) : geometry::Norm(way);
    if (const auto inside = length > 0 ? Inside(from, path[i + 1], box) : std::nullopt) {
      if (!open || inside->first > 0) {
        // With a period of 64, 100 pixels travelled and the box entered 30 pixels into the
        // segment, the pattern is 130 mod 64 = 2 pixels old, so the run begins 2 pixels before the
        // box. That start may even lie before the segment's own.
        const double early = period > 0 ? std::fmod(travelled + inside->first * length, period) / length : 0;
        runs.push_back({from + way * (inside->first - early)});
      }
      runs.back().push_back(from + way * inside->second);
      open = inside->second == 1;
    } else if (length > 0) {
      // A segment that misses the box ends the run; one without length leaves it open.
      open = false;
    }
    travelled += length;
  }
  return runs;
}

// A ring cut along a box; it may run along the box's border then.
std::vector<Vec> RingInside(std::vector<Vec> ring, const Box& box) {
  const auto cut = [&](auto distance) {  // positive inside
    std::vector<Vec> kept;
    for (std::size_t i = 0; i < ring.size(); ++i) {
      const Vec a = ring[i], b = ring[(i + 1) % ring.size()];
      const double from = distance(a), to = distance(b);
      if (from >= 0) kept.push_back(a);
      // An edge that changes sides adds its crossing point: distances of 3 and -1 put it at 3 / (3
      // + 1) = 0.75 of the edge. The signs differ here, so the divisor can't be 0.
      if ((from >= 0) != (to >= 0)) kept.push_back(a + (b - a) * (from / (from - to)));
    }
    ring = std::move(kept);
  };
  // Each cut works on what the one before has left. A ring wholly beyond one border ends up empty,
  // and `DrawArea` skips it.
  cut([&](Vec p) { return p.x - box.xMin; });
  cut([&](Vec p) { return box.xMax - p.x; });
  cut([&](Vec p) { return p.y - box.yMin; });
  cut([&](Vec p) { return box.yMax - p.y; });
  return ring;
}

// The anchor is in device pixels; the angle is in radians, counter-clockwise as seen, although y
// grows downwards there.
struct TextPlace {
  Vec anchor;
  double angle;
};

std::optional<TextPlace> PlaceOfText(const SymbolStyle& style, const ViewTransform& view,
                                     const Shape& shape) {
  const int count = shape.VertexCount();
  const auto vertex = [&](int index) -> std::optional<Vec> {
    const auto place = shape.PlaceOf(index);
    const geometry::Vertex* found = place ? shape.VertexAt(*place) : nullptr;
    if (!found || found->IsEmpty()) return {};
    return view.ToDevice(found->at());
  };
  const auto from = count ? vertex(0) : std::nullopt;
  if (!from) return {};
  // Only lines give the text a direction. Points and areas, and lines that end where they begin,
  // take the style's angle.
  const auto to = shape.HasPoints() || shape.IsArea() ? std::nullopt : vertex(count - 1);
  if (!to || *to == *from) return TextPlace{*from, style.text.angle};
  const Vec way = *to - *from;
  // `across` counts twice: here it moves the anchor along the line, and in `TextLayout` the text
  // against the anchor. So 0.5 puts the middle of the text on the middle between the line's ends.
  return TextPlace{*from + way * style.text.across, std::atan2(-way.y, way.x)};
}

// Where the text's baseline begins and how far its corners lie from the anchor, in pixels.
struct TextLayout {
  Vec base;
  Vec along, down;  // unit vectors
  double width = 0;
  ui::TextMetrics metrics;

  // For the angle 0, `along` is (1, 0) and `down` is (0, 1); for a quarter turn they are (0, -1)
  // and (1, 0), a text that climbs with its lower side to the right.
  TextLayout(const TextStyle& style, const TextPlace& place, ui::HFONT font, std::u16string_view text)
      : along{std::cos(place.angle), -std::sin(place.angle)},
        down{std::sin(place.angle), std::cos(place.angle)},
        width(ui::MeasureText(font, text).cx),
        metrics(ui::GetTextMetrics(font)) {
    // With an ascent of 12, a descent of 3 and a height of 15, this is 12 for the top row, 4.5 for
    // the middle, 0 for the baseline and -3 for the bottom.
    double below = 0;  // of the baseline under the anchor
    if (style.row == TextStyle::kTop) below = metrics.ascent;
    if (style.row == TextStyle::kMiddle) below = metrics.ascent - metrics.height / 2.0;
    if (style.row == TextStyle::kBottom) below = -metrics.descent;
    base = place.anchor + along * (-style.across * width) + down * below;
  }
  // The upright box around all four corners, so a slanted text takes more room in it than its own
  // width and height.
  Box Bounds() const {
    Box box;
    for (double x : {0.0, width}) {
      for (double y : {-metrics.ascent, metrics.descent}) box.Include(base + along * x + down * y);
    }
    return box;
  }
};

ui::FontSpec FontOf(const SymbolStyle& style, const ViewTransform& view, double angle) {
  ui::FontSpec spec = style.text.font;
  spec.height = -WidthInPixels(view, style.size);
  // In tenths of a degree: an eighth of a turn is 450. The remainder makes 0 of a full turn, 3600.
  spec.escapement = static_cast<int>(std::lround(geometry::FoldAngle(angle) * 1800 / geometry::kPi)) % 3600;
  return spec;
}

// The largest overhang of the four sides; negative if `outer` lies strictly within `inner`.
double Beyond(const Box& outer, const Box& inner) {
  return std::max(
      {inner.xMin - outer.xMin, outer.xMax - inner.xMax, inner.yMin - outer.yMin, outer.yMax - inner.yMax});
}

Box DeviceBounds(const ViewTransform& view, const Shape& shape) {
  const Box map = shape.Bounds();
  Box device;
  if (map.IsEmpty()) return device;
  // Two opposite corners are enough because views don't turn the map. Device y may run against map
  // y, and `Include` puts the edges in order.
  device.Include(view.ToDevice(Vec{map.xMin, map.yMin}));
  device.Include(view.ToDevice(Vec{map.xMax, map.yMax}));
  return device;
}

ui::Canvas& Mode(ui::Canvas& canvas, const SymbolStyle& style) {
  // With R2_NOTXORPEN the same drawing done twice cancels itself. That also holds within one
  // symbol, so its parts mustn't overlap when they are drawn by separate calls.
  return canvas.Mode(style.undoable ? ui::R2_NOTXORPEN : ui::R2_COPYPEN);
}

void SelectPen(ui::Canvas& canvas, const LineStyle& line, int width) {
  // Indexed by `LineDashes`, so both must keep the same order.
  constexpr int kStyles[] = {ui::PS_SOLID, ui::PS_DASH, ui::PS_DOT};
  if (Draws(line)) {
    canvas.Pen(line.color, width, kStyles[static_cast<int>(line.dashes)]);
  } else {
    canvas.NoPen();
  }
}

}  // namespace

SymbolPainter::~SymbolPainter() { ui::DeleteObject(font_); }

void SymbolPainter::NoteReach(double pixels) {
  // The value only grows while the painter lives. The upper limit keeps the conversion to int in
  // range.
  reach_ = std::max(reach_, static_cast<int>(std::ceil(std::clamp(pixels, 0.0, 1e6))));
}

void SymbolPainter::Prepare(const SymbolStyle& style, const ViewTransform& view, ui::HDC dc,
                            bool ownPicture) {
  style_ = style;
  view_ = view;
  // Without a ready view the context counts as missing, and `Draw`, `DrawPoint` and `DrawText`
  // then return at once.
  dc_ = view.IsReady() ? dc : 0;
  if (!dc_ || style.kind != SymbolKind::kMarker) return;
  diameter_ = WidthInPixels(view, style.size);
  NoteReach(diameter_ / 2 + 1);
  // An undoable marker has to be combined with the pixels below it, while a stamp overwrites them.
  ownPicture_ = ownPicture && !style.undoable;
  if (!ownPicture_) return;
  picture_ = ui::GetBitmap(ui::GetCurrentBitmap(dc));
  zero_ = ui::GetDeviceOrigin(dc);
  // The clip box moves from the context's coordinates to the picture's and is cut to its size,
  // because `Stamp` writes to memory with no other check. Without a picture it is empty, so that
  // `Stamp` skips each run before it touches `picture_`.
  clip_ =
      picture_ ? ui::GetClipBox(dc).Offset(zero_).Intersect(ui::Rect::At({}, picture_->size)) : ui::Rect{};
  // Looked up by `style_` and `diameter_`, which must be set by now. The pointer leads into
  // `stamps_`, whose elements can move when it grows, so it has to be renewed after each search.
  stamp_ = &FindStamp();
}

// ---- markers

// `diameter_` pixels across, the place in the middle; with an even number right and below of it.
void SymbolPainter::DrawMarker(ui::HDC dc, ui::Point at) const {
  if (style_.color == ui::kNoColor && !style_.outlined) return;
  ui::Canvas canvas(dc);
  Mode(canvas, style_);
  // A marker of 8 pixels at x = 100 gets a box from 96 to 104, and its last pixel is 103.
  const int half = diameter_ / 2;
  const ui::Rect box = ui::Rect::At({at.x - half, at.y - half}, {diameter_, diameter_});
  const ui::Point last{box.right - 1, box.bottom - 1};
  if (style_.color == ui::kNoColor) {
    canvas.NoBrush();
  } else {
    canvas.Brush(style_.color);
  }
  if (style_.outlined) {
    canvas.Pen(0);
  } else {
    canvas.NoPen();
  }
  // Below 3 pixels the shapes can't be told apart.
  switch (diameter_ < 3 ? MarkerShape::kSquare : style_.shape) {
    case MarkerShape::kCircle:
      return ui::Ellipse(dc, box);
    case MarkerShape::kSquare:
      return ui::Rectangle(dc, box);
    case MarkerShape::kDiamond: {
      // Polygons are filled without their right and lower edges, so even a diamond without an
      // outline needs a pen, in its own colour, to reach all four corners.
      canvas.Pen(style_.outlined ? 0 : style_.color);
      const ui::Point corners[] = {{at.x, box.top}, {last.x, at.y}, {at.x, last.y}, {box.left, at.y}};
      return ui::Polygon(dc, corners);
    }
    case MarkerShape::kCross:
    case MarkerShape::kX: {
      if (style_.color == ui::kNoColor) return;
      const int width = std::max(1, diameter_ / 6), inset = width / 2;
      canvas.Pen(style_.color, width);
      const ui::Rect arms = box.Deflate(inset);
      if (style_.shape == MarkerShape::kCross) {
        // One shape, so that undoable drawing doesn't cancel the middle.
        canvas.NoPen();
        // For a width of 3 these are -1 and 2. The fill leaves out the far edge, so the bar covers
        // the pixels -1, 0 and 1 around the place.
        const int near = -(width / 2), far = near + width;
        const std::vector<ui::Point> bars[] = {{{box.left, at.y + near},
                                                {at.x + near, at.y + near},
                                                {at.x + near, box.top},
                                                {at.x + far, box.top},
                                                {at.x + far, at.y + near},
                                                {box.right, at.y + near},
                                                {box.right, at.y + far},
                                                {at.x + far, at.y + far},
                                                {at.x + far, box.bottom},
                                                {at.x + near, box.bottom},
                                                {at.x + near, at.y + far},
                                                {box.left, at.y + far}}};
        return ui::Polygons(dc, bars);
      }
      const ui::Point line[] = {arms.TopLeft(),
                                {arms.right, arms.bottom},
                                at,
                                {arms.right - 1, arms.top},
                                {arms.left - 1, arms.bottom}};
      return ui::Polyline(dc, line);
    }
  }
}

const std::vector<SymbolPainter::Run>& SymbolPainter::FindStamp() {
  constexpr std::size_t kMostStamps = 16;
  for (const Picture& known : stamps_) {
    if (known.diameter == diameter_ && known.style == style_) return known.runs;
  }
  if (stamps_.size() == kMostStamps) stamps_.clear();
  // The reference stays good until the return because nothing else is added to `stamps_` in
  // between.
  std::vector<Run>& runs = stamps_.emplace_back(Picture{style_, diameter_, {}}).runs;
  // The margin leaves room for strokes that reach a little beyond the marker's box.
  const int margin = 2, middle = diameter_ / 2 + margin;
  const ui::Size size{diameter_ + 2 * margin, diameter_ + 2 * margin};
  // A colour that the marker doesn't have stands for "nothing here".
  constexpr ui::Color kNothing[] = {0xFFFFFF, 0x808080};
  const ui::Color nothing = style_.color == kNothing[0] ? kNothing[1] : kNothing[0];
  const ui::OffScreen small(size);
  ui::FillSolid(small, ui::Rect::At({}, size), nothing);
  DrawMarker(small, {middle, middle});
  const ui::Bitmap& drawn = *ui::GetBitmap(small.Picture());
  for (int32_t y = 0; y < size.cy; ++y) {
    const uint32_t* row = drawn.Row(y);
    for (int32_t x = 0; x < size.cx;) {
      // The highest byte isn't part of the colour, and GDI drawing doesn't keep it reliably, so it
      // is masked for comparing and set to opaque in the run.
      const ui::Color color = row[x] & 0xFFFFFF;
      const int32_t left = x;
      while (x < size.cx && (row[x] & 0xFFFFFF) == color) ++x;
      // Relative to the marker's place, `right` exclusive: with a diameter of 8 the middle is 6,
      // and column 2 becomes -4, just where `DrawMarker` begins its box.
      if (color != nothing) runs.push_back({y - middle, left - middle, x - middle, color | 0xFF000000});
    }
  }
  return runs;
}

void SymbolPainter::Stamp(ui::Point at) {
  at = at + zero_;
  for (const Run& run : *stamp_) {
    const int32_t y = at.y + run.y;
    if (y < clip_.top || y >= clip_.bottom) continue;
    const int32_t left = std::max(at.x + run.left, clip_.left),
                  right = std::min(at.x + run.right, clip_.right);
    // A run beside the clip box comes out with `left` at or beyond `right`, and filling such a
    // range would write outside it.
    if (left < right) std::fill(picture_->Row(y) + left, picture_->Row(y) + right, run.color);
  }
}

void SymbolPainter::DrawPoint(Vec place) {
  // `Pixel` makes 0 of NaN, so such a place would otherwise show up as a marker at the device's
  // origin.
  if (!dc_ || style_.kind != SymbolKind::kMarker || std::isnan(place.x) || std::isnan(place.y)) return;
  const ui::Point at = ViewTransform::Pixel(view_.ToDevice(place));
  if (ownPicture_) {
    Stamp(at);
  } else {
    DrawMarker(dc_, at);
  }
}

// ---- lines and areas

void SymbolPainter::Dot(ui::Point at, ui::Color color, int width) {
  ui::Canvas canvas(dc_);
  Mode(canvas, style_).Brush(color).NoPen();
  ui::Rectangle(dc_, ui::Rect::At({at.x - width / 2, at.y - width / 2}, {width, width}));
}

void SymbolPainter::DrawLines(const Shape& shape) {
  const LineStyle& line = style_.line;
  if (!Draws(line)) return;
  const int width = WidthInPixels(view_, line.width);
  NoteReach(width / 2 + 1);
  const bool dashed = line.dashes != LineDashes::kSolid;
  // In pixels, growing with the pen: 48 for dashes and 12 for dots at a width of 3. With 0,
  // `RunsInside` begins a run right at the box.
  const double period = line.dashes == LineDashes::kDash ? 16.0 * width : dashed ? 4.0 * width : 0;
  const Box farthest = Around(view_.Frame(), dashed ? kFarDashed : kFar);
  ui::Canvas canvas(dc_);
  Mode(canvas, style_);
  SelectPen(canvas, line, width);
  const auto draw = [&](std::span<const Vec> path) {
    const std::vector<ui::Point> pixels = Pixels(path);
    if (pixels.size() == 1) return Dot(pixels[0], line.color, width);  // too short to be seen otherwise
    ui::Polyline(dc_, pixels);
  };
  for (const auto& part : shape.parts) {
    const std::vector<Vec> path = DevicePath(view_, *part);
    if (AllInside(path, farthest)) {
      draw(path);
    } else {
      // Each run is a line of its own whose dashes start afresh, which is why it begins early by
      // the part of the pattern already used.
      for (const auto& run : RunsInside(path, farthest, period, width == 1)) draw(run);
    }
  }
}

void SymbolPainter::DrawArea(const Shape& shape) {
  const bool outlined = Draws(style_.line), filled = style_.color != ui::kNoColor;
  if (!outlined && !filled) return;
  const int width = WidthInPixels(view_, style_.line.width);
  NoteReach(outlined ? width / 2 + 1 : 1);
  const Box farthest = Around(view_.Frame(), kFar);
  // All rings go into one call. Drawn one by one, a hole would be filled like the area around it.
  std::vector<std::vector<ui::Point>> rings;
  bool isDot = true;
  for (const auto& part : shape.parts) {
    std::vector<Vec> path = DevicePath(view_, *part);
    if (!AllInside(path, farthest)) path = RingInside(std::move(path), farthest);
    if (path.empty()) continue;
    rings.push_back(Pixels(path));
    // Polygons close themselves, so the repeated first point goes. A ring of one pixel keeps its
    // only point, which the test for a dot needs.
    if (rings.back().size() > 1 && rings.back().front() == rings.back().back()) rings.back().pop_back();
    isDot = isDot && rings.back().size() == 1;
  }
  if (rings.empty()) return;
  // Only when every ring has shrunk to one pixel; a polygon of single points could leave nothing
  // to see.
  if (isDot) return Dot(rings[0][0], outlined ? style_.line.color : style_.color, outlined ? width : 1);
  ui::Canvas canvas(dc_);
  Mode(canvas, style_);
  SelectPen(canvas, style_.line, width);
  if (filled) {
    canvas.Brush(style_.color);
  } else {
    canvas.NoBrush();
  }
  ui::Polygons(dc_, rings);
}

void SymbolPainter::Draw(const Shape& shape) {
  if (!dc_) return;
  switch (style_.kind) {
    case SymbolKind::kMarker:
      for (const geometry::Vertex& vertex : shape.points) DrawPoint(vertex.at());
      return;
    case SymbolKind::kLine:
      return DrawLines(shape);
    case SymbolKind::kFill:
      // Without an area there is nothing to fill, and the outline's style draws the lines.
      return shape.IsArea() ? DrawArea(shape) : DrawLines(shape);
    case SymbolKind::kText:
      return DrawText(shape, style_.text.sample);
  }
}

// ---- texts

void SymbolPainter::DrawText(const Shape& place, std::u16string_view text) {
  if (!dc_ || style_.kind != SymbolKind::kText || text.empty() || style_.color == ui::kNoColor) return;
  const auto at = PlaceOfText(style_, view_, place);
  if (!at) return;
  // The font is kept from text to text and made anew only when its size, angle or other properties
  // change. The painter owns it and deletes the last one in its destructor.
  if (const ui::FontSpec spec = FontOf(style_, view_, at->angle); !font_ || !(spec == fontSpec_)) {
    ui::DeleteObject(font_);
    font_ = ui::CreateFont(spec);
    fontSpec_ = spec;
  }
  const TextLayout layout(style_.text, *at, font_, text);
  // A box of just the anchor, so that `Beyond` measures how far the text reaches from there.
  Box anchor;
  anchor.Include(at->anchor);
  NoteReach(Beyond(layout.Bounds(), anchor) + 2);
  // Texts are placed by their upper left corner, from which the baseline is found as here.
  const ui::Point base = ViewTransform::Pixel(layout.base);
  // One ascent against `down`: straight above the baseline's start for level text, to the left of
  // it for text that climbs by a quarter turn.
  const ui::Point corner{base.x - static_cast<int32_t>(std::lround(layout.down.x * layout.metrics.ascent)),
                         base.y - static_cast<int32_t>(std::lround(layout.down.y * layout.metrics.ascent))};
  ui::Canvas canvas(dc_);
  Mode(canvas, style_).Font(font_).TextColor(style_.color);
  ui::SetBkMode(dc_, ui::TRANSPARENT);
  ui::TextOut(dc_, corner, text);
}

Box SymbolPainter::Footprint(const SymbolStyle& style, const ViewTransform& view, const Shape& shape) {
  Box device = DeviceBounds(view, shape);
  if (!view.IsReady() || device.IsEmpty()) return {};
  switch (style.kind) {
    case SymbolKind::kMarker:
      device = device.Widened(WidthInPixels(view, style.size) / 2.0);
      break;
    case SymbolKind::kLine:
    case SymbolKind::kFill:
      if (Draws(style.line)) device = device.Widened(WidthInPixels(view, style.line.width) / 2.0);
      break;
    case SymbolKind::kText:
      if (const auto place = PlaceOfText(style, view, shape)) {
        // A static method has no font to reuse, so this one is made and deleted here. The measured
        // text is the style's sample, and its box replaces the shape's bounds instead of widening
        // them.
        const ui::HFONT font = ui::CreateFont(FontOf(style, view, place->angle));
        device = TextLayout(style.text, *place, font, style.text.sample).Bounds();
        ui::DeleteObject(font);
      }
      break;
  }
  Box map;
  map.Include(view.ToMap(Vec{device.xMin, device.yMin}));
  map.Include(view.ToMap(Vec{device.xMax, device.yMax}));
  return map;
}

}  // namespace map
