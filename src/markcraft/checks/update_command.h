#pragma once

#include "markcraft/checks/list_command.h"
#include "markcraft/checks/update_dialog.h"

namespace markcraft {

// Lists the points that lie behind their coordinates, to bring them up to date.
class UpdateCommand final : public ListCommand<UpdateCommand, UpdateDialog> {
 public:
  UpdateCommand();
  HRESULT OnClick() override;

 private:
  PointChoice choice_ = PointChoice::kInProject;  // as it was made last
};

}  // namespace markcraft
