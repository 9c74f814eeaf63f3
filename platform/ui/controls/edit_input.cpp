// Edit fields: what keys, mouse, menu and messages do.
#include <cstring>

#include "ui/controls/edit_view.h"
#include "ui/resource_ids.h"
#include "ui/windows/clipboard.h"
#include "ui/windows/menu.h"

namespace ui {

namespace {

constexpr int kDragScrollMs = 50;

}  // namespace

// ---- keys

void EditView::MoveLines(int by, bool extend) {
  Point at = PointOf(edit_.Caret());
  int x = column_ >= 0 ? column_ : at.x + scrollX_;
  std::size_t position = PositionAt({x - scrollX_, at.y + by * LineHeight() + LineHeight() / 2});
  edit_.MoveTo(position, extend);
  ShowCaret(true);
  ScrollToCaret();
  Repaint();
  column_ = x;
}

bool EditView::PressKey(UINT key) {
  const bool shift = IsKeyDown(VK_SHIFT), control = IsKeyDown(VK_CONTROL);
  const std::size_t caret = edit_.Caret();
  auto go = [&](std::size_t to) {
    Select(shift ? edit_.Anchor() : to, to);
    return true;
  };
  switch (key) {
    case VK_LEFT:
      if (control) return go(edit_.PreviousWord(caret));
      return go(edit_.HasSelection() && !shift ? edit_.SelectionStart() : edit_.Previous(caret));
    case VK_RIGHT:
      if (control) return go(edit_.NextWord(caret));
      return go(edit_.HasSelection() && !shift ? edit_.SelectionEnd() : edit_.Next(caret));
    case VK_UP:
      if (!Multiline()) return go(edit_.Previous(caret));
      MoveLines(-1, shift);
      return true;
    case VK_DOWN:
      if (!Multiline()) return go(edit_.Next(caret));
      MoveLines(1, shift);
      return true;
    case VK_PRIOR:
    case VK_NEXT:
      if (!Multiline()) return false;
      MoveLines(std::max(1, TextArea().Height() / LineHeight() - 1) * (key == VK_PRIOR ? -1 : 1), shift);
      return true;
    case VK_HOME:
      return go(control ? 0 : lines_[LineOf(lines_, caret)].start);
    case VK_END: {
      const EditLine& line = lines_[LineOf(lines_, caret)];
      if (control) return go(edit_.Length());
      bool wraps = !line.hard && line.start + line.length < edit_.Length();
      return go(wraps ? edit_.Previous(line.start + line.length) : line.start + line.length);
    }
    case VK_DELETE:
      if (ReadOnly()) return true;
      if (shift) {
        Cut();
      } else {
        Erase(control ? edit_.NextWord(caret) : edit_.Next(caret));
      }
      return true;
    case VK_INSERT:
      if (control) Copy();
      if (shift && !control) Paste();
      return control || shift;
    default:
      return false;
  }
}

void EditView::TypeCharacter(char16_t character) {
  enum : char16_t {
    kSelectAll = 1,
    kCopy = 3,
    kBack = 8,
    kPaste = 22,
    kCut = 24,
    kRedo = 25,
    kUndo = 26,
    kWordBack = 127
  };
  switch (character) {
    case kSelectAll:
      return Select(0, edit_.Length(), false);
    case kCopy:
      return Copy();
    case kPaste:
      return Paste();
    case kCut:
      return Cut();
    case kUndo:
    case kRedo:
      if (ReadOnly() || !(character == kUndo ? edit_.Undo() : edit_.Redo())) return;
      return ScrollToCaret();
    default:
      break;
  }
  if (ReadOnly()) return;
  switch (character) {
    case kBack:
      return Erase(edit_.Previous(edit_.Caret()));
    case kWordBack:
      return Erase(edit_.PreviousWord(edit_.Caret()));
    case u'\r':
    case u'\n':
      if (Multiline()) Insert(u"\r\n", EditText::Undoable::kTyping);
      return;
    case u'\t':
      if (Multiline()) Insert(u"\t", EditText::Undoable::kTyping);
      return;
    default:
      break;
  }
  if (character < 32) return;
  if (Style() & ES_NUMBER && (character < u'0' || character > u'9')) return MessageBeep();
  Insert(std::u16string(1, character), EditText::Undoable::kTyping);
}

void EditView::Copy() {
  if (edit_.HasSelection() && !(Style() & ES_PASSWORD)) SetClipboardText(edit_.SelectedText());
}

void EditView::Cut() {
  if (!edit_.HasSelection() || Style() & ES_PASSWORD) return;
  Copy();
  if (!ReadOnly()) Insert({}, EditText::Undoable::kYes);
}

void EditView::Paste() {
  std::u16string text = GetClipboardText();
  if (ReadOnly() || text.empty()) return;
  if (Style() & ES_NUMBER &&
      !std::all_of(text.begin(), text.end(), [](char16_t c) { return c >= u'0' && c <= u'9'; })) {
    return MessageBeep();
  }
  Insert(std::move(text), EditText::Undoable::kYes);
}

void EditView::ShowMenu(LPARAM where) {
  const HWND self = hwnd();
  if (!Focused()) SetFocus(self);
  if (!IsWindow(self)) return;
  Menu menu = Menu::Load(kEditMenu).Popup(0);
  const bool selected = edit_.HasSelection(), secret = Style() & ES_PASSWORD;
  menu.Enable(kEditUndo, edit_.CanUndo() && !ReadOnly());
  menu.Enable(kEditCut, selected && !secret && !ReadOnly());
  menu.Enable(kEditCopy, selected && !secret);
  menu.Enable(kEditPaste, HasClipboardData(CF_UNICODETEXT) && !ReadOnly());
  menu.Enable(kEditDelete, selected && !ReadOnly());
  menu.Enable(kEditSelectAll, edit_.Length() > 0);
  // From the keyboard it opens at the caret.
  const Point at =
      where == -1 ? ClientToScreen(self, CaretRect().TopLeft() + Point{0, LineHeight()}) : UnpackPoint(where);
  const int32_t command = TrackPopupMenu(menu, at, self, TPM_RETURNCMD | TPM_NONOTIFY);
  if (!IsWindow(self)) return;
  switch (command) {
    case kEditUndo:
      SendMessage(self, EM_UNDO);
      break;
    case kEditCut:
      SendMessage(self, WM_CUT);
      break;
    case kEditCopy:
      SendMessage(self, WM_COPY);
      break;
    case kEditPaste:
      SendMessage(self, WM_PASTE);
      break;
    case kEditDelete:
      SendMessage(self, WM_CLEAR);
      break;
    case kEditSelectAll:
      Select(0, edit_.Length(), false);
      break;
    default:
      break;
  }
}

// ---- mouse

void EditView::Press(Point at, bool twice) {
  HWND self = hwnd();
  if (!Focused()) SetFocus(self);
  if (!IsWindow(self)) return;
  std::size_t position = PositionAt(at);
  if (twice) {
    edit_.SelectWord(position);
    return Select(edit_.Anchor(), edit_.Caret());
  }
  SetCapture(self);
  dragging_ = true;
  Select(IsKeyDown(VK_SHIFT) ? edit_.Anchor() : position, position);
}

void EditView::Drag(Point at) {
  Select(edit_.Anchor(), PositionAt(at));
  if (Client().Contains(at)) {
    dragScroll_.Stop();
  } else if (!dragScroll_.Running()) {
    // Outside the field the selection goes on growing while the mouse rests.
    dragScroll_.Start(kDragScrollMs, [this] { Drag(ScreenToClient(hwnd(), GetCursorPos())); });
  }
}

// ---- messages

LRESULT EditView::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_CREATE: {
      LRESULT result = Control::OnMessage(message, wParam, lParam);
      creating_ = true;
      edit_.SetText(reinterpret_cast<const CreateParams*>(lParam)->text);
      creating_ = modified_ = false;
      return result;
    }
    case WM_SETTEXT: {
      auto* text = reinterpret_cast<const char16_t*>(lParam);
      edit_.SetText(text ? text : u"");
      if (!hwnd()) return 1;
      modified_ = false;
      ScrollTo(0, 0);
      Repaint();
      return 1;
    }
    case WM_GETTEXT: {
      if (wParam == 0 || !lParam) return 0;
      auto* out = reinterpret_cast<char16_t*>(lParam);
      std::size_t length = std::min(edit_.Length(), static_cast<std::size_t>(wParam) - 1);
      std::memcpy(out, edit_.Text().data(), length * sizeof(char16_t));
      out[length] = 0;
      return static_cast<LRESULT>(length);
    }
    case WM_GETTEXTLENGTH:
      return static_cast<LRESULT>(edit_.Length());
    case WM_SIZE:
      LayOut(0);
      if (!Multiline()) ScrollToCaret();
      break;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
      ShowCaret(message == WM_SETFOCUS);
      Repaint();
      Notify(message == WM_SETFOCUS ? EN_SETFOCUS : EN_KILLFOCUS);
      return 0;
    case WM_DESTROY:
      blink_.Stop();
      dragScroll_.Stop();
      break;
    case WM_GETDLGCODE: {
      LRESULT code = DLGC_HASSETSEL | DLGC_WANTCHARS | DLGC_WANTARROWS;
      auto* msg = reinterpret_cast<const Msg*>(lParam);
      if (msg && msg->message == WM_KEYDOWN && msg->wParam == VK_RETURN && Multiline() &&
          (Style() & ES_WANTRETURN || IsKeyDown(VK_CONTROL))) {
        code |= DLGC_WANTALLKEYS;
      }
      return code;
    }
    case WM_NCPAINT: {
      Control::OnMessage(message, wParam, lParam);
      PaintEdge();
      return 0;
    }
    case WM_SETCURSOR:
      if (LowWord(static_cast<WPARAM>(lParam)) != HTCLIENT) break;
      SetCursor(LoadSystemCursor(IDC_IBEAM));
      return 1;
    case WM_KEYDOWN:
      if (PressKey(static_cast<UINT>(wParam))) return 0;
      break;
    case WM_CHAR:
      TypeCharacter(static_cast<char16_t>(wParam));
      return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
      Press(UnpackPoint(lParam), message == WM_LBUTTONDBLCLK);
      return 0;
    case WM_MOUSEMOVE:
      if (dragging_) Drag(UnpackPoint(lParam));
      return 0;
    case WM_LBUTTONUP:
      if (dragging_) ReleaseCapture();
      [[fallthrough]];
    case WM_CAPTURECHANGED:
      dragging_ = false;
      dragScroll_.Stop();
      return 0;
    case WM_CONTEXTMENU:
      ShowMenu(lParam);
      return 0;
    case WM_MOUSEWHEEL:
      if (!Multiline()) break;
      LineMessage(EM_LINESCROLL, 0, WheeledRows(wParam));
      Notify(EN_VSCROLL);
      return 0;
    case WM_VSCROLL:
    case WM_HSCROLL:
      ScrollByBar(message == WM_VSCROLL, static_cast<UINT>(LowWord(wParam)));
      return 0;
    case WM_CUT:
      Cut();
      return 0;
    case WM_COPY:
      Copy();
      return 0;
    case WM_PASTE:
      Paste();
      return 0;
    case WM_CLEAR:
      if (edit_.HasSelection() && !ReadOnly()) Insert({}, EditText::Undoable::kYes);
      return 0;
    case WM_UNDO:
    case EM_UNDO:
      if (!edit_.Undo()) return 0;
      if (hwnd()) ScrollToCaret();
      return 1;
    case EM_GETSEL: {
      auto start = static_cast<uint32_t>(edit_.SelectionStart()),
           end = static_cast<uint32_t>(edit_.SelectionEnd());
      if (wParam) *reinterpret_cast<uint32_t*>(wParam) = start;
      if (lParam) *reinterpret_cast<uint32_t*>(lParam) = end;
      return start > 0xFFFF || end > 0xFFFF
                 ? -1
                 : static_cast<LRESULT>(MakeLong(static_cast<int>(start), static_cast<int>(end)));
    }
    case EM_SETSEL: {
      // 0, -1 selects all; -1 as the start only takes the selection away.
      auto from = static_cast<int32_t>(wParam), to = static_cast<int32_t>(lParam);
      std::size_t end = to < 0 ? edit_.Length() : static_cast<std::size_t>(to);
      Select(from < 0 ? edit_.Caret() : static_cast<std::size_t>(from), from < 0 ? edit_.Caret() : end,
             false);
      return 0;
    }
    case EM_REPLACESEL: {
      auto* text = reinterpret_cast<const char16_t*>(lParam);
      ReplaceSelection(text ? text : u"", wParam ? EditText::Undoable::kYes : EditText::Undoable::kNo);
      return 0;
    }
    case EM_LIMITTEXT:
      edit_.SetLimit(wParam == 0 ? 0x7FFFFFFE : static_cast<std::size_t>(wParam));
      return 0;
    case EM_GETLIMITTEXT:
      return static_cast<LRESULT>(edit_.Limit());
    case EM_SETREADONLY:
      ModifyStyle(hwnd(), ES_READONLY, FlagIf(wParam, ES_READONLY));
      RepaintFrame();
      return 1;
    case EM_GETMODIFY:
      return modified_;
    case EM_SETMODIFY:
      modified_ = wParam != 0;
      return 0;
    case EM_CANUNDO:
      return edit_.CanUndo();
    case EM_CANREDO:
      return edit_.CanRedo();
    case EM_EMPTYUNDOBUFFER:
      edit_.ForgetSteps();
      return 0;
    case EM_SCROLLCARET:
      ScrollToCaret();
      return 1;
    case EM_SETMARGINS:
      if (wParam & 1) marginLeft_ = LowWord(static_cast<WPARAM>(lParam));
      if (wParam & 2) marginRight_ = HighWord(static_cast<WPARAM>(lParam));
      Changed();
      return 0;
    case EM_GETMARGINS:
      return static_cast<LRESULT>(MakeLong(marginLeft_, marginRight_));
    case EM_POSFROMCHAR:
      return wParam > edit_.Length() ? -1 : PackPoint(PointOf(wParam));
    case EM_CHARFROMPOS: {
      std::size_t position = PositionAt(UnpackPoint(lParam));
      return static_cast<LRESULT>(
          MakeLong(static_cast<int>(position), static_cast<int>(LineOf(lines_, position))));
    }
    default:
      return LineMessage(message, wParam, lParam);
  }
  return Control::OnMessage(message, wParam, lParam);
}

