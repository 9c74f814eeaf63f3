#include "ui/controls/control.h"

namespace ui {

LRESULT Control::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_SETFONT:
      font_ = static_cast<HFONT>(wParam);
      Changed();
      if (lParam) Repaint();
      return 0;
    case WM_GETFONT:
      return font_;
    case WM_SETTEXT: {
      LRESULT result = Next(message, wParam, lParam);
      Changed();
      Repaint();
      return result;
    }
    case WM_STYLECHANGED:
      Repaint();
      return 0;
    case WM_ENABLE:
      RepaintFrame();
      return 0;
    case WM_ERASEBKGND:
      return 1;  // painted whole
    case WM_PAINT: {
      PaintDC dc(hwnd());
      Canvas canvas(dc);
      canvas.Font(Font());
      Paint(canvas, dc.rect());
      return 0;
    }
    default:
      return Next(message, wParam, lParam);
  }
}

void Control::FillBackground(HDC dc, const Rect& rect, UINT message) {
  HWND parent = ColorParent();
  auto brush = static_cast<HBRUSH>(SendMessage(parent ? parent : hwnd(), message, dc, hwnd()));
  FillRect(dc, rect, brush ? brush : GetSysColorBrush(COLOR_BTNFACE));
}

RowsPlace FitBars(HWND window, int rows, int width, const std::function<int()>& visibleRows,
                  RowsPlace place) {
  auto room = [&] { return GetClientRect(window).Width(); };
  // One bar may take the room that makes the other one needed.
  for (int pass = 0; pass < 2; ++pass) {
    SetScrollInfo(window, SB_VERT,
                  {.mask = SIF_RANGE | SIF_PAGE | SIF_POS,
                   .max = std::max(0, rows - 1),
                   .page = visibleRows(),
                   .pos = place.top});
    SetScrollInfo(window, SB_HORZ,
                  {.mask = SIF_RANGE | SIF_PAGE | SIF_POS,
                   .max = std::max(0, width - 1),
                   .page = std::max(1, room()),
                   .pos = place.left});
  }
  return {std::clamp(place.top, 0, std::max(0, rows - visibleRows())),
          std::clamp(place.left, 0, std::max(0, width - room()))};
}

int32_t ScrolledPosition(HWND window, int bar, UINT code, int32_t line) {
  const ScrollInfo info = GetScrollInfo(window, bar);
  const int64_t last = std::max<int64_t>(info.min, int64_t{info.max} - std::max(info.page, 1) + 1);
  int64_t pos = info.pos;
  switch (code) {
    case SB_LINEUP:
      pos -= line;
      break;
    case SB_LINEDOWN:
      pos += line;
      break;
    case SB_PAGEUP:
      pos -= std::max(info.page, line);
      break;
    case SB_PAGEDOWN:
      pos += std::max(info.page, line);
      break;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION:
      pos = info.trackPos;
      break;
    case SB_TOP:
      pos = info.min;
      break;
    case SB_BOTTOM:
      pos = last;
      break;
    default:
      break;
  }
  return static_cast<int32_t>(std::clamp<int64_t>(pos, info.min, last));
}

}  // namespace ui
