#pragma once

#include "idl/gridworks.h"
#include "markcraft/checks/network_points.h"
#include "markcraft/checks/point_list.h"
#include "markcraft/checks/record_navigator.h"
#include "markcraft/commands/help_dialog.h"

namespace markcraft {

// Shows one point after the other that lies behind its coordinates.
class UpdateDialog final : public HelpDialog {
 public:
  // The command keeps `points` for as long as this lives.
  explicit UpdateDialog(const NetworkPoints* points);
  ~UpdateDialog() override;

  bool Show(const std::vector<com::Ref<ISurveyPoint>>& points);
  void Close();

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void ShowPoint();
  void ShowDetails() const;
  void Update(bool all);

  const NetworkPoints& points_;
  PointList list_;
  com::Ref<IUltraGrid> grid_;
  RecordNavigator navigator_;
};

}  // namespace markcraft
