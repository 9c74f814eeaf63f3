// Button: push buttons, check boxes, radio buttons, group boxes, and buttons that their parent draws.
// A press takes the focus first, so that a field that loses it can take over its text before the click
// arrives.
#include "ui/controls/control.h"

namespace ui {

namespace {

constexpr int kBoxSide = 13;
constexpr int kBoxGap = 5;  // between the box and its text

class Button final : public Control {
 private:
  uint32_t Type() const { return Style() & BS_TYPEMASK; }
  // BS_PUSHBUTTON is 0 and BS_DEFPUSHBUTTON 1, so the comparison takes both. A check box or radio
  // button with BS_PUSHLIKE counts too: it is painted as a push button but keeps its check state.
  bool IsPush() const { return Type() <= BS_DEFPUSHBUTTON || (Style() & BS_PUSHLIKE && !IsGroup()); }
  bool IsRadio() const { return Type() == BS_RADIOBUTTON || Type() == BS_AUTORADIOBUTTON; }
  bool IsGroup() const { return Type() == BS_GROUPBOX; }

  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    switch (message) {
      case WM_CREATE:
        // What stands in a group belongs to the parent, which also paints the ground under it.
        if (IsGroup()) SetExStyle(hwnd(), GetExStyle(hwnd()) | WS_EX_TRANSPARENT);
        break;
      case WM_NCHITTEST:
        // The mouse goes through a group box to what lies under it, or the controls inside
        // couldn't be reached.
        if (IsGroup()) return HTTRANSPARENT;
        break;
      case WM_GETDLGCODE:
        if (IsGroup()) return DLGC_STATIC;
        if (IsRadio()) return DLGC_BUTTON | DLGC_RADIOBUTTON;
        if (Type() == BS_DEFPUSHBUTTON) return DLGC_BUTTON | DLGC_DEFPUSHBUTTON;
        if (Type() == BS_PUSHBUTTON) return DLGC_BUTTON | DLGC_UNDEFPUSHBUTTON;
        return DLGC_BUTTON;
      case WM_LBUTTONDOWN:
      case WM_LBUTTONDBLCLK:
        // A double click counts as another press, so that quick clicking loses none.
        Press();
        return 0;
      case WM_MOUSEMOVE:
        if (!hot_) {
          hot_ = true;
          // One request brings one WM_MOUSELEAVE, so it is made again when the mouse comes back;
          // hot_ keeps further moves from repeating it.
          TrackMouseLeave(hwnd());
          Repaint();
        }
        // During a mouse press the button comes up when the mouse is dragged off it and goes down
        // again on return. The capture brings the moves from outside.
        if (byMouse_) SetPushed(Client().Contains(UnpackPoint(lParam)));
        return 0;
      case WM_MOUSELEAVE:
        hot_ = false;
        Repaint();
        return 0;
      case WM_LBUTTONUP:
        if (byMouse_) EndPress(Client().Contains(UnpackPoint(lParam)));
        return 0;
      case WM_CAPTURECHANGED:
        // Losing the capture in the middle of a press cancels it without a click.
        byMouse_ = false;
        SetPushed(false);
        return 0;
      case WM_KEYDOWN:
        if (wParam != VK_SPACE) break;
        // Space holds the button down and its release clicks. Repeated key messages change
        // nothing, since SetPushed ignores an equal state.
        SetPushed(true);
        return 0;
      case WM_KEYUP:
        // Without pushed_, releasing a space that went down in another window would click here.
        // While the mouse holds the button, space is left alone.
        if (wParam != VK_SPACE || !pushed_ || byMouse_) break;
        SetPushed(false);
        Click();
        return 0;
      case WM_SETFOCUS:
        Repaint();
        if (Style() & BS_NOTIFY) Notify(BN_SETFOCUS);
        return 0;
      case WM_KILLFOCUS:
        // A press by space ends without a click when the focus goes. One by mouse lasts until its
        // release or the loss of the capture.
        if (!byMouse_) SetPushed(false);
        Repaint();
        if (Style() & BS_NOTIFY) Notify(BN_KILLFOCUS);
        return 0;
      case WM_SETTEXT:
      case WM_SETFONT:
        // A group box leaves its ground to the parent, which has to wipe the former text, and only that:
        // other groups aren't painted again.
        if (IsGroup()) {
          const Rect place = GetRectInParent(hwnd());
          InvalidateRect(GetParent(hwnd()), &place);
        }
        break;
      case BM_CLICK:
        if (Enabled()) Click();
        return 0;
      case BM_GETCHECK:
        return check_;
      case BM_SETCHECK:
        SetCheck(static_cast<uint32_t>(wParam));
        return 0;
      case BM_GETSTATE:
        // The check state takes the low two bits and the flags lie above them: checked, held down
        // and focused gives 1 | 4 | 8 = 13.
        return check_ | FlagIf(pushed_, BST_PUSHED) | FlagIf(Focused(), BST_FOCUS);
      case BM_SETSTATE:
        SetPushed(wParam != 0);
        return 0;
      case BM_SETSTYLE:
        // Just the type is replaced; bits such as BS_PUSHLIKE or the alignment stay as they were.
        ModifyStyle(hwnd(), BS_TYPEMASK, wParam & BS_TYPEMASK);
        if (lParam) Repaint();
        return 0;
      case BM_GETIMAGE:
        return image_;
      case BM_SETIMAGE: {
        // The former image goes back to the caller, who still owns it.
        uint32_t former = image_;
        image_ = static_cast<uint32_t>(lParam);
        imageIsIcon_ = wParam == IMAGE_ICON;
        Repaint();
        return former;
      }
      default:
        break;
    }
    return Control::OnMessage(message, wParam, lParam);
  }

