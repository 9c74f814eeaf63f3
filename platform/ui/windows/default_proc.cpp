// What happens to messages that no handler of a window took.
#include <algorithm>
#include <cstring>

#include "ui/drawing/look.h"
#include "ui/windows/desktop.h"

namespace ui {

namespace {

// The desktop doesn't count as a parent, so messages handed upwards end at the top-level window. A
// handle is returned because the record may only be used under the lock.
HWND ParentOfChild(HWND window) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  return record && record->parent && !record->TopLevel() ? record->parent->handle : 0;
}

LRESULT Erase(HWND window, HDC dc) {
  // The brush is copied under the lock and used after it. Without one the result is 0, which says
  // that nothing was erased.
  HBRUSH background = 0;
  {
    Locked lock;
    if (WindowRecord* record = lock.Find(window)) background = record->background;
  }
  if (!background) return 0;
  FillRect(dc, GetClientRect(window), background);
  return 1;
}

LRESULT ChooseCursor(HWND window, LPARAM what) {
  // Hit codes can be negative: 0xFFFE in the low word has to become -2, not 65534.
  const int hit = static_cast<int16_t>(LowWord(static_cast<WPARAM>(what)));
  if (hit == HTCLIENT) {
    // The parent chooses first, and its own default asks the next one up, so the outermost window
    // has the first say. A result other than 0 ends the choice.
    if (HWND parent = ParentOfChild(window); parent && SendMessage(parent, WM_SETCURSOR, window, what))
      return 1;
  }
  int shape = IDC_ARROW;
  if (hit == HTLEFT || hit == HTRIGHT) shape = IDC_SIZEWE;
  if (hit == HTTOP || hit == HTBOTTOM) shape = IDC_SIZENS;
  if (hit == HTTOPLEFT || hit == HTBOTTOMRIGHT) shape = IDC_SIZENWSE;
  if (hit == HTTOPRIGHT || hit == HTBOTTOMLEFT) shape = IDC_SIZENESW;
  HCURSOR cursor = 0;
  if (hit == HTCLIENT) {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    if (record) cursor = record->cursor;
  }
  SetCursor(cursor ? cursor : LoadSystemCursor(shape));
  // The 0 lets a child that asked this window go on and set its own cursor over the one chosen
  // here.
  return 0;
}

LRESULT ReadText(HWND window, std::size_t room, char16_t* out) {
  Locked lock;
  WindowRecord* record = lock.Find(window);
  if (!record || room == 0 || !out) return 0;
  // The room includes the closing zero: "Window" with room for 5 gives "Wind" and returns 4. Room
  // 0 is turned away above, since the subtraction would wrap round to a huge number.
  const std::size_t length = std::min(record->text.size(), room - 1);
  std::memcpy(out, record->text.data(), length * sizeof(char16_t));
  out[length] = 0;
  return static_cast<LRESULT>(length);
}

void StoreText(HWND window, const char16_t* text) {
  bool caption = false;
  {
    Locked lock;
    WindowRecord* record = lock.Find(window);
    if (!record) return;
    record->text = text ? text : u"";
    // WS_CAPTION has more than one bit, so all of them are compared; a mere border would pass a
    // simple test. The frame is repainted only after the lock is released, because that sends a
    // message.
    caption = (record->style & WS_CAPTION) == WS_CAPTION;
  }
  if (caption && IsWindowVisible(window)) SendMessage(window, WM_NCPAINT);
}

// Dialogs and tool windows stay on the screen; those whose size can be changed shrink to fit.
void ComeBack(HWND window) {
  const uint32_t style = GetStyle(window);
  if ((style & WS_CAPTION) != WS_CAPTION) return;
  const Rect area = GetWorkArea(), before = GetWindowRect(window);
  Size size = before.GetSize();
  // The size shrinks before the place is chosen. In an area from 0 to 1000, a sizable window from
  // 900 to 2100 becomes 1000 wide and moves to 0; one from 900 to 1300 keeps its width and moves
  // to 600.
  if (style & WS_THICKFRAME) size = {std::min(size.cx, area.Width()), std::min(size.cy, area.Height())};
  const Rect place = FitInto(Rect::At(before.TopLeft(), size), area);
  if (place != before) MoveWindow(window, place);
}

// The place is in screen coordinates, or -1 when the keyboard asked and there is none.
void AskContextMenu(HWND window, LPARAM where) { SendMessage(window, WM_CONTEXTMENU, window, where); }

void PressKey(HWND window, UINT key, bool system) {
  if (key == VK_F1) {
    // Lives on the stack, which is enough because SendMessage returns only after the handling; it
    // couldn't be posted.
    HelpInfo info{.id = GetDlgCtrlID(window), .hwnd = window, .mouse = GetCursorPos()};
    SendMessage(window, WM_HELP, 0, reinterpret_cast<LPARAM>(&info));
  } else if (key == VK_F10 && IsKeyDown(VK_SHIFT)) {
    AskContextMenu(window, -1);
  } else if (system && key == VK_F4) {
    HWND top = GetTopLevel(window);
    // Posted, so the handling of this key can finish before the window is closed and perhaps
    // destroyed.
    if (GetStyle(top) & WS_SYSMENU) PostMessage(top, WM_SYSCOMMAND, SC_CLOSE);
  }
}

// Gives the focus back to the control that had it last. The window itself takes it when that
// control can't be reached, no longer lies in this window or doesn't accept it.
void TakeActivation(HWND window) {
  HWND focus = 0;
  {
    Locked lock;
    if (WindowRecord* record = lock.Find(window)) focus = record->lastFocus;
  }
  // The form with the former focus may have been put away meanwhile.
  if (!IsReachable(focus) || (focus != window && !IsChild(window, focus)) || !SetFocus(focus))
    SetFocus(window);
}

// The colours of controls, unless a handler of the parent chose others.
LRESULT ControlColors(UINT message, HDC dc) {
  const bool field = message == WM_CTLCOLOREDIT || message == WM_CTLCOLORLISTBOX;
  const int back = field ? COLOR_WINDOW : COLOR_BTNFACE;
  SetTextColor(dc, GetSysColor(COLOR_WINDOWTEXT));
  SetBkColor(dc, GetSysColor(back));
  // The brush has the same colour as the text background set in the context, so no boxes show
  // behind the letters.
  return static_cast<LRESULT>(GetSysColorBrush(back));
}

}  // namespace

