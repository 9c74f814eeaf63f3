/*
 * Shows a modal dialog with one text field and hands the edited text back to a COM caller.
 * EditDialog::DoModal picks the owner, runs a TextDialog on the stack and returns its text only
 * after OK. The flag shown_ bars a second call while the first still runs its message loop.
 */
#include "sheetbox/edit_dialog.h"

#include <string>

#include "com/text.h"
#include "sheetbox/dialog_placement.h"
#include "sheetbox/resource_ids.h"
#include "ui/dialogs/dialog.h"

namespace sheetbox {

namespace {

class TextDialog final : public ui::Dialog {
 public:
  TextDialog(ui::HWND owner, std::u16string_view title, std::u16string_view text,
             voskSurveyDlgStartupPosition position, int x, int y)
      : Dialog(IDD_EDIT), owner_(owner), title_(title), text_(text), position_(position), x_(x), y_(y) {}
  const std::u16string& text() const { return text_; }

 private:
  bool OnInitDialog() override {
    ui::SetWindowText(hwnd(), title_);
    PlaceDialog(hwnd(), owner_, position_, x_, y_);
    ui::SetDlgItemText(hwnd(), IDC_TEXT, text_);
    ui::SetFocus(Item(IDC_TEXT));
    // False tells the dialog manager that the focus is already set.
    return false;
  }
  void OnCommand(int id, int code) override {
    // The text is fetched before the base class handles OK, as DoModal reads text() once the
    // dialog has ended.
    if (id == ui::IDOK) text_ = ui::GetDlgItemText(hwnd(), IDC_TEXT);
    Dialog::OnCommand(id, code);
  }

  ui::HWND owner_;
  std::u16string title_;
  std::u16string text_;
  voskSurveyDlgStartupPosition position_;
  int x_, y_;
};

}  // namespace

HRESULT EditDialog::DoModal(int32_t window, BSTR title, voskSurveyDlgStartupPosition position, int32_t x,
                            int32_t y, BSTR text, BSTR* editedText, VARIANT_BOOL* ok) {
  if (shown_) return E_FAIL;
  if (!ok || !editedText) return E_POINTER;
  // The caller may release the object while the dialog is open, yet shown_ is still written
  // afterwards.
  const com::Ref<EditDialog> keep(this);
  shown_ = true;
  const HRESULT result = com::Guard([&]() -> HRESULT {
    const auto given = static_cast<ui::HWND>(window);
    const ui::HWND owner = ui::IsWindow(given) ? given : ui::GetActiveWindow();
    TextDialog dialog(owner, com::View(title), com::View(text), position, x, y);
    const int32_t answer = dialog.DoModal(owner);
    // On failure both results stay as the caller left them.
    if (answer == -1) return E_FAIL;
    *ok = answer == ui::IDOK ? VARIANT_TRUE : VARIANT_FALSE;
    // The caller's text isn't read or freed: it may be anything on entry.
    if (answer == ui::IDOK) *editedText = com::String(dialog.text()).Detach();
    return S_OK;
  });
  shown_ = false;
  return result;
}

}  // namespace sheetbox
