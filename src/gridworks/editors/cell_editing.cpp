#include "gridworks/editors/cell_editing.h"

#include "common/controls/shown_texts.h"
#include "gridworks/ultra_grid.h"

namespace gridworks {

CellEditor* CellEditing::EditorFor(InPlaceCtlType type) {
  switch (type) {
    case ipEditBox:
      return &text_;
    case ipComboBox:
      return &combo_;
    case ipActiveX:
      return &control_;
    case ipSheetboxColor:
    case ipSheetboxFile:
      return &dialog_;
    case ipStatic:
      break;
  }
  return nullptr;
}

ui::Rect CellEditing::Place() const {
  ui::Rect cell = grid_.Layout().CellRect(row_, column_);
  const ui::Rect client = ui::GetClientRect(grid_.data().hwnd());
  cell.left = std::max(cell.left, std::min(client.left, cell.right));
  cell.right = std::min(cell.right, std::max(client.right, cell.left));
  const int32_t line = grid_.settings().gridLines ? 1 : 0;
  return {cell.left, cell.top, cell.right - line, cell.bottom - line};
}

bool CellEditing::Start(int32_t row, int32_t column, TypedKey typed) {
  if (grid_.settings().readOnly || editor_ || calling_ || grid_.readOnlyRows().Contains(row)) return false;
  if (row < 0 || column < 0 || column >= std::ssize(grid_.columns())) return false;
  const com::Ref<IGridRow> object = grid_.rows().Row(row);
  if (!object) return false;

  EditRequest request{.parent = grid_.data().hwnd(), .row = row, .column = column, .typed = typed};
  if (FAILED(object->get_EditInfo(column, request.edit.Out()))) return false;
  if (!request.edit) {
    if (column >= std::ssize(grid_.columns())) return false;
    const com::Ref<IGridColumn> entry = grid_.columns()[column].column;
    if (FAILED(entry->get_CellEditInfo(request.edit.Out())) || !request.edit) return false;
  }
  InPlaceCtlType type = ipStatic;
  if (FAILED(request.edit->get_CtlType(&type))) return false;
  CellEditor* editor = EditorFor(type);
  if (!editor) return false;
  request.object = object.As<IGridRowInPlaceEdit>();
  if (typed.character && request.object) {
    VARIANT_BOOL starts = VARIANT_FALSE;
    const HRESULT result =
        request.object->IsAutoEditChar(column, static_cast<int32_t>(typed.character), &starts);
    if (FAILED(result) || starts == VARIANT_FALSE) return false;
  }

  grid_.FireBeforeModifyCell(row, column);
  if (!request.object || editor_ || !grid_.Layout().IsCell(row, column)) return false;
  edited_ = object;
  row_ = row;
  column_ = column;
  request.place = Place();
  request.bordered = !grid_.settings().gridLines;
  editor_ = editor;  // its opening moves the focus already
  calling_ = true;
  const bool open = editor->Open(request);
  calling_ = false;
  if (!open || !editor->Frame()) {
    editor_ = nullptr;
    edited_.Reset();
    if (open) editor->Close();
    return false;
  }
  opened_ = common::TextsIn(editor->Frame());
  clicks_.Install(ui::HookKind::kMouse, [this](ui::Msg& msg) {
    const bool press = msg.message == ui::WM_LBUTTONDOWN || msg.message == ui::WM_RBUTTONDOWN ||
                       msg.message == ui::WM_MBUTTONDOWN || msg.message == ui::WM_NCLBUTTONDOWN ||
                       msg.message == ui::WM_NCRBUTTONDOWN || msg.message == ui::WM_NCMBUTTONDOWN;
    if (press && !ui::GetCapture() && ui::IsChild(msg.hwnd, grid_.hwnd()))
      ui::SendMessage(grid_.hwnd(), kEditorLeft);
    return false;
  });
  return true;
}

bool CellEditing::Stop(bool store, bool resumeOnError, bool* success) {
  if (success) *success = true;
  if (!editor_) return true;
  if (calling_) return false;  // a row that ends the edit while it takes the value
  const int32_t row = row_, column = column_;
  const com::Ref<IGridRow> object = edited_;
  GridRowState before = rsInSync, after = rsInSync;
  bool stored = false;
  if (store) {
    calling_ = true;
    object->get_State(&before);
    stored = !refused_ && editor_->Store();
    calling_ = false;
    if (success) *success = stored;
    if (!stored && resumeOnError) {
      if (grid_.keepsRefused()) Hold();
      return false;
    }
  }
  refused_ = false;
  clicks_.Remove();
  edited_.Reset();
  if (CellEditor* editor = std::exchange(editor_, nullptr)) editor->Close();
  grid_.FireAfterModifyCell(row, column, stored);
  if (stored) {
    object->get_State(&after);
    if (after != before) grid_.RowStateChanged(row, after);
  }
  grid_.data().RepaintRow(row);
  return true;
}

void CellEditing::Hold() {
  if (!editor_) return;
  const bool isHere = HasFocus();
  refused_ = true;
  if (isHere) ui::SetFocus(grid_.hwnd());
}

bool CellEditing::HasFocus() const {
  const ui::HWND frame = editor_ ? editor_->Frame() : 0, focus = ui::GetFocus();
  return frame && (focus == frame || ui::IsChild(frame, focus));
}

// Keys tell too little: texts are also pasted and chosen from lists, or taken back in the field itself.
bool CellEditing::HoldsTyped() const {
  return refused_ || (HasFocus() && common::TextsIn(editor_->Frame()) != opened_);
}

void CellEditing::Reveal() {
  if (editor_) grid_.EnsureVisible(row_, column_);
}

void CellEditing::GoBack() {
  if (editor_) editor_->Enter();
}

void CellEditing::RowMoved(int32_t from, int32_t to) {
  if (row_ == from) {
    row_ = to;
  } else if (from < row_ && row_ <= to) {
    --row_;
  } else if (to <= row_ && row_ < from) {
    ++row_;
  }
  PlaceEditor();
}

bool CellEditing::OnNotice(int id, uint32_t code) {
  if (id != kFieldId || code != ui::EN_UPDATE || editor_ != &text_) return false;
  text_.OnTextChanged();
  return true;
}

bool CellEditing::TranslateAccelerator(const ui::Msg& msg) {
  if (msg.message == ui::WM_CHAR && (msg.wParam >= u' ' || msg.wParam == ui::VK_BACK)) Reveal();
  return editor_ == &control_ && control_.TranslateAccelerator(msg);
}

void CellEditing::PlaceEditor() {
  if (editor_ && editor_->Frame()) ui::MoveWindow(editor_->Frame(), Place());
}

}  // namespace gridworks
