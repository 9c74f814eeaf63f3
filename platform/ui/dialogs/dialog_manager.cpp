// What keys mean in a dialog. Controls say by WM_GETDLGCODE which keys they keep for themselves.
#include <algorithm>

#include "ui/dialogs/dialog.h"
#include "ui/drawing/text.h"
#include "ui/windows/desktop.h"

namespace ui {

namespace {

// Before a dialog is shown, its controls are as visible as their style says.
bool IsUsable(HWND window) { return (GetStyle(window) & (WS_VISIBLE | WS_DISABLED)) == WS_VISIBLE; }

// All controls in the order of Tab. Pages and other windows with WS_EX_CONTROLPARENT count by what is in
// them; those inside a tab control follow its tabs.
void Controls(HWND parent, std::vector<HWND>& out) {
  for (HWND child : ChildWindows(parent)) {
    // Such a window isn't listed itself, and while it is hidden or disabled, its controls are left
    // out too.
    if (GetExStyle(child) & WS_EX_CONTROLPARENT) {
      if (IsUsable(child)) Controls(child, out);
    } else {
      out.push_back(child);
      if (GetClassName(child) == u"SysTabControl32" && IsUsable(child)) Controls(child, out);
    }
  }
}

bool CanStop(HWND control) { return IsUsable(control) && (GetStyle(control) & WS_TABSTOP); }

// Where a window stands in the order: at the control it is, or lies in. What lies in a tab control comes
// behind it.
std::ptrdiff_t IndexOf(const std::vector<HWND>& controls, HWND window) {
  // The search runs from the back, because a tab control contains its pages as well and stands
  // before them: the control on the page must be found first.
  auto at = std::find_if(controls.rbegin(), controls.rend(),
                         [&](HWND control) { return control == window || IsChild(control, window); });
  // A hit at index 2 of 5 gives 3 - 1 = 2, and a window that isn't found gives -1.
  return controls.rend() - at - 1;
}

LRESULT DialogCode(HWND control, const Msg* msg = nullptr) {
  // With a message the control can decide by the key in question; without one it tells only what
  // it generally is.
  return SendMessage(control, WM_GETDLGCODE, msg ? msg->wParam : 0, reinterpret_cast<LPARAM>(msg));
}

// The label's or button's key, in upper case.
char16_t AccessKey(HWND control, LRESULT code) {
  // An ampersand in the text of a field is something typed and not a mark, so only labels and
  // buttons are asked.
  if (!(code & (DLGC_STATIC | DLGC_BUTTON))) return 0;
  if ((code & DLGC_STATIC) && (GetStyle(control) & SS_NOPREFIX)) return 0;
  return ParsePrefix(GetWindowText(control)).key;
}

// ParsePrefix makes the key here as it does for the labels, so both are compared by the same rule.
char16_t UpperCase(char16_t character) { return ParsePrefix(std::u16string{u'&', character}).key; }

// The control whose access key it is, from the focus on: a label gives the focus to what follows it, a button
// is also pressed.
bool PressAccessKey(HWND dialog, char16_t character) {
  const char16_t key = UpperCase(character);
  if (!key) return false;
  std::vector<HWND> controls;
  Controls(dialog, controls);
  const auto count = std::ssize(controls);
  const std::ptrdiff_t start = IndexOf(controls, GetFocus());
  // Begins behind the focus and comes to the focused control last, so a key that several controls
  // share leads from one to the next. If the focus is in none of them, start is -1 and the round
  // begins at 0.
  for (std::ptrdiff_t i = 1; i <= count; ++i) {
    const std::ptrdiff_t at = (start + i + count) % count;
    const HWND control = controls[at];
    if (!IsReachable(control)) continue;
    const LRESULT code = DialogCode(control);
    if (AccessKey(control, code) != key) continue;
    if (code & DLGC_STATIC) {
      // The key counts as used even if nothing behind the label can take the focus.
      for (std::ptrdiff_t next = at + 1; next < count; ++next) {
        const HWND target = controls[next];
        if (!CanStop(target) || !IsReachable(target)) continue;
        FocusControl(target);
        break;
      }
    } else {
      FocusControl(control);
      // The change of focus may have run code that destroyed the button.
      if (IsWindow(control)) SendMessage(control, BM_CLICK);
    }
    return true;
  }
  return false;
}

void PressDefault(HWND dialog, HWND focus) {
  // A push button with the focus goes before the default one, which matches the mark that the
  // dialog draws.
  if (DialogCode(focus) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON)) {
    SendMessage(focus, BM_CLICK);
    return;
  }
  const auto answer = static_cast<WPARAM>(SendMessage(dialog, DM_GETDEFID));
  if (HighWord(answer) != DC_HASDEFID) {
    // Without a default button Enter still arrives as IDOK, whether or not there is a button of
    // that number.
    SendMessage(dialog, WM_COMMAND, IDOK, GetDlgItem(dialog, IDOK));
  } else if (HWND button = GetDlgItem(dialog, LowWord(answer)); IsReachable(button)) {
    SendMessage(button, BM_CLICK);
  }
}

void PressCancel(HWND dialog) {
  const HWND cancel = GetDlgItem(dialog, IDCANCEL);
  // A disabled Cancel button holds Escape back, but a missing one doesn't.
  if (!cancel || IsWindowEnabled(cancel)) SendMessage(dialog, WM_COMMAND, IDCANCEL, cancel);
}

void MoveInGroup(HWND from, bool backwards) {
  const HWND next = GetNextDlgGroupItem(from, backwards);
  if (!next || next == from) return;
  FocusControl(next);
  // Among radio buttons an arrow also chooses the one it reaches; other controls only get the
  // focus.
  if (DialogCode(next) & DLGC_RADIOBUTTON) SendMessage(next, BM_CLICK);
}

bool KeyDown(HWND dialog, const Msg& msg) {
  LRESULT code = DialogCode(msg.hwnd, &msg);
  // A control of several windows answers for those inside it.
  for (HWND outer = GetParent(msg.hwnd);
       outer && outer != dialog && !(GetExStyle(outer) & WS_EX_CONTROLPARENT); outer = GetParent(outer)) {
    // Only the wishes for keys are taken over from the outer windows. Their other codes, such as
    // that of a button, say nothing about the window with the focus.
    code |= DialogCode(outer, &msg) & (DLGC_WANTALLKEYS | DLGC_WANTTAB | DLGC_WANTARROWS);
  }
  if (code & DLGC_WANTALLKEYS) return false;
  switch (msg.wParam) {
    case VK_TAB:
      // Tab together with Ctrl isn't handled here and goes on to the window it was meant for.
      if ((code & DLGC_WANTTAB) || IsKeyDown(VK_CONTROL)) return false;
      if (HWND next = GetNextDlgTabItem(dialog, msg.hwnd, IsKeyDown(VK_SHIFT))) FocusControl(next);
      return true;
    case VK_LEFT:
    case VK_UP:
    case VK_RIGHT:
    case VK_DOWN:
      if (code & DLGC_WANTARROWS) return false;
      MoveInGroup(msg.hwnd, msg.wParam == VK_LEFT || msg.wParam == VK_UP);
      return true;
    case VK_RETURN:
      PressDefault(dialog, msg.hwnd);
      return true;
    case VK_ESCAPE:
    case VK_CANCEL:
      PressCancel(dialog);
      return true;
    default:
      return false;
  }
}

}  // namespace