  void SetPushed(bool pushed) {
    if (pushed_ == pushed) return;
    pushed_ = pushed;
    Repaint();
  }

  void Press() {
    // SetFocus runs other windows' handlers before it returns, and this object may be gone by
    // then. The handle is kept in a local so that the check below needs no member.
    HWND self = hwnd();
    if (!Focused()) SetFocus(self);
    // Whoever lost the focus may have disabled or destroyed this button.
    if (!IsWindow(self) || !Enabled()) return;
    SetCapture(self);
    byMouse_ = true;
    SetPushed(true);
  }

  // byMouse_ is cleared before ReleaseCapture, which sends WM_CAPTURECHANGED back to this button.
  // Click comes last, because the parent's handler may destroy the button.
  void EndPress(bool inside) {
    byMouse_ = false;
    ReleaseCapture();
    SetPushed(false);
    if (inside) Click();
  }

  // The state changes before the parent is told, so a handler of BN_CLICKED that asks for
  // BM_GETCHECK gets the new value. Types without AUTO leave the change to the parent.
  void Click() {
    switch (Type()) {
      case BS_AUTOCHECKBOX:
        SetCheck(check_ ? BST_UNCHECKED : BST_CHECKED);
        break;
      case BS_AUTO3STATE:
        // Goes round from unchecked (0) to checked (1), indeterminate (2) and back to 0.
        SetCheck((check_ + 1) % 3);
        break;
      case BS_AUTORADIOBUTTON:
        CheckInGroup();
        break;
      default:
        break;
    }
    Notify(BN_CLICKED);
  }

  void SetCheck(uint32_t check) {
    // Plain push buttons have no check state, so the request is dropped.
    if (IsPush() && !(Style() & BS_PUSHLIKE)) return;
    // The tab stop goes with the check, so that Tab enters a group at its checked button. This
    // stands before the comparison, so that the style is put right even if the state stays the
    // same.
    if (IsRadio()) ModifyStyle(hwnd(), FlagIf(!check, WS_TABSTOP), FlagIf(check, WS_TABSTOP));
    if (check_ == check) return;
    check_ = check;
    Repaint();
  }

  // A group reaches from one control with WS_GROUP to the next.
  void CheckInGroup() {
    std::vector<HWND> all = ChildWindows(GetParent(hwnd()));
    auto self = std::find(all.begin(), all.end(), hwnd());
    if (self != all.end()) {
      // The group is the range from first up to, but not including, last. With four children where
      // 0 and 3 have WS_GROUP and 2 is clicked, first goes back to 0 and last stops at 3, so 0 and
      // 1 are looked at besides the button itself.
      auto first = self, last = self + 1;
      while (first != all.begin() && !(GetStyle(*first) & WS_GROUP)) --first;
      while (last != all.end() && !(GetStyle(*last) & WS_GROUP)) ++last;
      for (; first != last; ++first) {
        // The window's own answer is asked for first, because the type bits in the style mean
        // something else in other classes. Labels and the like in the group are passed over.
        if (*first == hwnd() || !(SendMessage(*first, WM_GETDLGCODE) & DLGC_RADIOBUTTON)) continue;
        if ((GetStyle(*first) & BS_TYPEMASK) == BS_AUTORADIOBUTTON)
          SendMessage(*first, BM_SETCHECK, BST_UNCHECKED);
      }
    }
    // Checked last, after the others were cleared, and also when the button wasn't found among the
    // children.
    SetCheck(BST_CHECKED);
  }

