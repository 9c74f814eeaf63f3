#pragma once

#include "linkwright/commands/feature_command.h"

namespace linkwright {

// Shows the computations that gave the points of the selected features their coordinates.
class ComputationsCommand final : public FeatureCommand<ComputationsCommand> {
 public:
  ComputationsCommand();
  HRESULT OnClick() override;
};

}  // namespace linkwright
