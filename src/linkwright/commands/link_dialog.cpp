/*
 * Carries the tolerance and the coincidence option from the members to the controls and, on OK,
 * back again. The unit field is attached at the start and detached on OK or Cancel, before the
 * base class handles the button.
 */
#include "linkwright/commands/link_dialog.h"

#include "linkwright/commands/dialog_help.h"
#include "os/resources.h"
#include "ui/controls/controls.h"

namespace linkwright {

bool LinkDialog::OnInitDialog() {
  field_.Attach(hwnd(), IDC_TOLERANCE, voskSurveyUOMLength, [] {});
  field_.Show(com::Variant(tolerance_));
  ui::Check(Item(IDC_COINCIDENT), coincident_);
  return true;
}

bool LinkDialog::Read() {
  com::Variant typed;
  // Zero is accepted, -0.5 is not, nor is input that yields no double. The members are set only
  // after this test, so refused input leaves both unchanged.
  if (FAILED(field_.Read(&typed)) || typed.vt != VT_R8 || typed.dblVal < 0) {
    ui::MessageBox(hwnd(), os::Text(IDS_BAD_TOLERANCE), os::Text(IDS_LINK_TIP),
                   ui::MB_OK | ui::MB_ICONWARNING);
    field_.Focus();
    return false;
  }
  tolerance_ = typed.dblVal;
  coincident_ = ui::IsChecked(Item(IDC_COINCIDENT));
  return true;
}

void LinkDialog::OnCommand(int id, int code) {
  // Reading needs the field still attached, so it precedes Detach; after refused input the dialog
  // stays open with a working field.
  if (id == ui::IDOK && !Read()) return;
  if (id == ui::IDOK || id == ui::IDCANCEL) field_.Detach();
  Dialog::OnCommand(id, code);
}

ui::LRESULT LinkDialog::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (const auto answer = AnswerHelp(hwnd(), message, wParam, lParam)) return *answer;
  return Dialog::OnMessage(message, wParam, lParam);
}

}  // namespace linkwright