HWND GetNextDlgTabItem(HWND dialog, HWND from, bool backwards) {
  std::vector<HWND> controls;
  Controls(dialog, controls);
  const auto count = std::ssize(controls);
  std::ptrdiff_t at = from ? IndexOf(controls, from) : -1;
  // Without a place to start from, the first step back from 0 leads to the last control: (0 - 1 +
  // 5) % 5 = 4.
  if (at < 0 && backwards) at = 0;
  // Comes back to the start in the last round, so the only stop of a dialog is its own successor.
  // With no controls the loop doesn't run, and nothing is divided by 0.
  for (std::ptrdiff_t i = 0; i < count; ++i) {
    at = (at + (backwards ? -1 : 1) + count) % count;
    if (CanStop(controls[at])) return controls[at];
  }
  return 0;
}

HWND GetNextDlgGroupItem(HWND from, bool backwards) {
  const std::vector<HWND> all = ChildWindows(GetParent(from));
  const auto self = std::find(all.begin(), all.end(), from);
  if (self == all.end()) return 0;
  // The group reaches from the nearest WS_GROUP at or before the control to just before the next
  // one, or to the ends of the list.
  auto first = self, last = self + 1;
  while (first != all.begin() && !(GetStyle(*first) & WS_GROUP)) --first;
  while (last != all.end() && !(GetStyle(*last) & WS_GROUP)) ++last;
  const std::ptrdiff_t count = last - first;
  std::ptrdiff_t at = self - first;
  for (std::ptrdiff_t i = 0; i < count; ++i) {
    at = (at + (backwards ? -1 : 1) + count) % count;
    const HWND control = first[at];
    // Labels are passed over. A control that is alone in its group gets itself back, for which
    // MoveInGroup checks.
    if (IsReachable(control) && !(DialogCode(control) & DLGC_STATIC)) return control;
  }
  return 0;
}

