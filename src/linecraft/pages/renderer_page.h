#pragma once

#include "common/renderers/legend_tab.h"
#include "idl/linecraft.h"

namespace linecraft {

// How measurements are drawn. The box for the lengths of directions changes the renderer at once, the rest
// when it is applied.
class RendererPage final : public common::RendererPageBase<RendererPage, ICOGOMeasurementRenderer> {
 public:
  RendererPage();

 private:
  void Read() override;
  HRESULT Write() override;
  void Enable(bool hasDataset) override { legend_.Enable(hasDataset); }
  common::SurveyClasses Searched() const override;
  void EditLengths();

  common::LegendTab legend_;
};

}  // namespace linecraft
