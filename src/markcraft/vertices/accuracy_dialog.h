#pragma once

#include <array>

#include "common/controls/number_edit.h"
#include "common/tool_forms/unit_box.h"
#include "common/values/unit_converter.h"
#include "idl/host_geometry.h"
#include "idl/survey_engine.h"
#include "markcraft/commands/help_dialog.h"

namespace markcraft {

// Asks how accurate new coordinates are: by standard deviations, or by M0 and cofactors. Each way shows what
// the other one gives.
class AccuracyDialog final : public HelpDialog {
 public:
  // `reference` is that of the coordinates, whose units M0 and the deviations get.
  AccuracyDialog(ISurveyEditor* editor, IHostSpatialReference* reference);
  ~AccuracyDialog() override;

  IStdDevSurveyCoordinate* accuracy() const { return accuracy_; }  // empty when nothing was typed

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void Choose(bool basic);
  void TakeDeviations();
  void TakeNumbers();
  void ShowDeviation(std::size_t box);
  void ShowAccuracy();
  std::optional<double> Convert(std::size_t box, std::optional<double> value, bool toCoordinate);

  com::Ref<IStdDevSurveyCoordinate> accuracy_;  // the engine derives the one from the other
  com::Ref<IUOMFormat> format_;
  com::Ref<IUnitbase> units_[2];  // of position and height
  common::UnitConverter converter_;
  common::UnitBox deviations_[2];
  std::array<common::NumberEdit, 7> numbers_;
  std::array<bool, 7> typed_{};
  ui::HWND refused_ = 0;  // the field whose text was no number, until something else is typed
  bool filling_ = false;
};

}  // namespace markcraft
