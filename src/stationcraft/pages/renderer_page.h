#pragma once

#include "common/renderers/symbol_tab.h"
#include "idl/stationcraft.h"

namespace stationcraft {

// How setups and measurements are drawn. The boxes for labels and lengths change the renderer at once, the
// rest when it is applied.
class RendererPage final : public common::RendererPageBase<RendererPage> {
 public:
  RendererPage();
  HRESULT Apply() override;

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void OnTabCommand(common::SymbolTab* tab, int id, int code);
  void EnableParts();
  void BuildQuery();
  void EditLengths();
  com::Ref<ISurveyTextRendererProperties> TextsOf(const common::SymbolTab* tab) const;
  com::Ref<ISurveyClass> ClassOf(const common::SymbolTab* tab) const;

  com::Ref<ITacmoMeasurementRenderer> renderer_;
  com::String clause_;
  common::SymbolTab setups_, sights_;
  bool filling_ = false;
};

}  // namespace stationcraft
