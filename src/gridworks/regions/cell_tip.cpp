/*
 * Shows a cell's text in a small popup over the cell when the cell itself can't. CreateFor comes
 * first, as Show measures against its region. Show decides, places and stores what painting needs
 * later; Hide notes where the mouse was, which Show checks the next time.
 */
#include "gridworks/regions/cell_tip.h"

#include "gridworks/regions/region.h"

namespace gridworks {

namespace {

constexpr int32_t kLeastMove = 2;  // pixels before a tip that the user sent away comes back

}  // namespace

void CellTip::CreateFor(ui::HWND region) {
  region_ = region;
  Create({.style = ui::WS_POPUP | ui::WS_BORDER, .exStyle = ui::WS_EX_TOOLWINDOW | ui::WS_EX_TOPMOST});
}

void CellTip::Show(std::u16string_view text, ui::HFONT font, const ui::Rect& cell, const ui::Rect& textRoom,
                   bool forced) {
  Hide();
  const ui::Point mouse = ui::GetCursorPos();
  const ui::Point moved = mouse - hiddenAt_;
  // The distances add up, so one pixel right and one down are enough.
  if (text.empty() || !ui::GetFocus() || std::abs(moved.x) + std::abs(moved.y) < kLeastMove) return;
  const ui::Rect client = ui::GetClientRect(region_), visible = cell.Intersect(client);
  const int32_t width = ui::MeasureText(font, text).cx;
  // A text that fits still gets a tip if the region cuts off the cell's bottom.
  if (!forced && textRoom.Intersect(client).Width() >= width && cell.bottom <= visible.bottom) return;
  text_ = text;
  font_ = font;
  over_ = ui::ClientToScreen(region_, visible);
  ui::Rect place = ui::ClientToScreen(region_, cell);
  // One pixel more on each side makes room for the border.
  place = {place.left - 1, place.top - 1, place.left + width + 2 * kCellMargin + 1, place.bottom};
  const ui::Rect area = ui::GetWorkArea();
  // Moves left to stay on the screen, but never past its left edge. With an area of 0 to 1000, a
  // place from 900 to 1100 moves by -100; one from 900 to 2100 moves by only -900.
  place = place.Offset(std::max(std::min(0, area.right - place.right), area.left - place.left), 0);
  ui::TrackMouseLeave(region_);
  shown_ = true;
  ui::SetWindowPos(hwnd(), ui::HWND_TOPMOST, place, ui::SWP_NOACTIVATE | ui::SWP_SHOWWINDOW);
  ui::InvalidateRect(hwnd());
}

void CellTip::Hide() {
  // Without a tip on show, hiddenAt_ must keep its old place.
  if (!std::exchange(shown_, false)) return;
  hiddenAt_ = ui::GetCursorPos();
  ui::ShowWindow(hwnd(), ui::SW_HIDE);
}

ui::LRESULT CellTip::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_NCHITTEST) return ui::HTTRANSPARENT;
  if (message != ui::WM_PAINT) return Next(message, wParam, lParam);
  ui::PaintDC dc(hwnd());
  ui::Canvas canvas(dc);
  const ui::Rect client = ui::GetClientRect(hwnd());
  canvas.Fill(client, ui::GetSysColor(ui::COLOR_INFOBK));
  canvas.Font(font_).TextColor(ui::GetSysColor(ui::COLOR_INFOTEXT));
  canvas.Text(text_, {client.left + kCellMargin, client.top, client.right, client.bottom},
              ui::DT_SINGLELINE | ui::DT_VCENTER | ui::DT_NOPREFIX | ui::DT_NOCLIP);
  return 0;
}

}  // namespace gridworks
