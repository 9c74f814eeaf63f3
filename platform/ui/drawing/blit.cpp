// Copying pixels between pictures. An operation's code holds a truth table in its third byte: the result for
// each combination of pattern, source and target bit.
#include "ui/drawing/device.h"
#include "ui/drawing/gdi.h"
#include "ui/drawing/look.h"

namespace ui {

namespace {

constexpr uint32_t kOpaque = 0xFF000000;

uint32_t Combine(uint32_t table, uint32_t pattern, uint32_t source, uint32_t target) {
  uint32_t result = 0;
  for (int i = 0; i < 8; ++i) {
    if (table >> i & 1) {
      result |= (i & 4 ? pattern : ~pattern) & (i & 2 ? source : ~source) & (i & 1 ? target : ~target);
    }
  }
  return result;
}

// The brush's colour at a place of the target.
class Ink {
 public:
  explicit Ink(const Context& context) : context_(context), zero_(context.base + context.now.brushOrigin) {}
  uint32_t At(int32_t x, int32_t y) const {
    if (!context_.now.pattern) return context_.now.brush.color;
    const Bitmap& pattern = context_.now.pattern->picture;
    auto wrap = [](int32_t value, int32_t size) { return (value % size + size) % size; };
    return pattern.Row(wrap(y - zero_.y, pattern.size.cy))[wrap(x - zero_.x, pattern.size.cx)];
  }

