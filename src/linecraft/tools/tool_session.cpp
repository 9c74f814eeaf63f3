#include "linecraft/tools/tool_session.h"

#include "com/errors.h"
#include "common/errors.h"
#include "common/points/point_classes.h"
#include "common/tool_forms/object_edit.h"
#include "linecraft/resource_ids.h"
#include "ui/dialogs/property_page.h"

namespace linecraft {

com::Ref<ISurvey> ToolSession::survey() const {
  com::Ref<ISurvey> survey;
  if (computation) computation->get_Survey(survey.Out());
  return survey;
}

com::Ref<ISurvey> ToolSession::target() const {
  com::Ref<ISurvey> target;
  if (editor) editor->get_TargetSurvey(target.Out());
  return target ? target : survey();
}

com::Ref<ISurveyClass> ToolSession::points() const {
  return computation ? common::FindPointClass(common::DatasetOf(computation)) : nullptr;
}

bool ToolSession::Edit(int stepText, int caption, int toolName,
                       const std::function<HRESULT(ISurveyEditorSketch* sketch)>& edit) {
  HRESULT result = S_OK;
  {
    const ui::WaitCursor wait;
    com::SetErrorInfo(nullptr);
    result = common::EditObjects(editor, TextOf(stepText), edit);
  }
  if (SUCCEEDED(result)) return true;
  com::Ref<IErrorInfo> error;
  com::GetErrorInfo(&error);
  std::u16string reason = common::DescribeErrorInfo(error);
  if (reason.empty()) reason = TextOf(IDS_UNEXPECTED);
  // Last, since the editor goes on while the message stands.
  owner->ReadAgain();
  ui::MessageBox(0,
                 TextOf(IDS_ERROR_IN) + u" " + TextOf(toolName) + u" " + TextOf(IDS_TOOL) + u":\n- " +
                     reason + u"\n\n" + TextOf(IDS_RELOAD),
                 TextOf(caption), ui::MB_ICONWARNING);
  return false;
}

}  // namespace linecraft
