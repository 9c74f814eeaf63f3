#pragma once

#include "common/renderers/symbol_tab.h"
#include "idl/stationcraft.h"
#include "ui/dialogs/property_page.h"

namespace stationcraft {

// How setups and measurements are drawn. The boxes for labels and lengths change the renderer at once, the
// rest when it is applied.
class RendererPage final : public ui::PropertyPage<RendererPage, ISurveyRendererPropertyPage> {
 public:
  RendererPage();
  ~RendererPage() override;
  HRESULT Apply() override;
  HRESULT get_RendererClsid(IHostIdentifier** CLSID) override;
  HRESULT get_PreviewImage(uint32_t* Bitmap) override;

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
  ui::HBITMAP preview_ = 0;
  bool filling_ = false;
};

}  // namespace stationcraft
