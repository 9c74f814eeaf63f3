// Makes layers of survey datasets, folders and surveys that are added to a map.
#pragma once

#include "com/object.h"
#include "idl/layerhost.h"

namespace layerhost {

// The layer lists the surveys that are there now, so that new ones don't appear by themselves.
class SurveyLayerFactory final : public com::Object<SurveyLayerFactory, IHostLayerFactory> {
 public:
  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_Category(BSTR* Category) override;
  HRESULT get_Option(int32_t* Option) override;
  HRESULT CanCreate(IUnknown* Name, VARIANT_BOOL* CanCreate) override;
  HRESULT Create(IUnknown* Name, IHostEnumLayer** Layers) override;
};

}  // namespace layerhost
