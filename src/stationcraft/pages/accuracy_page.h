#pragma once

#include <optional>

#include "common/editing/running_editor.h"
#include "stationcraft/pages/settings_page.h"
#include "stationcraft/pages/value_settings.h"

namespace stationcraft {

// How well an adjustment's observations are, and how strictly it tests them.
class AccuracyPage final : public SettingsPage {
 public:
  explicit AccuracyPage(StationSession* session);
  ~AccuracyPage() override;

  void InitNew(ISurveyObject* computation) override;
  void ApplyReadOnly() override;
  bool Leave() override;

 private:
  void Read() override;
  void Clear() override;
  bool Store() override;
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  // `project` null: what was typed, else the accuracies of the survey.
  bool StoreValues(IUnknown* project);
  void PutTyped(IAdjustmentSettings* settings);
  std::optional<double> TypedPpm() const;  // nothing: the text is no number
  bool CheckPpm();                         // what is wrong with it stands in the status bar
  void TakeFromProject();

  ValueSettings<IAdjustmentSettings> values_;
  std::u16string ppm_;  // as it is shown
  int alpha_ = -1, beta_ = -1;
  common::StatusNote refusal_;  // of the ppm
};

}  // namespace stationcraft