LRESULT EditView::LineMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const std::size_t current = LineOf(lines_, edit_.Caret());
  const bool none = static_cast<int32_t>(wParam) == -1;
  switch (message) {
    case EM_GETLINECOUNT:
      return static_cast<LRESULT>(lines_.size());
    case EM_LINEINDEX: {
      std::size_t line = none ? current : wParam;
      return line < lines_.size() ? static_cast<LRESULT>(lines_[line].start) : -1;
    }
    case EM_LINELENGTH:
      return static_cast<LRESULT>(lines_[none ? current : LineOf(lines_, wParam)].length);
    case EM_LINEFROMCHAR:
      return static_cast<LRESULT>(none ? current : LineOf(lines_, wParam));
    case EM_GETFIRSTVISIBLELINE:
      return static_cast<LRESULT>(topLine_);
    case EM_GETLINE: {
      // The first character of the buffer holds its room; no end mark is written.
      auto* out = reinterpret_cast<char16_t*>(lParam);
      if (!out || wParam >= lines_.size()) return 0;
      std::u16string_view text = TextOf(lines_[wParam]);
      std::size_t length = std::min<std::size_t>(text.size(), out[0]);
      std::memcpy(out, text.data(), length * sizeof(char16_t));
      return static_cast<LRESULT>(length);
    }
    case EM_LINESCROLL: {
      auto line = static_cast<int64_t>(topLine_) + static_cast<int32_t>(lParam);
      ScrollTo(scrollX_, static_cast<std::size_t>(
                             std::clamp<int64_t>(line, 0, static_cast<int64_t>(lines_.size()) - 1)));
      return 1;
    }
    default:
      return Control::OnMessage(message, wParam, lParam);
  }
}

}  // namespace ui
