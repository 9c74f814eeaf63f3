/*
 * Lets the user choose the limits, the method and the points to search. OnInitDialog fills the
 * controls from question_, and OpenLimits keeps each limit field in step with its check box. OK
 * goes through Read, which replaces question_ only if the whole input is valid.
 */
#include "markcraft/checks/difference_settings.h"

#include "common/values/values.h"
#include "ui/controls/controls.h"

namespace markcraft {

// Takes dblVal without looking at the type, so a limit in use must hold a number by now. One not
// in use stays unset, which drops its test in Compare and its columns in the list.
DifferenceLimits DifferenceQuestion::Limits() const {
  DifferenceLimits limits;
  if (useHorizontal) limits.horizontal = horizontal.dblVal;
  if (useVertical) limits.vertical = vertical.dblVal;
  return limits;
}

DifferenceSettings::~DifferenceSettings() {
  horizontal_.Detach();
  vertical_.Detach();
}

bool DifferenceSettings::OnInitDialog() {
  horizontal_.Attach(hwnd(), IDC_HORIZONTAL_DIFFERENCE, voskSurveyUOMLength, {});
  vertical_.Attach(hwnd(), IDC_VERTICAL_DIFFERENCE, voskSurveyUOMLength, {});
  horizontal_.Show(question_.horizontal);
  vertical_.Show(question_.vertical);
  ui::Check(Item(IDC_CHECK_HORIZONTAL), question_.useHorizontal);
  ui::Check(Item(IDC_CHECK_VERTICAL), question_.useVertical);
  ui::Check(Item(IDC_LOCAL_CHECK), question_.method == CheckMethod::kLocal);
  ui::Check(Item(IDC_GLOBAL_CHECK), question_.method == CheckMethod::kGlobal);
  ui::Choices points(Item(IDC_FIND_POINTS));  // as PointChoice counts
  for (const int text : {IDS_FIND_SELECTED, IDS_FIND_IN_PROJECT, IDS_FIND_IN_DATASET, IDS_FIND_VISIBLE})
    points.Add(os::Text(text));
  points.Select(static_cast<int>(question_.points));
  // Reads the check boxes, so it comes after they are set.
  OpenLimits();
  return true;
}

void DifferenceSettings::OpenLimits() {
  horizontal_.SetReadOnly(!ui::IsChecked(Item(IDC_CHECK_HORIZONTAL)));
  vertical_.SetReadOnly(!ui::IsChecked(Item(IDC_CHECK_VERTICAL)));
}

void DifferenceSettings::OnCommand(int id, int code) {
  if ((id == IDC_CHECK_HORIZONTAL || id == IDC_CHECK_VERTICAL) && code == ui::BN_CLICKED) OpenLimits();
  // OK reaches the base class only if Read succeeds; otherwise the dialog stays open with the
  // user's input.
  if (id != ui::IDOK || Read()) HelpDialog::OnCommand(id, code);
}

// Collects the input in a local question and stops at the first problem with a message and the
// focus on the control concerned. Until the end question_ is untouched and still supplies the
// earlier limits.
bool DifferenceSettings::Read() {
  DifferenceQuestion read;
  read.useHorizontal = ui::IsChecked(Item(IDC_CHECK_HORIZONTAL));
  read.useVertical = ui::IsChecked(Item(IDC_CHECK_VERTICAL));
  read.method = ui::IsChecked(Item(IDC_LOCAL_CHECK)) ? CheckMethod::kLocal : CheckMethod::kGlobal;
  read.points = static_cast<PointChoice>(ui::Choices(Item(IDC_FIND_POINTS)).Selected());
  // Without a limit there would be no difference to look for.
  if (!read.useHorizontal && !read.useVertical) {
    ui::MessageBox(hwnd(), os::Text(IDS_NO_LIMIT), os::Text(IDS_NO_LIMIT_CAPTION),
                   ui::MB_OK | ui::MB_ICONWARNING);
    ui::SetFocus(Item(IDC_CHECK_HORIZONTAL));
    return false;
  }
  // One that isn't used can't be typed either.
  const auto take = [&](common::UnitField* field, bool isUsed, const com::Variant& before,
                        com::Variant* value) {
    // Zero is accepted and reports any difference beyond rounding. Empty or negative input isn't.
    if (SUCCEEDED(field->Read(value)) && !common::IsMissing(*value) && value->dblVal >= 0) return true;
    // An unused field with bad content falls back to the earlier value, so the next dialog shows a
    // usable number. Valid content is kept even if unused.
    if (!isUsed) {
      *value = before;
      return true;
    }
    ui::MessageBox(hwnd(), os::Text(IDS_BAD_LIMIT), os::Text(IDS_BAD_LIMIT_CAPTION),
                   ui::MB_OK | ui::MB_ICONWARNING);
    field->Focus();
    return false;
  };
  if (!take(&horizontal_, read.useHorizontal, question_.horizontal, &read.horizontal) ||
      !take(&vertical_, read.useVertical, question_.vertical, &read.vertical))
    return false;
  question_ = read;
  return true;
}

}  // namespace markcraft
