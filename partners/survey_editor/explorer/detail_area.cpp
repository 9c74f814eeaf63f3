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

// Who fills in a form sees where he types. What is larger than the area shows its beginning when keys lead
// into it and it isn't in sight; later, and where the mouse has chosen a place in it, it stays as it is.
void DetailArea::ShowFocus() {
  constexpr int kMargin = 4;
  HWND field = GetFocus();
  if (!form_ || !IsChild(form_, field)) return;
  for (HWND around = GetParent(field); around != form_ && !(GetExStyle(around) & WS_EX_CONTROLPARENT);
       around = GetParent(field))
    field = around;
  const bool enters = std::exchange(focused_, field) != field && !IsKeyDown(VK_LBUTTON);
  if (IsKeyDown(VK_RBUTTON)) return;  // the menu is for what lies under the pointer
  const Rect client = GetClientRect(hwnd());
  const Rect place = ScreenToClient(hwnd(), GetWindowRect(field)).Inflate(kMargin, kMargin);
  const auto moved = [&](int offset, int first, int last, int room) {
    const bool isSeen = first < room && last > 0, begins = first >= 0 && first <= room / 2;
    if (last - first > room) return (enters && !begins) || !isSeen ? offset + first : offset;
    return offset + (first < 0 ? first : std::max(0, last - room));
  };
  Point wanted{moved(offset_.x, place.left, place.right, client.Width()),
               moved(offset_.y, place.top, place.bottom, client.Height())};
  // Labels stand at the left of their fields.
  if (enters && place.Width() <= client.Width())
    wanted.x = std::max(0, offset_.x + place.right - client.Width());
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
