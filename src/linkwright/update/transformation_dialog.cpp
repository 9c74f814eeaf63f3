/*
 * Lets the user choose whether vertices are set onto their points, whether everything is
 * transformed, and how. The number of linked vertices limits the choice; the answer is kept in
 * choice_ when OK is pressed.
 */
#include "linkwright/update/transformation_dialog.h"

#include "linkwright/commands/dialog_help.h"
#include "ui/controls/controls.h"

namespace linkwright {

std::vector<TransformationChoice> OfferedTransformations(int linked) {
  if (linked < 1) return {};
  // One or two linked vertices get the simple kind under the same text that stands for Helmert
  // from three on. Four or more may also choose affine.
  std::vector<TransformationChoice> offered = {
      {IDS_HELMERT, linked < 3 ? Transformation::kSimple : Transformation::kHelmert}};
  if (linked > 3) offered.push_back({IDS_AFFINE, Transformation::kAffine});
  return offered;
}

bool TransformationDialog::OnInitDialog() {
  ui::Choices list(Item(IDC_TRANSFORMATIONS));
  for (const TransformationChoice& each : OfferedTransformations(linked_))
    list.Add(os::Text(each.text), static_cast<ui::LPARAM>(each.kind));
  list.Select(0);
  ui::Check(Item(IDC_SET_VERTICES), choice_.setVertices);
  ui::Check(Item(IDC_APPLY), choice_.transform);
  EnableControls();
  return true;
}

void TransformationDialog::EnableControls() {
  const bool transform = linked_ > 0 && ui::IsChecked(Item(IDC_APPLY));
  ui::EnableWindow(Item(IDC_APPLY), linked_ > 0);
  ui::EnableWindow(Item(IDC_TRANSFORMATIONS), transform);
  // OK needs at least one of the two actions.
  ui::EnableWindow(Item(ui::IDOK), transform || ui::IsChecked(Item(IDC_SET_VERTICES)));
}

void TransformationDialog::OnCommand(int id, int code) {
  if (id == IDC_SET_VERTICES || id == IDC_APPLY) EnableControls();
  if (id == ui::IDOK) {
    choice_.setVertices = ui::IsChecked(Item(IDC_SET_VERTICES));
    choice_.transform = ui::IsChecked(Item(IDC_APPLY));
    // Stays kNone unless a transformation is wanted. All of choice_ is set before the base class
    // handles OK.
    choice_.kind = Transformation::kNone;
    if (choice_.transform)
      choice_.kind = static_cast<Transformation>(ui::Choices(Item(IDC_TRANSFORMATIONS)).SelectedData());
  }
  Dialog::OnCommand(id, code);
}

ui::LRESULT TransformationDialog::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (const auto answer = AnswerHelp(hwnd(), message, wParam, lParam)) return *answer;
  return Dialog::OnMessage(message, wParam, lParam);
}

}  // namespace linkwright
