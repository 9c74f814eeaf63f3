#pragma once

#include "common/pages/host_page.h"
#include "idl/host_map.h"
#include "idl/layerhost.h"

namespace layerpages {

// How links between features and survey points are drawn, as a page of the map's properties.
class LinkPage final : public common::HostPage<LinkPage, IHostOperationContextFacet> {
 public:
  LinkPage();
  HRESULT Apply() override;

 private:
  bool AppliesTo(IUnknown* object) override;
  void Load() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  com::Ref<IHostSymbol>* SymbolOf(int control);  // null: another control

  com::Ref<IFeatureVertexRenderer> links_;  // the running extension's settings
  com::Ref<IHostSymbol> symbols_[3];        // by their type, from 1
  double minimumScale_ = 0;
};

}  // namespace layerpages
