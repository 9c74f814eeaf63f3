#pragma once

#include "markcraft/checks/difference_dialog.h"
#include "markcraft/checks/list_command.h"

namespace markcraft {

// Lists the points whose coordinates disagree.
class DifferenceCommand final : public ListCommand<DifferenceCommand, DifferenceDialog> {
 public:
  DifferenceCommand();
  HRESULT OnClick() override;

 private:
  DifferenceQuestion question_;  // as it was answered last
};

}  // namespace markcraft
