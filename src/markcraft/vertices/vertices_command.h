#pragma once

#include "common/commands/command.h"
#include "markcraft/commands/editor_parts.h"

namespace markcraft {

// Survey points for the corners of the features that are selected on the map.
class VerticesCommand final : public common::Command<VerticesCommand> {
 public:
  VerticesCommand();

  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT OnCreate(IUnknown* Hook) override { return parts_.Find(Hook); }
  HRESULT OnClick() override;

 private:
  EditorParts parts_;
};

}  // namespace markcraft
