/*
 * Joins a field, an optional edit inside it and a top-level list into one control. Keys come to
 * PressKey from the field or, by way of FieldKeys, from the edit; it opens and closes the list or
 * moves its current row. Drop keeps the row in before_, and Close either reports the new row
 * through Take or puts the old one back. Notifications run the parent's code, which may destroy
 * the combo box, so Drop, Close and Take ask IsWindow before they go on.
 */
#include "ui/controls/combo_box.h"

#include "ui/controls/list_box.h"

namespace ui {

namespace {

constexpr int kButtonWidth = 18;
constexpr int kEditId = 1001;
constexpr int kDefaultRows = 10;  // where the window's height leaves no room for a list

class ComboBox;

// Turns the mouse input of the list into calls of Close on its combo box. The using lines open
// these methods of ListBox to ComboBox.
class DropList final : public ListBox {
 public:
  explicit DropList(ComboBox& combo) : combo_(combo) {}
  using ListBox::BeginWord;
  using ListBox::FindTyped;
  using ListBox::PressKey;

 private:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
  void Report(uint32_t code) override;
  HWND ColorParent() const override;

  ComboBox& combo_;
};

// Stands before the edit field and takes the keys that belong to the list.
class FieldKeys final : public Window {
 public:
  explicit FieldKeys(ComboBox& combo) : combo_(combo) {}

 private:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
  ComboBox& combo_;
};

class ComboBox final : public Control {
 public:
  // Both helpers refer back to this object and are its members, so they go when it goes.
  ComboBox() : list_(*this), keys_(*this) {}

  HWND List() const { return list_.hwnd(); }
  HWND Edit() const { return edit_; }
  bool Dropped() const { return dropped_; }
  bool OverField(Point screen) const { return ClientToScreen(hwnd(), Client()).Contains(screen); }

  void Close(bool take) {
    if (!dropped_) return;
    // Cleared before the capture is released: the WM_CAPTURECHANGED that follows asks Dropped and
    // would otherwise close the list again, without taking the row.
    dropped_ = false;
    if (GetCapture() == List()) ReleaseCapture();
    ShowWindow(List(), SW_HIDE);
    if (!take) list_.SetCurrent(before_);  // forms may ask for the row now
    Repaint();
    HWND self = hwnd();
    Notify(CBN_CLOSEUP);
    if (!IsWindow(self)) return;
    take ? Take() : Notify(CBN_SELENDCANCEL);
  }

  // True: the key was for the list.
  bool PressKey(UINT key, bool alt) {
    // F4 and Alt with an arrow toggle the list. Closing it this way takes the row over, as Enter
    // does.
    if (key == VK_F4 || (alt && (key == VK_DOWN || key == VK_UP))) {
      if (dropped_) {
        Close(true);
      } else {
        Drop();
      }
      return true;
    }
    if (dropped_ && (key == VK_RETURN || key == VK_ESCAPE || key == VK_TAB)) {
      HWND self = hwnd();
      Close(key != VK_ESCAPE);
      // The form may show other fields for the choice: only now it can tell which is next.
      if (key == VK_TAB && IsWindow(self) && (GetFocus() == self || IsChild(self, GetFocus())))
        PostMessage(GetFocus(), WM_KEYDOWN, VK_TAB);
      return true;
    }
    bool forList = key == VK_UP || key == VK_DOWN || key == VK_PRIOR || key == VK_NEXT;
    // With an edit field these four keys move the caret in the text, so they belong to the list
    // only without one.
    if (!edit_) forList |= key == VK_HOME || key == VK_END || key == VK_LEFT || key == VK_RIGHT;
    if (!forList) return false;
    int former = list_.Current();
    list_.PressKey(key == VK_LEFT ? VK_UP : key == VK_RIGHT ? VK_DOWN : key);
    // With the list closed, moving to another row is already the choice and is reported at once.
    // With the list down it waits for Close.
    if (!dropped_ && list_.Current() != former) Take(former);
    return true;
  }

