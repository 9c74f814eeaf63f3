/*
 * Declares a renderer with two legend entries, one for setups and one for the sights measured from
 * them. The properties of both come in like pairs that differ in the Kind they pass on, which
 * picks the entry. Init has to run before Draw, DrawHighlighted and Search, since it finds the
 * classes they work on. The condition on setups and the length of the lines bear on drawing as
 * well as on searching.
 */
#pragma once

#include <set>

#include "com/answer.h"
#include "common/renderers/line_renderer.h"
#include "idl/stationcraft.h"

namespace stationcraft {

// Draws the setups of a dataset and what was measured from them.
class MeasurementRenderer final
    : public common::LineRenderer<MeasurementRenderer, CLSID_TacmoMeasurementRenderer,
                                  ITacmoMeasurementRenderer, ITacmoMeasurementRendererSettings> {
 public:
  HRESULT FinalConstruct();

  // ISurveyRenderer
  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_ObjectName(BSTR* ObjectName) override;
  HRESULT CanHandle(ISurveyDataset* SurveyDataset, VARIANT_BOOL* CanRender) override;
  // Replaces both classes, so it has to be called again for another dataset.
  HRESULT Init(ISurveyDataset* SurveyDataset, VARIANT_BOOL ShowAllSurveys, IEnumSurvey* Surveys) override;
  HRESULT Draw(int32_t Index, HostDrawPhase DrawPhase, IHostDisplay* Display,
               IHostCancelTracker* TrackCancel) override;
  HRESULT DrawHighlighted(int32_t Index, IHostColor* HighlightColor, ISurveyObjectFilter* Filter,
                          IHostDisplay* Display, IHostCancelTracker* TrackCancel) override;
  // Brings setups only, even where the area meets nothing but one of their sights.
  HRESULT Search(int32_t Index, ISurveyObjectFilter* Filter, VARIANT_BOOL Recycling,
                 IHostCancelTracker* TrackCancel, IEnumSurveyObject** Objects) override;

  // ITacmoMeasurementRenderer
  HRESULT get_SetupWhereClause(BSTR* WhereClause) override {
    return shown_.objects.whereClause.CopyTo(WhereClause);
  }
  // The condition names fields of setups, yet it governs the lines too: DrawKind leaves out the
  // sights of setups that don't meet it.
  HRESULT put_SetupWhereClause(BSTR WhereClause) override { return PutCondition(WhereClause); }
  HRESULT get_SetupSymbol(IHostSymbol** Symbol) override { return Get(&Entry::get_Symbol, Symbol, kSetups); }
  HRESULT putref_SetupSymbol(IHostSymbol* Symbol) override {
    return Put(&Entry::putref_Symbol, Symbol, kSetups);
  }
  HRESULT get_SetupLabel(BSTR* Label) override { return Get(&Entry::get_Label, Label, kSetups); }
  HRESULT put_SetupLabel(BSTR Label) override { return Put(&Entry::put_Label, Label, kSetups); }
  HRESULT get_SetupDescription(BSTR* Description) override {
    return Get(&Entry::get_Description, Description, kSetups);
  }
  HRESULT put_SetupDescription(BSTR Description) override {
    return Put(&Entry::put_Description, Description, kSetups);
  }
  HRESULT get_SetupTextRendererProperties(ISurveyTextRendererProperties** Properties) override {
    // DrawKind begins the labels of the setups with this same entry.
    return lines_.texts[kSetups].CopyTo(Properties);
  }
  HRESULT get_MeasurementSymbol(IHostSymbol** Symbol) override {
    return Get(&Entry::get_Symbol, Symbol, kSights);
  }
  HRESULT putref_MeasurementSymbol(IHostSymbol* Symbol) override {
    return Put(&Entry::putref_Symbol, Symbol, kSights);
  }
  HRESULT get_MeasurementLabel(BSTR* Label) override { return Get(&Entry::get_Label, Label, kSights); }
  HRESULT put_MeasurementLabel(BSTR Label) override { return Put(&Entry::put_Label, Label, kSights); }
  HRESULT get_MeasurementDescription(BSTR* Description) override {
    return Get(&Entry::get_Description, Description, kSights);
  }
  HRESULT put_MeasurementDescription(BSTR Description) override {
    return Put(&Entry::put_Description, Description, kSights);
  }
  HRESULT get_MeasurementTextRendererProperties(ISurveyTextRendererProperties** Properties) override {
    return lines_.texts[kSights].CopyTo(Properties);
  }

  // ITacmoMeasurementRendererSettings
  HRESULT get_LengthType(voskSurveyTacmoRenderingUnit* Type) override {
    return com::Answer(lines_.lengths.type, Type);
  }
  // Chooses which length counts. Pixels and map units are kept in fields of their own, so going
  // back to the earlier type finds its value again.
  HRESULT put_LengthType(voskSurveyTacmoRenderingUnit Type) override {
    return Change(&lines_.lengths.type, int32_t{Type});
  }
  HRESULT SetMeasurementLength(voskSurveyTacmoRenderingUnit Type, VARIANT Value) override {
    return PutLength(Type, Value);
  }
  // Type says which length is asked for, whatever type is in use. One that is neither map units
  // nor UI units gives an empty variant.
  HRESULT GetMeasurementLength(voskSurveyTacmoRenderingUnit Type, VARIANT* Value) override {
    return lines_.lengths.Get(Type, Value);
  }

 private:
  using Entry = IHostLegendClass;
  using Ids = std::set<int32_t>;
  // FinalConstruct lists the symbols in this order and lines_.texts is indexed by it, so a change
  // here has to be made there as well.
  enum Kind { kSetups, kSights };  // places in the legend, too

  // Draws one kind with its labels. Draw calls it for the sights and then for the setups, after it
  // has set the view.
  HRESULT DrawKind(Kind kind, HostDrawPhase phase, IHostDisplay* display, IHostCancelTracker* tracker);
  // Narrows `filter` and replaces `sights`; called only when there is a condition on setups.
  HRESULT KeepSightsOfShownSetups(ISurveyObjectFilter* filter, com::Ref<IEnumSurveyObject>* sights);
  // The setups whose sights lie where the search looks, as they are drawn.
  HRESULT AddSetupsOfSights(ISurveyObjectFilter* search, IHostGeometry* area, Ids* setups);

  com::Ref<ISurveyClass> sights_;  // null: the dataset has none
};

}  // namespace stationcraft
