#include "gridworks/editors/button_frame.h"

#include "gridworks/ultra_grid.h"

namespace gridworks {

bool ButtonFrame::CreateFrame(const EditRequest& request) {
  return Create({.style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_CLIPSIBLINGS | ui::WS_CLIPCHILDREN |
                          ui::FlagIf(request.bordered, ui::WS_BORDER),
                 .rect = request.place,
                 .parent = request.parent,
                 .classStyle = ui::CS_HREDRAW | ui::CS_VREDRAW});
}

ui::Rect ButtonFrame::ButtonPlace() const {
  const ui::Rect client = ui::GetClientRect(hwnd());
  return {std::max(0, client.right - ui::GetSystemMetrics(ui::SM_CXVSCROLL)), 0, client.right, client.bottom};
}

ui::Rect ButtonFrame::FieldPlace() const {
  const ui::Rect button = ButtonPlace();
  return {0, 0, button.left, button.bottom};
}

ui::LRESULT ButtonFrame::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const com::Ref<IUltraGrid> keep(&grid_);
  switch (message) {
    case ui::WM_SIZE:
      if (FieldWindow()) ui::MoveWindow(FieldWindow(), FieldPlace());
      return 0;
    case ui::WM_SETCURSOR:
      if (static_cast<ui::HWND>(wParam) != hwnd()) break;
      ui::SetCursor(ui::LoadSystemCursor(ui::IDC_ARROW));
      return 1;
    case ui::WM_LBUTTONDOWN:
      if (ButtonPlace().Contains(ui::UnpackPoint(lParam))) PressButton();
      return 0;
    case ui::WM_PAINT: {
      ui::PaintDC dc(hwnd());
      ui::Canvas canvas(dc);
      const ui::Rect button = ButtonPlace();
      canvas.Fill(button, ui::GetSysColor(ButtonDown() ? ui::COLOR_BUTTONPRESSED : ui::COLOR_BTNFACE));
      canvas.Fill({button.left, button.top, button.left + 1, button.bottom},
                  ui::GetSysColor(ui::COLOR_CONTROLBORDER));
      DrawFace(canvas, button);
      return 0;
    }
    default:
      break;
  }
  return Next(message, wParam, lParam);
}

}  // namespace gridworks
