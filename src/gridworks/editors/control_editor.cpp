/*
 * Hosts a control inside the cell and leaves its value to the row, which gets the control when the
 * edit starts and reads it when asked to store. Keys go to the control first, then to the row, and
 * some of the rest to the grid. The row is remembered once it has agreed to the edit, and
 * destroying the host window tells it that the edit is over.
 */
#include "gridworks/editors/control_editor.h"

#include "gridworks/ultra_grid.h"

namespace gridworks {

namespace {

constexpr int kControlId = 144;

}  // namespace

bool ControlEditor::Open(const EditRequest& request) {
  const auto edit = request.edit.As<IGridCellEditActiveX>();
  com::String id;
  if (!edit || !request.object || FAILED(edit->get_ControlID(id.Out()))) return false;
  if (!Create({.style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_CLIPSIBLINGS | ui::WS_CLIPCHILDREN |
                        ui::WS_TABSTOP | ui::FlagIf(request.bordered, ui::WS_BORDER),
               .rect = request.place,
               .parent = request.parent,
               .id = kControlId})) {
    return false;
  }
  const com::Ref<IDispatch> control = SUCCEEDED(Load(id)) ? com::Query<IDispatch>(this->control()) : nullptr;
  ui::HWND window = 0;
  if (control) this->control()->GetControlWindow(&window);
  if (window) ui::SendMessage(window, ui::WM_SETFONT, grid_.font());
  // The row's call can end the edit itself, so success alone isn't enough: the window must still
  // be there.
  if (!control || FAILED(request.object->StartInPlaceOp(request.row, request.column, control)) || !hwnd()) {
    Close();
    return false;
  }
  // Set after the consent, so a failed start destroys the window without a StopInPlaceOp, and
  // focus changes until then are ignored.
  row_ = request.object;
  Enter();
  // Posted to the window that has the focus after Enter, which may be one inside the control.
  if (request.typed.character)
    ui::PostMessage(ui::GetFocus(), ui::WM_CHAR, request.typed.character, request.typed.lParam);
  return hwnd() != 0;
}

bool ControlEditor::Store() {
  // Held locally, since UpdateValue may close the edit and empty the member.
  const com::Ref<IGridRowInPlaceEdit> row = row_;
  VARIANT_BOOL valid = VARIANT_TRUE;
  return !row || (SUCCEEDED(row->UpdateValue(&valid)) && valid != VARIANT_FALSE);
}

void ControlEditor::Close() { Destroy(); }

void ControlEditor::OnFocus(bool gained) {
  if (!row_) return;
  if (gained) return grid_.EditorEntered();
  ui::PostMessage(hwnd(), kEditorLeft);  // when the focus is where it will be
}

bool ControlEditor::TranslateAccelerator(const ui::Msg& msg) {
  const com::Ref<IHostedControl> inner(control());
  if (inner && inner->TranslateAccelerator(&msg) == S_OK) return true;
  if (msg.message != ui::WM_KEYDOWN && msg.message != ui::WM_SYSKEYDOWN) return false;
  if (RowTakesKey(row_, static_cast<ui::UINT>(msg.wParam))) return true;
  switch (msg.wParam) {
    case ui::VK_UP:  // else what is typed for the next row joins this number
    case ui::VK_DOWN:
    case ui::VK_TAB:
    case ui::VK_RETURN:
    case ui::VK_ESCAPE:
      grid_.TakeKeyFromEditor(msg.message, msg.wParam, msg.lParam);
      return true;
    default:
      return false;
  }
}

ui::LRESULT ControlEditor::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const com::Ref<IUltraGrid> keep(&grid_);
  if (message == kEditorLeft) {
    // Focus that merely moved between windows inside the control doesn't count as leaving.
    if (!ui::IsChild(hwnd(), ui::GetFocus())) ui::SendMessage(grid_.hwnd(), kEditorLeft);
    return 0;
  }
  if (message == ui::WM_DESTROY) {
    // Moved out before the call, so that the row is told once even if the call leads back here.
    if (const com::Ref<IGridRowInPlaceEdit> row = std::move(row_)) row->StopInPlaceOp();
  }
  return ControlHost::OnMessage(message, wParam, lParam);
}

}  // namespace gridworks
