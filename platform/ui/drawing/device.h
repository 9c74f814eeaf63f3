// Inside of the drawing functions: the objects behind the handles, and how their pixels are reached.
#pragma once

#include <functional>
#include <memory>
#include <mutex>

#include "ui/drawing/gdi.h"
#include "ui/drawing/raster.h"
#include "ui/handle_table.h"

namespace ui {

// An object keeps itself alive until its handle is deleted; contexts that have selected it keep it beyond
// that.
enum class GdiKind : uint8_t { kPen, kBrush, kBitmap, kIcon, kFont, kImageList, kContext };

struct GdiObject {
  explicit GdiObject(GdiKind kind) : kind(kind) {}
  virtual ~GdiObject() = default;
  const GdiKind kind;
  std::shared_ptr<GdiObject> self;
  uint32_t handle = 0;
  bool stock = false;
};

struct PenObject final : GdiObject {
  static constexpr GdiKind kKind = GdiKind::kPen;
  PenObject() : GdiObject(kKind) {}
  Pen pen;
};
struct BrushObject final : GdiObject {
  static constexpr GdiKind kKind = GdiKind::kBrush;
  BrushObject() : GdiObject(kKind) {}
  Brush brush;
};
struct BitmapObject final : GdiObject {
  static constexpr GdiKind kKind = GdiKind::kBitmap;
  BitmapObject() : GdiObject(kKind) {}
  Bitmap picture;
  std::recursive_mutex lock;  // held around each use of the pixels: more than one thread draws on the desktop
  Rect damage;
  std::function<void()> onDamage;  // called under the lock when there was none before
};
struct IconObject final : GdiObject {
  static constexpr GdiKind kKind = GdiKind::kIcon;
  IconObject() : GdiObject(kKind) {}
  Bitmap picture;
  Point hotSpot;
};
struct FontObject;

struct ContextState {
  std::shared_ptr<BitmapObject> target;
  Region clip;  // in the target's coordinates
  Rect clipBox;
  std::shared_ptr<FontObject> font;
  Pen pen;
  Brush brush;
  HGDIOBJ penHandle = 0, brushHandle = 0;
  int rop2 = R2_COPYPEN;
  int bkMode = OPAQUE;
  Color bkColor = 0xFFFFFF;
  Color textColor = 0;
  Point origin;
  Point position;
};

struct Context final : GdiObject {
  static constexpr GdiKind kKind = GdiKind::kContext;
  Context() : GdiObject(kKind) {}
  Point base;  // the context's own zero point in the target
  bool memory = false;
  std::optional<Region> limit;  // what other threads' windows have left of it since; under the target's lock
  ContextState now;
  std::vector<ContextState> saved;

  Point Zero() const { return base + now.origin; }
  // Into the target's coordinates. What lies absurdly far away is taken nearer, so that sums never overflow.
  Point Place(Point point) const {
    constexpr int32_t kFar = 1 << 29;
    return Point{std::clamp(point.x, -kFar, kFar), std::clamp(point.y, -kFar, kFar)} + Zero();
  }
  Rect Place(const Rect& rect) const {
    const Point from = Place(rect.TopLeft()), to = Place(Point{rect.right, rect.bottom});
    return {from.x, from.y, to.x, to.y};
  }
};

HandleTable<GdiObject>& GdiObjects();

template <class T>
T* As(GdiObject* object) {
  return object && object->kind == T::kKind ? static_cast<T*>(object) : nullptr;
}
template <class T>
T* FindGdi(uint32_t handle) {
  return As<T>(GdiObjects().Find(handle));
}
inline Context* FindContext(HDC dc) { return FindGdi<Context>(dc); }

template <class T>
std::shared_ptr<T> Share(T* object) {
  return object ? std::static_pointer_cast<T>(object->self) : nullptr;
}

// Gives the object a handle; 0 when there are too many.
template <class T>
uint32_t Enlist(std::shared_ptr<T> object, bool stock = false) {
  object->stock = stock;
  object->handle = GdiObjects().Add(object.get());
  if (object->handle) object->self = object;
  return object->handle;
}

HGDIOBJ HandleOfFont(const FontObject* font);
// Selects a font; the handle of the former one. `font` is any object: false when it isn't a font.
bool SelectFont(Context* context, GdiObject* font, HGDIOBJ* former);
HGDIOBJ StockFont(int which);

// Drawing with one colour in any mode: pixel = (pixel & keep) ^ flip.
struct Mix {
  uint32_t keep = 0;
  uint32_t flip = 0;

  Mix(int rop2, Color color);
  void Apply(uint32_t* pixels, int32_t count) const {
    if (!keep) {
      std::fill_n(pixels, count, flip);
    } else {
      for (int32_t i = 0; i < count; ++i) pixels[i] = (pixels[i] & keep) ^ flip;
    }
  }
};

// Calls `draw(part)` for each visible part of `rect`, both in the target's coordinates, and notes the damage.
template <class Draw>
void ForVisible(Context* context, const Rect& rect, Draw draw) {
  if (!context->now.target) return;
  BitmapObject& target = *context->now.target;
  std::lock_guard lock(target.lock);
  Rect wanted = rect.Intersect(context->now.clipBox).Intersect(Rect::At({}, target.picture.size));
  if (wanted.Empty()) return;
  for (const Rect& clip : context->now.clip.Rects()) {
    Rect part = clip.Intersect(wanted);
    if (part.Empty()) continue;
    if (!context->limit) {
      draw(part);
      continue;
    }
    for (const Rect& left : context->limit->Rects()) {
      if (const Rect rest = part.Intersect(left); !rest.Empty()) draw(rest);
    }
  }
  if (target.damage.Empty() && target.onDamage) target.onDamage();
  target.damage = target.damage.Union(wanted);
}

// `rect` in the target's coordinates.
void FillMixed(Context* context, const Rect& rect, Mix mix);
void PaintSpans(Context* context, SpanSet* spans, Mix mix);
void PaintSpansWithBrush(Context* context, SpanSet* spans);

}  // namespace ui
