#pragma once

#include "markcraft/checks/difference_dialog.h"

namespace markcraft {

// Lists the points whose coordinates disagree.
class DifferenceCommand final : public common::Command<DifferenceCommand> {
 public:
  DifferenceCommand();

  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT OnCreate(IUnknown* Hook) override { return points_.Find(Hook); }
  HRESULT OnClick() override;

 private:
  NetworkPoints points_;
  DifferenceQuestion question_;  // as it was answered last
  DifferenceDialog results_{&points_};
};

}  // namespace markcraft
