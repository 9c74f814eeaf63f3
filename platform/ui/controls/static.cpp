// Static: labels, frames, pictures. It lets the mouse through, unless it reports clicks (SS_NOTIFY) or
// somebody has attached a handler or built on it.
#include "ui/controls/control.h"

namespace ui {

namespace {

// The style's type decides what is drawn. Paint goes through the types twice: filled rectangles
// and owner-drawn controls are done before the background, which they don't need; frames, lines,
// pictures and text are drawn upon it.
class Static final : public Control {
 private:
  // The type is a number within the style, not a set of flags: compare it with ==, don't test it
  // with &.
  uint32_t Type() const { return Style() & SS_TYPEMASK; }

  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    switch (message) {
      case WM_NCHITTEST:
        // The one handler is the control's own; a second one means that somebody wants its
        // messages.
        if (!(Style() & SS_NOTIFY) && GetHandlers(hwnd()).size() == 1) return HTTRANSPARENT;
        break;
      case WM_GETDLGCODE:
        return DLGC_STATIC;
      case WM_LBUTTONDOWN:
      case WM_LBUTTONDBLCLK:
        if (Style() & SS_NOTIFY) Notify(message == WM_LBUTTONDOWN ? STN_CLICKED : STN_DBLCLK);
        break;
      case STM_SETICON:
        return SetImage(static_cast<uint32_t>(wParam));
      // wParam, the kind of picture, is not looked at: the style tells whether the number is an
      // icon or a bitmap.
      case STM_SETIMAGE:
        return SetImage(static_cast<uint32_t>(lParam));
      case STM_GETICON:
      case STM_GETIMAGE:
        return image_;
      default:
        break;
    }
    return Control::OnMessage(message, wParam, lParam);
  }

  // Answers the former picture and frees neither, as they belong to their owner. A picture without
  // width leaves the window's size alone.
  LRESULT SetImage(uint32_t image) {
    uint32_t former = image_;
    image_ = image;
    Size size = ImageSize();
    if (!(Style() & SS_CENTERIMAGE) && size.cx > 0) {
      // The window takes the picture's size.
      Rect frame = GetRectInParent(hwnd());
      // What the window has around its client area is added again: 104 pixels outside and 100
      // inside make 4, so a picture 32 wide gives a window of 36.
      Size border{frame.Width() - Client().Width(), frame.Height() - Client().Height()};
      MoveWindow(hwnd(), Rect::At(frame.TopLeft(), {size.cx + border.cx, size.cy + border.cy}));
    }
    Repaint();
    return former;
  }

  Size ImageSize() const { return Type() == SS_ICON ? GetIconSize(image_) : GetBitmapSize(image_); }

  void Paint(Canvas& canvas, const Rect&) override {
    const Rect box = Client();
    const uint32_t type = Type();
    switch (type) {
      case SS_BLACKRECT:
      case SS_GRAYRECT:
      case SS_WHITERECT:
        return canvas.Fill(box, GetSysColor(type == SS_BLACKRECT  ? COLOR_WINDOWFRAME
                                            : type == SS_GRAYRECT ? COLOR_BTNSHADOW
                                                                  : COLOR_WINDOW));
      case SS_OWNERDRAW: {
        // The parent may set colours in the canvas before it is asked to draw. Both messages are
        // sent, not posted, so item can live on the stack.
        SendMessage(GetParent(hwnd()), WM_CTLCOLORSTATIC, canvas, hwnd());
        canvas.Font(Font());
        DrawItem item{.type = ODT_STATIC,
                      .id = GetDlgCtrlID(hwnd()),
                      .item = 0,
                      .state = FlagIf(!Enabled(), ODS_DISABLED),
                      .hwnd = hwnd(),
                      .dc = canvas,
                      .rect = box};
        SendMessage(GetParent(hwnd()), WM_DRAWITEM, static_cast<WPARAM>(item.id),
                    reinterpret_cast<LPARAM>(&item));
        return;
      }
      default:
        break;
    }
    FillBackground(canvas, box, WM_CTLCOLORSTATIC);
    switch (type) {
      case SS_BLACKFRAME:
      case SS_GRAYFRAME:
      case SS_WHITEFRAME:
        return canvas.Frame(box, GetSysColor(type == SS_BLACKFRAME  ? COLOR_WINDOWFRAME
                                             : type == SS_GRAYFRAME ? COLOR_BTNSHADOW
                                                                    : COLOR_WINDOW));
      case SS_ETCHEDHORZ:
        return canvas.Fill({box.left, box.top, box.right, box.top + 1}, GetSysColor(COLOR_CONTROLBORDER));
      case SS_ETCHEDVERT:
        return canvas.Fill({box.left, box.top, box.left + 1, box.bottom}, GetSysColor(COLOR_CONTROLBORDER));
      case SS_ETCHEDFRAME:
        return canvas.Frame(box, GetSysColor(COLOR_CONTROLBORDER));
      case SS_ICON:
      case SS_BITMAP: {
        Size size = ImageSize();
        // A box of 100 and a picture of 32 give 34 at the left. A picture larger than the box
        // starts at a negative offset and loses as much on both sides.
        Point at = Style() & SS_CENTERIMAGE ? Point{(box.Width() - size.cx) / 2, (box.Height() - size.cy) / 2}
                                            : Point{};
        int flags = Enabled() ? DP_NORMAL : DP_DISABLED;
        if (type == SS_ICON) {
          DrawIcon(canvas, at, image_, flags);
        } else {
          DrawPicture(canvas, at, image_, {}, kNoColor, flags);
        }
        return;
      }
      default:
        return PaintText(canvas, box, type);
    }
  }

  void PaintText(Canvas& canvas, const Rect& box, uint32_t type) {
    uint32_t flags = DT_EXPANDTABS;
    if (type == SS_CENTER) flags |= DT_CENTER;
    if (type == SS_RIGHT) flags |= DT_RIGHT;
    if (Style() & SS_CENTERIMAGE || type == SS_SIMPLE) {
      // For text, SS_CENTERIMAGE means the middle of the height, and DT_VCENTER works only
      // together with DT_SINGLELINE.
      flags |= DT_SINGLELINE | (Style() & SS_CENTERIMAGE ? DT_VCENTER : DT_TOP);
    } else if (type != SS_LEFTNOWORDWRAP) {
      flags |= DT_WORDBREAK;
    }
    if (Style() & SS_NOPREFIX) flags |= DT_NOPREFIX;
    if (Style() & SS_EDITCONTROL) flags |= DT_EDITCONTROL;
    // Must come after the choice above: a left-aligned label has got DT_WORDBREAK there, which
    // would contradict the single line that the ellipsis needs.
    if (Style() & SS_ENDELLIPSIS) flags = (flags & ~uint32_t{DT_WORDBREAK}) | DT_SINGLELINE | DT_END_ELLIPSIS;
    canvas.Font(Font()).TextColor(TextColorOf(canvas));
    canvas.Text(GetWindowText(hwnd()), box, flags);
  }

  uint32_t image_ = 0;  // an icon or a bitmap, its owner's
};

const ControlClass<Static> kRegistered(u"Static");

}  // namespace

}  // namespace ui
