// Scroll bar as a control of its own: it tells its parent what the user does and leaves the position to it.
#include "ui/controls/control.h"
#include "ui/windows/scroll_bar.h"

namespace ui {

namespace {

// Turns keys and the mouse into WM_HSCROLL or WM_VSCROLL for the parent. Here info_.pos changes
// only through SBM_SETPOS and SBM_SETSCROLLINFO, so a dragged thumb falls back on release unless
// the parent sets the new position.
class ScrollBar final : public Control {
  bool Vertical() const { return Style() & SBS_VERT; }

  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    switch (message) {
      case WM_LBUTTONDOWN:
      case WM_LBUTTONDBLCLK:
        if (Style() & WS_TABSTOP) SetFocus(hwnd());
        // SetFocus sends messages, and a handler may destroy the window, so hwnd() is asked again
        // after it. The point goes to screen coordinates, in which Track also gives the bar.
        if (hwnd()) Track(ClientToScreen(hwnd(), UnpackPoint(lParam)));
        return 0;
      case WM_SETFOCUS:
      case WM_KILLFOCUS:
        Repaint();
        return 0;
      case WM_GETDLGCODE:
        // Otherwise a dialog would use the arrow keys to move the focus.
        return DLGC_WANTARROWS;
      case WM_KEYDOWN:
        if (PressKey(static_cast<UINT>(wParam))) return 0;
        break;
      case SBM_SETPOS: {
        int32_t former = info_.pos;
        ChangeScrollInfo(info_, {.mask = SIF_POS, .pos = static_cast<int32_t>(wParam)});
        Repaint();
        return former;
      }
      case SBM_GETPOS:
        return info_.pos;
      case SBM_SETSCROLLINFO:
        ChangeScrollInfo(info_, *reinterpret_cast<const ScrollInfo*>(lParam));
        if (wParam) Repaint();
        return info_.pos;
      case SBM_GETSCROLLINFO:
        *reinterpret_cast<ScrollInfo*>(lParam) = info_;
        return 1;
      default:
        break;
    }
    return Control::OnMessage(message, wParam, lParam);
  }

  void Paint(Canvas& canvas, const Rect&) override {
    ScrollInfo shown = info_;
    // Only the copy gets the dragged position; info_.pos stays what the parent has set.
    if (pressed_ == ScrollPart::kThumb) shown.pos = info_.trackPos;
    DrawScrollBar(canvas, Client(), Vertical(), shown, Enabled(), pressed_);
  }

  void Tell(UINT code, int32_t position) {
    SendMessage(GetParent(hwnd()), Vertical() ? WM_VSCROLL : WM_HSCROLL,
                MakeLong(static_cast<int>(code), position), hwnd());
  }

  // Both pairs of arrow keys work in either direction of the bar. False lets the key go on to
  // Control.
  bool PressKey(UINT key) {
    switch (key) {
      case VK_UP:
      case VK_LEFT:
        Tell(SB_LINEUP, 0);
        return true;
      case VK_DOWN:
      case VK_RIGHT:
        Tell(SB_LINEDOWN, 0);
        return true;
      case VK_PRIOR:
        Tell(SB_PAGEUP, 0);
        return true;
      case VK_NEXT:
        Tell(SB_PAGEDOWN, 0);
        return true;
      case VK_HOME:
        Tell(SB_TOP, 0);
        return true;
      case VK_END:
        Tell(SB_BOTTOM, 0);
        return true;
      default:
        return false;
    }
  }

  void Track(Point press) {
    // The window may be gone before the button is released.
    auto self = [window = hwnd()] { return FindHandler<ScrollBar>(window); };
    ScrollTracking tracking{.bar = ClientToScreen(hwnd(), Client()), .vertical = Vertical()};
    // The callbacks look the control up at each call and don't hold its address. Once it is gone,
    // they answer an empty ScrollInfo or do nothing.
    tracking.info = [=] { return self() ? self()->info_ : ScrollInfo(); };
    tracking.scroll = [=](UINT code, int32_t position) {
      if (self()) self()->Tell(code, position);
    };
    tracking.show = [=](ScrollPart pressed, int32_t trackPos) {
      if (!self()) return;
      self()->pressed_ = pressed;
      self()->info_.trackPos = trackPos;
      self()->Repaint();
    };
    TrackScrollBar(std::move(tracking), press);
  }

  ScrollInfo info_;
  // Set by the tracking's show callback, for Paint.
  ScrollPart pressed_ = ScrollPart::kNone;
};

const ControlClass<ScrollBar> kRegistered(u"ScrollBar");

}  // namespace

}  // namespace ui
