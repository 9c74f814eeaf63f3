#pragma once

#include "idl/survey_renderer.h"
#include "layerpages/layer_page.h"

namespace layerpages {

// Shows the page that a sublayer's renderer brings, inside itself, so that layers needn't know renderers.
class SymbologyPage final : public LayerPage<SymbologyPage, ISurveySubLayer, IPropertyPageSite> {
 public:
  SymbologyPage();
  HRESULT Apply() override;

  // The inner page's site: its changes are this page's.
  HRESULT OnStatusChange(uint32_t flags) override;
  HRESULT GetLocaleID(uint32_t* locale) override;
  HRESULT GetPageContainer(IUnknown** container) override;

 private:
  bool AppliesTo(IUnknown* object) override;
  bool OnInitDialog() override;
  bool MayLeave() override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  com::Ref<ISurveySubLayer> layer_;
  com::Ref<IPropertyPage> inner_;
};

}  // namespace layerpages
