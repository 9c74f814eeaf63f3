// What all controls share: font, colours from the parent, notices, repainting when their state changes.
#pragma once

#include <cstdlib>
#include <functional>

#include "ui/drawing/canvas.h"
#include "ui/windows/window.h"

namespace ui {

class UI_EXPORT Control : public Window {
 protected:
  // Handles fonts, texts and enabling; everything else goes on along the row.
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
  // Draws the client area, at least what lies in `part`. The canvas has the control's font.
  virtual void Paint(Canvas& canvas, const Rect& part) {}
  // The window has got another font, text or size.
  virtual void Changed() {}
  // Who chooses the colours.
  virtual HWND ColorParent() const { return GetParent(hwnd()); }

  HFONT Font() const { return font_ ? font_ : GetStockObject(DEFAULT_GUI_FONT); }
  uint32_t Style() const { return GetStyle(hwnd()); }
  Rect Client() const { return GetClientRect(hwnd()); }
  bool Enabled() const { return IsWindowEnabled(hwnd()); }
  bool Focused() const { return GetFocus() == hwnd(); }
  void Repaint() { InvalidateRect(hwnd()); }
  void RepaintFrame() { RedrawWindow(hwnd(), nullptr, RDW_INVALIDATE | RDW_FRAME); }
  void Notify(uint32_t code) { NotifyParent(hwnd(), static_cast<int32_t>(code)); }

  // Lets the parent choose text and background colour (message: WM_CTLCOLOR...), and fills the rectangle.
  void FillBackground(HDC dc, const Rect& rect, UINT message);
  // The text colour is the parent's choice, grey when the control is disabled.
  // How the lines of a list stand and run by the window's extended style.
  uint32_t ReadingFlags(uint32_t align = DT_LEFT) const {
    const uint32_t style = GetExStyle(hwnd());
    if (align == DT_LEFT && (style & WS_EX_RIGHT)) align = DT_RIGHT;
    return align | (style & WS_EX_RTLREADING ? DT_RTLREADING : 0u);
  }
  Color TextColorOf(HDC dc) const { return Enabled() ? GetTextColor(dc) : GetSysColor(COLOR_GRAYTEXT); }

 private:
  HFONT font_ = 0;
};

// Fits both scroll bars of a window to rows of some height and width, and its place within them.
struct RowsPlace {
  int top = 0;   // the uppermost row shown
  int left = 0;  // pixels
};
UI_EXPORT RowsPlace FitBars(HWND window, int rows, int width, const std::function<int()>& visibleRows,
                            RowsPlace place);

// Where an SB_... code takes a window's scroll bar; a line is `line` units long.
UI_EXPORT int32_t ScrolledPosition(HWND window, int bar, UINT code, int32_t line);

// Rows down that a WM_MOUSEWHEEL scrolls by.
inline int WheeledRows(WPARAM wParam) {
  constexpr int kNotch = 120, kRows = 3;
  return -static_cast<int16_t>(HighWord(wParam)) * kRows / kNotch;
}
// The mouse has moved far enough from where a button was pressed to begin dragging.
inline bool DragsFrom(Point press, Point at) {
  const Point moved = at - press;
  return std::abs(moved.x) >= GetSystemMetrics(SM_CXDRAG) || std::abs(moved.y) >= GetSystemMetrics(SM_CYDRAG);
}

// `const ControlClass<Edit> kRegistered(u"Edit");` makes a control known by name.
template <class T>
struct ControlClass {
  explicit ControlClass(std::u16string_view name, uint32_t style = CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW) {
    RegisterWindowClass(
        {.name = std::u16string(name), .create = [] { return std::make_unique<T>(); }, .style = style});
  }
};

}  // namespace ui
