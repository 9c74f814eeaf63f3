#pragma once

#include "common/controls/number_edit.h"
#include "common/renderers/legend_tab.h"
#include "idl/markcraft.h"

namespace markcraft {

// How points are drawn: which of them, their symbol and names, and their error ellipses. Everything reaches
// the renderer when it is applied, not before.
class RendererPage final : public common::RendererPageBase<RendererPage, IKVPointRenderer> {
 public:
  RendererPage();
  HRESULT Show(uint32_t how) override;

 private:
  void Read() override;
  HRESULT Write() override;
  void Enable(bool hasDataset) override;
  common::SurveyClasses Searched() const override;
  std::vector<const common::LegendTab*> Tabs() const override { return {&points_, &ellipses_}; }
  void OnEllipseCommand(int id, int code);
  bool ReadFactor(double* factor);  // false: refused

  common::NumberEdit factor_;
  common::LegendTab points_, ellipses_;
  bool filling_ = false;
};

}  // namespace markcraft
