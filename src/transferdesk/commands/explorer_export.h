#pragma once

#include "com/errors.h"
#include "common/commands/command.h"
#include "idl/host_application.h"
#include "idl/survey_editor.h"
#include "idl/transferdesk.h"

namespace transferdesk {

// Exports the points and setups that are selected in the survey explorer, also from several datasets.
class ExplorerExportCommand final : public common::Command<ExplorerExportCommand, com::ReportsErrors<>> {
 public:
  ExplorerExportCommand();
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT OnCreate(IUnknown* Hook) override;
  HRESULT OnClick() override;

 private:
  HRESULT Show();
  bool Export();

  com::Ref<IHostApplication> application_;
  com::Ref<ISurveyExplorer> explorer_;
  com::Ref<IDataExchangeDef> definition_;  // of the last click
};

}  // namespace transferdesk
