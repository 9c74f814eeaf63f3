// Draws on a device context and puts back, when it goes, whatever it changed there.
//
//   ui::Canvas canvas(dc);
//   canvas.Fill(box, ui::GetSysColor(ui::COLOR_WINDOW));
//   canvas.Line({0, 10}, {40, 10}, ui::Rgb(200, 0, 0));
//   canvas.Text(u"Station", box, ui::DT_SINGLELINE | ui::DT_VCENTER);
#pragma once

#include <string_view>

#include "ui/drawing/gdi.h"
#include "ui/drawing/look.h"
#include "ui/drawing/text.h"

namespace ui {

class Canvas {
 public:
  explicit Canvas(HDC dc) : dc_(dc), level_(SaveDC(dc)) {}
  ~Canvas() { RestoreDC(dc_, level_); }
  Canvas(const Canvas&) = delete;
  Canvas& operator=(const Canvas&) = delete;
  operator HDC() const { return dc_; }

  // What the next shapes and texts use.
  Canvas& Pen(Color color, int width = 1, int style = PS_SOLID) {
    SetPen(dc_, {style, width, color});
    return *this;
  }
  Canvas& NoPen() { return Pen(0, 1, PS_NULL); }
  Canvas& Brush(Color color) {
    SetBrush(dc_, {false, color});
    return *this;
  }
  Canvas& NoBrush() {
    SetBrush(dc_, {true, 0});
    return *this;
  }
  Canvas& Font(HFONT font) {
    if (font) SelectObject(dc_, font);
    return *this;
  }
  Canvas& TextColor(Color color) {
    SetTextColor(dc_, color);
    return *this;
  }
  Canvas& Mode(int rop2) {
    SetROP2(dc_, rop2);
    return *this;
  }
  Canvas& Clip(const Rect& rect) {
    IntersectClipRect(dc_, rect);
    return *this;
  }

  void Fill(const Rect& rect, Color color) { FillSolid(dc_, rect, color); }
  void Frame(const Rect& rect, Color color) { FrameRect(dc_, rect, color); }
  void Line(Point from, Point to, Color color) {
    Pen(color);
    MoveTo(dc_, from);
    LineTo(dc_, to);
  }
  // Transparent background; returns the text's height.
  int Text(std::u16string_view text, const Rect& rect, uint32_t flags = DT_SINGLELINE | DT_VCENTER) {
    SetBkMode(dc_, TRANSPARENT);
    return DrawText(dc_, text, rect, flags);
  }

 private:
  HDC dc_;
  int level_;
};

// A picture of its own to draw on; shown at once with CopyTo, so that nothing flickers.
class OffScreen {
 public:
  explicit OffScreen(Size size) : bitmap_(CreateBitmap(size)), dc_(CreateCompatibleDC()) {
    SelectObject(dc_, bitmap_);
  }
  ~OffScreen() {
    DeleteDC(dc_);
    DeleteObject(bitmap_);
  }
  OffScreen(const OffScreen&) = delete;
  OffScreen& operator=(const OffScreen&) = delete;
  operator HDC() const { return dc_; }
  HBITMAP Picture() const { return bitmap_; }
  void CopyTo(HDC to, const Rect& part) const {
    BitBlt(to, part.left, part.top, part.Width(), part.Height(), dc_, part.left, part.top);
  }

 private:
  HBITMAP bitmap_;
  HDC dc_;
};

}  // namespace ui
