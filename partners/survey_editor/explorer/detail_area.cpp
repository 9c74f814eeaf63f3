#include "survey_editor/explorer/detail_area.h"

#include <algorithm>

#include "ui/controls/control.h"
#include "ui/windows/focus.h"

namespace survey_editor {

using namespace ui;

void DetailArea::Hold(HWND form, Size least) {
  if (form == form_) return;
  GiveBack();
  if (!IsWindow(form)) return;
  form_ = form;
  least_ = least;
  offset_ = {};
  focused_ = 0;
  formerStyle_ = GetStyle(form);
  SetStyle(form, (formerStyle_ & ~static_cast<uint32_t>(WS_POPUP)) | WS_CHILD);
  formerParent_ = SetParent(form, hwnd());
  LayOut();
  if (onForm) onForm();
}

void DetailArea::GiveBack() {
  if (const HWND form = std::exchange(form_, 0); IsWindow(form)) {
    ShowWindow(form, SW_HIDE);
    SetParent(form, IsWindow(formerParent_) ? formerParent_ : 0);
    SetStyle(form, formerStyle_ & ~static_cast<uint32_t>(WS_VISIBLE));
  }
  formerParent_ = 0;
  LayOut();
}

void DetailArea::LayOut() {
  if (!hwnd()) return;
  offset_ = FitScrollBars(hwnd(), least(), offset_);
  if (!form_) return;
  const Rect client = GetClientRect(hwnd());
  const Size size{std::max(least_.cx, client.Width()), std::max(least_.cy, client.Height())};
  MoveWindow(form_, Rect::At({-offset_.x, -offset_.y}, size));
}

void DetailArea::Scroll(int bar, UINT code) {
  constexpr int kLine = 16;
  int& offset = bar == SB_HORZ ? offset_.x : offset_.y;
  offset = ScrolledPosition(hwnd(), bar, code, kLine);
  LayOut();
}

// Who fills in a form sees where he types: all of a field that fits into the area. Of a larger one he sees
// the beginning when keys lead into it; later, and where the mouse has chosen a place in it, any part will
// do.
static int Scrolled(int offset, int first, int last, int room, bool enters) {
  if (last - first <= room) return std::clamp(offset, last - room, first);
  const bool isSeen =
      enters ? offset <= first && first <= offset + room / 2 : offset < last && first < offset + room;
  return isSeen ? offset : first;
}

void DetailArea::ShowFocus() {
  constexpr int kMargin = 4;
  HWND field = GetFocus();
  if (!form_ || !IsChild(form_, field)) return;
  for (HWND around = GetParent(field); around != form_ && !(GetExStyle(around) & WS_EX_CONTROLPARENT);
       around = GetParent(field))
    field = around;
  const bool enters = std::exchange(focused_, field) != field;
  // A click and a menu are for what lies under the pointer, also when the button comes up again.
  if (IsKeyDown(VK_LBUTTON) || IsKeyDown(VK_RBUTTON)) return;
  const Rect client = GetClientRect(hwnd());
  const Rect place = ScreenToClient(form_, GetWindowRect(field)).Inflate(kMargin, kMargin);
  const bool withLabel = enters && place.Width() <= client.Width();  // which stands at the left of it
  const Point wanted{Scrolled(withLabel ? 0 : offset_.x, place.left, place.right, client.Width(), enters),
                     Scrolled(offset_.y, place.top, place.bottom, client.Height(), enters)};
  if (wanted == offset_) return;
  offset_ = wanted;
  LayOut();
}

LRESULT DetailArea::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_SIZE:
      LayOut();
      ShowFocus();
      return 0;
    case WM_HSCROLL:
      Scroll(SB_HORZ, static_cast<UINT>(LowWord(wParam)));
      return 0;
    case WM_VSCROLL:
      Scroll(SB_VERT, static_cast<UINT>(LowWord(wParam)));
      return 0;
    case kFocusMoved:
      ShowFocus();
      return 0;
    case WM_DESTROY:
      GiveBack();
      break;
    default:
      break;
  }
  return Next(message, wParam, lParam);
}

}  // namespace survey_editor