 private:
  // A font 16 high gives a field of 24.
  int FieldHeight() const { return GetTextMetrics(Font()).height + 8; }

  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    switch (message) {
      case WM_CREATE:
        return Create(*reinterpret_cast<const CreateParams*>(lParam));
      case WM_SIZE:
        LayOut();
        return 0;
      case WM_DESTROY:
        Close(false);
        break;
      case WM_SETFONT: {
        LRESULT result = Control::OnMessage(message, wParam, lParam);
        if (edit_) SendMessage(edit_, WM_SETFONT, wParam, lParam);
        // The list gets 0 for lParam, so it isn't asked to repaint. LayOut follows because the
        // field's height depends on the font.
        SendMessage(List(), WM_SETFONT, wParam, 0);
        LayOut();
        return result;
      }
      case WM_ENABLE:
        if (edit_) EnableWindow(edit_, wParam != 0);
        if (!wParam) Close(false);
        break;
      case WM_SETTEXT:
        if (!edit_) return CB_ERR;
        return SendMessage(edit_, message, wParam, lParam);
      case WM_GETTEXT:
      case WM_GETTEXTLENGTH:
        if (edit_) return SendMessage(edit_, message, wParam, lParam);
        return ReadText(wParam, lParam);
      case WM_GETDLGCODE: {
        auto* msg = reinterpret_cast<const Msg*>(lParam);
        // lParam may be null when no particular key is asked about. While the list is down, Enter,
        // Escape and Tab are claimed, or the dialog would press its default button, cancel or move
        // on instead of closing the list.
        bool closes = dropped_ && msg && msg->message == WM_KEYDOWN &&
                      (msg->wParam == VK_RETURN || msg->wParam == VK_ESCAPE || msg->wParam == VK_TAB);
        return DLGC_WANTARROWS | DLGC_WANTCHARS | FlagIf(closes, DLGC_WANTALLKEYS);
      }
      case WM_SETFOCUS:
        if (edit_) {
          // The edit takes the focus in place of the combo box, and its EN_SETFOCUS then leads to
          // CBN_SETFOCUS in EditNotice.
          SetFocus(edit_);
          SendMessage(edit_, EM_SETSEL, 0, -1);
        } else {
          Repaint();
          list_.BeginWord();
          Notify(CBN_SETFOCUS);
        }
        return 0;
      case WM_KILLFOCUS:
        // With an edit field the focus has usually just gone on to it, so its EN_KILLFOCUS is what
        // counts.
        if (!edit_) LoseFocus();
        return 0;
      case WM_COMMAND:
        // A command from a menu has an lParam of 0, which would equal edit_ where there is no edit
        // field.
        if (static_cast<HWND>(lParam) == edit_ && edit_)
          return EditNotice(static_cast<uint32_t>(HighWord(wParam)));
        break;
      case WM_CTLCOLOREDIT:
      case WM_CTLCOLORSTATIC:
        // The parent of the combo box colours the edit as if it were its own child.
        return SendMessage(GetParent(hwnd()), message, wParam, lParam);
      case WM_LBUTTONDOWN:
      case WM_LBUTTONDBLCLK:
        Press(UnpackPoint(lParam));
        return 0;
      case WM_MOUSEMOVE:
        if (!hot_) {
          hot_ = true;
          TrackMouseLeave(hwnd());
          Repaint();
        }
        return 0;
      case WM_MOUSELEAVE:
        hot_ = false;
        Repaint();
        return 0;
      case WM_KEYDOWN:
      case WM_SYSKEYDOWN:
        if (PressKey(static_cast<UINT>(wParam), message == WM_SYSKEYDOWN)) return 0;
        break;
      case WM_CHAR: {
        int former = list_.Current();
        list_.FindTyped(static_cast<char16_t>(wParam));
        if (!dropped_ && list_.Current() != former) Take(former);
        return 0;
      }
      default:
        return ComboMessage(message, wParam, lParam);
    }
    return Control::OnMessage(message, wParam, lParam);
  }

