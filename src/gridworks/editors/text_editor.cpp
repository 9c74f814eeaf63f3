#include "gridworks/editors/text_editor.h"

#include "common/values/values.h"

namespace gridworks {

HRESULT EditBoxObject::GetSelection(int32_t* start, int32_t* end, VARIANT_BOOL* scroll) {
  if (!start || !end || !scroll) return E_POINTER;
  if (selection_) last_ = *std::exchange(selection_, std::nullopt);
  *start = last_.start;
  *end = last_.end;
  *scroll = last_.scroll;
  return S_OK;
}

bool TextEditor::Open(const EditRequest& request) {
  limits_ = CellLimits::Of(request.edit);
  const bool number = limits_.kind != ipeText;
  const com::Ref<EditBoxObject> object = com::Make<EditBoxObject>();
  object_ = object;
  const uint32_t style = ui::FlagIf(number, ui::ES_RIGHT) | ui::FlagIf(request.bordered, ui::WS_BORDER);
  changing_ = true;
  const bool open = Begin(request, request.place, style, object, object->state());
  changing_ = false;
  if (open) ApplySelection();
  return open;
}

bool TextEditor::Show(const com::Variant& value) {
  const std::optional<std::u16string> text = TextOfValue(value, limits_);
  if (!text) return false;
  ui::SetWindowText(hwnd(), *text);
  shown_ = *text;
  if (limits_.maxLength > 0)
    ui::SendMessage(hwnd(), ui::EM_LIMITTEXT, static_cast<ui::WPARAM>(limits_.maxLength));
  return true;
}

bool TextEditor::ApplySelection() {
  const auto selection = object_->TakeSelection();
  if (!selection) return false;
  ui::SendMessage(hwnd(), ui::EM_SETSEL, static_cast<ui::WPARAM>(selection->start), selection->end);
  if (selection->scroll) ui::SendMessage(hwnd(), ui::EM_SCROLLCARET);
  return true;
}

void TextEditor::OnTextChanged() {
  if (changing_ || !state() || !row()) return;
  const com::Ref<IGridRowInPlaceEdit> judge(row());
  const com::Ref<EditBoxObject> object = object_;
  EditorState& shared = *object->state();
  const std::u16string typed = Text();
  const com::Variant before = shared.value;
  const std::optional<com::Variant> parsed = ValueOfText(typed, limits_);
  if (parsed) shared.value = *parsed;
  const com::Variant offered = shared.value;

  changing_ = true;
  VARIANT_BOOL valid = VARIANT_TRUE;
  judge->InPlaceEditValueChanged(&valid);
  if (hwnd() && valid == VARIANT_FALSE) {
    // Another value by the row, or what stood there before the change.
    const auto caret =
        static_cast<int32_t>(ui::HighWord(static_cast<ui::WPARAM>(ui::SendMessage(hwnd(), ui::EM_GETSEL))));
    const std::u16string former = shown_;
    if (common::SameValue(shared.value, offered) || !Show(shared.value)) {
      shared.value = before;
      ui::SetWindowText(hwnd(), former);
      shown_ = former;
    }
    const auto place = static_cast<ui::WPARAM>(
        std::max<std::ptrdiff_t>(0, caret - (std::ssize(typed) - std::ssize(shown_))));
    ui::SendMessage(hwnd(), ui::EM_SETSEL, place, static_cast<ui::LPARAM>(place));
  } else if (hwnd()) {
    shown_ = typed;
    if (!parsed) shared.value = com::Variant::Null();
  }
  if (hwnd()) ApplySelection();
  changing_ = false;
}

}  // namespace gridworks
