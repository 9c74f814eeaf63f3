#pragma once

#include "common/commands/command.h"
#include "markcraft/commands/editor_parts.h"
#include "markcraft/doubles/search_dialog.h"

namespace markcraft {

// Asks how near points must be, finds those that are, and opens the window and the tool to merge them with.
class DoublesCommand final : public common::Command<DoublesCommand> {
 public:
  DoublesCommand();

  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT get_Checked(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT OnCreate(IUnknown* Hook) override { return parts_.Find(Hook); }
  HRESULT OnClick() override;

 private:
  HRESULT Search();
  HRESULT PointsToCheck(com::Ref<IEnumSurveyObject>* points) const;

  EditorParts parts_;
  DoublesQuestion question_;  // as it was answered last
};

}  // namespace markcraft
