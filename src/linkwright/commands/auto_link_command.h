#pragma once

#include "idl/layerhost.h"
#include "linkwright/commands/feature_command.h"

namespace linkwright {

// Switches links that come by themselves on and off.
class AutoLinkCommand final : public common::Command<AutoLinkCommand> {
 public:
  AutoLinkCommand();
  HRESULT OnCreate(IUnknown* Hook) override;
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT get_Checked(VARIANT_BOOL* Checked) override;
  HRESULT OnClick() override;

 private:
  com::Ref<ISurveyLinkExtension> links_;
};

}  // namespace linkwright
