// A layer made of layers.
#pragma once

#include "map/layers/layer_list.h"
#include "map/layers/layer_object.h"

namespace map {

struct GroupLayerValue {
  LayerBasics basics{.name = u"New Group Layer"};
  VARIANT_BOOL expanded = VARIANT_TRUE;
  LayerList layers;
  void Fields(StoredFields& fields) {
    basics.Fields(fields);
    fields(expanded).Step([&](IStream* stream, bool writes, bool clearDirty) {
      return writes ? WriteLayers(stream, layers, clearDirty) : ReadLayers(stream, &layers);
    });
  }
};

class GroupLayer final
    : public LayerObject<GroupLayer, GroupLayerValue, IHostGroupLayer, IHostExpandableLayer> {
 public:
  static constexpr CLSID kClass = CLSID_HostGroupLayer;

  HRESULT get_Valid(VARIANT_BOOL* Valid) override { return Put(VARIANT_TRUE, Valid); }
  HRESULT get_AreaOfInterest(IHostEnvelope** Area) override;
  HRESULT get_SupportedDrawPhases(int32_t* Phases) override;
  HRESULT putref_SpatialReference(IHostSpatialReference* Reference) override;
  HRESULT Draw(HostDrawPhase Phase, IHostDisplay* Display, IHostCancelTracker* TrackCancel) override;
  HRESULT IsDirty() override { return dirty_ || AnyIsDirty(value_.layers) ? S_OK : S_FALSE; }

  HRESULT get_Count(int32_t* Count) override {
    return Put(static_cast<int32_t>(value_.layers.size()), Count);
  }
  HRESULT get_Layer(int32_t Index, IHostLayer** Layer) override;
  HRESULT get_Expanded(VARIANT_BOOL* Expanded) override { return Put(value_.expanded, Expanded); }
  HRESULT put_Expanded(VARIANT_BOOL Expanded) override {
    return Set(&value_.expanded, Expanded ? VARIANT_TRUE : VARIANT_FALSE);
  }

  HRESULT AddLayer(IHostLayer* Layer, int32_t Index) override;
  HRESULT DeleteLayer(IHostLayer* Layer) override;

 private:
  com::Ref<IHostSpatialReference> reference_;  // the map's
};

}  // namespace map
