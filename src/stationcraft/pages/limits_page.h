#pragma once

#include "stationcraft/pages/value_settings.h"
#include "stationcraft/tool/station_page.h"

namespace stationcraft {

// What a computation accepts, and what it leaves out.
class LimitsPage final : public StationPage {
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

  ValueSettings<ITacmoComputationLimits> limits_;
};

}  // namespace stationcraft
