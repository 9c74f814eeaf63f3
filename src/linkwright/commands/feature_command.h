// What the commands share: they work on features of the edited workspace, and with the extension that keeps
// their settings.
#pragma once

#include "com/answer.h"
#include "common/commands/command.h"
#include "common/commands/survey_extensions.h"
#include "common/editing/edited_surveys.h"
#include "idl/host_application.h"
#include "idl/linkwright.h"
#include "linkwright/resource_ids.h"

namespace linkwright {

constexpr common::CommandTexts Texts(const char16_t* name, int caption, int tooltip, int message,
                                     int32_t helpContext, int bitmap = 0) {
  return {.name = name,
          .caption = caption,
          .tooltip = tooltip,
          .message = message,
          .category = IDS_COMMANDS,
          .helpFile = IDS_HELP_FILE,
          .helpContext = helpContext,
          .bitmap = bitmap};
}

// Null: the editor runs without it.
com::Ref<ILinkCommandExtension> FindLinkCommands(IHostEditor* editor);
// After links or vertices have changed: its conflicts window draws them, too.
void RefreshConflicts(IHostEditor* editor);

template <class Self, class... More>
class FeatureCommand : public common::Command<Self, More...> {
 public:
  using common::Command<Self, More...>::Command;

  HRESULT OnCreate(IUnknown* Hook) override {
    if (!Hook) return E_INVALIDARG;
    application_ = com::Query<IHostApplication>(Hook);
    if (!application_) return E_FAIL;
    return com::Create(&surveys_, Hook, [this] { EditsChanged(); });
  }
  void FinalRelease() {
    if (surveys_) surveys_->Forget();
  }
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override {
    return com::Answer(common::SurveysAreEnabled() && surveys_ && CanRun(), Enabled);
  }

 protected:
  virtual bool CanRun() { return HasSurveys() && surveys_->HasSelection(); }
  virtual void EditsChanged() {}  // another session, or a step was taken back or done again

  bool HasSurveys() const { return !surveys_->datasets().empty(); }
  IHostApplication* application() const { return application_; }
  common::EditedSurveys* surveys() const { return surveys_; }  // null: there is no editor
  IHostEditor* editor() const { return surveys_ ? surveys_->editor() : nullptr; }

 private:
  com::Ref<IHostApplication> application_;
  com::Ref<common::EditedSurveys> surveys_;
};

}  // namespace linkwright