 private:
  const Context& context_;
  Point zero_;
};

void CombineRow(uint32_t table, const Ink& ink, const uint32_t* source, uint32_t* target, int32_t x,
                int32_t y, int32_t count) {
  for (int32_t i = 0; i < count; ++i) {
    uint32_t from = source ? source[i] : 0;
    switch (table) {
      case 0xCC:
        target[i] = from | kOpaque;
        break;
      case 0x88:
        target[i] = (from & target[i]) | kOpaque;
        break;
      case 0xEE:
        target[i] |= from | kOpaque;
        break;
      case 0x66:
        target[i] = (from ^ target[i]) | kOpaque;
        break;
      default:
        target[i] = Combine(table, ink.At(x + i, y), from, target[i]) | kOpaque;
    }
  }
}

uint32_t TableOf(uint32_t operation) { return operation >> 16 & 0xFF; }

void DrawPixels(Context* context, Point at, const Bitmap& picture, Rect part, Color key, int flags) {
  if (part.Empty()) part = Rect::At({}, picture.size);
  part = part.Intersect(Rect::At({}, picture.size));
  Point corner = context->Place(at);
  Point shift = part.TopLeft() - corner;
  ForVisible(context, Rect::At(corner, part.GetSize()), [&](const Rect& visible) {
    for (int32_t y = visible.top; y < visible.bottom; ++y) {
      const uint32_t* from = picture.Row(y + shift.y) + shift.x;
      uint32_t* to = context->now.target->picture.Row(y);
      for (int32_t x = visible.left; x < visible.right; ++x) {
        uint32_t pixel = from[x];
        if (key != kNoColor && (pixel & 0xFFFFFF) == (key & 0xFFFFFF)) continue;
        uint32_t alpha = picture.hasAlpha ? pixel >> 24 : 255;
        if (!alpha) continue;
        if (flags & DP_DISABLED) {
          // Grey and faint: dark parts stay readable, bright ones nearly vanish.
          uint32_t grey = (RedOf(pixel) * 30 + GreenOf(pixel) * 59 + BlueOf(pixel) * 11) / 100;
          grey = 150 + grey * 80 / 255;
          pixel = grey | grey << 8 | grey << 16;
        }
        if (flags & DP_SELECTED) pixel = MixColors(pixel, GetSysColor(COLOR_HIGHLIGHT), 110);
        to[x] = (alpha == 255 ? pixel : MixColors(to[x], pixel, static_cast<int>(alpha))) | kOpaque;
      }
    }
  });
}

}  // namespace

bool PatBlt(HDC dc, const Rect& rect, uint32_t operation) {
  Context* context = FindContext(dc);
  if (!context) return false;
  Rect area = context->Place(rect);
  if (!context->now.pattern && operation == PATCOPY) {
    FillMixed(context, area, Mix(R2_COPYPEN, context->now.brush.color));
    return true;
  }
  Ink ink(*context);
  ForVisible(context, area, [&](const Rect& part) {
    for (int32_t y = part.top; y < part.bottom; ++y) {
      CombineRow(TableOf(operation), ink, nullptr, context->now.target->picture.Row(y) + part.left, part.left,
                 y, part.Width());
    }
  });
  return true;
}

bool BitBlt(HDC to, int x, int y, int width, int height, HDC from, int fromX, int fromY, uint32_t operation) {
  return MaskBlt(to, x, y, width, height, from, fromX, fromY, 0, 0, 0, operation, operation);
}

bool MaskBlt(HDC to, int x, int y, int width, int height, HDC from, int fromX, int fromY, HBITMAP mask,
             int maskX, int maskY, uint32_t foreground, uint32_t background) {
  Context* context = FindContext(to);
  Context* source = FindContext(from);
  auto* shape = FindGdi<BitmapObject>(mask);
  if (!context || !source || (mask && !shape)) return false;
  if (width <= 0 || height <= 0) return true;
  constexpr int kMost = 1 << 29;
  width = std::min(width, kMost);
  height = std::min(height, kMost);
  Point corner = context->Place(Point{x, y});
  Point shift = source->Place(Point{fromX, fromY}) - corner;  // from target to source
  Point maskShift = Point{maskX, maskY} - corner;

  const std::shared_ptr<BitmapObject> origin = source->now.target;
  std::lock_guard lock(origin->lock);
  Rect inSource = Rect::At({}, origin->picture.size).Offset(Point{} - shift);
  Rect area = Rect::At(corner, {width, height}).Intersect(inSource);
  if (shape) area = area.Intersect(Rect::At({}, shape->picture.size).Offset(Point{} - maskShift));

  // On one picture the source is set aside first: parts written early may be the source of later ones.
  const Bitmap* pixels = &origin->picture;
  Bitmap aside;
  if (origin == context->now.target) {
    Rect needed = area.Intersect(context->now.clipBox);
    if (!needed.Intersect(needed.Offset(shift)).Empty()) {
      Rect copied = needed.Offset(shift);
      aside.size = copied.GetSize();
      aside.pixels.reserve(static_cast<std::size_t>(aside.size.cx) * aside.size.cy);
      for (int32_t row = copied.top; row < copied.bottom; ++row) {
        const uint32_t* first = origin->picture.Row(row) + copied.left;
        aside.pixels.insert(aside.pixels.end(), first, first + aside.size.cx);
      }
      shift = shift - copied.TopLeft();
      pixels = &aside;
    }
  }

  Ink ink(*context);
  ForVisible(context, area, [&](const Rect& part) {
    for (int32_t row = part.top; row < part.bottom; ++row) {
      const uint32_t* read = pixels->Row(row + shift.y) + part.left + shift.x;
      uint32_t* write = context->now.target->picture.Row(row) + part.left;
      if (!shape) {
        CombineRow(TableOf(foreground), ink, read, write, part.left, row, part.Width());
        continue;
      }
      const uint32_t* select = shape->picture.Row(row + maskShift.y) + part.left + maskShift.x;
      for (int32_t i = 0; i < part.Width(); ++i) {
        uint32_t operation = select[i] & 0xFFFFFF ? foreground : background;
        CombineRow(TableOf(operation), ink, read + i, write + i, part.left + i, row, 1);
      }
    }
  });
  return true;
}

bool StretchBlt(HDC to, const Rect& target, HDC from, const Rect& source, uint32_t operation) {
  Context* context = FindContext(to);
  Context* other = FindContext(from);
  if (!context || !other) return false;
  if (target.Empty() || source.Empty()) return true;
  const std::shared_ptr<BitmapObject> origin = other->now.target;
  std::lock_guard lock(origin->lock);
  Bitmap aside;
  if (origin == context->now.target) aside = origin->picture;
  const Bitmap& pixels = aside.pixels.empty() ? origin->picture : aside;
  Rect area = context->Place(target), read = other->Place(source);
  Ink ink(*context);
  ForVisible(context, area, [&](const Rect& part) {
    for (int32_t y = part.top; y < part.bottom; ++y) {
      int64_t row = read.top + int64_t{y - area.top} * read.Height() / area.Height();
      if (row < 0 || row >= pixels.size.cy) continue;
      uint32_t* write = context->now.target->picture.Row(y);
      for (int32_t x = part.left; x < part.right; ++x) {
        int64_t column = read.left + int64_t{x - area.left} * read.Width() / area.Width();
        if (column < 0 || column >= pixels.size.cx) continue;
        CombineRow(TableOf(operation), ink, pixels.Row(static_cast<int32_t>(row)) + column, write + x, x, y,
                   1);
      }
    }
  });
  return true;
}

void DrawPicture(HDC dc, Point at, HBITMAP bitmap, const Rect& part, Color key, int flags) {
  Context* context = FindContext(dc);
  auto* object = FindGdi<BitmapObject>(bitmap);
  if (context && object) DrawPixels(context, at, object->picture, part, key, flags);
}

// ---- icons

HICON CreateIcon(Bitmap picture, Point hotSpot) {
  if (picture.size.cx < 1 || picture.size.cy < 1 ||
      picture.pixels.size() != static_cast<std::size_t>(picture.size.cx) * picture.size.cy) {
    return 0;
  }
  auto icon = std::make_shared<IconObject>();
  icon->picture = std::move(picture);
  icon->hotSpot = hotSpot;
  return Enlist(icon);
}

bool DestroyIcon(HICON icon) { return FindGdi<IconObject>(icon) && DeleteObject(icon); }

const Bitmap* GetIconPicture(HICON icon) {
  auto* object = FindGdi<IconObject>(icon);
  return object ? &object->picture : nullptr;
}

Size GetIconSize(HICON icon) {
  const Bitmap* picture = GetIconPicture(icon);
  return picture ? picture->size : Size{};
}

Point GetHotSpot(HCURSOR cursor) {
  auto* object = FindGdi<IconObject>(cursor);
  return object ? object->hotSpot : Point{};
}

bool DrawIcon(HDC dc, Point at, HICON icon, int flags) {
  Context* context = FindContext(dc);
  auto* object = FindGdi<IconObject>(icon);
  if (!context || !object) return false;
  DrawPixels(context, at, object->picture, {}, kNoColor, flags);
  return true;
}

}  // namespace ui
