#include "linkwright/commands/link_dialog.h"

#include "linkwright/commands/dialog_help.h"
#include "ui/controls/controls.h"

namespace linkwright {

bool LinkDialog::OnInitDialog() {
  field_.Attach(hwnd(), IDC_TOLERANCE, voskSurveyUOMLength, [] {});
  field_.Show(com::Variant(tolerance_));
  ui::Check(Item(IDC_COINCIDENT), coincident_);
  return true;
}

// What is no length leaves the tolerance as it was.
void LinkDialog::OnCommand(int id, int code) {
  if (id == ui::IDOK) {
    com::Variant typed;
    if (SUCCEEDED(field_.Read(&typed)) && typed.vt == VT_R8) tolerance_ = typed.dblVal;
    coincident_ = ui::IsChecked(Item(IDC_COINCIDENT));
  }
  if (id == ui::IDOK || id == ui::IDCANCEL) field_.Detach();
  Dialog::OnCommand(id, code);
}

ui::LRESULT LinkDialog::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (const auto answer = AnswerHelp(hwnd(), message, wParam, lParam)) return *answer;
  return Dialog::OnMessage(message, wParam, lParam);
}

}  // namespace linkwright
