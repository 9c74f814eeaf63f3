/*
 * Lets the user edit a DoublesQuestion: OnInitDialog fills the controls from it, and on OK Read
 * checks them and replaces it as a whole. The caller fetches the result with question()
 * afterwards.
 */
#include "markcraft/doubles/search_dialog.h"

#include "common/values/values.h"
#include "ui/controls/controls.h"

namespace markcraft {

SearchDialog::~SearchDialog() {
  horizontal_.Detach();
  vertical_.Detach();
}

bool SearchDialog::OnInitDialog() {
  horizontal_.Attach(hwnd(), IDC_HORIZONTAL_LIMIT, voskSurveyUOMLength, {});
  vertical_.Attach(hwnd(), IDC_VERTICAL_LIMIT, voskSurveyUOMLength, {});
  horizontal_.Show(question_.horizontal);
  vertical_.Show(question_.vertical);
  ui::Choices among(Item(IDC_DOUBLES_AMONG));
  // The index serves both as text offset and as the criterion's value, so the four texts must have
  // consecutive IDs in the order of the enumeration.
  for (int i = 0; i < 4; ++i) among.Add(os::Text(IDS_AMONG_SELECTED + i), i);  // as the criteria count
  among.Select(question_.among);
  ui::Check(Item(IDC_USE_VERTICAL_LIMIT), question_.useVertical);
  vertical_.SetReadOnly(!question_.useVertical);
  return true;
}

void SearchDialog::OnCommand(int id, int code) {
  if (id == IDC_USE_VERTICAL_LIMIT && code == ui::BN_CLICKED)
    vertical_.SetReadOnly(!ui::IsChecked(Item(IDC_USE_VERTICAL_LIMIT)));
  // OK goes on to the base class only after Read has accepted the input.
  if (id != ui::IDOK || Read()) HelpDialog::OnCommand(id, code);
}

// Who has forgotten a limit finds the focus there.
bool SearchDialog::Read() {
  DoublesQuestion read;
  read.useVertical = ui::IsChecked(Item(IDC_USE_VERTICAL_LIMIT));
  read.among = static_cast<voskSurveyPointInToleranceCriteria>(
      ui::Choices(Item(IDC_DOUBLES_AMONG)).SelectedData(question_.among));
  const auto take = [&](common::UnitField* field, com::Variant* value, bool isNeeded) {
    const bool isNumber = SUCCEEDED(field->Read(value)) && !common::IsMissing(*value);
    // A vertical limit that isn't in use may be empty or negative.
    if (!isNeeded || (isNumber && value->dblVal >= 0)) return true;
    // Only a negative number gets a message; an empty or unreadable field just gets the focus.
    if (isNumber)
      ui::MessageBox(hwnd(), os::Text(IDS_BAD_LIMIT), os::Text(IDS_BAD_LIMIT_CAPTION),
                     ui::MB_OK | ui::MB_ICONWARNING);
    field->Focus();
    return false;
  };
  if (!take(&horizontal_, &read.horizontal, true) || !take(&vertical_, &read.vertical, read.useVertical))
    return false;
  // Reached only when both limits pass, so refused input leaves the former question whole.
  question_ = read;
  return true;
}

}  // namespace markcraft
