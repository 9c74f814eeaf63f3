#pragma once

#include "linkwright/commands/feature_command.h"
#include "linkwright/update/transformation_dialog.h"

namespace linkwright {

// Moves the selected features with the survey points that they are linked to.
class UpdateCommand final : public FeatureCommand<UpdateCommand> {
 public:
  UpdateCommand();
  HRESULT OnClick() override;

 private:
  UpdateChoice choice_;  // the last one
};

}  // namespace linkwright
