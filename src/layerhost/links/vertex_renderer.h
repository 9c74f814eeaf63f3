#pragma once

#include "com/object.h"
#include "com/stream.h"
#include "com/variant.h"
#include "idl/fieldstore.h"
#include "idl/host_layers.h"
#include "idl/layerhost.h"

namespace layerhost {

// Draws the links of features to survey points: a marker at each linked vertex, and a line to its point when
// they lie apart. Stored: i16 version | object legend of linked vertices | ... of snapped ones | ... of link
// lines | object further legend | i16 legend flag.
class FeatureVertexRenderer final
    : public com::Object<FeatureVertexRenderer, IFeatureVertexRenderer, IHostFeatureRenderer, IHostLegendInfo,
                         IPersistStream> {
 public:
  // IFeatureVertexRenderer
  HRESULT putref_Symbol(voskSurveyFeatureVertexSymbolType Type, IHostSymbol* Symbol) override;
  HRESULT get_Symbol(voskSurveyFeatureVertexSymbolType Type, IHostSymbol** Symbol) override;
  HRESULT put_Label(voskSurveyFeatureVertexSymbolType Type, BSTR Label) override;
  HRESULT get_Label(voskSurveyFeatureVertexSymbolType Type, BSTR* Label) override;
  HRESULT put_Description(voskSurveyFeatureVertexSymbolType Type, BSTR Description) override;
  HRESULT get_Description(voskSurveyFeatureVertexSymbolType Type, BSTR* Description) override;
  HRESULT put_ShowVertexState(VARIANT_BOOL Show) override {
    showVertices_ = Show;
    return S_OK;
  }
  HRESULT get_ShowVertexState(VARIANT_BOOL* Show) override;
  HRESULT put_ShowLinkLine(VARIANT_BOOL Show) override {
    showLines_ = Show;
    return S_OK;
  }
  HRESULT get_ShowLinkLine(VARIANT_BOOL* Show) override;
  HRESULT put_MinScale(VARIANT MinScale) override;
  HRESULT get_MinScale(VARIANT* MinScale) override;
  HRESULT Init(IFeatureSurveyLinkCache* Cache) override;

  // IHostFeatureRenderer
  HRESULT CanRender(IHostFeatureClass* Class, IHostDisplay* Display, VARIANT_BOOL* CanRender) override;
  HRESULT PrepareFilter(IHostFeatureClass* Class, IHostQueryFilter* Filter) override;
  HRESULT Draw(IHostFeatureCursor* Cursor, HostDrawPhase Phase, IHostDisplay* Display,
               IHostCancelTracker* TrackCancel) override;
  HRESULT get_SymbolByFeature(IHostFeature* Feature, IHostSymbol** Symbol) override;
  HRESULT get_RenderPhase(HostDrawPhase Phase, VARIANT_BOOL* Renders) override;
  HRESULT putref_ExclusionSet(IUnknown* Set) override;

  // IHostLegendInfo
  HRESULT get_LegendGroupCount(int32_t* Count) override;
  HRESULT get_LegendGroup(int32_t Index, IHostLegendGroup** Group) override;
  HRESULT get_LegendItem(IHostLegendGroup** Item) override;
  HRESULT get_LegendFlag(VARIANT_BOOL* Flag) override;
  HRESULT put_LegendFlag(VARIANT_BOOL Flag) override;

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  static constexpr int kSymbols = 3;
  template <class T>
  HRESULT PutInLegend(int32_t type, HRESULT (IHostLegendClass::*put)(T), T value);
  template <class T>
  HRESULT GetOfLegend(int32_t type, HRESULT (IHostLegendClass::*get)(T*), T* out);
  HRESULT DrawLinks(IHostFeature* feature, IHostDisplay* display,
                    const com::Ref<IHostSymbol> (&symbols)[kSymbols]);

  com::Ref<IHostLegendGroup> groups_[kSymbols], further_;  // made when they are first needed
  com::Ref<IFeatureSurveyLinkCache> cache_;
  com::Ref<IHostFeatureIDSet> excluded_;
  com::Variant minimumScale_;  // empty or VT_I4
  VARIANT_BOOL showVertices_ = VARIANT_TRUE, showLines_ = VARIANT_TRUE, legendFlag_ = VARIANT_FALSE;
  bool dirty_ = false;
};

// Links show at the display's scale; beyond `minimumScale` they don't. Empty or 0: everywhere.
bool IsWithinScale(const VARIANT& minimumScale, IHostDisplay* display);

}  // namespace layerhost
