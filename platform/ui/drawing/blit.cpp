// Copying pixels between pictures.
#include "ui/drawing/device.h"
#include "ui/drawing/gdi.h"
#include "ui/drawing/look.h"

namespace ui {

namespace {

constexpr uint32_t kOpaque = 0xFF000000;

void CopyRow(const uint32_t* from, uint32_t* to, int32_t count) {
  for (int32_t i = 0; i < count; ++i) to[i] = from[i] | kOpaque;
}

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

bool BitBlt(HDC to, int x, int y, int width, int height, HDC from, int fromX, int fromY) {
  Context* context = FindContext(to);
  Context* source = FindContext(from);
  if (!context || !source) return false;
  if (width <= 0 || height <= 0) return true;
  constexpr int kMost = 1 << 29;
  width = std::min(width, kMost);
  height = std::min(height, kMost);
  Point corner = context->Place(Point{x, y});
  Point shift = source->Place(Point{fromX, fromY}) - corner;  // from target to source

  const std::shared_ptr<BitmapObject> origin = source->now.target;
  std::lock_guard lock(origin->lock);
  Rect inSource = Rect::At({}, origin->picture.size).Offset(Point{} - shift);
  Rect area = Rect::At(corner, {width, height}).Intersect(inSource);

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

  ForVisible(context, area, [&](const Rect& part) {
    for (int32_t row = part.top; row < part.bottom; ++row) {
      const uint32_t* read = pixels->Row(row + shift.y) + part.left + shift.x;
      CopyRow(read, context->now.target->picture.Row(row) + part.left, part.Width());
    }
  });
  return true;
}

bool StretchBlt(HDC to, const Rect& target, HDC from, const Rect& source) {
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
  ForVisible(context, area, [&](const Rect& part) {
    for (int32_t y = part.top; y < part.bottom; ++y) {
      int64_t row = read.top + int64_t{y - area.top} * read.Height() / area.Height();
      if (row < 0 || row >= pixels.size.cy) continue;
      uint32_t* write = context->now.target->picture.Row(y);
      for (int32_t x = part.left; x < part.right; ++x) {
        int64_t column = read.left + int64_t{x - area.left} * read.Width() / area.Width();
        if (column < 0 || column >= pixels.size.cx) continue;
        CopyRow(pixels.Row(static_cast<int32_t>(row)) + column, write + x, 1);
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
