/*
 * Edits a cell as plain text inside a frame whose button opens a dialog for a colour or a file.
 * The text field does the talking with the row; the dialog just replaces the field's text, so a
 * choice is stored like typed text. A flag is set while the dialog runs, which lets the grid
 * disregard the focus changes it causes.
 */
#include "gridworks/editors/dialog_editor.h"

#include "gridworks/regions/region.h"
#include "ui/dialogs/common_dialogs.h"

namespace gridworks {

bool DialogEditor::Open(const EditRequest& request) {
  edit_ = request.edit;
  if (!edit_ || !CreateFrame(request)) return false;
  EditRequest inner = request;
  inner.parent = hwnd();
  inner.place = FieldPlace();
  // The frame has the border already, if there is one.
  inner.bordered = false;
  // Without an edit description the inner field takes any plain text and leaves the rest to the
  // row.
  inner.edit = nullptr;
  if (field_.Open(inner)) return true;
  Close();
  return false;
}

void DialogEditor::Close() {
  field_.Close();
  edit_.Reset();
  Destroy();
}

void DialogEditor::PressButton() {
  // The dialog runs its own message loop, so the button could be pressed again meanwhile.
  if (dialog_) return;
  const com::Ref<IGridCellEdit> edit = edit_;
  const std::u16string before = field_.FieldText();
  InPlaceCtlType type = ipStatic;
  if (FAILED(edit->get_CtlType(&type))) return;
  dialog_ = true;  // the edit goes on while the dialog has the focus
  const std::optional<std::u16string> chosen = type == ipSheetboxColor  ? ChooseColor(before)
                                               : type == ipSheetboxFile ? ChooseFile(before)
                                                                        : std::nullopt;
  // The edit may have ended while the dialog was open, so the window is looked up again. A
  // cancelled dialog leaves the text as it was.
  if (chosen && field_.hwnd()) ui::SetWindowText(field_.hwnd(), *chosen);
  // The focus returns before the flag is cleared, so its way back isn't taken for leaving the
  // cell.
  if (field_.hwnd()) ui::SetFocus(field_.hwnd());
  dialog_ = false;
}

// A colour's text is its number.
std::optional<std::u16string> DialogEditor::ChooseColor(std::u16string_view text) const {
  com::Variant value(text);
  std::optional<ui::Color> initial;
  // An empty text starts at colour 0 and "255" at 255. A text that is no number starts with no
  // colour at all.
  if (text.empty()) {
    initial = 0;
  } else if (SUCCEEDED(value.ChangeType(VT_I4))) {
    initial = value.ulVal;
  }
  const std::optional<ui::Color> chosen = ui::ChooseColor(hwnd(), initial);
  if (!chosen) return std::nullopt;
  // Signed, because the text is read as VT_I4 above: what is written here can be read at the next
  // opening.
  value = com::Variant(static_cast<int32_t>(*chosen));
  if (FAILED(value.ChangeType(VT_BSTR))) return std::nullopt;
  return std::u16string(value.Text());
}

std::optional<std::u16string> DialogEditor::ChooseFile(std::u16string_view text) const {
  const auto file = edit_.As<IGridCellEditFileDialog>();
  if (!file) return std::nullopt;
  // Stays an open dialog if the row doesn't say.
  VARIANT_BOOL open = VARIANT_TRUE;
  file->get_DialogType(&open);
  ui::FileDialogOptions options{.save = open == VARIANT_FALSE};
  options.title = TextOf([&](BSTR* out) { file->get_Title(out); }).str();
  const com::String extension = TextOf([&](BSTR* out) { file->get_DefaultExtension(out); });
  if (!extension.empty()) options.defaultExtension = extension.str();
  // The text in the cell goes before the row's default name.
  options.initialName =
      text.empty() ? TextOf([&](BSTR* out) { file->get_DefaultFileName(out); }).str() : std::u16string(text);
  int32_t count = 0;
  file->get_FileFilterCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::String description, pattern;
    // A filter that can't be read is left out, and the others still count.
    if (FAILED(file->GetFileFilter(i, description.Out(), pattern.Out()))) continue;
    // Descriptions and patterns alternate, as in "Texts|*.txt|All|*.*".
    if (!options.filter.empty()) options.filter += u'|';
    options.filter += description.str() + u'|' + pattern.str();
  }
  return ui::ChooseFile(hwnd(), options);
}

void DialogEditor::DrawFace(ui::Canvas& canvas, const ui::Rect& button) {
  canvas.Font(ui::GetStockObject(ui::DEFAULT_GUI_FONT)).TextColor(ui::GetSysColor(ui::COLOR_BTNTEXT));
  canvas.Text(u"...", button, ui::DT_SINGLELINE | ui::DT_CENTER | ui::DT_VCENTER);
}

}  // namespace gridworks
