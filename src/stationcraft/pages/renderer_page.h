#pragma once

#include "common/renderers/legend_tab.h"
#include "idl/stationcraft.h"

namespace stationcraft {

// How setups and measurements are drawn. The box for lengths changes the renderer at once, the rest when it
// is applied.
class RendererPage final : public common::RendererPageBase<RendererPage, ITacmoMeasurementRenderer> {
 public:
  RendererPage();

 private:
  void Read() override;
  HRESULT Write() override;
  void Enable(bool hasDataset) override;
  common::SurveyClasses Searched() const override;
  std::vector<const common::LegendTab*> Tabs() const override { return {&setups_, &sights_}; }
  void EditLengths();

  common::LegendTab setups_, sights_;
};

}  // namespace stationcraft
