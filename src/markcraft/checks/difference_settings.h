/*
 * Holds the question behind the search for differences and the dialog that edits it. The dialog
 * changes its own copy, and the caller fetches that after OK.
 */
#pragma once

#include "common/controls/unit_field.h"
#include "markcraft/checks/coordinate_check.h"
#include "markcraft/checks/network_points.h"
#include "markcraft/commands/help_dialog.h"

namespace markcraft {

// Limits are in metres; the user sees them in his own unit.
struct DifferenceQuestion {
  // Empty until DifferenceCommand sets a first value. Both keep their numbers while switched off.
  com::Variant horizontal, vertical;
  bool useHorizontal = true, useVertical = false;
  CheckMethod method = CheckMethod::kLocal;
  PointChoice points = PointChoice::kInProject;

  // Sets only the limits whose switch is on; the others aren't checked.
  DifferenceLimits Limits() const;
};

class DifferenceSettings final : public HelpDialog {
 public:
  explicit DifferenceSettings(const DifferenceQuestion& question)
      : HelpDialog(IDD_DIFFERENCE_SETTINGS), question_(question) {}
  ~DifferenceSettings() override;

  const DifferenceQuestion& question() const { return question_; }  // after OK

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void OpenLimits();
  bool Read();

  DifferenceQuestion question_;
  common::UnitField horizontal_, vertical_;
};

}  // namespace markcraft
