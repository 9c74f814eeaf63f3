/*
 * Runs the common part of an edit in a Windows edit control: creating it, getting the row's
 * consent, showing and storing the value, and reporting keys and focus to the grid. The value
 * travels through a state object that the row reaches by the control it is given. The row is
 * remembered between a successful start and the window's destruction, which is where it hears that
 * the edit has stopped. Calls to the row can end the edit, so the window is checked again after
 * them.
 */
#include "gridworks/editors/edit_field.h"

#include "gridworks/drag_effects.h"
#include "gridworks/ultra_grid.h"

namespace gridworks {

bool RowTakesKey(IGridRowInPlaceEdit* row, ui::UINT key) {
  // Keeps the row alive during its own call. A failed call counts as a key not taken.
  const com::Ref<IGridRowInPlaceEdit> object(row);
  VARIANT_BOOL handled = VARIANT_FALSE;
  return object &&
         SUCCEEDED(object->TranslateAccelerator(static_cast<int32_t>(key), PressedModifiers(), &handled)) &&
         handled != VARIANT_FALSE;
}

bool EditField::Begin(const EditRequest& request, const ui::Rect& place, uint32_t style, IDispatch* control,
                      EditorState* state) {
  if (!request.object) return false;
  if (!Create({.base = u"Edit",
               .style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_CLIPSIBLINGS | ui::ES_AUTOHSCROLL | style,
               .rect = place,
               .parent = request.parent,
               .id = kFieldId})) {
    return false;
  }
  const com::Ref<IDispatch> keep(control);
  com::Ref<IFontDisp> gridFont;
  com::Ref<IFont> font;
  grid_.get_Font(gridFont.Out());
  // A copy, so that a row that changes the font of its editor doesn't change the grid's.
  if (const auto original = gridFont.As<IFont>()) original->Clone(font.Out());
  state->font = font.As<IFontDisp>();
  // The row fills in the value and perhaps the font here, so both are read afterwards. If it
  // refuses, it isn't remembered yet and gets no StopInPlaceOp.
  if (FAILED(request.object->StartInPlaceOp(request.row, request.column, control)) || !hwnd()) {
    Close();
    return false;
  }
  row_ = request.object;
  control_ = keep;
  state_ = state;
  ui::HFONT handle = 0;  // the row may have chosen another one
  if (const auto chosen = state->font.As<IFont>()) chosen->get_hFont(&handle);
  ui::SendMessage(hwnd(), ui::WM_SETFONT, handle);
  ui::SendMessage(hwnd(), ui::EM_SETMARGINS, 3, ui::MakeLong(kCellMargin, kCellMargin));
  // A value that can't be shown ends the edit. The row has agreed by now, so closing also tells it
  // to stop.
  if (!Show(state->value)) {
    Close();
    return false;
  }
  Enter();
  // Posted after Enter has marked the text, so the character replaces the old value as if typed
  // into the open field.
  if (request.typed.character)
    ui::PostMessage(hwnd(), ui::WM_CHAR, request.typed.character, request.typed.lParam);
  return hwnd() != 0;
}

void EditField::Enter() {
  ui::SetFocus(hwnd());
  SelectAll();
}

bool EditField::Store() {
  // Local references, because UpdateValue may destroy the window and empty the members.
  const com::Ref<IGridRowInPlaceEdit> row = row_;
  const com::Ref<IDispatch> control = control_;
  if (!row || !control) return true;
  std::optional<com::Variant> value = Edited();
  if (!value) return false;
  // Has to be set before UpdateValue, in which the row can read it from the control.
  state_->value = std::move(*value);
  VARIANT_BOOL valid = VARIANT_TRUE;
  return SUCCEEDED(row->UpdateValue(&valid)) && valid != VARIANT_FALSE;
}

void EditField::Close() {
  // Destroying a focused window sends WM_KILLFOCUS. The flag keeps that from being reported as the
  // user leaving.
  closing_ = true;
  Destroy();
  closing_ = false;
}

ui::LRESULT EditField::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const com::Ref<IUltraGrid> keep(&grid_);
  switch (message) {
    case ui::WM_GETDLGCODE:  // the base tells hosts that keys such as Ctrl+V are a text's here
      return Next(message, wParam, lParam) | ui::DLGC_WANTTAB | ui::DLGC_WANTALLKEYS;
    case ui::WM_KEYDOWN:
    case ui::WM_SYSKEYDOWN:
      // The row has the first say, then the derived field, then the grid. If the row's call closed
      // the window, the key is dropped too.
      if (RowTakesKey(row_, static_cast<ui::UINT>(wParam)) || !hwnd()) return 0;
      if (PressKey(static_cast<ui::UINT>(wParam), lParam)) return 0;
      if (wParam == ui::VK_TAB || wParam == ui::VK_RETURN || wParam == ui::VK_ESCAPE) {
        grid_.TakeKeyFromEditor(message, wParam, lParam);
        return 0;
      }
      break;
    case ui::WM_CHAR:
      if (wParam == '\t' || wParam == '\r' || wParam == 27) return 0;  // of keys that are done already
      break;
    case ui::WM_SETFOCUS:
      grid_.EditorEntered();
      break;
    case ui::WM_KILLFOCUS: {
      // Returning early keeps the edit control from learning of the loss, and the grid isn't told
      // either.
      if (!closing_ && KeepsFocusFrom(static_cast<ui::HWND>(wParam))) return 0;
      const ui::LRESULT result = Next(message, wParam, lParam);
      if (!closing_) ui::SendMessage(grid_.hwnd(), kEditorLeft);
      return result;
    }
    case ui::WM_DESTROY: {
      // Moved out first, so calls that come back during StopInPlaceOp find no row and the stop is
      // sent once.
      const com::Ref<IGridRowInPlaceEdit> row = std::move(row_);
      const com::Ref<IDispatch> control = std::move(control_);
      state_ = nullptr;
      if (row) row->StopInPlaceOp();
      break;
    }
    default:
      break;
  }
  return Next(message, wParam, lParam);
}

}  // namespace gridworks
