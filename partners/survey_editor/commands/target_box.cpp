/*
 * Connects the survey box in the toolbar with the editor. Follow brings the editor's target survey
 * and edit state into the box; the box gets its list, hands back the user's choice and learns why
 * it is empty through the Owner methods.
 */
#include "survey_editor/commands/target_box.h"

#include "survey_editor/resource_ids.h"

namespace survey_editor {
namespace {

constexpr common::CommandTexts kTexts = {.name = u"SurveyEditor_TargetSurvey",
                                         .caption = IDS_TARGET_SURVEY,
                                         .tooltip = IDS_TARGET_SURVEY_TIP,
                                         .message = IDS_TARGET_SURVEY_TIP,
                                         .category = IDS_COMMANDS,
                                         .helpFile = 0,
                                         .helpContext = 0};

}  // namespace

TargetBox::TargetBox() : EditorCommand(kTexts) {}

voskSurveyEditState TargetBox::State() const {
  // Stays this way without an editor, which disables the box.
  voskSurveyEditState state = voskSurveyStateNotEditing;
  if (editor()) editor()->get_EditState(&state);
  return state;
}

HRESULT TargetBox::get_Enabled(VARIANT_BOOL* Enabled) {
  return com::Guard([&] {
    Follow();
    return com::Answer(State() != voskSurveyStateNotEditing, Enabled);
  });
}

HRESULT TargetBox::get_hWnd(int32_t* hWnd) {
  return com::Guard([&] {
    const HRESULT result = box_.GetWindow(hWnd);
    // Comes after GetWindow, so the box shows the current target as soon as the host has the
    // window. The host still gets the result of GetWindow.
    Follow();
    return result;
  });
}

void TargetBox::Follow() {
  com::Ref<ISurvey> target;
  if (editor()) editor()->get_TargetSurvey(target.Out());
  box_.Show(target, State() != voskSurveyStateNotEditing);
}

std::vector<com::Ref<ISurvey>> TargetBox::Surveys() {
  return editor() ? editor()->WritableSurveys() : std::vector<com::Ref<ISurvey>>();
}
bool TargetBox::Choose(ISurvey* survey) {
  return editor() && SUCCEEDED(editor()->putref_TargetSurvey(survey));
}
std::u16string TargetBox::WhyEmpty() const {
  // Only the locked state has a reason to show; the others give an empty text.
  return State() == voskSurveyStateEditingLocked ? os::Text(IDS_LOCK_SURVEY_TIP) : std::u16string();
}

}  // namespace survey_editor
