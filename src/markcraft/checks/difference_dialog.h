#pragma once

#include "common/values/unit_converter.h"
#include "idl/gridworks.h"
#include "markcraft/checks/difference_settings.h"
#include "markcraft/checks/point_list.h"
#include "markcraft/checks/record_navigator.h"

namespace markcraft {

// Shows one point after the other whose coordinates disagree, until each is settled. Changes no data.
class DifferenceDialog final : public HelpDialog {
 public:
  // The command keeps `points` for as long as this lives.
  explicit DifferenceDialog(const NetworkPoints* points);
  ~DifferenceDialog() override;

  bool Show(const CoordinateCheck& check, const std::vector<com::Ref<ISurveyPoint>>& points);
  void Close();

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void AddColumns();
  void ShowPoint();
  void FillRows();
  bool ShowMenu(ui::Point at);
  void GoTo(const CheckedCoordinate& coordinate, bool computation) const;

  const NetworkPoints& points_;
  CoordinateCheck check_{CheckMethod::kLocal, {}};
  PointList list_;
  CheckedPoint shown_;
  common::UnitConverter units_;
  com::Ref<IUltraGrid> grid_;
  RecordNavigator navigator_;
};

}  // namespace markcraft
