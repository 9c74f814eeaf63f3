// What lies around the client area: border, caption with its buttons, scroll bars.
#include <algorithm>

#include "ui/drawing/canvas.h"
#include "ui/windows/desktop.h"
#include "ui/windows/scroll_bar.h"

namespace ui {

namespace {

// Width of the buttons in an ordinary caption. LayOut makes those of a tool window as wide as its
// caption is high.
constexpr int kCaptionButton = 28;

// WS_CAPTION is made of two bits, WS_BORDER and WS_DLGFRAME, so both must be there: a test for any
// bit would take a plain border for a caption.
bool HasCaption(uint32_t style) { return (style & WS_CAPTION) == WS_CAPTION; }

// The styles can come together, so the order decides: a window with a caption has WS_DLGFRAME and
// WS_BORDER as well, and gets the sizing frame if it has WS_THICKFRAME, else the dialog frame. The
// one width holds for all four sides.
int BorderWidth(uint32_t style) {
  if (style & WS_THICKFRAME) return GetSystemMetrics(SM_CXFRAME);
  if (style & WS_DLGFRAME) return GetSystemMetrics(SM_CXDLGFRAME);
  return style & WS_BORDER ? GetSystemMetrics(SM_CXBORDER) : 0;
}

int CaptionHeight(uint32_t style, uint32_t exStyle) {
  if (!HasCaption(style)) return 0;
  return GetSystemMetrics(exStyle & WS_EX_TOOLWINDOW ? SM_CYSMCAPTION : SM_CYCAPTION);
}

// Places within a window whose corner is at 0, 0.
struct Layout {
  Rect whole;
  Rect caption;
  Rect close;
  Rect help;
  Rect client;  // with the scroll bars
  Rect vertical;
  Rect horizontal;
};

// Works from the outside in; a part that the window doesn't have stays an empty rectangle, which
// is what the drawing code tests. With a width of 200, a border of 4 and both buttons, the caption
// runs from 4 to 196, close from 168 to 196 and help from 140 to 168.
Layout LayOut(const WindowRecord& window) {
  Layout out;
  out.whole = Rect::At({}, window.rect.GetSize());
  const int border = BorderWidth(window.style);
  const Insets insets = FrameInsets(window.style, window.exStyle);
  out.client = {insets.left, insets.top, out.whole.right - insets.right, out.whole.bottom - insets.bottom};
  if (const int height = CaptionHeight(window.style, window.exStyle)) {
    out.caption = {border, border, out.whole.right - border, border + height};
    const int width = window.exStyle & WS_EX_TOOLWINDOW ? height : kCaptionButton;
    int right = out.caption.right;
    if (window.style & WS_SYSMENU) {
      out.close = {right - width, out.caption.top, right, out.caption.bottom};
      right -= width;
      if (window.exStyle & WS_EX_CONTEXTHELP) {
        out.help = {right - width, out.caption.top, right, out.caption.bottom};
      }
    }
  }
  // Each shown bar shortens the other, which leaves a corner that belongs to neither. With a
  // client area of 100 by 80 and bars of 17, the vertical one covers 83 to 100 across and 0 to 63
  // down, the horizontal one 0 to 83 and 63 to 80. For a bar that isn't shown the two edges
  // coincide, so its rectangle is empty.
  Rect inner = out.client;
  if (BarShown(window, SB_VERT)) inner.right -= GetSystemMetrics(SM_CXVSCROLL);
  if (BarShown(window, SB_HORZ)) inner.bottom -= GetSystemMetrics(SM_CYHSCROLL);
  out.vertical = {inner.right, out.client.top, out.client.right, inner.bottom};
  out.horizontal = {out.client.left, inner.bottom, inner.right, out.client.bottom};
  return out;
}

ScrollInfo InfoOf(const ScrollBarState& bar) {
  return {.mask = SIF_ALL,
          .min = bar.min,
          .max = bar.max,
          .page = bar.page,
          .pos = bar.pos,
          .trackPos = bar.trackPos};
}

// A bar that isn't shown has an empty rectangle, so callers needn't ask BarShown first.
void DrawBar(HDC dc, const WindowRecord& window, const Rect& rect, int bar) {
  if (rect.Empty()) return;
  DrawScrollBar(dc, rect, bar == SB_VERT, InfoOf(window.bars[bar]), !(window.style & WS_DISABLED));
}

// The text starts 8 pixels in and ends 4 before the leftmost button. Help lies to the left of
// close, so its test comes last and wins.
void DrawCaption(Canvas& canvas, const WindowRecord& window, const Layout& layout) {
  const bool active = window.captionActive;
  canvas.Fill(layout.caption, GetSysColor(active ? COLOR_ACTIVECAPTION : COLOR_INACTIVECAPTION));
  auto button = [&](Rect rect, int sign) {
    if (!rect.Empty()) DrawFrameControl(canvas, rect, DFC_CAPTION, sign | (active ? 0 : DFCS_INACTIVE));
  };
  button(layout.close, DFCS_CAPTIONCLOSE);
  button(layout.help, DFCS_CAPTIONHELP);
  Rect text = layout.caption;
  text.left += 8;
  if (!layout.close.Empty()) text.right = layout.close.left - 4;
  if (!layout.help.Empty()) text.right = layout.help.left - 4;
  canvas.Font(GetStockObject(DEFAULT_GUI_FONT))
      .TextColor(GetSysColor(active ? COLOR_CAPTIONTEXT : COLOR_INACTIVECAPTIONTEXT))
      .Text(window.text, text, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

// Draws from the outer line inwards. It must run before DrawCaption, since the strip filled here
// covers the caption's whole rectangle and would wipe out text and buttons.
void DrawBorder(Canvas& canvas, const WindowRecord& window, const Layout& layout) {
  const Rect& whole = layout.whole;
  const int border = BorderWidth(window.style);
  if (border > 0) {
    const bool top = window.TopLevel();
    const int index = !top                   ? COLOR_CONTROLBORDER
                      : window.captionActive ? COLOR_ACTIVEBORDER
                                             : COLOR_INACTIVEBORDER;
    canvas.Frame(whole, GetSysColor(index));
    const bool caption = !layout.caption.Empty();
    // The outer line is ring 0; a border of 4 gets rings 1, 2 and 3 in the face colour.
    for (int i = 1; i < border; ++i) canvas.Frame(whole.Deflate(i), GetSysColor(COLOR_BTNFACE));
    if (caption && border > 1) {  // the caption reaches up to the outer line
      const Color color = GetSysColor(window.captionActive ? COLOR_ACTIVECAPTION : COLOR_INACTIVECAPTION);
      canvas.Fill({1, 1, whole.right - 1, layout.caption.bottom}, color);
    }
  }
  // Border and caption are behind us now: what is left at the edge of this rectangle is the room
  // that FrameInsets adds for the extended styles.
  Rect inner = whole.Deflate(border);
  inner.top += CaptionHeight(window.style, window.exStyle);
  const bool enabled = !(window.style & WS_DISABLED);
  if (window.exStyle & WS_EX_CLIENTEDGE) {
    // The outer line of the edge depends on the focus, so a change of focus shows only once the
    // frame is painted again.
    DrawBoxBorder(canvas, inner, window.queue->focus == window.handle, enabled);
    inner = inner.Deflate(1);
    canvas.Frame(inner, GetSysColor(enabled ? COLOR_WINDOW : COLOR_DISABLEDFILL));
  } else if (window.exStyle & WS_EX_STATICEDGE) {
    canvas.Frame(inner, GetSysColor(COLOR_CONTROLBORDER));
  }
}

// A caption button acts when it is released where it was pressed.
class ButtonTracker final : public MouseTracker {
 public:
  // The place is in screen coordinates, like the points that OnMouse gets. The press itself has
  // gone by already, so the button is drawn as pressed right here.
  ButtonTracker(HWND window, int button, Rect place) : window_(window), button_(button), place_(place) {
    Draw(true);
  }

  void OnMouse(const Input& input) override {
    const bool over = place_.Contains(input.point);
    // Until the left button is released the picture just follows the pointer: pressed while over
    // the button, raised while beside it.
    if (input.kind != Input::kRelease || input.key != VK_LBUTTON) return Draw(over);
    Draw(false);
    const HWND window = window_;
    const int button = button_;
    // The tracker goes before the command is sent. While one is set, MouseMessage gives it all
    // mouse input of the thread, and a dialog that the command opens would get none. The members
    // were copied because the queue gives up its reference to this object here.
    SetTracker(nullptr);
    if (over) SendMessage(window, WM_SYSCOMMAND, button == HTCLOSE ? SC_CLOSE : SC_CONTEXTHELP);
  }
  void OnCancel() override { Draw(false); }

 private:
  void Draw(bool pressed) {
    HDC dc = GetWindowDC(window_);
    // From screen coordinates to those of the window's DC, which start at the window's own corner.
    Rect rect = place_.Offset(Point{} - GetWindowRect(window_).TopLeft());
    FillSolid(dc, rect, GetSysColor(COLOR_ACTIVECAPTION));
    DrawFrameControl(
        dc, rect, DFC_CAPTION,
        (button_ == HTCLOSE ? DFCS_CAPTIONCLOSE : DFCS_CAPTIONHELP) | (pressed ? DFCS_PUSHED : 0));
    ReleaseDC(dc);
  }

  HWND window_;
  int button_;
  Rect place_;
};

// Moves the window by its caption or its sides.
class MoveTracker final : public MouseTracker {
 public:
  MoveTracker(HWND window, int hitTest, Point press)
      : window_(window), hit_(hitTest), press_(press), start_(GetWindowRect(window)) {}

  // Each event reckons from the rectangle and the point at the press, not from the last event. So
  // a side that was stopped at the least size moves again only when the pointer is back at it.
  void OnMouse(const Input& input) override {
    const Point by = input.point - press_;
    Rect rect = start_;
    if (hit_ == HTCAPTION) rect = rect.Offset(by);
    const Size least{120, GetSystemMetrics(SM_CYCAPTION) + 20};
    if (hit_ == HTLEFT || hit_ == HTTOPLEFT || hit_ == HTBOTTOMLEFT) {
      // The opposite side stays where it is and the least size limits the moving one. With left at
      // 100, right at 400 and a pull of 250 to the right, left becomes 280, not 350, and 120
      // remain. A corner passes through one horizontal and one vertical branch.
      rect.left = std::min(rect.left + by.x, rect.right - least.cx);
    }
    if (hit_ == HTRIGHT || hit_ == HTTOPRIGHT || hit_ == HTBOTTOMRIGHT) {
      rect.right = std::max(rect.right + by.x, rect.left + least.cx);
    }
    if (hit_ == HTTOP || hit_ == HTTOPLEFT || hit_ == HTTOPRIGHT) {
      rect.top = std::min(rect.top + by.y, rect.bottom - least.cy);
    }
    if (hit_ == HTBOTTOM || hit_ == HTBOTTOMLEFT || hit_ == HTBOTTOMRIGHT) {
      rect.bottom = std::max(rect.bottom + by.y, rect.top + least.cy);
    }
    const HWND window = window_;
    // The release still moves the window, so its last point counts, too. The handle was copied
    // first, as the queue lets go of the tracker here.
    if (input.kind == Input::kRelease && input.key == VK_LBUTTON) SetTracker(nullptr);
    MoveWindow(window, rect);
  }
  // Breaking off puts back both place and size from before the press.
  void OnCancel() override { MoveWindow(window_, start_); }

 private:
  HWND window_;
  int hit_;
  Point press_;
  Rect start_;
};

// Ties the general scroll bar tracking to a bar in a window's frame. The callbacks run later, when
// the window may be gone, so they keep its handle and look the record up each time. The place is
// in screen coordinates.
void TrackBar(HWND window, int bar, const Rect& place, Point press) {
  // The lock lasts only as long as the look at the record; messages and drawing come after it.
  auto find = [window, bar](auto&& use) {
    Locked lock;
    if (WindowRecord* record = lock.Find(window)) use(*record, record->bars[bar]);
  };
  ScrollTracking tracking{.bar = place, .vertical = bar == SB_VERT};
  tracking.info = [=] {
    ScrollInfo info;
    find([&](WindowRecord&, ScrollBarState& state) { info = InfoOf(state); });
    return info;
  };
  // The position gets only the upper half of the packed value, 16 bits. For a longer range the
  // window can read trackPos through GetScrollInfo.
  tracking.scroll = [=](UINT code, int32_t position) {
    SendMessage(window, bar == SB_VERT ? WM_VSCROLL : WM_HSCROLL, MakeLong(static_cast<int>(code), position));
  };
  tracking.show = [=](ScrollPart pressed, int32_t trackPos) {
    ScrollInfo info;
    find([&](WindowRecord&, ScrollBarState& state) {
      // Kept in the record so that GetScrollInfo tells the window where the thumb is during the
      // drag.
      state.trackPos = trackPos;
      info = InfoOf(state);
    });
    // A dragged thumb is drawn under the pointer, while the position in the record stays until the
    // window sets it.
    if (pressed == ScrollPart::kThumb) info.pos = trackPos;
    HDC dc = GetWindowDC(window);
    DrawScrollBar(dc, place.Offset(Point{} - GetWindowRect(window).TopLeft()), bar == SB_VERT, info, true,
                  pressed);
    ReleaseDC(dc);
  };
  TrackScrollBar(std::move(tracking), press);
}

}  // namespace

// LayOut takes the client area from these, so drawing and hit testing agree with them. A border of
// 4, a caption of 20 and a client edge of 2 give 6 at the sides and below, and 26 above. With both
// edge styles only the client edge counts.
Insets FrameInsets(uint32_t style, uint32_t exStyle) {
  int border = BorderWidth(style);
  if (exStyle & WS_EX_CLIENTEDGE) {
    border += GetSystemMetrics(SM_CXEDGE);
  } else if (exStyle & WS_EX_STATICEDGE) {
    border += 1;
  }
  return {border, border + CaptionHeight(style, exStyle), border, border};
}

// The style allows the bar, and the needed flag, which SetScrollInfo keeps, says whether there is
// anything to scroll. Both must hold.
bool BarShown(const WindowRecord& window, int bar) {
  return (window.style & (bar == SB_VERT ? WS_VSCROLL : WS_HSCROLL)) && window.bars[bar].needed;
}

void PaintFrame(HWND window) {
  HDC dc = GetWindowDC(window);
  if (!dc) return;
  {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    const Layout layout = LayOut(*record);
    Canvas canvas(dc);
    const Rect client = ClientInParent(*record).Offset(Point{} - record->rect.TopLeft());
    // Taken out of the clip region, so that the fills below don't paint over what the window has
    // drawn inside.
    if (!client.Empty()) ExcludeClipRect(dc, client);
    DrawBorder(canvas, *record, layout);
    if (!layout.caption.Empty()) DrawCaption(canvas, *record, layout);
    DrawBar(dc, *record, layout.vertical, SB_VERT);
    DrawBar(dc, *record, layout.horizontal, SB_HORZ);
    // The corner between two shown bars belongs to neither of them, so nothing else would paint
    // it.
    if (!layout.vertical.Empty() && !layout.horizontal.Empty()) {
      canvas.Fill({layout.vertical.left, layout.horizontal.top, layout.client.right, layout.client.bottom},
                  GetSysColor(COLOR_SCROLLBAR));
    }
  }
  ReleaseDC(dc);
}

// The order settles overlaps: client area, buttons and bars come before the sides, and the caption
// comes last, so that its edges still resize.
int HitFrame(const WindowRecord& window, Point screen) {
  if (ScreenClient(window).Contains(screen)) return HTCLIENT;
  const Layout layout = LayOut(window);
  const Point at = screen - ScreenRect(window).TopLeft();
  if (!layout.whole.Contains(at)) return HTNOWHERE;
  if (layout.close.Contains(at)) return HTCLOSE;
  if (layout.help.Contains(at)) return HTHELP;
  if (layout.vertical.Contains(at)) return HTVSCROLL;
  if (layout.horizontal.Contains(at)) return HTHSCROLL;
  if (window.style & WS_THICKFRAME) {
    constexpr int kCorner = 14;
    const int border = GetSystemMetrics(SM_CXFRAME);
    const Rect& whole = layout.whole;
    const bool left = at.x < border, right = at.x >= whole.right - border;
    const bool top = at.y < border, bottom = at.y >= whole.bottom - border;
    if (left || right || top || bottom) {
      // A corner reaches 14 pixels along both sides, farther than the border is wide, which makes
      // it easier to catch. With a border of 4, both 10, 2 and 2, 10 give HTTOPLEFT.
      const bool nearLeft = at.x < kCorner, nearRight = at.x >= whole.right - kCorner;
      const bool nearTop = at.y < kCorner, nearBottom = at.y >= whole.bottom - kCorner;
      if (nearTop) return nearLeft ? HTTOPLEFT : nearRight ? HTTOPRIGHT : HTTOP;
      if (nearBottom) return nearLeft ? HTBOTTOMLEFT : nearRight ? HTBOTTOMRIGHT : HTBOTTOM;
      // With a border narrower than kCorner, a point that is near neither top nor bottom can only
      // be on the left or right side.
      return left ? HTLEFT : HTRIGHT;
    }
  }
  return layout.caption.Contains(at) ? HTCAPTION : HTBORDER;
}

// Starts the tracker that fits the part pressed. Layout and corner are copied under the lock,
// which is gone before a tracker draws or sends anything. The trackers want screen coordinates,
// hence the offset by the corner.
void PressFrame(HWND window, int hitTest, Point screen) {
  if (!IsKeyDown(VK_LBUTTON)) return;  // a dialog that came up with the activation has got the release
  Layout layout;
  Point corner;
  {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    if (!record || !record->parent) return;
    layout = LayOut(*record);
    corner = ScreenRect(*record).TopLeft();
  }
  switch (hitTest) {
    case HTCLOSE:
    case HTHELP: {
      const Rect& button = hitTest == HTCLOSE ? layout.close : layout.help;
      return SetTracker(std::make_shared<ButtonTracker>(window, hitTest, button.Offset(corner)));
    }
    case HTVSCROLL:
      return TrackBar(window, SB_VERT, layout.vertical.Offset(corner), screen);
    case HTHSCROLL:
      return TrackBar(window, SB_HORZ, layout.horizontal.Offset(corner), screen);
    case HTCAPTION:
    case HTLEFT:
    case HTRIGHT:
    case HTTOP:
    case HTBOTTOM:
    case HTTOPLEFT:
    case HTTOPRIGHT:
    case HTBOTTOMLEFT:
    case HTBOTTOMRIGHT:
      return SetTracker(std::make_shared<MoveTracker>(window, hitTest, screen));
    default:
      return;
  }
}

// ---- scroll bars

int32_t SetScrollInfo(HWND window, int bar, const ScrollInfo& info, bool redraw) {
  if (bar == SB_CTL) {
    return static_cast<int32_t>(
        SendMessage(window, SBM_SETSCROLLINFO, redraw, reinterpret_cast<LPARAM>(&info)));
  }
  if (bar != SB_HORZ && bar != SB_VERT) return 0;
  bool changed = false;
  int32_t pos = 0;
  {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    if (!record) return 0;
    ScrollBarState& state = record->bars[bar];
    ScrollInfo now = InfoOf(state);
    ChangeScrollInfo(now, info);
    const bool before = BarShown(*record, bar);
    state = {now.min, now.max, now.page, now.pos, state.trackPos, state.needed};
    // Only a new range or page can show or hide the bar; setting the position alone never does.
    // SIF_DISABLENOSCROLL keeps it shown with nothing to scroll.
    if (info.mask & (SIF_RANGE | SIF_PAGE))
      state.needed = CanScroll(now) || (info.mask & SIF_DISABLENOSCROLL);
    changed = before != BarShown(*record, bar);
    pos = now.pos;
  }
  // A bar that comes or goes changes the client area, so the whole frame is worked out anew,
  // whatever redraw says. Otherwise drawing the one bar is enough.
  if (changed) {
    SetWindowPos(window, 0, {}, SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
  } else if (redraw && IsWindowVisible(window)) {
    HDC dc = GetWindowDC(window);
    {
      Locked lock;
      // Looked up again, because the lock was released in between.
      if (WindowRecord* record = lock.Find(window)) {
        const Layout layout = LayOut(*record);
        DrawBar(dc, *record, bar == SB_VERT ? layout.vertical : layout.horizontal, bar);
      }
    }
    ReleaseDC(dc);
  }
  return pos;
}

// An unknown window or bar gives a ScrollInfo with its default values.
ScrollInfo GetScrollInfo(HWND window, int bar) {
  ScrollInfo info;
  if (bar == SB_CTL) {
    SendMessage(window, SBM_GETSCROLLINFO, 0, reinterpret_cast<LPARAM>(&info));
    return info;
  }
  Locked lock;
  WindowRecord* record = lock.Find(window);
  return record && (bar == SB_HORZ || bar == SB_VERT) ? InfoOf(record->bars[bar]) : info;
}

// Each bar takes room from the other direction, so those that are shown would keep each other. What counts is
// the room without any.
Point FitScrollBars(HWND window, Size content, Point place) {
  Size room;
  {
    Locked lock;
    const WindowRecord* record = lock.Find(window);
    if (!record) return {};
    room = LayOut(*record).client.GetSize();
  }
  const int width = GetSystemMetrics(SM_CXVSCROLL), height = GetSystemMetrics(SM_CYHSCROLL);
  // The first line allows for a vertical bar that the content needs anyway, the second for the
  // horizontal bar just found. With room for 100 by 100, bars of 17 and content of 90 by 150, the
  // height needs a bar, 90 no longer fits into 83, and both are shown.
  const bool horizontal = content.cx > room.cx - (content.cy > room.cy ? width : 0);
  const bool vertical = content.cy > room.cy - (horizontal ? height : 0);
  if (horizontal) room.cy -= height;
  if (vertical) room.cx -= width;
  // The range includes its end, hence the 1 taken off: content of 150 with a page of 83 has 149 as
  // its maximum and scrolls to 67 at most. The result holds the positions that the bars really
  // took.
  return {SetScrollInfo(window, SB_HORZ, {.max = content.cx - 1, .page = room.cx, .pos = place.x}),
          SetScrollInfo(window, SB_VERT, {.max = content.cy - 1, .page = room.cy, .pos = place.y})};
}

}  // namespace ui
