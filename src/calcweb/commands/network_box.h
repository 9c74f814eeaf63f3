// Where the user chooses the survey that is the network, in the toolbar.
#pragma once

#include "calcweb/commands/network_command.h"
#include "common/commands/survey_box.h"
#include "idl/host_map.h"

namespace calcweb {

class NetworkBox final : public NetworkCommand<NetworkBox, IHostToolControl>,
                         private common::SurveyBox::Owner {
 public:
  NetworkBox();
  // The host asks while it idles, which is when the box follows the network.
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;

  HRESULT get_hWnd(int32_t* hWnd) override;
  HRESULT OnFocus(IHostCompletion* Completion) override { return box_.TakeFocus(Completion); }
  HRESULT OnDrop(HostBarKind Kind, VARIANT_BOOL* MayStand) override {
    return com::Answer(Kind == hostBarToolbar, MayStand);
  }

 private:
  std::vector<com::Ref<ISurvey>> Surveys() override;
  bool Choose(ISurvey* survey) override;
  bool CanChoose() const;
  void Follow();

  common::SurveyBox box_;
};

}  // namespace calcweb
