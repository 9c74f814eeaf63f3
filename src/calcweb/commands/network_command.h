// What the network's commands share: the survey editor and the network, which they work with.
#pragma once

#include "calcweb/resource_ids.h"
#include "com/answer.h"
#include "common/commands/command.h"
#include "common/commands/survey_extensions.h"
#include "idl/calcweb.h"
#include "idl/host_application.h"
#include "idl/survey_editor.h"

namespace calcweb {

// Fills in the category and the help file that these commands share. A command without a picture
// leaves bitmap at 0.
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

template <class Self, class... More>
class NetworkCommand : public common::Command<Self, More...> {
 public:
  using common::Command<Self, More...>::Command;

  // The two extensions are required: the first that can't be found ends the creation with its
  // error. The application isn't checked here, which is why ShowMessage tests it before use.
  HRESULT OnCreate(IUnknown* Hook) override {
    application_ = com::Query<IHostApplication>(Hook);
    RETURN_IF_FAILED(common::FindSurveyExtension(Hook, CLSID_SurveyEditor, &editor_));
    return common::FindSurveyExtension(Hook, CLSID_Benchwise, &network_);
  }

 protected:
  // These accessors lend their pointers. The references stay with the command, so a caller must
  // not release them, and before OnCreate they are null.
  IHostApplication* application() const { return application_; }
  ISurveyEditor* editor() const { return editor_; }
  IComputationNetworkAnalyst* network() const { return network_; }
  // Asked anew at each call, as the network's survey can change. A call that succeeds but yields
  // no survey counts as no network.
  bool HasNetwork() const {
    com::Ref<ISurvey> survey;
    return network_ && SUCCEEDED(network_->get_NetworkSurvey(survey.Out())) && survey;
  }
  // In the application's status bar.
  void ShowMessage(std::u16string_view message) const {
    com::Ref<IHostStatusBar> bar;
    if (application_ && SUCCEEDED(application_->get_StatusBar(bar.Out())) && bar)
      bar->put_Message(0, com::String(message).get());
  }

 private:
  com::Ref<IHostApplication> application_;
  com::Ref<ISurveyEditor> editor_;
  com::Ref<IComputationNetworkAnalyst> network_;
};

}  // namespace calcweb
