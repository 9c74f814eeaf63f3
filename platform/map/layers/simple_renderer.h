// Draws all features with one symbol.
#pragma once

#include "idl/host_layers.h"
#include "map/stored_object.h"

namespace map {

struct SimpleRendererValue {
  com::Ref<IHostLegendGroup> group;
  VARIANT_BOOL legendFlag = VARIANT_FALSE;
  void Fields(StoredFields& fields) { fields(group)(legendFlag); }
};

class SimpleRenderer final
    : public StoredObject<SimpleRenderer, SimpleRendererValue, IHostFeatureRenderer, IHostLegendInfo> {
 public:
  static constexpr CLSID kClass = CLSID_HostSimpleRenderer;
  HRESULT FinalConstruct() { return S_OK; }
  HRESULT FinalConstruct(IHostFeatureClass* featureClass);  // with a symbol that fits its shapes

  HRESULT CanRender(IHostFeatureClass* Class, IHostDisplay* Display, VARIANT_BOOL* CanRender) override;
  HRESULT PrepareFilter(IHostFeatureClass* Class, IHostQueryFilter* Filter) override { return S_OK; }
  HRESULT Draw(IHostFeatureCursor* Cursor, HostDrawPhase Phase, IHostDisplay* Display,
               IHostCancelTracker* TrackCancel) override;
  HRESULT get_SymbolByFeature(IHostFeature* Feature, IHostSymbol** Symbol) override;
  HRESULT get_RenderPhase(HostDrawPhase Phase, VARIANT_BOOL* Renders) override {
    return PutBool(Phase == hostDrawGeography, Renders);
  }
  HRESULT putref_ExclusionSet(IUnknown* Set) override {
    excluded_ = com::Query<IHostFeatureIDSet>(Set);
    return S_OK;
  }

  HRESULT get_LegendGroupCount(int32_t* Count) override { return Put(value_.group ? 1 : 0, Count); }
  HRESULT get_LegendGroup(int32_t Index, IHostLegendGroup** Group) override {
    return Index == 0 ? value_.group.CopyTo(Group) : E_INVALIDARG;
  }
  HRESULT get_LegendItem(IHostLegendGroup** Item) override { return Put<IHostLegendGroup*>(nullptr, Item); }
  HRESULT get_LegendFlag(VARIANT_BOOL* Flag) override { return Put(value_.legendFlag, Flag); }
  HRESULT put_LegendFlag(VARIANT_BOOL Flag) override { return Set(&value_.legendFlag, Flag); }

 private:
  com::Ref<IHostFeatureIDSet> excluded_;
};

// A new symbol for shapes of a HostGeometryType: a marker, line or fill.
com::Ref<IHostSymbol> NewSymbolFor(int32_t shapeType, IHostColor* colour);
// With the display's current symbol, as what it is.
HRESULT DrawShape(IHostDisplay* display, IHostGeometry* shape);
// Draws each feature until the cursor ends or the tracker stops it.
HRESULT DrawFeatures(IHostFeatureCursor* cursor, IHostSymbol* symbol, IHostFeatureIDSet* excluded,
                     IHostDisplay* display, IHostCancelTracker* tracker);

}  // namespace map