  LRESULT Create(const CreateParams& params) {
    ModifyStyle(hwnd(), WS_VSCROLL | WS_HSCROLL, 0);  // these are meant for the list
    uint32_t style =
        WS_POPUP | WS_BORDER | WS_VSCROLL | LBS_NOTIFY | FlagIf(params.style & CBS_SORT, LBS_SORT);
    // Without an owner: the form may move on from the window that it was created in.
    if (!list_.Create(
            {.style = style, .exStyle = WS_EX_TOOLWINDOW | WS_EX_TOPMOST, .parent = 0, .classStyle = 0})) {
      return -1;
    }
    // CBS_DROPDOWNLIST is 3 and CBS_DROPDOWN is 2, so the whole value has to match: testing for
    // any common bit would take a field for typing as a plain list.
    if ((params.style & CBS_DROPDOWNLIST) != CBS_DROPDOWNLIST) {
      edit_ = CreateWindow(
          {.base = u"Edit",
           .text = params.text,
           .style = WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL | FlagIf(params.style & WS_DISABLED, WS_DISABLED),
           .parent = hwnd(),
           .id = kEditId});
      keys_.Attach(edit_);
    }
    return 0;
  }

  // A window created 200 high with a field of 24 leaves 176 in dropHeight_. MoveWindow then
  // shrinks it to 24, and the WM_SIZE from that comes back with equal heights and places the edit.
  // A window lower than the field keeps the former dropHeight_.
  void LayOut() {
    Rect frame = GetRectInParent(hwnd());
    int height = FieldHeight();
    if (frame.Height() != height) {
      if (frame.Height() > height) dropHeight_ = frame.Height() - height;
      MoveWindow(hwnd(), Rect::At(frame.TopLeft(), {frame.Width(), height}));  // comes back here
      return;
    }
    if (edit_) MoveWindow(edit_, {2, 2, std::max(2, frame.Width() - kButtonWidth), height - 2});
  }

  // Without a buffer this gives the length. room counts the closing zero: a text of 6 characters
  // with a room of 5 is cut to 4, and 4 is returned. Without a current row the text is empty.
  LRESULT ReadText(WPARAM room, LPARAM out) const {
    std::u16string text = list_.Current() < 0 ? u"" : list_.Items()[list_.Current()].text;
    if (!out) return static_cast<LRESULT>(text.size());
    if (room == 0) return 0;
    text.resize(std::min(text.size(), static_cast<std::size_t>(room) - 1));
    text.copy(reinterpret_cast<char16_t*>(out), text.size());
    reinterpret_cast<char16_t*>(out)[text.size()] = 0;
    return static_cast<LRESULT>(text.size());
  }

  // ---- the list

  void Drop() {
    if (dropped_ || !Enabled()) return;
    HWND self = hwnd();
    Notify(CBN_DROPDOWN);  // a handler may fill the list now
    // The handler may have destroyed or disabled the combo box.
    if (!IsWindow(self) || !Enabled()) return;
    Rect field = GetWindowRect(self);
    int row = list_.ItemHeight();
    // With rows 16 high and a dropHeight_ of 176 there is room for 11. Four entries then make a
    // list of 4 * 16 + 2 = 66, where the 2 is for the border; an empty list still shows one row.
    int rows = dropHeight_ >= 3 * row ? dropHeight_ / row : kDefaultRows;
    int height = std::clamp(list_.Count(), 1, rows) * row + 2;
    Rect area = GetWorkArea();
    int width = std::min(std::max(field.Width(), droppedWidth_), area.Width());
    Rect place = Rect::At({field.left, field.bottom}, {width, height});
    // The list opens upwards if it doesn't fit below but does above. If it fits neither way, it
    // stays below.
    if (place.bottom > area.bottom && field.top - height >= area.top)
      place = place.Offset(0, field.top - height - place.top);
    place = place.Offset(std::min(0, area.right - place.right), 0);
    // Read after CBN_DROPDOWN, because a handler that fills the list may change the current row.
    before_ = list_.Current();
    dropped_ = true;
    // The list is shown without being activated, so the focus stays in the field and the keys go
    // on arriving there.
    SetWindowPos(List(), HWND_TOPMOST, place, SWP_NOACTIVATE | SWP_SHOWWINDOW);
    list_.ListMessage(LB_SETTOPINDEX, 0, 0);
    list_.ScrollToCurrent();
    SetCapture(List());
    Repaint();
  }

