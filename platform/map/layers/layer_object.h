// What every layer of the room keeps: its name, when it shows and what the map told it.
#pragma once

#include "com/events.h"
#include "idl/host_layers.h"
#include "map/stored_object.h"

namespace map {

struct LayerBasics {
  com::String name;
  double minimumScale = 0, maximumScale = 0;
  VARIANT_BOOL visible = VARIANT_TRUE;
  void Fields(StoredFields& fields) { fields(name)(minimumScale)(maximumScale)(visible); }
};

// `Value` holds LayerBasics as `basics` besides what the class adds.
template <class Self, class Value, class... Faces>
class LayerObject
    : public StoredObject<Self, Value, IHostLayer, Faces..., com::EventSource<IHostLayerEvents>> {
 public:
  HRESULT get_Name(BSTR* Name) override { return Basics().name.CopyTo(Name); }
  HRESULT put_Name(BSTR Name) override {
    return Basics().name == com::View(Name) ? S_OK : this->SetText(&Basics().name, Name);
  }
  HRESULT get_MinimumScale(double* Scale) override { return Put(Basics().minimumScale, Scale); }
  HRESULT put_MinimumScale(double Scale) override { return this->Set(&Basics().minimumScale, Scale); }
  HRESULT get_MaximumScale(double* Scale) override { return Put(Basics().maximumScale, Scale); }
  HRESULT put_MaximumScale(double Scale) override { return this->Set(&Basics().maximumScale, Scale); }
  HRESULT get_Visible(VARIANT_BOOL* Visible) override { return Put(Basics().visible, Visible); }
  HRESULT put_Visible(VARIANT_BOOL Visible) override {
    const VARIANT_BOOL visible = Visible ? VARIANT_TRUE : VARIANT_FALSE;
    if (Basics().visible == visible) return S_OK;
    this->Set(&Basics().visible, visible);
    this->Fire(&IHostLayerEvents::VisibilityChanged, visible);
    return S_OK;
  }
  // No tips and no cache here.
  HRESULT get_ShowTips(VARIANT_BOOL* ShowTips) override { return Put(VARIANT_FALSE, ShowTips); }
  HRESULT put_ShowTips(VARIANT_BOOL) override { return S_OK; }
  HRESULT get_TipText(double, double, double, BSTR* Text) override { return Put<BSTR>(nullptr, Text); }
  HRESULT get_Cached(VARIANT_BOOL* Cached) override { return Put(VARIANT_FALSE, Cached); }
  HRESULT put_Cached(VARIANT_BOOL) override { return S_OK; }

 protected:
  LayerBasics& Basics() { return this->value_.basics; }
};

}  // namespace map
