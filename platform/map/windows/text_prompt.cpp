/*
 * Shows a dialog with a caption, a prompt and one text field, and keeps what was typed for
 * get_Text. The text travels into PromptDialog, is read back from the field on OK, and reaches
 * text_ from there.
 */
#include "map/windows/text_prompt.h"

#include "geometry/values.h"
#include "map/resource_ids.h"
#include "ui/dialogs/dialog.h"

namespace map {

namespace {

class PromptDialog final : public ui::Dialog {
 public:
  PromptDialog(BSTR caption, BSTR prompt, BSTR text)
      : Dialog(kPromptDialog),
        text(com::View(text)),
        caption_(com::View(caption)),
        prompt_(com::View(prompt)) {}
  std::u16string text;

 private:
  bool OnInitDialog() override {
    ui::SetWindowText(hwnd(), caption_);
    ui::SetDlgItemText(hwnd(), kPromptLabel, prompt_);
    ui::SetDlgItemText(hwnd(), kPromptText, text);
    ui::FocusControl(Item(kPromptText));
    // False tells the dialog that the focus has been set already and should stay there.
    return false;
  }
  void OnCommand(int id, int code) override {
    // Read before the base class handles OK, while the field still exists.
    if (id == ui::IDOK) text = ui::GetDlgItemText(hwnd(), kPromptText);
    Dialog::OnCommand(id, code);
  }
  std::u16string caption_, prompt_;
};

}  // namespace

HRESULT TextPrompt::DoModal(BSTR Caption, BSTR Prompt, BSTR Text, int32_t hWndOwner, VARIANT_BOOL* OK) {
  if (!OK) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    PromptDialog dialog(Caption, Prompt, Text);
    const int32_t result = dialog.DoModal(static_cast<ui::HWND>(hWndOwner));
    // After Cancel the former text stays.
    if (result == ui::IDOK) text_ = dialog.text;
    return result < 0 ? E_FAIL : geometry::PutBool(result == ui::IDOK, OK);
  });
}

}  // namespace map