// Messages handed to a parent pass its handlers first and come back here if none takes them, so
// they climb one level at a time.
LRESULT DefaultProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  if (!IsWindow(window)) return 0;
  switch (message) {
    case WM_PAINT: {
      PaintDC erased(window);
      return 0;
    }
    case WM_ERASEBKGND:
      return Erase(window, static_cast<HDC>(wParam));
    case WM_NCPAINT:
      PaintFrame(window);
      return 0;
    case WM_NCACTIVATE:
      return 1;
    case WM_NCHITTEST: {
      // Held until the hit test is done, since it reads the record itself.
      Locked lock;
      WindowRecord* record = lock.Find(window);
      return record ? HitFrame(*record, UnpackPoint(lParam)) : HTNOWHERE;
    }
    case WM_NCLBUTTONDOWN:
    case WM_NCLBUTTONDBLCLK:
      PressFrame(window, static_cast<int>(wParam), UnpackPoint(lParam));
      return 0;
    case WM_SETCURSOR:
      return ChooseCursor(window, lParam);
    case WM_MOUSEACTIVATE: {
      HWND parent = ParentOfChild(window);
      // A top-level window decides for all its children: without a handler that objects, the click
      // activates.
      return parent ? SendMessage(parent, message, wParam, lParam) : LRESULT{MA_ACTIVATE};
    }
    case WM_ACTIVATE:
      if (LowWord(wParam) != WA_INACTIVE) TakeActivation(window);
      return 0;
    case WM_RBUTTONUP:
      // Turned into screen coordinates here because the message climbs unchanged through parents
      // whose client areas start elsewhere.
      AskContextMenu(window, PackPoint(ClientToScreen(window, UnpackPoint(lParam))));
      return 0;
    case WM_CONTEXTMENU:
    case WM_HELP:
    case WM_MOUSEWHEEL: {
      HWND parent = ParentOfChild(window);
      return parent ? SendMessage(parent, message, wParam, lParam) : 0;
    }
    case WM_FORWARDMSG: {  // down to the control that has the focus
      // Goes down one level per call, towards the focus. The control that has the focus finds no
      // such child and ends the descent with 0.
      for (HWND child : ChildWindows(window)) {
        if (child == GetFocus() || IsChild(child, GetFocus()))
          return SendMessage(child, message, wParam, lParam);
      }
      return 0;
    }
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
      PressKey(window, static_cast<UINT>(wParam), message == WM_SYSKEYDOWN);
      return 0;
    case WM_KEYUP:
      // This key asks for the menu on its release, unlike Shift+F10, which does so when pressed.
      if (wParam == VK_APPS) AskContextMenu(window, -1);
      return 0;
    case WM_SYSCOMMAND:
      if (wParam == SC_CLOSE) {
        SendMessage(window, WM_CLOSE);
      } else if (wParam == SC_CONTEXTHELP) {
        ThisQueue().asksHelp = true;
      }
      return 0;
    case WM_CLOSE:
      // A window that wants to stay open, or to ask first, has to take WM_CLOSE before it gets
      // here.
      DestroyWindow(window);
      return 0;
    case WM_DISPLAYCHANGE:
      ComeBack(window);
      return 0;
    case WM_SETTEXT:
      StoreText(window, reinterpret_cast<const char16_t*>(lParam));
      return 1;
    case WM_GETTEXT:
      return ReadText(window, wParam, reinterpret_cast<char16_t*>(lParam));
    case WM_GETTEXTLENGTH: {
      Locked lock;
      WindowRecord* record = lock.Find(window);
      // Without the closing zero, so a buffer for WM_GETTEXT needs room for one more.
      return record ? static_cast<LRESULT>(record->text.size()) : 0;
    }
    case WM_SETREDRAW: {
      Locked lock;
      WindowRecord* record = lock.Find(window);
      if (record) record->redraw = wParam != 0;
      // After drawing is allowed again, the queue has to look for windows whose painting was held
      // back meanwhile.
      if (record && record->queue) NeedPainting(*record->queue);
      return 0;
    }
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORLISTBOX:
    case WM_CTLCOLORBTN:
    case WM_CTLCOLORDLG:
    case WM_CTLCOLORSCROLLBAR:
    case WM_CTLCOLORSTATIC:
      return ControlColors(message, static_cast<HDC>(wParam));
    default:
      return 0;
  }
}

}  // namespace ui