  void Take() { Take(before_); }
  // CBN_SELENDOK comes for a confirmed row even if it is the former one; CBN_SELCHANGE only for a
  // different row.
  void Take(int former) {
    ShowCurrent();
    HWND self = hwnd();
    Notify(CBN_SELENDOK);
    if (IsWindow(self) && list_.Current() != former) Notify(CBN_SELCHANGE);
  }

  void ShowCurrent() {
    if (edit_ && list_.Current() >= 0) {
      // SetWindowText makes the edit send EN_UPDATE and EN_CHANGE before it returns. Without
      // quiet_ they would be passed on as typing and the list searched again.
      quiet_ = true;
      SetWindowText(edit_, list_.Items()[list_.Current()].text);
      quiet_ = false;
      // The whole text is selected if the focus is here, ready to be typed over; otherwise the
      // selection is emptied at the start.
      SendMessage(edit_, EM_SETSEL, 0, Focused() || GetFocus() == edit_ ? -1 : 0);
    }
    Repaint();
  }

  void LoseFocus() {
    // Leaving by Tab takes the row over, as PressKey does; leaving in another way puts the former
    // one back.
    Close(IsKeyDown(VK_TAB));
    Repaint();
    Notify(CBN_KILLFOCUS);
  }

  LRESULT EditNotice(uint32_t code) {
    switch (code) {
      case EN_SETFOCUS:
        Repaint();
        Notify(CBN_SETFOCUS);
        break;
      case EN_KILLFOCUS:
        LoseFocus();
        break;
      case EN_UPDATE:
        if (!quiet_) Notify(CBN_EDITUPDATE);
        break;
      case EN_CHANGE:
        if (quiet_) break;
        // The current row follows the typed text, so the list opens at the entry that it names.
        list_.SetCurrent(list_.Find(GetWindowText(edit_), -1, true));
        Notify(CBN_EDITCHANGE);
        break;
      default:
        break;
    }
    return 0;
  }

  void Press(Point at) {
    HWND self = hwnd();
    const auto focused = [&] { return GetFocus() == self || (edit_ && GetFocus() == edit_); };
    if (!focused()) SetFocus(self);
    if (!IsWindow(self) || !Enabled() || !focused()) return;  // the form may need the user elsewhere
    // With an edit field only the button drops the list: in a field 100 wide, from x = 82 on.
    if (!edit_ || at.x >= Client().right - kButtonWidth) Drop();
  }

  // ---- painting

