// Makes feature layers of the names of feature classes.
#pragma once

#include "com/enumeration.h"
#include "idl/host_names.h"
#include "map/layers/feature_layer.h"

namespace map {

class FeatureLayerFactory final : public com::Object<FeatureLayerFactory, IHostLayerFactory> {
 public:
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"Feature Class", Name); }
  HRESULT get_Category(BSTR* Category) override { return com::CopyText(u"Feature Layer", Category); }
  HRESULT get_Option(int32_t* Option) override { return Put(0, Option); }
  HRESULT CanCreate(IUnknown* Name, VARIANT_BOOL* CanCreate) override {
    if (!Name) return E_INVALIDARG;
    HostDatasetType type = hostDatasetTable;
    const auto dataset = com::Query<IHostDatasetName>(Name);
    return PutBool(dataset && SUCCEEDED(dataset->get_Type(&type)) && type == hostDatasetFeatureClass,
                   CanCreate);
  }
  HRESULT Create(IUnknown* Name, IHostEnumLayer** Layers) override {
    if (!Layers) return E_POINTER;
    *Layers = nullptr;
    return com::Guard([&]() -> HRESULT {
      const com::Ref<FeatureLayer> layer = com::Make<FeatureLayer>();
      RETURN_IF_FAILED(layer->put_DataSourceName(com::Query<IHostName>(Name)));
      return com::Make<com::EnumerationOf<IHostEnumLayer, IHostLayer>>(
                 std::vector<com::Ref<IHostLayer>>{layer})
          .CopyTo(Layers);
    });
  }
};

}  // namespace map
