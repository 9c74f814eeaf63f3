// What pages of survey layers and their sublayers have in common: they are filled anew when the layer gets
// another dataset.
#pragma once

#include "com/events.h"
#include "common/pages/host_page.h"
#include "idl/layerhost.h"
#include "layerpages/resource_ids.h"

namespace layerpages {

// Connects a page to the events of the layer it shows for as long as its dialog lives, and refills
// it when the data source changes. OnInitDialog advises and keeps the object in watched_;
// WM_DESTROY ends the connection with the same object and cookie. Derived pages that override
// OnInitDialog or OnMessage have to call these versions, or the connection isn't made or isn't
// ended.
template <class Self, class Shown, class... More>
class LayerPage : public common::HostPage<Self, Shown, ILayerEventsEx, More...> {
  using Base = common::HostPage<Self, Shown, ILayerEventsEx, More...>;

 public:
  using Base::Base;

  HRESULT DrawingPropsChanged() override { return S_OK; }
  HRESULT DataSourceChanged() override { return this->RefreshPage(); }

 protected:
  // The layer has its data.
  bool IsValid() const {
    VARIANT_BOOL valid = VARIANT_FALSE;
    const auto layer = this->shown().template As<IHostLayer>();
    return layer && SUCCEEDED(layer->get_Valid(&valid)) && valid;
  }
  void Enable(bool enable, std::initializer_list<int> controls) const {
    for (const int id : controls) ui::EnableWindow(this->Item(id), enable);
  }

  bool OnInitDialog() override {
    watched_ = this->shown();
    if (watched_) com::AdviseWeakly(watched_, this->Unknown(), ILayerEventsEx::iid, &cookie_);
    return Base::OnInitDialog();
  }
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
    if (message == ui::WM_DESTROY && watched_) {
      com::Unadvise(watched_, ILayerEventsEx::iid, &cookie_);
      watched_.Reset();
    }
    return Base::OnMessage(message, wParam, lParam);
  }

 private:
  // Held apart from shown(), so that the cookie goes back to the object that gave it.
  com::Ref<Shown> watched_;
  uint32_t cookie_ = 0;
};

}  // namespace layerpages
