/*
 * Paints a small button with a centred picture and reports when it is pressed. It keeps nothing
 * about its state: Paint asks the look_ callback each time, and a left button down only calls
 * press_. Whether the button appears down is thus decided outside, and a new look shows with the
 * next WM_PAINT.
 */
#include "inputkit/ident/browse_button.h"

#include "inputkit/resource_ids.h"
#include "ui/drawing/canvas.h"
#include "ui/drawing/resource_picture.h"

namespace inputkit {

namespace {

// The bottom and right strips are filled last, so the top right and bottom left corner pixels get
// the rightBottom colour.
void DrawEdge(ui::Canvas& canvas, const ui::Rect& box, int leftTop, int rightBottom) {
  canvas.Fill({box.left, box.top, box.right, box.top + 1}, ui::GetSysColor(leftTop));
  canvas.Fill({box.left, box.top, box.left + 1, box.bottom}, ui::GetSysColor(leftTop));
  canvas.Fill({box.left, box.bottom - 1, box.right, box.bottom}, ui::GetSysColor(rightBottom));
  canvas.Fill({box.right - 1, box.top, box.right, box.bottom}, ui::GetSysColor(rightBottom));
}

void DrawButtonFrame(ui::Canvas& canvas, const ui::Rect& box, const BrowseButton::Look& look) {
  // Pressed and flat buttons get the same single line, whatever their border is.
  if (look.pressed || look.appearance == apFlat)
    return canvas.Frame(box, ui::GetSysColor(ui::COLOR_BTNSHADOW));
  const ui::Rect inner = box.Inflate(-1, -1);
  if (look.border == bsFlat) {
    DrawEdge(canvas, inner, ui::COLOR_BTNHIGHLIGHT, ui::COLOR_BTNFACE);
    DrawEdge(canvas, box, ui::COLOR_3DLIGHT, ui::COLOR_BTNSHADOW);
  } else {
    DrawEdge(canvas, box, ui::COLOR_3DLIGHT, ui::COLOR_3DDKSHADOW);
    DrawEdge(canvas, inner, ui::COLOR_BTNHIGHLIGHT, ui::COLOR_BTNSHADOW);
  }
}

}  // namespace

BrowseButton::~BrowseButton() {
  // The window goes while OnMessage and the callbacks still exist; after that no paint can need
  // the picture.
  Destroy();
  ui::DeleteObject(picture_);
}

int BrowseButton::Width() { return ui::GetSystemMetrics(ui::SM_CXHSCROLL); }

void BrowseButton::Paint() {
  if (!picture_) picture_ = ui::LoadBitmap(IDB_BROWSE);
  const Look look = look_();
  const ui::Rect client = ui::GetClientRect(hwnd());
  const ui::Size size = ui::GetBitmapSize(picture_);
  const int shift = look.pressed ? 1 : 0;
  ui::PaintDC dc(hwnd());
  ui::Canvas canvas(dc);
  canvas.Fill(client, ui::GetSysColor(ui::COLOR_BTNFACE));
  // A client width of 17 and a picture width of 12 give (17 - 12) / 2 = 2, or 3 while pressed.
  ui::DrawPicture(canvas, {(client.right - size.cx) / 2 + shift, (client.bottom - size.cy) / 2 + shift},
                  picture_, {}, ui::kNoColor, look.enabled ? ui::DP_NORMAL : ui::DP_DISABLED);
  // The frame comes last, so neither the background nor a large picture covers it.
  DrawButtonFrame(canvas, client, look);
}

ui::LRESULT BrowseButton::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  switch (message) {
    case ui::WM_PAINT:
      Paint();
      return 0;
    case ui::WM_LBUTTONDOWN:
      press_();
      return 0;
    default:
      return Next(message, wParam, lParam);
  }
}

}  // namespace inputkit
