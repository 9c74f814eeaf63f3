// Where the user chooses the survey that is edited, in the toolbar.
#pragma once

#include "common/commands/survey_box.h"
#include "survey_editor/commands/editor_command.h"

namespace survey_editor {

class TargetBox final : public EditorCommand<TargetBox, IHostToolControl>, private common::SurveyBox::Owner {
 public:
  TargetBox();
  // The host asks while it idles, which is when the box follows the editor.
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;

  HRESULT get_hWnd(int32_t* hWnd) override;
  HRESULT OnFocus(IHostCompletion* Completion) override { return box_.TakeFocus(Completion); }
  HRESULT OnDrop(HostBarKind Kind, VARIANT_BOOL* MayStand) override {
    return com::Answer(Kind == hostBarToolbar, MayStand);
  }

 private:
  std::vector<com::Ref<ISurvey>> Surveys() override;
  bool Choose(ISurvey* survey) override;
  std::u16string WhyEmpty() const override;
  voskSurveyEditState State() const;
  void Follow();

  common::SurveyBox box_{this};
};

}  // namespace survey_editor
