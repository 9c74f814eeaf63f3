#pragma once

#include <set>

#include "com/answer.h"
#include "common/renderers/class_renderer.h"
#include "common/renderers/text_properties.h"
#include "stationcraft/renderer/line_lengths.h"

namespace stationcraft {

// Draws the setups of a dataset and what was measured from them. Stored with its layer:
//
//   i16 version | i16 legend flag | i32 kind of length | i32 pixels | f64 map units | text condition
//   | object legend | the setups' text properties | the measurements'
class MeasurementRenderer final : public common::ClassRenderer<MeasurementRenderer, ITacmoMeasurementRenderer,
                                                               ITacmoMeasurementRendererSettings> {
 public:
  HRESULT FinalConstruct();

  // ISurveyRenderer
  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_ObjectName(BSTR* ObjectName) override;
  HRESULT CanHandle(ISurveyDataset* SurveyDataset, VARIANT_BOOL* CanRender) override;
  HRESULT Init(ISurveyDataset* SurveyDataset, VARIANT_BOOL ShowAllSurveys, IEnumSurvey* Surveys) override;
  HRESULT Draw(int32_t Index, HostDrawPhase DrawPhase, IHostDisplay* Display,
               IHostCancelTracker* TrackCancel) override;
  HRESULT DrawHighlighted(int32_t Index, IHostColor* HighlightColor, ISurveyObjectFilter* Filter,
                          IHostDisplay* Display, IHostCancelTracker* TrackCancel) override;
  HRESULT Search(int32_t Index, ISurveyObjectFilter* Filter, VARIANT_BOOL Recycling,
                 IHostCancelTracker* TrackCancel, IEnumSurveyObject** Objects) override;

  // ITacmoMeasurementRenderer
  HRESULT get_SetupWhereClause(BSTR* WhereClause) override {
    return shown_.objects.whereClause.CopyTo(WhereClause);
  }
  HRESULT put_SetupWhereClause(BSTR WhereClause) override { return PutCondition(WhereClause); }
  HRESULT get_SetupSymbol(IHostSymbol** Symbol) override { return Get(kSetups, &Entry::get_Symbol, Symbol); }
  HRESULT putref_SetupSymbol(IHostSymbol* Symbol) override {
    return Put(kSetups, &Entry::putref_Symbol, Symbol);
  }
  HRESULT get_SetupLabel(BSTR* Label) override { return Get(kSetups, &Entry::get_Label, Label); }
  HRESULT put_SetupLabel(BSTR Label) override { return Put(kSetups, &Entry::put_Label, Label); }
  HRESULT get_SetupDescription(BSTR* Description) override {
    return Get(kSetups, &Entry::get_Description, Description);
  }
  HRESULT put_SetupDescription(BSTR Description) override {
    return Put(kSetups, &Entry::put_Description, Description);
  }
  HRESULT get_SetupTextRendererProperties(ISurveyTextRendererProperties** Properties) override {
    return texts_[kSetups].CopyTo(Properties);
  }
  HRESULT get_MeasurementSymbol(IHostSymbol** Symbol) override {
    return Get(kSights, &Entry::get_Symbol, Symbol);
  }
  HRESULT putref_MeasurementSymbol(IHostSymbol* Symbol) override {
    return Put(kSights, &Entry::putref_Symbol, Symbol);
  }
  HRESULT get_MeasurementLabel(BSTR* Label) override { return Get(kSights, &Entry::get_Label, Label); }
  HRESULT put_MeasurementLabel(BSTR Label) override { return Put(kSights, &Entry::put_Label, Label); }
  HRESULT get_MeasurementDescription(BSTR* Description) override {
    return Get(kSights, &Entry::get_Description, Description);
  }
  HRESULT put_MeasurementDescription(BSTR Description) override {
    return Put(kSights, &Entry::put_Description, Description);
  }
  HRESULT get_MeasurementTextRendererProperties(ISurveyTextRendererProperties** Properties) override {
    return texts_[kSights].CopyTo(Properties);
  }

  // ITacmoMeasurementRendererSettings
  HRESULT get_LengthType(voskSurveyTacmoRenderingUnit* Type) override {
    return com::Answer(lengths_.type, Type);
  }
  HRESULT put_LengthType(voskSurveyTacmoRenderingUnit Type) override { return Change(&lengths_.type, Type); }
  HRESULT SetMeasurementLength(voskSurveyTacmoRenderingUnit Type, VARIANT Value) override {
    if (lengths_.Put(Type, Value)) dirty_ = true;
    return S_OK;
  }
  HRESULT GetMeasurementLength(voskSurveyTacmoRenderingUnit Type, VARIANT* Value) override {
    return lengths_.Get(Type, Value);
  }

  // IHostLegendInfo
  HRESULT get_LegendGroupCount(int32_t* Count) override { return com::Answer(1, Count); }
  HRESULT get_LegendGroup(int32_t Index, IHostLegendGroup** Group) override;

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override;
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  using Entry = IHostLegendClass;
  using Ids = std::set<int32_t>;
  enum Kind { kSetups, kSights };  // places in the legend, too

  template <class T>
  HRESULT Get(Kind kind, HRESULT (Entry::*get)(T*), T* out);
  template <class T>
  HRESULT Put(Kind kind, HRESULT (Entry::*put)(T), T value);

  HRESULT DrawKind(Kind kind, HostDrawPhase phase, IHostDisplay* display, IHostCancelTracker* tracker);
  HRESULT KeepSightsOfShownSetups(ISurveyObjectFilter* filter, com::Ref<IEnumSurveyObject>* sights);
  // The setups whose sights lie where the search looks, as they are drawn.
  HRESULT AddSetupsOfSights(ISurveyObjectFilter* search, IHostGeometry* area, Ids* setups);

  com::Ref<ISurveyClass> sights_;  // null: the dataset has none
  com::Ref<IHostLegendGroup> legend_;
  com::Ref<common::TextRendererProperties> texts_[2];
  LineLengths lengths_;
  com::Ref<IHostDisplayTransformation> view_;  // of the last drawing: lengths depend on it
};

}  // namespace stationcraft
