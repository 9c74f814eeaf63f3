/*
 * Carries out the changes to the shown computation as steps that can be undone, and gives the
 * pages and edit functions small readers for objects that may be null. The readers answer with an
 * empty text, an empty list or -1 instead of an error.
 */
#include "stationcraft/tool/station_session.h"

#include <algorithm>

#include "com/errors.h"
#include "common/editing/running_editor.h"
#include "common/message_box.h"
#include "common/objects/survey_objects.h"
#include "common/tool_forms/object_edit.h"
#include "idl/host_application.h"
#include "ui/dialogs/dialog.h"

namespace stationcraft {

int32_t StationSession::id() const { return common::GetSurveyObjectIDs(computation()).id; }

com::Ref<ISurvey> StationSession::survey() const {
  com::Ref<ISurvey> survey;
  if (const auto its = computation()) its->get_Survey(survey.Out());
  return survey;
}

// A null point has an empty name and returns before it is used. If its survey or the prefix can't
// be read, the bare name is given.
std::u16string StationSession::NameOf(ISurveyObject* point) {
  com::Ref<ISurvey> its;
  com::String text;
  const std::u16string name = TextIn(point, voskSurveyKVPointName);
  if (name.empty() || FAILED(point->get_Survey(its.Out()))) return name;
  return SUCCEEDED(prefix_.GetText(its, name, &text)) ? text.str() : name;
}

bool StationSession::MayChange(ISurveyObject* setup) const {
  com::Ref<IEnumSurveyObject> users;
  VARIANT_BOOL locked = VARIANT_FALSE;
  if (readOnly || !setup || (SUCCEEDED(setup->IsLocked(&locked)) && locked)) return false;
  const int32_t own = SurveyOf(computation());
  // A setup of another survey may be changed only if all its users belong to this one. With no
  // users at all this holds; if they can't be read, it doesn't.
  return SurveyOf(setup) == own ||
         (SUCCEEDED(setup->get_RelObjects(voskSurveySOComputation, voskSurveyAllRoles, users.Out())) &&
          std::ranges::all_of(ListOf(users), [&](ISurveyObject* user) { return SurveyOf(user) == own; }));
}

bool StationSession::Edit(StepText step, const std::function<HRESULT(ISurveyEditorSketch* sketch)>& edit) {
  const ui::WaitCursor wait;
  const std::u16string text = os::Text(step.text) + (step.what ? u" " + os::Text(step.what) : u"");
  if (SUCCEEDED(common::EditObjects(editor, text, edit))) {
    if (site) site->EditingStateChanged();
    return true;
  }
  // The error is set aside because RefreshData may replace it, and the message box needs it. The
  // refresh drops what the refused step left in the computation in memory.
  com::Ref<IErrorInfo> error;
  com::GetErrorInfo(&error);
  if (parts) parts->RefreshData();
  com::SetErrorInfo(error);
  common::ShowResourceMessageBox(os::ModuleResources(), IDS_STORE_FAILED, IDS_INFORMATION, true);
  return false;
}

com::Ref<IHostOperation> StationSession::LastStep() const {
  com::Ref<IHostOperation> step;
  if (const auto steps = common::StepsOf(editor)) steps->get_UndoOperation(step.Out());
  return step;
}

int32_t Tell(std::u16string_view text, uint32_t flags) {
  return ui::MessageBox(0, text, os::Text(IDS_INFORMATION), flags);
}
int32_t Tell(int text, uint32_t flags) { return Tell(os::Text(text), flags); }

std::u16string TextIn(ISurveyObject* object, int32_t field) {
  com::Variant value;
  if (!object || FAILED(object->get_Value(field, value.Out()))) return {};
  // Numbers and null values give an empty text, too.
  return value.vt == VT_BSTR ? std::u16string(value.Text()) : std::u16string();
}

// Accepts a null enumeration, so callers needn't check whether the call that should have filled it
// succeeded.
std::vector<com::Ref<ISurveyObject>> ListOf(IEnumSurveyObject* objects) {
  std::vector<com::Ref<ISurveyObject>> list;
  for (com::Ref<ISurveyObject> object; objects && objects->Next(object.Out()) == S_OK && object;)
    list.push_back(object);
  return list;
}

int32_t SurveyOf(ISurveyObject* object) {
  int32_t survey = -1;
  if (object) object->get_SurveyID(&survey);
  return survey;
}

}  // namespace stationcraft
