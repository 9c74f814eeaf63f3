#pragma once

#include "markcraft/checks/update_dialog.h"

namespace markcraft {

// Lists the points that lie behind their coordinates, to bring them up to date.
class UpdateCommand final : public common::Command<UpdateCommand> {
 public:
  UpdateCommand();

  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT OnCreate(IUnknown* Hook) override { return points_.Find(Hook); }
  HRESULT OnClick() override;

 private:
  NetworkPoints points_;
  PointChoice choice_ = PointChoice::kInProject;  // as it was made last
  UpdateDialog results_{&points_};
};

}  // namespace markcraft
