/*
 * Edits a pair of scale limits: none at all, or a range of its own. One class serves two dialog
 * templates, told apart by the table of control ids it is given. The range goes into the fields
 * when the dialog opens and is replaced on OK alone, so after a cancel range() still answers the
 * old one.
 */
#include "layerpages/scale_range_dialog.h"

#include <cmath>

#include "layerpages/resource_ids.h"
#include "ui/controls/controls.h"

namespace layerpages {

const ScaleRangeDialog::Controls ScaleRangeDialog::kLabels = {
    IDD_LABEL_SCALES,  IDC_SAME_SCALES,         IDC_OWN_SCALES,    IDC_LABEL_MINIMUM_LABEL,
    IDC_LABEL_MINIMUM, IDC_LABEL_MAXIMUM_LABEL, IDC_LABEL_MAXIMUM, true};
const ScaleRangeDialog::Controls ScaleRangeDialog::kLinks = {
    IDD_LINK_SCALES,  IDC_ALL_SCALES,         IDC_SOME_SCALES,  IDC_LINK_MINIMUM_LABEL,
    IDC_LINK_MINIMUM, IDC_LINK_MAXIMUM_LABEL, IDC_LINK_MAXIMUM, false};

// Keeps a reference to the table, which has to outlive the dialog, as the static kLabels and
// kLinks do.
ScaleRangeDialog::ScaleRangeDialog(const Controls& controls, const ScaleRange& range)
    : Dialog(controls.dialog), controls_(controls), range_(range) {}

bool ScaleRangeDialog::OnInitDialog() {
  // One limit is enough: 0 and 5000 open as a range of its own, 0 and 0 as all scales.
  const bool own = range_.minimum != 0 || range_.maximum != 0;
  ui::Check(Item(own ? controls_.own : controls_.all));
  minimum_ = common::NumberEdit(Item(controls_.minimum), true);
  maximum_ = common::NumberEdit(Item(controls_.maximum), true);
  minimum_.Show(range_.minimum);
  maximum_.Show(range_.maximum);
  EnableFields();
  return true;
}

void ScaleRangeDialog::EnableFields() {
  const bool own = ui::IsChecked(Item(controls_.own));
  for (const int id : {controls_.minimumLabel, controls_.minimum}) ui::EnableWindow(Item(id), own);
  for (const int id : {controls_.maximumLabel, controls_.maximum})
    ui::EnableWindow(Item(id), own && controls_.hasMaximum);
}

// An empty field leaves the scale as it was.
bool ScaleRangeDialog::Read(const common::NumberEdit& field, double* scale) {
  double read = 0;
  if (!field.Read(&read)) return false;
  // A negative entry such as -5 becomes 0, which is no limit.
  if (!std::isnan(read)) *scale = std::max(read, 0.0);
  return true;
}

void ScaleRangeDialog::OnCommand(int id, int code) {
  if (id == controls_.all || id == controls_.own) EnableFields();
  if (id == ui::IDOK) {
    // Both fields are read into a copy, so a bad maximum after a good minimum leaves range_ whole.
    // The early return also keeps this OK from the base class.
    ScaleRange read = range_;
    if (!ui::IsChecked(Item(controls_.own))) {
      read = {};
    } else if (!Read(minimum_, &read.minimum) || !Read(maximum_, &read.maximum)) {
      return;
    }
    range_ = read;
  }
  Dialog::OnCommand(id, code);
}

}  // namespace layerpages