void FocusControl(HWND control) {
  // The focus may be refused or passed on at once; then nothing must be selected in a control that
  // doesn't have it.
  if (!SetFocus(control) || GetFocus() != control) return;
  // A text of several lines isn't lost to the next key.
  if ((DialogCode(control) & DLGC_HASSETSEL) && !(GetStyle(control) & ES_MULTILINE))
    SendMessage(control, EM_SETSEL, 0, -1);
}

// Of a field's text nobody knows whether it was stored.
static bool Waits(HWND window) {
  return !(DialogCode(window) & DLGC_HASSETSEL) && SendMessage(window, EM_CANUNDO);
}
static bool Keeps(HWND window) { return SendMessage(window, EM_KEEPSTYPED) != 0; }

static HWND FindInnermost(HWND window, bool (*is)(HWND)) {
  for (const HWND child : ChildWindows(window)) {
    if (!(GetStyle(child) & WS_VISIBLE)) continue;
    // Children are asked before the window itself, so the deepest one wins. A hidden child is left
    // out with all that is in it.
    if (const HWND found = FindInnermost(child, is)) return found;
  }
  return is(window) ? window : 0;
}

HWND FindTyped(HWND window) {
  return FindInnermost(window, [](HWND each) { return Waits(each) || Keeps(each); });
}
bool HoldsTyped(HWND window) { return FindInnermost(window, Waits) != 0; }

bool UndoTyped(HWND from) {
  for (HWND window = from; window; window = GetParent(window)) {
    // A window that has something but refuses to take it back doesn't end the search; the next one
    // around it is asked.
    if ((SendMessage(window, EM_CANUNDO) || Keeps(window)) && SendMessage(window, EM_UNDO)) return true;
  }
  return false;
}

void FocusTyped(HWND window) {
  // A window that answers EM_SCROLLCARET may have turned to another page, so the search starts
  // over until one declines.
  HWND waiting = FindInnermost(window, Waits);
  while (SendMessage(waiting, EM_SCROLLCARET)) waiting = FindInnermost(window, Waits);
  const HWND focus = GetFocus();
  // The focus is already inside what waits and stays there; setting it again selects the text of
  // the field.
  if (IsChild(waiting, focus)) return FocusControl(focus);
  const bool isPage = GetExStyle(waiting) & WS_EX_CONTROLPARENT;
  FocusControl(isPage ? GetNextDlgTabItem(waiting, 0) : waiting);
}

bool GiveUpRefused(HWND window) {
  bool any = false;
  for (const HWND child : ChildWindows(window))
    any = ((GetStyle(child) & WS_VISIBLE) && GiveUpRefused(child)) || any;
  const bool isForm = GetExStyle(window) & WS_EX_CONTROLPARENT;
  // The window's own part stands before any, and so does the call for each child above. The other
  // way round, the first success would keep the rest from being asked.
  return (!isForm && Waits(window) && SendMessage(window, EM_UNDO)) || any;
}

bool IsDialogMessage(HWND dialog, const Msg& msg) {
  if (!dialog || (msg.hwnd != dialog && !IsChild(dialog, msg.hwnd))) return false;
  switch (msg.message) {
    case WM_KEYDOWN:
      return KeyDown(dialog, msg);
    case WM_CHAR: {
      const LRESULT code = DialogCode(msg.hwnd, &msg);
      if (code & (DLGC_WANTCHARS | DLGC_WANTALLKEYS)) return false;
      // A blank goes on to the control with the focus, since it presses a button or ticks a box.
      return msg.wParam != ' ' && PressAccessKey(dialog, static_cast<char16_t>(msg.wParam));
    }
    case WM_SYSCHAR:
      // With Alt held the control isn't asked, so access keys work from a text field too, which
      // keeps plain characters for itself.
      return PressAccessKey(dialog, static_cast<char16_t>(msg.wParam));
    default:
      return false;
  }
}

}  // namespace ui
