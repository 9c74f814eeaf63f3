// Commands of the survey editor itself. They work on the editor's object, not only on its interfaces.
#pragma once

#include "com/answer.h"
#include "common/commands/command.h"
#include "common/commands/survey_extensions.h"
#include "idl/survey_editor.h"
#include "survey_editor/survey_editor.h"

namespace survey_editor {

template <class Self, class... More>
class EditorCommand : public common::Command<Self, More...> {
 public:
  using common::Command<Self, More...>::Command;

  HRESULT OnCreate(IUnknown* Hook) override {
    return common::FindSurveyExtension(Hook, CLSID_SurveyEditor, &access_);
  }

 protected:
  SurveyEditor* editor() const { return access_ ? &access_->Implementation() : nullptr; }

 private:
  com::Ref<IEditorAccess> access_;
};

}  // namespace survey_editor
