#include "survey_editor/explorer/detail_area.h"

#include <algorithm>

#include "ui/controls/control.h"

namespace survey_editor {

using namespace ui;

void DetailArea::Hold(HWND form, Size least) {
  if (form == form_) return;
  GiveBack();
  if (!IsWindow(form)) return;
  form_ = form;
  least_ = least;
  offset_ = {};
  formerStyle_ = GetStyle(form);
  SetStyle(form, (formerStyle_ & ~static_cast<uint32_t>(WS_POPUP)) | WS_CHILD);
  formerParent_ = SetParent(form, hwnd());
  LayOut();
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
  const Size needed = form_ ? least_ : Size{};
  // A bar takes room from the other direction.
  for (int pass = 0; pass < 2; ++pass) {
    const Rect client = GetClientRect(hwnd());
    offset_.x = SetScrollInfo(hwnd(), SB_HORZ,
                              {.max = std::max(0, needed.cx - 1), .page = client.Width(), .pos = offset_.x});
    offset_.y = SetScrollInfo(hwnd(), SB_VERT,
                              {.max = std::max(0, needed.cy - 1), .page = client.Height(), .pos = offset_.y});
  }
  if (!form_) return;
  const Rect client = GetClientRect(hwnd());
  const Size size{std::max(needed.cx, client.Width()), std::max(needed.cy, client.Height())};
  MoveWindow(form_, Rect::At({-offset_.x, -offset_.y}, size));
}

void DetailArea::Scroll(int bar, UINT code) {
  constexpr int kLine = 16;
  int& offset = bar == SB_HORZ ? offset_.x : offset_.y;
  offset = ScrolledPosition(hwnd(), bar, code, kLine);
  LayOut();
}

LRESULT DetailArea::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_SIZE:
      LayOut();
      return 0;
    case WM_HSCROLL:
      Scroll(SB_HORZ, static_cast<UINT>(LowWord(wParam)));
      return 0;
    case WM_VSCROLL:
      Scroll(SB_VERT, static_cast<UINT>(LowWord(wParam)));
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
