/*
 * Gives the grid's child windows their common behaviour: messages, focus, accelerators and drops.
 * OnMessage holds the grid and calls the virtual Handle; a derived class deals with its own
 * messages there and leaves the others to Region::Handle, which paints through Draw. press_ and
 * pressed_ keep the place and button of a press for a later drag or release, and pressed_ is reset
 * whenever the capture is lost.
 */
#include "gridworks/regions/region.h"

#include "gridworks/drag_effects.h"
#include "gridworks/ultra_grid.h"

namespace gridworks {

using ui::LPARAM;
using ui::LRESULT;
using ui::Point;
using ui::Rect;
using ui::UINT;
using ui::WPARAM;

bool Region::CreateIn(ui::HWND parent) {
  // Windows sends double click messages only to classes with CS_DBLCLKS; without it a second press
  // would arrive as a plain one.
  return Create({.style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_CLIPSIBLINGS | ui::WS_CLIPCHILDREN,
                 .parent = parent,
                 .classStyle = ui::CS_DBLCLKS});
}

void Region::Place(const Rect& rect, bool shown) {
  if (shown) ui::MoveWindow(hwnd(), rect);
  ui::ShowWindow(hwnd(), shown ? ui::SW_SHOWNA : ui::SW_HIDE);
}

bool Region::ContainsScreen(Point screen) const {
  return ui::IsWindowVisible(hwnd()) && ui::GetWindowRect(hwnd()).Contains(screen);
}

LRESULT Region::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const com::Ref<IUltraGrid> keep(&grid_);  // and this region with it, whatever a handler does
  return Handle(message, wParam, lParam);
}

LRESULT Region::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case ui::WM_CREATE:
      ui::RegisterDragDrop(hwnd(), this);
      break;
    case ui::WM_DESTROY:
      ui::RevokeDragDrop(hwnd());
      dragged_.Reset();
      break;
    case ui::WM_PAINT: {
      ui::PaintDC dc(hwnd());
      ui::Canvas canvas(dc);
      canvas.Font(grid_.font());
      Draw(canvas, dc.rect());
      return 0;
    }
    case ui::WM_ERASEBKGND:
      // Says that erasing is done; Draw has to cover the whole part by itself.
      return 1;
    case ui::WM_CAPTURECHANGED:
      // Also comes when the region itself releases the capture, so whoever needs pressed_ or the
      // sizer's result must take it before.
      pressed_ = bcNone;
      grid_.sizer().Cancel();
      return 0;
    case ui::WM_SETFOCUS:  // left here by an editor that is gone
      ui::SetFocus(grid_.hwnd());
      return 0;
    case ui::WM_KILLFOCUS:
      return ui::SendMessage(grid_.hwnd(), message, wParam, lParam);
    case ui::WM_LBUTTONDOWN:
    case ui::WM_MBUTTONDOWN:
    case ui::WM_RBUTTONDOWN:
    case ui::WM_LBUTTONDBLCLK:
    case ui::WM_MBUTTONDBLCLK:
    case ui::WM_RBUTTONDBLCLK:
      // The keyboard belongs to the grid's window, not to its regions.
      if (ui::GetFocus() != grid_.hwnd()) ui::SetFocus(grid_.hwnd());
      break;
    default:
      break;
  }
  return Next(message, wParam, lParam);
}

// ---- accelerators

bool Region::Offer(ButtonCodeType button, PointerOperationType operation, Point at) {
  return grid_.Accelerates({button, operation, PressedModifiers(), which_}, ui::ClientToScreen(hwnd(), at));
}

// Each held button gets an offer of its own: with left and right down there are two, and bcNone is
// offered only if none of the three is held.
void Region::OfferMove(WPARAM keys, Point at) {
  static constexpr std::pair<uint32_t, ButtonCodeType> kButtons[] = {
      {ui::MK_LBUTTON, bcLeft}, {ui::MK_RBUTTON, bcRight}, {ui::MK_MBUTTON, bcMiddle}};
  bool held = false;
  for (auto [flag, button] : kButtons) {
    if (!(keys & flag)) continue;
    held = true;
    Offer(button, poMove, at);
  }
  if (!held) Offer(bcNone, poMove, at);
}

