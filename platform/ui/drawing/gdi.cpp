/*
 * Keeps the objects behind the drawing handles and the state of the contexts that draw with them.
 * An object holds itself through `self` until its handle is deleted; a bitmap or font still
 * selected in a context lives on there. A context carries its pen and brush as copies and its clip
 * in the target's coordinates, and SaveDC and RestoreDC stack this state. Fills go through
 * ForVisible, which takes the target's lock, clips and notes the damage, and end in Mix, which
 * changes the pixels.
 */
#include "ui/drawing/gdi.h"

#include <array>
#include <utility>

#include "ui/drawing/device.h"
#include "ui/drawing/look.h"

namespace ui {

namespace {

constexpr int32_t kMaxSide = 32767;

// Has to follow each change of `clip`: ForVisible cuts with the box before it looks at the region,
// so an old box would hide parts or let GetClipBox answer wrongly.
void Reclip(ContextState* state) { state->clipBox = state->clip.Bounds(); }

std::shared_ptr<BitmapObject> NewBitmap(Size size, Color fill) {
  auto object = std::make_shared<BitmapObject>();
  object->picture.size = size;
  // The product is taken in size_t, and the top byte is set so that the picture starts opaque.
  object->picture.pixels.assign(static_cast<std::size_t>(size.cx) * size.cy, fill | 0xFF000000);
  return object;
}

HBRUSH StockBrush(const Brush& brush) {
  auto object = std::make_shared<BrushObject>();
  object->brush = brush;
  return Enlist(object, true);
}

HPEN StockPen(const Pen& pen) {
  auto object = std::make_shared<PenObject>();
  object->pen = pen;
  return Enlist(object, true);
}

// One pixel shared by the memory contexts that have no bitmap selected yet, so that a context has
// a target from the start.
HBITMAP EmptyBitmap() {
  static const HBITMAP bitmap = Enlist(NewBitmap({1, 1}, 0), true);
  return bitmap;
}

HDC NewContext(HBITMAP target, Point base, Region visible, bool memory) {
  auto context = std::make_shared<Context>();
  context->base = base;
  context->memory = memory;
  // The context shares the bitmap, so deleting its handle doesn't take the pixels away while it is
  // the target.
  context->now.target = Share(FindGdi<BitmapObject>(target));
  if (!context->now.target) return 0;
  context->now.clip = std::move(visible);
  Reclip(&context->now);
  // Just the handles are set, so that the first SelectObject has a former one to return; the pen
  // and brush themselves start with the defaults of ContextState.
  context->now.penHandle = GetStockObject(BLACK_PEN);
  context->now.brushHandle = GetStockObject(WHITE_BRUSH);
  return Enlist(context);
}

}  // namespace

HandleTable<GdiObject>& GdiObjects() {
  static auto* table = new HandleTable<GdiObject>;  // objects may be deleted while the process ends
  return *table;
}

// Made at the first call. As a stock object it stays when DeleteObject is called on it.
HBITMAP DesktopBitmap() {
  static const HBITMAP desktop = Enlist(NewBitmap({1600, 1000}, GetSysColor(COLOR_BACKGROUND)), true);
  return desktop;
}

void SetDesktopSize(Size size) {
  if (size.cx < 1 || size.cy < 1 || size.cx > kMaxSide || size.cy > kMaxSide) return;
  auto* desktop = FindGdi<BitmapObject>(DesktopBitmap());
  // Other threads may be drawing, and the pixels are replaced below. The object and its handle
  // stay, so open contexts go on with the new picture; ForVisible cuts to its present size.
  std::lock_guard lock(desktop->lock);
  Bitmap resized = std::move(NewBitmap(size, GetSysColor(COLOR_BACKGROUND))->picture);
  // The upper left part is kept: going from 1600 x 1000 to 1280 x 1200 keeps 1280 x 1000 and
  // leaves 200 rows of background below.
  const Size kept{std::min(size.cx, desktop->picture.size.cx), std::min(size.cy, desktop->picture.size.cy)};
  for (int32_t y = 0; y < kept.cy; ++y) std::copy_n(desktop->picture.Row(y), kept.cx, resized.Row(y));
  desktop->picture = std::move(resized);
  // Called before the damage is noted, and just when none was waiting, as in ForVisible.
  if (desktop->damage.Empty() && desktop->onDamage) desktop->onDamage();
  desktop->damage = Rect::At({}, size);
}

HBITMAP CreateBitmap(Size size, Color fill) {
  if (size.cx < 1 || size.cy < 1 || size.cx > kMaxSide || size.cy > kMaxSide) return 0;
  return Enlist(NewBitmap(size, fill));
}

HBITMAP CreateBitmap(Bitmap picture) {
  // The number of pixels has to match the size, or rows would be looked up past the end of the
  // data.
  if (picture.size.cx < 1 || picture.size.cy < 1 ||
      picture.pixels.size() != static_cast<std::size_t>(picture.size.cx) * picture.size.cy) {
    return 0;
  }
  // Without alpha the top byte may hold anything; it is made opaque here.
  if (!picture.hasAlpha) {
    for (uint32_t& pixel : picture.pixels) pixel |= 0xFF000000;
  }
  auto object = std::make_shared<BitmapObject>();
  object->picture = std::move(picture);
  return Enlist(object);
}

// Points to the object's own picture, without a copy and without taking the lock, so it is good
// just as long as the bitmap is.
Bitmap* GetBitmap(HBITMAP bitmap) {
  auto* object = FindGdi<BitmapObject>(bitmap);
  return object ? &object->picture : nullptr;
}

Size GetBitmapSize(HBITMAP bitmap) {
  auto* object = FindGdi<BitmapObject>(bitmap);
  if (!object) return {};
  std::lock_guard lock(object->lock);  // the screen's may change
  return object->picture.size;
}

Rect TakeDamage(HBITMAP bitmap) {
  auto* object = FindGdi<BitmapObject>(bitmap);
  if (!object) return {};
  std::lock_guard lock(object->lock);
  // Read and emptied under one lock, so that no damage noted in between is lost. The next drawing
  // finds it empty and calls `onDamage` again.
  return std::exchange(object->damage, {});
}

HGDIOBJ GetStockObject(int which) {
  // The position in this list is the number of the constant, so the order must stay: WHITE_BRUSH
  // is 0 and BLACK_PEN is 7. Numbers outside it are looked up as fonts.
  static const std::array<HGDIOBJ, 9> objects = {
      StockBrush({false, 0xFFFFFF}),     StockBrush({false, 0xC0C0C0}), StockBrush({false, 0x808080}),
      StockBrush({false, 0x404040}),     StockBrush({false, 0}),        StockBrush({true, 0}),
      StockPen({PS_SOLID, 1, 0xFFFFFF}), StockPen({PS_SOLID, 1, 0}),    StockPen({PS_NULL, 1, 0})};
  if (which >= 0 && which < static_cast<int>(objects.size())) return objects[which];
  return StockFont(which);
}

HBRUSH GetSysColorBrush(int index) {
  // The colours are read once, at the first call; the brushes are stock objects and are never
  // deleted.
  static const std::vector<HBRUSH> brushes = [] {
    std::vector<HBRUSH> all;
    for (int i = 0; i < COLOR_COUNT; ++i) all.push_back(StockBrush({false, GetSysColor(i)}));
    return all;
  }();
  return index >= 0 && index < COLOR_COUNT ? brushes[index] : 0;
}

bool DeleteObject(HGDIOBJ handle) {
  GdiObject* object = GdiObjects().Find(handle);
  // Contexts are refused here, as they go with DeleteDC. Stock objects report success but stay.
  if (!object || As<Context>(object)) return false;
  if (object->stock) return true;
  // Without this second reference `self.reset()` would destroy the object that `self` is part of.
  // It goes at the return instead, unless a context still shares it.
  std::shared_ptr<GdiObject> last = object->self;
  GdiObjects().Remove(handle);
  object->self.reset();
  return true;
}

int CountObjects() { return static_cast<int>(GdiObjects().Count()); }

// ---- contexts

HDC CreateCompatibleDC(HDC) {
  HBITMAP empty = EmptyBitmap();
  return NewContext(empty, {}, Rect{0, 0, 1, 1}, true);
}

// `visible` is in the target's coordinates, and `origin` is the point there that the context calls
// zero.
HDC OpenDC(HBITMAP target, Point origin, Region visible) {
  return NewContext(target, origin, std::move(visible), false);
}

bool DeleteDC(HDC dc) {
  Context* context = FindContext(dc);
  if (!context) return false;
  std::shared_ptr<GdiObject> last = context->self;
  GdiObjects().Remove(dc);
  context->self.reset();
  return true;
}

// Returns the depth of the stack, 1 for the first, which is the level RestoreDC takes. 0 means no
// such context, and RestoreDC refuses that level.
int SaveDC(HDC dc) {
  Context* context = FindContext(dc);
  if (!context) return 0;
  context->saved.push_back(context->now);
  return static_cast<int>(context->saved.size());
}

bool RestoreDC(HDC dc, int level) {
  Context* context = FindContext(dc);
  if (!context) return false;
  int count = static_cast<int>(context->saved.size());
  // Negative levels count from the top: with three saved, -1 is 3. Going back to 2 drops the
  // states 2 and 3 together.
  if (level < 0) level = count + 1 + level;
  if (level < 1 || level > count) return false;
  context->now = std::move(context->saved[level - 1]);
  context->saved.resize(level - 1);
  return true;
}

HGDIOBJ SelectObject(HDC dc, HGDIOBJ handle) {
  Context* context = FindContext(dc);
  GdiObject* object = GdiObjects().Find(handle);
  if (!context || !object) return 0;
  ContextState& now = context->now;
  if (auto* pen = As<PenObject>(object)) {
    // A copy: deleting the pen later doesn't change what this context draws with. The same goes
    // for brushes.
    now.pen = pen->pen;
    return std::exchange(now.penHandle, handle);
  }
  if (auto* brush = As<BrushObject>(object)) {
    now.brush = brush->brush;
    return std::exchange(now.brushHandle, handle);
  }
  if (auto* bitmap = As<BitmapObject>(object)) {
    if (!context->memory) return 0;
    // Read before the target changes, since the context may hold the last reference to the former
    // bitmap.
    HBITMAP former = now.target->handle;
    now.target = Share(bitmap);
    // The old clip belonged to another picture, so the new one covers the whole bitmap; a clip
    // wanted there has to be set after selecting.
    now.clip = Rect::At({}, bitmap->picture.size);
    Reclip(&now);
    return former;
  }
  HGDIOBJ former = 0;
  return SelectFont(context, object, &former) ? former : 0;
}

HFONT GetCurrentFont(HDC dc) {
  Context* context = FindContext(dc);
  return context ? HandleOfFont(context->now.font.get()) : 0;
}

HBITMAP GetCurrentBitmap(HDC dc) {
  Context* context = FindContext(dc);
  return context ? context->now.target->handle : 0;
}

// Leaves `penHandle` alone, so the next SelectObject still returns the handle selected last and
// not this pen.
void SetPen(HDC dc, const Pen& pen) {
  if (Context* context = FindContext(dc)) context->now.pen = pen;
}

void SetBrush(HDC dc, const Brush& brush) {
  if (Context* context = FindContext(dc)) context->now.brush = brush;
}

namespace {

// Sets one value of a context's state and returns the former one.
template <class T, class Value>
T Exchange(HDC dc, T ContextState::*member, Value value) {
  Context* context = FindContext(dc);
  return context ? std::exchange(context->now.*member, static_cast<T>(value)) : T{};
}

template <class T>
T Read(HDC dc, T ContextState::*member) {
  Context* context = FindContext(dc);
  return context ? context->now.*member : T{};
}

}  // namespace

int SetROP2(HDC dc, int mode) {
  // Mix uses the mode less one as a table of four bits, so just the sixteen modes may get through.
  if (mode < R2_BLACK || mode > R2_WHITE) return 0;
  return Exchange(dc, &ContextState::rop2, mode);
}
int SetBkMode(HDC dc, int mode) { return Exchange(dc, &ContextState::bkMode, mode); }
// The top byte is cut off, so 0xFF123456 reads back as 0x123456.
Color SetBkColor(HDC dc, Color color) { return Exchange(dc, &ContextState::bkColor, color & 0xFFFFFF); }
Color SetTextColor(HDC dc, Color color) { return Exchange(dc, &ContextState::textColor, color & 0xFFFFFF); }
Color GetBkColor(HDC dc) { return Read(dc, &ContextState::bkColor); }
Color GetTextColor(HDC dc) { return Read(dc, &ContextState::textColor); }
// Moves what is drawn from now on; a clip set earlier is kept in the target's coordinates and
// stays where it is.
Point SetOrigin(HDC dc, Point origin) { return Exchange(dc, &ContextState::origin, origin); }

Point GetDeviceOrigin(HDC dc) {
  Context* context = FindContext(dc);
  return context ? context->Zero() : Point{};
}

void IntersectClipRegion(HDC dc, const Region& region) {
  Context* context = FindContext(dc);
  if (!context) return;
  Region placed;
  // Placed with the origin of this moment. The clip can just get smaller here; to widen it again,
  // restore a state saved before.
  for (const Rect& rect : region.Rects()) placed.Add(context->Place(rect));
  context->now.clip.Intersect(placed);
  Reclip(&context->now);
}

void IntersectClipRect(HDC dc, const Rect& rect) { IntersectClipRegion(dc, rect); }

void ExcludeClipRect(HDC dc, const Rect& rect) {
  Context* context = FindContext(dc);
  if (!context) return;
  context->now.clip.Subtract(context->Place(rect));
  Reclip(&context->now);
}

Rect GetClipBox(HDC dc) {
  Context* context = FindContext(dc);
  if (!context || context->now.clipBox.Empty()) return {};
  // Back into the context's coordinates: a box that starts at 120 with the zero point at 100
  // starts at 20.
  return context->now.clipBox.Offset(Point{} - context->Zero());
}

// ---- pixels

Mix::Mix(int rop2, Color color) {
  // The mode's number less one is a truth table: bit 2 * pen + pixel.
  uint32_t table = static_cast<uint32_t>(rop2 - 1);
  // Widens one bit of the table to 24, so that all the colour bits are worked out at once.
  auto bits = [&](int bit) { return table >> bit & 1 ? 0xFFFFFFu : 0u; };
  uint32_t ifClear = (color & bits(2)) | (~color & bits(0));  // results for a clear and a set pixel bit
  uint32_t ifSet = (color & bits(3)) | (~color & bits(1));
  // Where both results are equal the old pixel doesn't matter. R2_COPYPEN, 13, has table 1100:
  // both are the colour, `keep` is 0 and Apply simply fills. R2_XORPEN, 7, has table 0110: the
  // results are opposite, `keep` is 0xFFFFFF and the colour flips the pixel.
  keep = (ifClear ^ ifSet) & 0xFFFFFF;
  // `keep` has no top byte and this one is full, so pixels come out opaque in any mode.
  flip = (ifClear & 0xFFFFFF) | 0xFF000000;
}

void FillMixed(Context* context, const Rect& rect, Mix mix) {
  ForVisible(context, rect, [&](const Rect& part) {
    Bitmap& picture = context->now.target->picture;
    // ForVisible has cut the part to the picture and holds its lock, so the rows can be written
    // without further checks.
    for (int32_t y = part.top; y < part.bottom; ++y) mix.Apply(picture.Row(y) + part.left, part.Width());
  });
}

void PaintSpans(Context* context, SpanSet* spans, Mix mix) {
  // In modes such as R2_XORPEN a pixel painted twice gets its old colour back, so spans must not
  // overlap here. `right` is exclusive: 10 to 15 paints five pixels.
  for (const Span& span : spans->Merged()) {
    FillMixed(context, {span.left, span.y, span.right, span.y + 1}, mix);
  }
}

void PaintSpansWithBrush(Context* context, SpanSet* spans) {
  const ContextState& now = context->now;
  // With a hollow brush nothing is painted and no damage is noted.
  if (!now.brush.hollow) PaintSpans(context, spans, Mix(now.rop2, now.brush.color));
}

}  // namespace ui
