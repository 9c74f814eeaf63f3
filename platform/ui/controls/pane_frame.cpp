#include "ui/controls/pane_frame.h"

#include <algorithm>

namespace ui {

namespace {
constexpr int kBorder = 5, kLeastPane = 80, kLeastMiddle = 160;
}

const PaneFrame::Pane* PaneFrame::Find(HWND window) const {
  const auto found =
      std::find_if(panes_.begin(), panes_.end(), [&](const Pane& pane) { return pane.window == window; });
  return found == panes_.end() ? nullptr : &*found;
}

void PaneFrame::SetCentre(HWND window) {
  centre_ = window;
  SetParent(window, hwnd());
  ShowWindow(window, SW_SHOWNA);
  Arrange();
}

void PaneFrame::Add(HWND window, std::u16string_view title, Side side, std::function<void()> closed) {
  Remove(window);
  ShowWindow(window, SW_HIDE);
  ModifyStyle(window, WS_POPUP | WS_CAPTION | WS_THICKFRAME, WS_CHILD);
  SetParent(window, hwnd());
  panes_.push_back({window, std::u16string(title), side, sizes_[static_cast<int>(side)], std::move(closed)});
}

void PaneFrame::Remove(HWND window) {
  if (std::erase_if(panes_, [&](const Pane& pane) { return pane.window == window; }) > 0) Arrange();
}

void PaneFrame::Show(HWND window, bool show) {
  Pane* pane = Find(window);
  if (!pane || pane->shown == show) return;
  pane->shown = show;
  Arrange();
  ShowWindow(window, show ? SW_SHOWNA : SW_HIDE);
  if (!show && GetFocus() == hwnd()) SetFocus(centre_);  // the keys went to the pane
}

bool PaneFrame::IsShown(HWND window) const {
  const Pane* pane = Find(window);
  return pane && pane->shown;
}

void PaneFrame::SetSize(Side side, int pixels) { sizes_[static_cast<int>(side)] = pixels; }

// Left and right reach from top to bottom; several panes of a side share it, and the largest one decides.
void PaneFrame::Arrange() {
  if (!hwnd()) return;
  std::erase_if(panes_, [](const Pane& pane) { return !IsWindow(pane.window); });
  middle_ = Client();
  for (const Side side : {Side::kLeft, Side::kRight, Side::kBottom}) {
    std::vector<Pane*> shown;
    int wanted = kLeastPane;
    for (Pane& pane : panes_) {
      if (pane.side != side || !pane.shown) continue;
      shown.push_back(&pane);
      wanted = std::max(wanted, pane.size);
    }
    if (shown.empty()) continue;
    const bool bottom = side == Side::kBottom;
    const int room = (bottom ? middle_.Height() : middle_.Width()) - kBorder;
    const int size = std::min(wanted, std::max(room - kLeastMiddle, kLeastPane));
    Rect all = middle_;
    if (side == Side::kLeft) {
      all.right = all.left + size;
      middle_.left = all.right + kBorder;
    } else if (side == Side::kRight) {
      all.left = all.right - size;
      middle_.right = all.left - kBorder;
    } else {
      all.top = all.bottom - size;
      middle_.bottom = all.top - kBorder;
    }
    const auto count = static_cast<int>(shown.size());
    for (int i = 0; i < count; ++i) {
      Rect& place = shown[i]->place;
      place = all;
      if (bottom) {
        place.left = all.left + all.Width() * i / count;
        place.right = all.left + all.Width() * (i + 1) / count;
      } else {
        place.top = all.top + all.Height() * i / count;
        place.bottom = all.top + all.Height() * (i + 1) / count;
      }
      Rect inside = place.Deflate(1);
      inside.top = place.top + kTitleHeight;
      MoveWindow(shown[i]->window, inside);
    }
  }
  if (centre_) MoveWindow(centre_, middle_);
  Repaint();
}

int PaneFrame::SizeUpTo(Point at) const {
  const Rect client = Client();
  return dragged_ == 0 ? at.x : dragged_ == 1 ? client.right - at.x : client.bottom - at.y;
}

Rect PaneFrame::CloseButton(const Pane& pane) const {
  const Rect& place = pane.place;
  return {place.right - kTitleHeight, place.top + 1, place.right - 1, place.top + kTitleHeight - 1};
}

int PaneFrame::BorderAt(Point at) const {
  const Rect client = Client();
  if (at.x < middle_.left && at.x >= middle_.left - kBorder) return static_cast<int>(Side::kLeft);
  if (at.x >= middle_.right && at.x < middle_.right + kBorder && middle_.right < client.right)
    return static_cast<int>(Side::kRight);
  if (at.x >= middle_.left && at.x < middle_.right && at.y >= middle_.bottom &&
      at.y < middle_.bottom + kBorder)
    return static_cast<int>(Side::kBottom);
  return -1;
}

void PaneFrame::Paint(Canvas& canvas, const Rect&) {
  canvas.Fill(Client(), GetSysColor(COLOR_BTNFACE));
  for (const Pane& pane : panes_) {
    if (!pane.shown) continue;
    canvas.Frame(pane.place, GetSysColor(COLOR_CONTROLBORDER));
    const Rect title{pane.place.left + 8, pane.place.top, pane.place.right - kTitleHeight,
                     pane.place.top + kTitleHeight};
    canvas.TextColor(GetSysColor(COLOR_BTNTEXT));
    canvas.Text(pane.title, title, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
    const Rect button = CloseButton(pane);
    if (hotClose_ == pane.window) canvas.Fill(button, GetSysColor(COLOR_BUTTONHOT));
    const Point middle = button.Center();
    for (int i = -3; i <= 3; ++i) {
      for (const int y : {middle.y + i, middle.y - i})
        canvas.Fill({middle.x + i, y, middle.x + i + 1, y + 1}, GetSysColor(COLOR_BTNTEXT));
    }
  }
}

LRESULT PaneFrame::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const Point at = UnpackPoint(lParam);
  auto closeAt = [&]() -> Pane* {
    for (Pane& pane : panes_) {
      if (pane.shown && CloseButton(pane).Contains(at)) return &pane;
    }
    return nullptr;
  };
  switch (message) {
    case WM_SIZE:
      Arrange();
      return 0;
    case WM_SETCURSOR: {
      const int border = dragged_ >= 0 ? dragged_ : BorderAt(ScreenToClient(hwnd(), GetCursorPos()));
      if (wParam != hwnd() || border < 0) break;
      SetCursor(LoadSystemCursor(border == static_cast<int>(Side::kBottom) ? IDC_SIZENS : IDC_SIZEWE));
      return 1;
    }
    case WM_LBUTTONDOWN: {
      if (Pane* pane = closeAt()) {
        const std::function<void()> closed = pane->closed;
        Show(pane->window, false);
        if (closed) closed();
        return 0;
      }
      dragged_ = BorderAt(at);
      if (dragged_ < 0) return 0;
      const Point border{dragged_ == 0 ? middle_.left - kBorder : middle_.right + kBorder,
                         middle_.bottom + kBorder};
      grip_ = SizeUpTo(border) - SizeUpTo(at);
      SetCapture(hwnd());
      return 0;
    }
    case WM_MOUSEMOVE: {
      if (dragged_ < 0) {
        const Pane* pane = closeAt();
        const HWND hot = pane ? pane->window : 0;
        if (std::exchange(hotClose_, hot) != hot) Repaint();
        TrackMouseLeave(hwnd());
        return 0;
      }
      for (Pane& pane : panes_) {
        if (pane.shown && static_cast<int>(pane.side) == dragged_) pane.size = SizeUpTo(at) + grip_;
      }
      Arrange();
      return 0;
    }
    case WM_MOUSELEAVE:
      if (std::exchange(hotClose_, 0)) Repaint();
      return 0;
    case WM_LBUTTONUP:
      if (GetCapture() == hwnd()) ReleaseCapture();
      return 0;
    case WM_CAPTURECHANGED:
      dragged_ = -1;
      return 0;
    default:
      break;
  }
  return Control::OnMessage(message, wParam, lParam);
}

}  // namespace ui