void Region::OfferOtherButton(UINT message, Point at) {
  const bool right =
      message == ui::WM_RBUTTONDOWN || message == ui::WM_RBUTTONDBLCLK || message == ui::WM_RBUTTONUP;
  const ButtonCodeType button = right ? bcRight : bcMiddle;
  if (message == ui::WM_RBUTTONUP || message == ui::WM_MBUTTONUP) {
    // A release counts only for the button whose press took the capture here.
    if (!Captured() || pressed_ != button) return;
    ui::ReleaseCapture();
    Offer(button, poUp, at);
    return;
  }
  // While one button is held, presses of another are passed over, and so are their releases by the
  // test above.
  if (Captured()) return;
  const bool twice = message == ui::WM_RBUTTONDBLCLK || message == ui::WM_MBUTTONDBLCLK;
  press_ = at;
  // A press that an accelerator takes gets no capture, so its release isn't offered either.
  if (Offer(button, twice ? poDblClick : poDown, at) || !hwnd()) return;
  ui::SetCapture(hwnd());
  pressed_ = button;
}

bool Region::LeftDragArea(Point at) const {
  return std::abs(at.x - press_.x) > ui::GetSystemMetrics(ui::SM_CXDRAG) ||
         std::abs(at.y - press_.y) > ui::GetSystemMetrics(ui::SM_CYDRAG);
}

// ---- dropping. The client decides what is accepted; without one everything is.

void Region::DragEnter(IDataObject* data, uint32_t keys, Point at, uint32_t* effect) {
  dragged_ = data;
  DragOver(keys, at, effect);
}

void Region::DragOver(uint32_t keys, Point at, uint32_t* effect) {
  const com::Ref<IUltraGrid> keep(&grid_);
  // A reference of its own, because dragged_ may be reset while the client's handler runs.
  const com::Ref<IDataObject> data = dragged_;
  // Effects of 0 in lastDrag_ mean that no drag was over the region yet, so this one enters. What
  // is stored now also serves DragLeave, which is told neither keys nor place.
  const bool enters = std::exchange(lastDrag_, {keys, *effect, at}).effects == 0;
  DragState state = DescribeDrag(grid_.hwnd(), keys, at, *effect);
  grid_.FireDragOver(data, &state, enters ? tsEnter : tsOver);
  *effect = SystemEffects(state.effects);
}

void Region::DragLeave() {
  const com::Ref<IUltraGrid> keep(&grid_);
  const com::Ref<IDataObject> data = std::move(dragged_);
  const auto last = std::exchange(lastDrag_, {});
  DragState state = DescribeDrag(grid_.hwnd(), last.keys, last.at, last.effects);
  grid_.FireDragOver(data, &state, tsLeave);
}

void Region::Drop(IDataObject* data, uint32_t keys, Point at, uint32_t* effect) {
  const com::Ref<IUltraGrid> keep(&grid_);
  // Cleared before the client is called, so that a drag that follows enters afresh. A drop is not
  // reported as leaving.
  dragged_.Reset();
  lastDrag_ = {};
  DragState state = DescribeDrag(grid_.hwnd(), keys, at, *effect);
  grid_.FireDragDrop(data, &state);
  *effect = SystemEffects(state.effects);
}

void DrawHeaderCell(ui::Canvas& canvas, const Rect& cell, AppearanceType appearance, bool pressed) {
  const ui::Color line = ui::GetSysColor(ui::COLOR_GRIDLINE);
  const ui::Color face = appearance == apFlat ? ui::GetSysColor(ui::COLOR_BTNFACE) : ui::Rgb(249, 250, 251);
  canvas.Fill(cell, pressed ? ui::GetSysColor(ui::COLOR_BUTTONPRESSED) : face);
  // Lines only at the right and below: cells side by side then show one line between them, not
  // two.
  canvas.Fill({cell.right - 1, cell.top, cell.right, cell.bottom}, line);
  canvas.Fill({cell.left, cell.bottom - 1, cell.right, cell.bottom}, line);
}

}  // namespace gridworks
