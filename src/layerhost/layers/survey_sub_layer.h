// What one renderer of a survey layer draws, with a name, scales, visibility and tips of its own. The layer
// says which surveys are shown and whether the sublayer is drawn at all.
//
// Stored in its layer:
//
//   i16 version | f64 minimum scale | f64 maximum scale | i16 tips | i16 visible | i16 symbols scale |
//   i16 selectable | text name | 16 bytes renderer class | the renderer's own data
#pragma once

#include "com/answer.h"
#include "idl/fieldstore.h"
#include "idl/survey_renderer.h"
#include "layerhost/layers/map_layer.h"

namespace layerhost {

class SurveySubLayer final : public MapLayer<SurveySubLayer, IHostLayer, ISurveySubLayer, IHostCompositeLayer,
                                             IHostLegendInfo, ISurveySubLayerParent> {
 public:
  static constexpr CLSID kClass = CLSID_SurveySubLayer;
  static constexpr bool kStoresEffects = false;
  SurveySubLayer() : MapLayer(VARIANT_FALSE) {}

  HRESULT get_Valid(VARIANT_BOOL* Valid) override;
  HRESULT get_AreaOfInterest(IHostEnvelope** Area) override;
  HRESULT get_TipText(double X, double Y, double Tolerance, BSTR* Text) override;
  HRESULT get_SupportedDrawPhases(int32_t* Phases) override;
  HRESULT putref_SpatialReference(IHostSpatialReference* Reference) override {
    mapReference_ = Reference;
    return S_OK;
  }
  HRESULT Draw(HostDrawPhase Phase, IHostDisplay* Display, IHostCancelTracker* TrackCancel) override;

  // ISurveySubLayer
  HRESULT Init(ISurveyRenderer* Renderer) override;
  HRESULT get_Renderer(ISurveyRenderer** Renderer) override { return renderer_.CopyTo(Renderer); }
  HRESULT get_ScaleSymbols(VARIANT_BOOL* ScaleSymbols) override {
    return com::Answer(scaleSymbols_, ScaleSymbols);
  }
  HRESULT put_ScaleSymbols(VARIANT_BOOL ScaleSymbols) override {
    return Change(&scaleSymbols_, ScaleSymbols);
  }

  // ISurveySubLayerParent
  HRESULT put_ParentLayer(ISurveyLayer* Layer) override;
  HRESULT get_ParentLayer(ISurveyLayer** Layer) override {
    if (!Layer) return E_INVALIDARG;
    *Layer = parent_.get();
    return S_OK;
  }

  // Without children.
  HRESULT get_Count(int32_t* Count) override { return com::Answer(0, Count); }
  HRESULT get_Layer(int32_t Index, IHostLayer** Layer) override { return com::Answer(nullptr, Layer); }

  // The renderer's legend.
  HRESULT get_LegendGroupCount(int32_t* Count) override;
  HRESULT get_LegendGroup(int32_t Index, IHostLegendGroup** Group) override;
  HRESULT get_LegendItem(IHostLegendGroup** Item) override;
  HRESULT get_LegendFlag(VARIANT_BOOL* Flag) override;
  HRESULT put_LegendFlag(VARIANT_BOOL Flag) override;

  // The parent's.
  HRESULT get_SpatialReference(IHostSpatialReference** Reference) override;
  HRESULT get_Extent(IHostEnvelope** Extent) override;

  using MapLayer::Identify;
  HRESULT Identify(IHostGeometry* Geometry, IHostCancelTracker* TrackCancel, IHostArray** Objects) override;
  HRESULT put_IdentifyScale(double) override { return S_OK; }

  HRESULT IsDirty() override;
  // Under its parent, which binds the renderers when all that it reads is there.
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;

 private:
  com::Ref<IHostSpatialDataset> Place() const { return com::Query<IHostSpatialDataset>(parent_.get()); }
  // Calls `handle` with each object of the renderer there until it answers false. `area` without a reference
  // is in the map's.
  template <class Handle>
  HRESULT ForEachAt(IHostGeometry* area, IHostCancelTracker* tracker, Handle handle);

  com::WeakBack<ISurveyLayer> parent_;
  com::Ref<ISurveyRenderer> renderer_;
  com::Ref<IHostSpatialReference> mapReference_;  // null: the layer was never on a map
  VARIANT_BOOL scaleSymbols_ = VARIANT_TRUE;
  CLSID identifyView_ = GUID_NULL;  // found when it is first needed
};

}  // namespace layerhost
