// Who has to be painted, and where. All windows share one picture, so a window draws only what is seen of it:
//
//   its rectangle  within its parents' client areas  without visible siblings above it (top-level windows,
//   and children with WS_CLIPSIBLINGS)  without its children (WS_CLIPCHILDREN)
//
// Children without WS_CLIPSIBLINGS are painted in the order of the row; where they overlap, the later one is
// seen.
#include <algorithm>
#include <utility>

#include "ui/drawing/device.h"
#include "ui/drawing/look.h"
#include "ui/windows/desktop.h"

namespace ui {

namespace {

// A context for a window, open on the desktop picture.
HDC Open(HWND window, Point origin, Region visible, bool client) {
  const HDC dc = OpenDC(DesktopBitmap(), origin, std::move(visible));
  // Registered with its thread, so that LayoutChanged can narrow it later; ReleaseDC takes it out
  // again. The callers hold the desktop's lock.
  TheDesktop().contexts.push_back({dc, window, client, &ThisQueue()});
  return dc;
}

constexpr std::size_t kMaxRects = 24;  // beyond this, one rectangle around all costs less than the list

bool ClipsSiblings(const WindowRecord& window) {
  return window.TopLevel() || (window.style & WS_CLIPSIBLINGS);
}

// Takes screen coordinates and keeps client ones: with the client area at (100, 50), a part at
// (110, 60) is stored at (10, 10). What lies outside the client area is dropped.
void AddUpdate(WindowRecord& window, const Region& screen, bool erase) {
  Region part = screen;
  const Rect client = ScreenClient(window);
  part.Intersect(client);
  if (part.Empty()) return;
  part.Offset(-client.left, -client.top);
  window.update.Add(part);
  if (window.update.Rects().size() > kMaxRects) window.update = Region(window.update.Bounds());
  // Only ever added here: a later call without erasing doesn't take back a request that is still
  // pending.
  window.erase |= erase;
  NeedPainting(*window.queue);
}

void InvalidateChildren(WindowRecord& window, const Region& screen) {
  for (WindowRecord* child : window.children) {
    if (child->Visible() && screen.Meets(ScreenRect(*child))) InvalidateDeep(*child, screen);
  }
}

// The first window of the thread that needs painting, parents before their children.
WindowRecord* FindDirty(const ThreadQueue& queue, const WindowRecord& parent) {
  for (WindowRecord* window : parent.children) {
    // Skips the whole branch: children of a hidden window, or of one that belongs to another
    // thread, aren't looked at.
    if (!window->Visible() || window->queue != &queue) continue;
    // With redraw off the update region is kept but not reported, so the window is painted once
    // redraw is on again.
    if (window->frameDirty || (window->redraw && !window->update.Empty())) return window;
    if (WindowRecord* inside = window->children.empty() ? nullptr : FindDirty(queue, *window)) return inside;
  }
  return nullptr;
}

void PaintNow(HWND window) {
  bool frame, client;
  {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    if (!record || !record->queue || !ReallyVisible(*record)) return;
    frame = std::exchange(record->frameDirty, false);
    client = !record->update.Empty() && record->redraw;
  }
  if (frame) SendMessage(window, WM_NCPAINT);
  if (client) {
    SendMessage(window, WM_PAINT);
    // A handler that opens no PaintDC would leave the update region standing, and the window would
    // be reported for painting again and again.
    ValidateRect(window);
  }
  for (HWND child : ChildWindows(window)) PaintNow(child);
}

}  // namespace

// The result is in screen coordinates, and empty if the window isn't really visible.
Region VisibleRegion(const WindowRecord& window, bool client) {
  if (!ReallyVisible(window)) return {};
  Region region(client ? ScreenClient(window) : ScreenRect(window));
  if (client && (window.style & WS_CLIPCHILDREN)) {
    for (const WindowRecord* child : window.children) {
      // A transparent child doesn't cut a hole, so the parent also paints beneath it.
      if (child->Visible() && !(child->exStyle & WS_EX_TRANSPARENT)) region.Subtract(ScreenRect(*child));
    }
  }
  // Goes up to the desktop, as each ancestor limits the window by its own client area and may
  // itself be covered by siblings.
  for (const WindowRecord* at = &window; at->parent; at = at->parent) {
    region.Intersect(ScreenClient(*at->parent));
    if (!ClipsSiblings(*at)) continue;
    for (const WindowRecord* above : at->parent->children) {
      // Those before it in the list lie above it, so the loop ends at the window itself.
      if (above == at) break;
      if (above->Visible()) region.Subtract(ScreenRect(*above));
    }
  }
  return region;
}

void LayoutChanged() {
  for (const OpenContext& open : TheDesktop().contexts) {
    const WindowRecord* window = TheDesktop().windows.Find(open.window);
    // Contexts of the calling thread are left as they are; those of other threads may be in use
    // right now, hence the bitmap's lock around the change.
    Context* context = open.queue == &ThisQueue() || !window ? nullptr : FindContext(open.dc);
    if (!context) continue;
    Region left = VisibleRegion(*window, open.client);
    std::lock_guard lock(FindGdi<BitmapObject>(DesktopBitmap())->lock);
    // A limit can only shrink: a context that is already open doesn't gain the area that a layout
    // change uncovers.
    if (context->limit) left.Intersect(*context->limit);
    context->limit = std::move(left);
  }
}

void PresentElsewhere() {
  auto* desktop = FindGdi<BitmapObject>(DesktopBitmap());
  Locked lock;
  {
    std::lock_guard pixels(desktop->lock);
    // Without damage nobody is woken. The bitmap's lock is released before the frontends are
    // called.
    if (desktop->damage.Empty()) return;
  }
  for (const auto& [id, queue] : TheDesktop().queues) {
    if (queue->frontend && queue->waiting) queue->frontend->Wake();
  }
}

void InvalidateDeep(WindowRecord& window, const Region& screen) {
  Region outside = screen;
  outside.Intersect(ScreenRect(window));
  if (outside.Empty() || !window.queue) return;
  // What remains outside the client area belongs to the frame, which is marked as a whole: a
  // region that touches one corner repaints all of it.
  outside.Subtract(ScreenClient(window));
  if (!outside.Empty()) {
    window.frameDirty = true;
    NeedPainting(*window.queue);
  }
  AddUpdate(window, screen, true);
  InvalidateChildren(window, screen);
}

void Expose(WindowRecord& parent, const Region& screen) {
  if (screen.Empty()) return;
  if (parent.parent) {
    AddUpdate(parent, screen, true);
  } else {
    // The desktop gets no paint message, so its background is filled here at once, without the
    // places of visible top-level windows.
    Region ground = screen;
    for (const WindowRecord* window : parent.children) {
      if (window->Visible()) ground.Subtract(ScreenRect(*window));
    }
    HDC dc = OpenDC(DesktopBitmap(), {}, ground);
    FillSolid(dc, ScreenRect(parent), GetSysColor(COLOR_BACKGROUND));
    DeleteDC(dc);
  }
  InvalidateChildren(parent, screen);
}

// Frames are painted on the way.
HWND NextToPaint(ThreadQueue& queue) {
  while (queue.painting) {
    HWND window = 0;
    {
      Locked lock;
      // Searched anew from the root in each round, because a handler may have changed the windows.
      // The flag painting is cleared under the same lock as the search, so no request gets lost
      // between the two.
      WindowRecord* record = FindDirty(queue, TheDesktop().root);
      if (!record) {
        queue.painting = false;
        return 0;
      }
      window = record->handle;
      // A dirty frame is cleared and painted first; if the client area needs painting too, a
      // following round returns the same window.
      if (!std::exchange(record->frameDirty, false)) return window;
    }
    SendMessage(window, WM_NCPAINT);
  }
  return 0;
}

void InvalidateRect(HWND window, const Rect* rect, bool erase) {
  RedrawWindow(window, rect, RDW_INVALIDATE | (erase ? RDW_ERASE : 0u));
}

void ValidateRect(HWND window, const Rect* rect) { RedrawWindow(window, rect, RDW_VALIDATE); }

void UpdateWindow(HWND window) { PaintNow(window); }

void UpdateScreen() {
  for (const HWND window : ChildWindows(0)) {
    // Windows of other threads are left to their own loops.
    if (WindowThread(window) == CurrentThread()) PaintNow(window);
  }
}

void RedrawWindow(HWND window, const Rect* rect, uint32_t flags) {
  {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    if (!record || !record->queue) return;
    const Rect client = ScreenClient(*record);
    const Region area(rect ? rect->Offset(client.TopLeft()).Intersect(client) : client);
    // A hidden window collects nothing, so whoever shows it has to invalidate it.
    if ((flags & RDW_INVALIDATE) && ReallyVisible(*record)) {
      AddUpdate(*record, area, (flags & RDW_ERASE) != 0);
      if (flags & RDW_FRAME) {
        record->frameDirty = true;
        NeedPainting(*record->queue);
      }
      // A parent that doesn't clip its children paints over them, so they have to follow.
      // RDW_NOCHILDREN outweighs both reasons.
      const bool children = (flags & RDW_ALLCHILDREN) || !(record->style & WS_CLIPCHILDREN);
      if (children && !(flags & RDW_NOCHILDREN)) InvalidateChildren(*record, area);
    }
    if (flags & RDW_VALIDATE) {
      ++record->validations;
      if (rect) {
        record->update.Subtract(*rect);
      } else {
        record->update.Clear();
      }
      // After a partial validation the rest still needs its background.
      if (record->update.Empty()) record->erase = false;
    }
  }
  // Outside the block, since painting sends messages and the lock must be free by then.
  if (flags & RDW_UPDATENOW) PaintNow(window);
}

Region GetUpdateRegion(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  return record ? record->update : Region();
}

// ---- contexts

PaintDC::PaintDC(HWND window) {
  bool erase = false;
  {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    if (!record || !record->queue) return;
    const Point origin = ScreenOrigin(*record);
    // Takes the region out of the record, which thereby counts as painted; rect_ is set before the
    // shift and so is in client coordinates.
    Region region = std::exchange(record->update, Region());
    erase = std::exchange(record->erase, false);
    ++record->validations;
    rect_ = region.Bounds();
    region.Offset(origin.x, origin.y);
    // What this painting covers has to be painted after it: its own children, and siblings that share the
    // place.
    if (!(record->style & WS_CLIPCHILDREN)) InvalidateChildren(*record, region);
    if (!ClipsSiblings(*record)) {
      // Siblings' rectangles are relative to the parent's client area, so the screen region is
      // brought there: with the parent at (100, 100), (150, 120) becomes (50, 20).
      const Rect place = region.Bounds().Offset(Point{} - ScreenOrigin(*record->parent));
      const std::vector<WindowRecord*>& siblings = record->parent->children;
      for (auto at = std::find(siblings.begin(), siblings.end(), record) + 1; at != siblings.end(); ++at) {
        if ((*at)->Visible() && !(*at)->rect.Intersect(place).Empty()) InvalidateDeep(**at, region);
      }
    }
    // Only the context is cut to the visible part; the windows above were invalidated by the uncut
    // region.
    region.Intersect(VisibleRegion(*record, true));
    dc_ = Open(window, origin, std::move(region), true);
  }
  // Sent after the lock is released, with a context that is already clipped to what needs
  // painting.
  if (erase) SendMessage(window, WM_ERASEBKGND, dc_);
}

PaintDC::~PaintDC() { ReleaseDC(dc_); }

HDC GetDC(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window ? window : GetDesktopWindow());
  if (!record) return 0;
  // The desktop's context covers the whole screen, windows included, and isn't registered, so
  // layout changes don't narrow it.
  if (!record->parent) return OpenDC(DesktopBitmap(), {}, ScreenRect(*record));
  return Open(window, ScreenOrigin(*record), VisibleRegion(*record, true), true);
}

HDC GetWindowDC(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  // The origin is the corner of the whole window, so the frame can be drawn from (0, 0).
  return record ? Open(window, ScreenRect(*record).TopLeft(), VisibleRegion(*record, false), false) : 0;
}

void ReleaseDC(HDC dc) {
  Locked lock;
  // Removes nothing for a desktop context, which was never registered; it is deleted all the same.
  std::erase_if(TheDesktop().contexts, [&](const OpenContext& open) { return open.dc == dc; });
  DeleteDC(dc);
}

}  // namespace ui