  void Paint(Canvas& canvas, const Rect&) override {
    const Rect box = Client();
    const bool focused = Focused() || (edit_ && GetFocus() == edit_);
    // The parent sets its colours in the canvas, and GetBkColor reads the ground from there; the
    // returned brush isn't used.
    SendMessage(GetParent(hwnd()), WM_CTLCOLOREDIT, canvas, hwnd());
    canvas.Fill(box, Enabled() ? GetBkColor(canvas) : GetSysColor(COLOR_DISABLEDFILL));
    DrawBoxBorder(canvas, box, focused || (hot_ && Enabled()), Enabled());
    Rect button{box.right - kButtonWidth, box.top + 1, box.right - 1, box.bottom - 1};
    DrawFrameControl(canvas, button, DFC_SCROLL,
                     DFCS_SCROLLCOMBOBOX | (Enabled() ? 0 : DFCS_INACTIVE) | (dropped_ ? DFCS_PUSHED : 0) |
                         (hot_ && edit_ && Enabled() ? DFCS_HOT : 0));
    if (edit_) return;
    std::u16string text = GetWindowText(hwnd());
    Rect room{box.left + 4, box.top + 2, button.left - 1, box.bottom - 2};
    canvas.Font(Font())
        .TextColor(TextColorOf(canvas))
        .Text(text, room, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    if (focused && !dropped_) DrawFocusRect(canvas, {box.left + 2, box.top + 2, button.left, box.bottom - 2});
  }

  // ---- CB_... messages; those of the list go on to it

  LRESULT ComboMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // These differ from the list's messages in their number only, so their parameters and results
    // pass unchanged.
    static constexpr std::pair<uint32_t, uint32_t> kForList[] = {
        {CB_GETCOUNT, LB_GETCOUNT},        {CB_GETCURSEL, LB_GETCURSEL},
        {CB_GETLBTEXT, LB_GETTEXT},        {CB_GETLBTEXTLEN, LB_GETTEXTLEN},
        {CB_FINDSTRING, LB_FINDSTRING},    {CB_FINDSTRINGEXACT, LB_FINDSTRINGEXACT},
        {CB_GETITEMDATA, LB_GETITEMDATA},  {CB_SETITEMDATA, LB_SETITEMDATA},
        {CB_ADDSTRING, LB_ADDSTRING},      {CB_INSERTSTRING, LB_INSERTSTRING},
        {CB_DELETESTRING, LB_DELETESTRING}};
    for (auto [mine, its] : kForList) {
      if (message != mine) continue;
      // Deleting an entry, for example, may change the current row, which the field shows.
      int former = list_.Current();
      LRESULT result = list_.ListMessage(its, wParam, lParam);
      if (list_.Current() != former) Repaint();
      return result;
    }
    switch (message) {
      case CB_SETCURSEL:
        // A row set by the program is shown but not reported: no CBN_SELCHANGE is sent.
        list_.SetCurrent(static_cast<int>(wParam));
        if (list_.Current() < 0 && edit_) ClearText();
        ShowCurrent();
        return list_.Current();
      case CB_SELECTSTRING: {
        LRESULT found = list_.ListMessage(LB_SELECTSTRING, wParam, lParam);
        if (found >= 0) ShowCurrent();
        return found;
      }
      case CB_RESETCONTENT:
        list_.ListMessage(LB_RESETCONTENT, 0, 0);
        if (edit_) ClearText();
        Repaint();
        return 0;
      case CB_SHOWDROPDOWN:
        if (wParam) {
          Drop();
        } else {
          Close(true);
        }
        return 1;
      case CB_GETDROPPEDSTATE:
        return dropped_;
      case CB_GETDROPPEDWIDTH:
        return std::max(droppedWidth_, GetWindowRect(hwnd()).Width());
      case CB_SETDROPPEDWIDTH:
        droppedWidth_ = static_cast<int>(wParam);
        return droppedWidth_;
      case CB_GETITEMHEIGHT:  // wParam -1: of the field
        return static_cast<int32_t>(wParam) == -1 ? FieldHeight() - 6 : list_.ItemHeight();
      case CB_SETITEMHEIGHT:
        // The field's height follows from its font, so a request to set it is answered with 0 and
        // changes nothing.
        return static_cast<int32_t>(wParam) == -1 ? 0 : list_.ListMessage(LB_SETITEMHEIGHT, 0, lParam);
      case CB_LIMITTEXT:
        return SendMessage(edit_, EM_LIMITTEXT, wParam);
      case CB_GETEDITSEL:
        return edit_ ? SendMessage(edit_, EM_GETSEL, wParam, lParam) : CB_ERR;
      case CB_SETEDITSEL:
        if (!edit_) return CB_ERR;
        SendMessage(edit_, EM_SETSEL, static_cast<WPARAM>(UnpackPoint(lParam).x), UnpackPoint(lParam).y);
        return 1;
      default:
        return Control::OnMessage(message, wParam, lParam);
    }
  }

