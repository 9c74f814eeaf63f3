/*
 * Keeps fonts as drawing objects and measures and draws single lines with them. A FontObject ties
 * a description to a shared Typeface, which supplies advances and glyph pictures; measuring adds
 * up the advances, and TextOut steps by the same ones, so both agree on widths. Invalid handles
 * and contexts without a font lead to the default font. Measuring characters and drawing hold
 * Typeface::Lock, which is not recursive, so code under it must use MeasureLocked and not
 * MeasureText.
 */
#include "ui/drawing/text.h"

#include <cmath>
#include <cstring>
#include <numbers>

#include "ui/drawing/device.h"
#include "ui/drawing/typeface.h"

namespace ui {

// The description is kept beside the typeface because underline and strike-out are drawn here and
// DescribeFont returns it; fonts of equal file, height and direction share one typeface.
struct FontObject final : GdiObject {
  static constexpr GdiKind kKind = GdiKind::kFont;
  FontObject() : GdiObject(kKind) {}
  FontSpec spec;
  std::shared_ptr<Typeface> typeface;
};

namespace {

HFONT NewFont(const FontSpec& spec, bool stock) {
  auto font = std::make_shared<FontObject>();
  font->spec = spec;
  font->typeface = Typeface::For(spec);
  return Enlist(font, stock);
}

HFONT DefaultFontHandle() {
  static const HFONT font = NewFont({}, true);
  return font;
}

// Falls back to the default font, so callers need no null check. The reference holds no share in
// the object: the font has to stay alive while it is used.
FontObject& FontOf(HFONT font) {
  auto* object = FindGdi<FontObject>(font);
  return object ? *object : *FindGdi<FontObject>(DefaultFontHandle());
}

FontObject& FontOf(const Context& context) {
  return context.now.font ? *context.now.font : FontOf(DefaultFontHandle());
}

// The caller holds Typeface::Lock, as asking for an advance may render and store a glyph.
int MeasureLocked(Typeface& typeface, std::u16string_view text) {
  int width = 0;
  for (std::size_t at = 0; at < text.size();) width += typeface.Advance(NextCharacter(text, &at));
  return width;
}

// Eight pixels at once, and pairs of their parts with room for products.
using Pixels [[gnu::vector_size(32)]] = uint32_t;
using Parts [[gnu::vector_size(32)]] = uint16_t;
// Blend reads and writes exactly one step of pixels; another kStep would shift the strips in
// BlendGlyph.
static_assert(sizeof(Pixels) == Glyph::kStep * sizeof(uint32_t));

// Each 16-bit part holds two colour bytes, mixed separately as `low` and `high`. Coverage carries
// its value in both halves of a pixel, so it lines up with the parts. The largest sum, 255 * 255 +
// 128, still fits 16 bits. Own 200 over 100 at cover 128 gives 38428, and after the division 150.
// Cover 0 leaves the pixel exactly as it was.
[[gnu::always_inline]] inline void Blend(const Pixels& color, const uint32_t* coverage, uint32_t* pixels) {
  Parts below, cover;
  std::memcpy(&below, pixels, sizeof below);
  std::memcpy(&cover, coverage, sizeof cover);
  const Parts own = reinterpret_cast<Parts>(color), rest = 255 - cover;
  Parts low = (own & 255) * cover + (below & 255) * rest + 128;
  Parts high = (own >> 8) * cover + (below >> 8) * rest + 128;
  low = (low + (low >> 8)) >> 8;  // divided by 255 and rounded
  // The upper byte is already in its place, so it is masked and not shifted down.
  high = (high + (high >> 8)) & 0xFF00;
  below = low | high;
  std::memcpy(pixels, &below, sizeof below);
}

// Both draw the glyph's pixels inside `part`, in the picture's coordinates.
[[gnu::always_inline]] inline void BlendGlyph(Bitmap* picture, const Rect& part, const Glyph& glyph,
                                              Point corner, Color color) {
  // The alpha byte is mixed like a colour; at 255 it keeps opaque pixels opaque.
  const Pixels own = Pixels{} + (color | 0xFF000000);
  const int32_t top = std::max(corner.y, part.top), bottom = std::min(corner.y + glyph.rows, part.bottom);
  const std::ptrdiff_t toNext = picture->size.cx, fromNext = glyph.Stride();
  // Goes down the glyph in strips of one step. The last strip is read in full even if the glyph is
  // narrower, so the coverage rows must be padded to whole steps.
  for (int32_t x = corner.x; x < corner.x + glyph.width; x += Glyph::kStep) {
    const int32_t left = std::max(x, part.left), count = std::min(x + Glyph::kStep, part.right) - left;
    if (count <= 0 || top >= bottom) continue;
    const uint32_t* from = glyph.Row(top - corner.y) + (x - corner.x);
    uint32_t* to = picture->Row(top) + left;
    for (int32_t y = top; y < bottom; ++y, from += fromNext, to += toNext) {
      if (count == Glyph::kStep) {
        Blend(own, from, to);
      } else {
        // A strip cut by `part` is blended in a buffer, and only the pixels inside go back. With x
        // = 10 and part.left = 13, five pixels pass through places 3 to 7, and the three before
        // them stay untouched.
        uint32_t pixels[Glyph::kStep] = {};
        std::copy_n(to, count, pixels + (left - x));
        Blend(own, from, pixels);
        std::copy_n(pixels + (left - x), count, to);
      }
    }
  }
}

void BlendPlain(Bitmap* picture, const Rect& part, const Glyph& glyph, Point corner, Color color) {
  BlendGlyph(picture, part, glyph, corner, color);
}
#if defined(__x86_64__)
// BlendGlyph is inlined into both versions, so that this one is compiled for AVX2. It may run only
// where the processor has it, which the choice below checks once at startup.
[[gnu::target("avx2")]] void BlendWide(Bitmap* picture, const Rect& part, const Glyph& glyph, Point corner,
                                       Color color) {
  BlendGlyph(picture, part, glyph, corner, color);
}
const auto blendGlyph = __builtin_cpu_supports("avx2") ? BlendWide : BlendPlain;
#else
const auto blendGlyph = BlendPlain;
#endif

void CombineGlyph(Bitmap* picture, const Rect& part, const Glyph& glyph, Point corner, Mix mix) {
  const Rect area = Rect::At(corner, {glyph.width, glyph.rows}).Intersect(part);
  for (int32_t y = area.top; y < area.bottom; ++y) {
    const uint32_t* from = glyph.Row(y - corner.y);
    uint32_t* to = picture->Row(y);
    for (int32_t x = area.left; x < area.right; ++x) {
      // No partial cover here: a blended edge could not be undone by drawing it again.
      if (from[x - corner.x]) mix.Apply(to + x, 1);
    }
  }
}

}  // namespace

// ---- fonts as objects

HGDIOBJ HandleOfFont(const FontObject* font) { return font ? font->handle : DefaultFontHandle(); }

// Hands back the default font's handle if none was selected, so the caller can always select the
// former one again. An object of another kind changes nothing.
bool SelectFont(Context* context, GdiObject* object, HGDIOBJ* former) {
  auto* font = As<FontObject>(object);
  if (!font) return false;
  *former = HandleOfFont(context->now.font.get());
  context->now.font = Share(font);
  return true;
}

HGDIOBJ StockFont(int which) {
  static const HFONT fixed = NewFont({.height = -12, .fixedPitch = true}, true);
  switch (which) {
    case OEM_FIXED_FONT:
    case ANSI_FIXED_FONT:
      return fixed;
    case ANSI_VAR_FONT:
    case SYSTEM_FONT:
    case DEFAULT_GUI_FONT:
      return DefaultFontHandle();
    default:
      return 0;
  }
}

HFONT CreateFont(const FontSpec& spec) { return NewFont(spec, false); }

// The height is negative to mean the letters' size: 9 points become -12.
HFONT CreatePointFont(std::u16string_view face, double points, bool bold) {
  return CreateFont(
      {.face = std::u16string(face), .height = -PixelsOfPoints(points), .weight = bold ? 700 : 400});
}

FontSpec DescribeFont(HFONT font) { return FontOf(font).spec; }

std::vector<std::u16string> FontFamilies() {
  return {u"Arial",         u"Courier New",    u"Liberation Mono", u"Liberation Sans", u"Liberation Serif",
          u"MS Sans Serif", u"Times New Roman"};
}

// ---- measures

TextMetrics GetTextMetrics(HFONT font) { return FontOf(font).typeface->Metrics(); }

Size MeasureText(HFONT font, std::u16string_view text) {
  Typeface& typeface = *FontOf(font).typeface;
  std::lock_guard lock(Typeface::Lock());
  return {MeasureLocked(typeface, text), typeface.Metrics().height};
}

std::vector<int> MeasureCharacters(HFONT font, std::u16string_view text) {
  Typeface& typeface = *FontOf(font).typeface;
  std::lock_guard lock(Typeface::Lock());
  std::vector<int> ends;
  ends.reserve(text.size());
  int width = 0;
  for (std::size_t at = 0; at < text.size();) {
    width += typeface.Advance(NextCharacter(text, &at));
    // A character of two code units gets its end in both places, so the result has one entry per
    // unit of the text: widths 7 and then 12 for a pair give 7, 19, 19.
    ends.resize(at, width);
  }
  return ends;
}

Size DialogBaseUnits(HFONT font) {
  static constexpr std::u16string_view kLetters = u"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
  TextMetrics metrics = GetTextMetrics(font);
  // The average of 52 letters, rounded by adding half of 52: a width of 340 gives 7.
  return {(MeasureText(font, kLetters).cx + 26) / 52, metrics.height + metrics.externalLeading};
}

// ---- drawing

void TextOut(HDC dc, Point at, std::u16string_view text) {
  Context* context = FindContext(dc);
  if (!context || text.empty()) return;
  const FontObject& font = FontOf(*context);
  Typeface& typeface = *font.typeface;
  const TextMetrics& metrics = typeface.Metrics();
  std::lock_guard lock(Typeface::Lock());
  const bool lines = font.spec.underline || font.spec.strikeOut;
  const int width = MeasureLocked(typeface, text);
  Point start = context->Place(at);
  // Modes other than plain copying get one-bit glyphs and no background, even if the background
  // mode is opaque.
  const bool undoable = context->now.rop2 != R2_COPYPEN;
  const Mix mix(context->now.rop2, context->now.textColor);

  if (font.spec.escapement == 0 && context->now.bkMode == OPAQUE && !undoable) {
    FillMixed(context, Rect::At(start, {width, metrics.height}), Mix(R2_COPYPEN, context->now.bkColor));
  }
  // Turned text runs along its direction from the same corner.
  const double angle = font.spec.escapement * std::numbers::pi / 1800;
  const double cosine = angle == 0 ? 1 : std::cos(angle), sine = angle == 0 ? 0 : std::sin(angle);
  // Goes from the corner to the baseline, at a right angle to the text. At 900 the text runs
  // upwards and its baseline starts `ascent` to the right of the corner.
  const Point base{start.x + static_cast<int32_t>(std::lround(sine * metrics.ascent)),
                   start.y + static_cast<int32_t>(std::lround(cosine * metrics.ascent))};
  const int reach = metrics.height + metrics.maxWidth;  // of a glyph beyond its place
  Rect box{start.x - reach, start.y - reach, start.x + width + reach, start.y + metrics.height + reach};
  // Turned text may run any way from its base, so the box extends by the full length on all sides.
  if (angle != 0) box = Rect{base.x, base.y, base.x + 1, base.y + 1}.Inflate(width + reach, width + reach);
  ForVisible(context, box, [&](const Rect& part) {
    // The whole text is walked again for each visible part, so the run starts anew.
    int run = 0;
    for (std::size_t i = 0; i < text.size();) {
      char32_t character = NextCharacter(text, &i);
      const Glyph& glyph = undoable ? typeface.OneBit(character) : typeface.Smooth(character);
      Point corner{base.x + run + glyph.left, base.y - glyph.top};
      if (angle != 0) {
        // Rounded from the whole run each time, so that errors don't add up along the line. The
        // glyphs come already turned; only their places are worked out here.
        corner = {base.x + static_cast<int32_t>(std::lround(cosine * run)) + glyph.left,
                  base.y - static_cast<int32_t>(std::lround(sine * run)) - glyph.top};
      }
      // Comes before the test for an empty glyph, because spaces have an advance but no pixels.
      run += glyph.advance;
      if (glyph.coverage.empty()) continue;
      if (undoable) {
        CombineGlyph(&context->now.target->picture, part, glyph, corner, mix);
      } else {
        blendGlyph(&context->now.target->picture, part, glyph, corner, context->now.textColor);
      }
    }
  });
  if (lines && font.spec.escapement == 0) {
    auto line = [&](int top) { FillMixed(context, Rect::At({start.x, start.y + top}, {width, 1}), mix); };
    if (font.spec.underline) line(typeface.UnderlineTop());
    if (font.spec.strikeOut) line(metrics.ascent - metrics.ascent * 3 / 10);
  }
}

}  // namespace ui