  // ---- painting

  int FrameState() const {
    return (Enabled() ? 0 : DFCS_INACTIVE) | (pushed_ ? DFCS_PUSHED : 0) | (hot_ ? DFCS_HOT : 0) |
           (check_ ? DFCS_CHECKED : 0);
  }

  // The order matters: a group box must not fill its ground, and an owner-drawn button with
  // BS_PUSHLIKE would pass for a push button if IsPush were asked first.
  void Paint(Canvas& canvas, const Rect&) override {
    const Rect box = Client();
    if (IsGroup()) return PaintGroup(canvas, box);
    FillBackground(canvas, box, WM_CTLCOLORBTN);
    if (Type() == BS_OWNERDRAW) return AskParent(canvas, box);
    if (IsPush()) return PaintPush(canvas, box);
    PaintBox(canvas, box);
  }

  void AskParent(Canvas& canvas, const Rect& box) {
    // The item lives on the stack, which is enough because SendMessage returns after the parent
    // has drawn.
    DrawItem item{.type = ODT_BUTTON,
                  .id = GetDlgCtrlID(hwnd()),
                  .item = 0,
                  .state = FlagIf(pushed_, ODS_SELECTED) | FlagIf(Focused(), ODS_FOCUS) |
                           FlagIf(!Enabled(), ODS_DISABLED),
                  .hwnd = hwnd(),
                  .dc = canvas,
                  .rect = box};
    SendMessage(GetParent(hwnd()), WM_DRAWITEM, static_cast<WPARAM>(item.id),
                reinterpret_cast<LPARAM>(&item));
  }

  // The arguments are the alignment to use where the style names none. With several lines the
  // vertical one has no effect here, and DrawLabel centres the block.
  uint32_t TextFlags(uint32_t across, uint32_t down) const {
    uint32_t style = Style(), flags = 0;
    // BS_CENTER is BS_LEFT and BS_RIGHT together, so it also serves as the mask for both;
    // BS_VCENTER does the same for BS_TOP and BS_BOTTOM.
    if (uint32_t wanted = style & BS_CENTER) across = wanted;
    if (uint32_t wanted = style & BS_VCENTER) down = wanted;
    if (across == BS_CENTER) flags |= DT_CENTER;
    if (across == BS_RIGHT) flags |= DT_RIGHT;
    if (!(style & BS_MULTILINE)) {
      flags |= DT_SINGLELINE | (down == BS_TOP ? DT_TOP : down == BS_BOTTOM ? DT_BOTTOM : DT_VCENTER);
    } else {
      flags |= DT_WORDBREAK;
    }
    return flags;
  }

  // Several lines are centred as a whole.
  Rect DrawLabel(Canvas& canvas, Rect room, uint32_t flags) {
    std::u16string text = GetWindowText(hwnd());
    Rect fitted = room;
    // DT_CALCRECT only measures. From the result comes place, the rectangle that the text will
    // cover, which PaintBox uses for the focus frame.
    int height = DrawText(canvas, text, fitted, flags | DT_CALCRECT);
    Rect place = Rect::At(room.TopLeft(), {fitted.Width(), height});
    // Text 26 high in a room of 40 moves down by (40 - 26) / 2 = 7.
    if (!(flags & DT_SINGLELINE) || flags & DT_VCENTER) place = place.Offset(0, (room.Height() - height) / 2);
    if (flags & DT_CENTER) place = place.Offset((room.Width() - place.Width()) / 2, 0);
    if (flags & DT_RIGHT) place = place.Offset(room.Width() - place.Width(), 0);
    // DrawText centres vertically for single lines only, so for several the room itself has to
    // start lower.
    if (!(flags & DT_SINGLELINE)) room.top = place.top;
    canvas.TextColor(TextColorOf(canvas)).Text(text, room, flags);
    return place;
  }

