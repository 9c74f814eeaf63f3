#pragma once

#include "common/tool_forms/tool_form.h"
#include "common/tool_forms/unit_box.h"
#include "common/values/unit_converter.h"
#include "idl/fieldstore.h"

namespace linecraft {

// Takes two directions, typed or given by who draws them on the map. Their difference becomes the angle
// correction of a survey.
class CorrectionDialog final : public common::ToolForm {
 public:
  CorrectionDialog(ISurveyEditor* editor, std::function<void()> closed);
  ~CorrectionDialog() override;

  void Read();  // the target survey, and whether it may be changed
  void UnitsChanged(int32_t kind);
  // Into the field that the label tells; then it is the other one's turn. In radians.
  void TakeDirection(double azimuth);
  bool HasDirection() { return LastGiven() >= 0; }
  bool TakeBack();  // the one that was given last

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void Given(int direction);
  void Update();
  int LastGiven();                     // -1: neither
  std::optional<double> Correction();  // in radians; nothing without both directions
  void Apply();

  com::Ref<ISurveyEditor> editor_;
  std::function<void()> closed_;
  common::UnitConverter units_;
  com::Ref<ISurvey> survey_;  // null: none can be changed
  common::UnitBox directions_[2], correction_;
  int last_ = 0;  // that was given
};

}  // namespace linecraft
