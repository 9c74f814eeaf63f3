#pragma once

#include "linkwright/commands/feature_command.h"

namespace linkwright {

// Removes all links of the selected features.
class UnlinkCommand final : public FeatureCommand<UnlinkCommand> {
 public:
  UnlinkCommand();
  HRESULT OnClick() override;
};

}  // namespace linkwright
