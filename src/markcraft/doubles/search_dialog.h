#pragma once

#include "common/controls/unit_field.h"
#include "idl/markcraft.h"
#include "markcraft/commands/help_dialog.h"

namespace markcraft {

// What to search for. Limits are in metres; the user sees them in his own unit.
struct DoublesQuestion {
  com::Variant horizontal, vertical;
  bool useVertical = false;
  voskSurveyPointInToleranceCriteria among = voskDorovaVovereInSurveyProject;
};

class SearchDialog final : public HelpDialog {
 public:
  explicit SearchDialog(const DoublesQuestion& question)
      : HelpDialog(IDD_DOUBLES_SEARCH), question_(question) {}
  ~SearchDialog() override;

  const DoublesQuestion& question() const { return question_; }  // after OK

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  bool Read();

  DoublesQuestion question_;
  common::UnitField horizontal_, vertical_;
};

}  // namespace markcraft
