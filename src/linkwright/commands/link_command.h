#pragma once

#include "linkwright/commands/feature_command.h"

namespace linkwright {

// Links the selected features to the survey points near their vertices, and lets the user settle what isn't
// certain.
class LinkCommand final : public FeatureCommand<LinkCommand> {
 public:
  LinkCommand();
  HRESULT OnClick() override;

 private:
  HRESULT Run(ILinkCommandExtension* commands, IHostEnumFeature* features);
};

// Shows the conflicts of the last run again, while its workspace is edited.
class ShowConflictsCommand final : public FeatureCommand<ShowConflictsCommand> {
 public:
  ShowConflictsCommand();
  HRESULT OnClick() override;

 private:
  bool CanRun() override;
};

}  // namespace linkwright
