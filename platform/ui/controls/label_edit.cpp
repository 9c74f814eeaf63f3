/*
 * Puts a one-line edit field over a label and hands the outcome to a callback at most once. Begin
 * closes an edit still open, creates and focuses the field and stores the callback. Return or the
 * loss of focus hands over the text, Escape nothing; all of them go through End. When the window
 * is destroyed from elsewhere, the callback is dropped uncalled.
 */
#include "ui/controls/label_edit.h"

#include <algorithm>
#include <utility>

#include "ui/drawing/text.h"

namespace ui {

HWND LabelEdit::Begin(HWND parent, HFONT font, Rect place, std::u16string_view text, Done done) {
  constexpr int kMore = 30, kLeast = 40, kUsual = 160;
  End(false);
  // Whoever was asked whether the label may change may have destroyed the list.
  if (!IsWindow(parent)) return 0;
  // A text 100 wide asks for 160; with 90 left in the parent it gets 90, with 20 left 40.
  const int width = std::max(MeasureText(font, text).cx + kMore, kUsual);
  place.right = place.left + std::max(std::min(width, GetClientRect(parent).right - place.left), kLeast);
  if (!Create({.base = u"Edit",
               .text = text,
               .style = WS_CHILD | WS_VISIBLE | WS_BORDER | ES_AUTOHSCROLL,
               .rect = place,
               .parent = parent})) {
    return 0;
  }
  done_ = std::move(done);
  SendMessage(hwnd(), WM_SETFONT, font);
  SendMessage(hwnd(), EM_SETSEL, 0, -1);
  SetFocus(hwnd());
  return hwnd();
}

void LabelEdit::BeginSoon(std::function<void()> begin) {
  soon_.Start(kDoubleClickMs, [this, begin = std::move(begin)] {
    soon_.Stop();
    begin();
  });
}

void LabelEdit::End(bool take) {
  // Emptied first, because destroying a focused field sends WM_KILLFOCUS, which calls End again;
  // that call must find nothing to do.
  Done done = std::exchange(done_, nullptr);
  if (!done) return;  // ends already
  std::u16string text = GetWindowText(hwnd());
  const bool focused = GetFocus() == hwnd();
  const HWND parent = GetParent(hwnd());
  Destroy();
  if (focused) SetFocus(parent);
  done(take ? std::optional(std::move(text)) : std::nullopt);
}

LRESULT LabelEdit::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_GETDLGCODE:
      return DLGC_WANTALLKEYS | DLGC_HASSETSEL;
    case WM_KEYDOWN:
      if (wParam != VK_RETURN && wParam != VK_ESCAPE) break;
      End(wParam == VK_RETURN);
      return 0;
    case WM_KILLFOCUS: {
      LRESULT result = Next(message, wParam, lParam);
      End(true);
      return result;
    }
    case WM_DESTROY:
      done_ = nullptr;
      break;
    default:
      break;
  }
  return Next(message, wParam, lParam);
}

}  // namespace ui
