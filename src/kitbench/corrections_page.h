#pragma once

#include <array>

#include "common/packages/survey_page.h"
#include "idl/kitbench.h"
#include "idl/survey_engine.h"

namespace kitbench {

// Chooses a survey's measurement corrections, one or none of each type. It works on copies, so that nothing
// has happened when the sheet is cancelled.
class CorrectionsPage final : public common::SurveyPage<CorrectionsPage, ISurveyExtensionMeasCorr> {
 public:
  CorrectionsPage();
  HRESULT Apply() override;

 private:
  struct Group {
    voskSurveyCorrectionType type;
    int list, properties, text;
    std::vector<com::Ref<ICustomCorrection>> choices = {};  // the list's rows point into it, counted from 1
    com::Ref<ICustomCorrection> chosen = nullptr;
  };
  void Load() override;
  void ApplyReadOnly() override;
  void OnCommand(int id, int code) override;
  void LoadGroup(Group* group);
  void ShowChoice(const Group& group);

  std::array<Group, 3> groups_;
};

}  // namespace kitbench