  // Callers make sure that there is an edit field. quiet_ keeps the emptying from being reported
  // as typing.
  void ClearText() {
    quiet_ = true;
    SetWindowText(edit_, u"");
    quiet_ = false;
  }

  DropList list_;
  FieldKeys keys_;
  HWND edit_ = 0;
  bool dropped_ = false;
  bool hot_ = false;
  bool quiet_ = false;  // the text changes by the list
  int before_ = -1;     // the current row when the list dropped
  // What the window's height at creation left below the field, or 0.
  int dropHeight_ = 0;
  // The least width of the list; a wider field prevails.
  int droppedWidth_ = 0;
};

// ---- the dropped list. It holds the capture, so that a press elsewhere closes it.

HWND DropList::ColorParent() const { return combo_.hwnd(); }

// The list's own notices end here. The parent hears of a choice from Close and Take instead.
void DropList::Report(uint32_t) {}

LRESULT DropList::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const Point at = UnpackPoint(lParam);
  switch (message) {
    case WM_MOUSEACTIVATE:
      // A click in the list mustn't take the activation, or the field would lose the focus and
      // close the list.
      return MA_NOACTIVATE;
    case WM_MOUSEMOVE:
      if (ItemAt(at) >= 0 && ItemAt(at) != Current()) SetCurrent(ItemAt(at));
      return 0;
    case WM_LBUTTONDOWN: {
      if (Client().Contains(at)) return 0;
      const Point screen = ClientToScreen(hwnd(), at);
      // With the capture, a press on the scroll bar arrives as one in the client area too. It is
      // tested again and sent on as a non-client press, so that the scroll bar works.
      if (GetWindowRect(hwnd()).Contains(screen)) {
        const LRESULT part = SendMessage(hwnd(), WM_NCHITTEST, 0, PackPoint(screen));
        return SendMessage(hwnd(), WM_NCLBUTTONDOWN, static_cast<WPARAM>(part), PackPoint(screen));
      }
      // A press on the combo box itself just closes the list. Played again, it would reach Press
      // and drop the list anew.
      const bool own = combo_.OverField(screen);
      combo_.Close(false);
      // The press is meant for what lies there.
      if (!own) ReplayInput({.kind = Input::kPress, .point = screen, .key = VK_LBUTTON});
      return 0;
    }
    case WM_LBUTTONUP:
      if (ItemAt(at) >= 0) combo_.Close(true);
      return 0;
    case WM_CAPTURECHANGED:
      // lParam is the window that gets the capture; if that is the list itself, nothing is lost.
      if (combo_.Dropped() && static_cast<HWND>(lParam) != hwnd()) combo_.Close(false);
      return 0;
    default:
      return ListBox::OnMessage(message, wParam, lParam);
  }
}

LRESULT FieldKeys::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
      if (combo_.PressKey(static_cast<UINT>(wParam), message == WM_SYSKEYDOWN)) return 0;
      break;
    case WM_GETDLGCODE:
      // The edit has the focus and is the one asked, so the combo box's answer is added. Otherwise
      // the dialog would keep Enter, Escape and Tab while the list is down.
      return Next(message, wParam, lParam) | SendMessage(combo_.hwnd(), message, wParam, lParam);
    default:
      break;
  }
  return Next(message, wParam, lParam);
}

const ControlClass<ComboBox> kRegistered(u"ComboBox");

}  // namespace

HWND GetComboList(HWND combo) {
  auto* found = FindHandler<ComboBox>(combo);
  return found ? found->List() : 0;
}

}  // namespace ui
