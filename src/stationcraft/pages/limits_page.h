/*
 * Declares the settings page for the limits of a computation, built on the common settings page.
 */
#pragma once

#include "stationcraft/pages/settings_page.h"
#include "stationcraft/pages/value_settings.h"

namespace stationcraft {

// What a computation accepts, and what it leaves out.
class LimitsPage final : public SettingsPage {
 public:
  explicit LimitsPage(StationSession* session);
  ~LimitsPage() override;

  void InitNew(ISurveyObject* computation) override;
  void ApplyReadOnly() override;
  ui::Size LeastSize() const override;

 private:
  void Read() override;
  void Clear() override;
  bool Store() override;
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void LayOut();

  // Connects the limit fields with the computation's limits; the destructor detaches it before the
  // window is destroyed.
  ValueSettings<ITacmoComputationLimits> limits_;
};

}  // namespace stationcraft
