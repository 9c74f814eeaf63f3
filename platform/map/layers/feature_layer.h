// Shows the features of one class.
//
// A layer whose class can't be opened draws nothing, keeps the name of its data source and is stored with it.
// Stored paths are relative to the layer's base (the document) when it has one.
#pragma once

#include "idl/host_names.h"
#include "map/layers/layer_object.h"

namespace map {

struct FeatureLayerValue {
  LayerBasics basics;
  com::Ref<IHostName> source;
  com::Ref<IHostFeatureRenderer> renderer;
  com::String relativeBase;  // not stored
  void Fields(StoredFields& fields);
};

class FeatureLayer final
    : public LayerObject<FeatureLayer, FeatureLayerValue, IHostRenderedFeatureLayer, IHostSpatialDataset,
                         IHostDataLayer2, IHostLegendInfo, IHostLayerIdentify2> {
 public:
  static constexpr CLSID kClass = CLSID_HostFeatureLayer;

  HRESULT get_Valid(VARIANT_BOOL* Valid) override { return PutBool(static_cast<bool>(class_), Valid); }
  HRESULT get_AreaOfInterest(IHostEnvelope** Area) override { return get_Extent(Area); }
  HRESULT get_SupportedDrawPhases(int32_t* Phases) override;
  HRESULT putref_SpatialReference(IHostSpatialReference* Reference) override {
    reference_ = Reference;
    return S_OK;
  }
  HRESULT Draw(HostDrawPhase Phase, IHostDisplay* Display, IHostCancelTracker* TrackCancel) override;

  HRESULT get_FeatureClass(IHostFeatureClass** Class) override { return class_.CopyTo(Class); }
  HRESULT putref_FeatureClass(IHostFeatureClass* Class) override;
  HRESULT get_Renderer(IHostFeatureRenderer** Renderer) override { return value_.renderer.CopyTo(Renderer); }
  HRESULT putref_Renderer(IHostFeatureRenderer* Renderer) override;
  HRESULT Search(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostFeatureCursor** Cursor) override;
  HRESULT get_SelectionSet(IHostSelectionSet** Selection) override;
  HRESULT putref_SelectionSet(IHostSelectionSet* Selection) override;
  HRESULT SelectFeatures(IHostQueryFilter* Filter, HostSelectionMethod Method) override;

  HRESULT get_SpatialReference(IHostSpatialReference** Reference) override;
  HRESULT get_Extent(IHostEnvelope** Extent) override;

  HRESULT get_DataSourceName(IHostName** Name) override { return value_.source.CopyTo(Name); }
  HRESULT put_DataSourceName(IHostName* Name) override;
  HRESULT CanUse(IHostName* Name, VARIANT_BOOL* CanUse) override;
  HRESULT IsConnected(int32_t Option, VARIANT_BOOL* Connected) override { return get_Valid(Connected); }
  HRESULT get_RelativeBase(BSTR* Path) override { return value_.relativeBase.CopyTo(Path); }
  HRESULT put_RelativeBase(BSTR Path) override;
  HRESULT Disconnect() override;
  HRESULT IsInWorkspace(IUnknown* Workspace, VARIANT_BOOL* IsIn) override;

  // Of the renderer, when it has a legend.
  HRESULT get_LegendGroupCount(int32_t* Count) override;
  HRESULT get_LegendGroup(int32_t Index, IHostLegendGroup** Group) override;
  HRESULT get_LegendItem(IHostLegendGroup** Item) override;
  HRESULT get_LegendFlag(VARIANT_BOOL* Flag) override;
  HRESULT put_LegendFlag(VARIANT_BOOL Flag) override;

  HRESULT Identify(IHostGeometry* Geometry, IHostCancelTracker* TrackCancel, IHostArray** Objects) override;
  HRESULT put_IdentifyScale(double) override { return S_OK; }

 private:
  void Loaded() override;
  com::Ref<IHostLegendInfo> Legend() const { return value_.renderer.As<IHostLegendInfo>(); }
  // What the display has to draw now, with the shapes in the map's reference.
  HRESULT NewFilter(IHostGeometry* area, com::Ref<IHostSpatialFilter>* filter) const;
  double MarkerSize() const;
  HRESULT DrawSelected(IHostDisplay* display, IHostCancelTracker* tracker);

  com::Ref<IHostFeatureClass> class_;
  com::Ref<IHostSelectionSet> selection_;  // null: nothing was ever selected
  com::Ref<IHostSpatialReference> reference_;
};

}  // namespace map