  void PaintPush(Canvas& canvas, const Rect& box) {
    Rect frame = box;
    int state = DFCS_BUTTONPUSH | FrameState() | (Type() == BS_DEFPUSHBUTTON ? DFCS_DEFAULT : 0) |
                (Style() & BS_FLAT ? DFCS_FLAT : 0);
    DrawFrameControl(canvas, frame, DFC_BUTTON, state);
    Rect room = box.Deflate(3);
    // An image stands alone in the middle if the style asks for it or there is no text. Otherwise
    // it goes to the left and the label gets the rest.
    if (image_ && (Style() & (BS_ICON | BS_BITMAP) || GetWindowText(hwnd()).empty())) {
      Size size = imageIsIcon_ ? GetIconSize(image_) : GetBitmapSize(image_);
      DrawImage(canvas, {box.left + (box.Width() - size.cx) / 2, box.top + (box.Height() - size.cy) / 2});
    } else {
      if (image_) {
        Size size = imageIsIcon_ ? GetIconSize(image_) : GetBitmapSize(image_);
        DrawImage(canvas, {room.left + 2, room.top + (room.Height() - size.cy) / 2});
        // An image 16 wide takes 20 from the room: 2 before it and 2 after it.
        room.left += size.cx + 4;
      }
      DrawLabel(canvas, room, TextFlags(BS_CENTER, BS_VCENTER));
    }
    if (Focused() && box.Width() > 12 && box.Height() > 12) DrawFocusRect(canvas, box.Deflate(3));
  }

  void DrawImage(Canvas& canvas, Point at) {
    int flags = Enabled() ? DP_NORMAL : DP_DISABLED;
    if (imageIsIcon_) {
      DrawIcon(canvas, at, image_, flags);
    } else {
      DrawPicture(canvas, at, image_, {}, kNoColor, flags);
    }
  }

  void PaintBox(Canvas& canvas, const Rect& box) {
    // In a button 100 wide the box covers 0 to 13 and the text starts at 18. With BS_LEFTTEXT the
    // box covers 87 to 100 and the text ends at 82.
    bool boxRight = Style() & BS_LEFTTEXT;
    Rect sign{boxRight ? box.right - kBoxSide : box.left, box.top, boxRight ? box.right : box.left + kBoxSide,
              box.bottom};
    Rect room = box;
    (boxRight ? room.right : room.left) += boxRight ? -(kBoxSide + kBoxGap) : kBoxSide + kBoxGap;
    Rect label = DrawLabel(canvas, room, TextFlags(BS_LEFT, BS_VCENTER));
    // Beside several lines the box stands at the first one.
    if (Style() & BS_MULTILINE && label.Height() > 2 * kBoxSide) {
      sign.top = label.top;
      sign.bottom = sign.top + kBoxSide;
    }
    int kind = IsRadio()                     ? DFCS_BUTTONRADIO
               : check_ == BST_INDETERMINATE ? DFCS_BUTTON3STATE
                                             : DFCS_BUTTONCHECK;
    DrawFrameControl(canvas, sign, DFC_BUTTON, kind | FrameState());
    if (Focused() && label.Width() > 0) DrawFocusRect(canvas, label.Inflate(2, 0).Intersect(box));
  }

  void PaintGroup(Canvas& canvas, const Rect& box) {
    constexpr int kTextLeft = 8, kAround = 3;
    // Sent for the colours that the parent sets in the canvas. The returned brush isn't used, as
    // the ground is the parent's.
    SendMessage(GetParent(hwnd()), WM_CTLCOLORSTATIC, canvas, hwnd());
    std::u16string text = GetWindowText(hwnd());
    int height = GetTextMetrics(Font()).height;
    int width = text.empty() ? 0 : MeasureText(Font(), ParsePrefix(text).text).cx;
    // The upper edge runs through the middle of the text line: with a height of 16 it lies 8 below
    // the top.
    Rect frame{box.left, box.top + height / 2, box.right, box.bottom};
    {
      // The line is left out around the text: a text 40 wide leaves a gap from 5 to 51. The text
      // is then drawn into that gap, so the exclusion must not outlast this block.
      Canvas line(static_cast<HDC>(canvas));
      if (width)
        ExcludeClipRect(line, {box.left + kTextLeft - kAround, box.top,
                               box.left + kTextLeft + width + kAround, box.top + height});
      line.Frame(frame, Rgb(210, 212, 214));
    }
    canvas.TextColor(TextColorOf(canvas))
        .Text(text, {box.left + kTextLeft, box.top, box.right - 2, box.top + height}, DT_SINGLELINE);
  }

  uint32_t check_ = BST_UNCHECKED;
  bool pushed_ = false;
  // A mouse press is under way and this button took the capture for it.
  bool byMouse_ = false;
  bool hot_ = false;
  uint32_t image_ = 0;  // its owner's
  bool imageIsIcon_ = false;
};

const ControlClass<Button> kRegistered(u"Button");

}  // namespace

}  // namespace ui
