// A feature that was found at a place: its fields and values in a window of its own.
#pragma once

#include "com/object.h"
#include "geometry/values.h"
#include "idl/host_layers.h"
#include "idl/host_tables.h"
#include "ui/windows/window.h"

namespace map {

class FoundFeature final : public com::Object<FoundFeature, IHostIdentifyView> {
 public:
  HRESULT FinalConstruct(IHostLayer* layer, IHostFeature* feature) {
    layer_ = layer;
    feature_ = feature;
    return S_OK;
  }
  void FinalRelease() { ui::DestroyWindow(window_); }

  HRESULT CanIdentify(IHostLayer* Layer, VARIANT_BOOL* CanIdentify) override {
    return geometry::PutBool(com::Query<IHostRenderedFeatureLayer>(Layer), CanIdentify);
  }
  HRESULT get_hWnd(int32_t* hWnd) override;
  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_Layer(IHostLayer** Layer) override { return layer_.CopyTo(Layer); }
  HRESULT Flash(IHostScreenDisplay* Display) override;
  HRESULT Reserved() override { return E_NOTIMPL; }

 private:
  com::Ref<IHostLayer> layer_;
  com::Ref<IHostFeature> feature_;
  ui::HWND window_ = 0;
};

}  // namespace map
