/*
 * Declares a COM renderer that draws survey measurements in two classes, with index 0 for
 * composites and index 1 for measurements. The same Kind values pick a class and its entry in
 * lines_.texts. Symbol, label and description calls go through the base's Get and Put to a legend
 * class, while conditions and direction lengths are kept in the base's shown_ and lines_.
 * DirectionsAsSeen ties searching to drawing when directions are drawn short.
 */
#pragma once

#include "com/answer.h"
#include "common/renderers/label_pass.h"
#include "common/renderers/line_renderer.h"
#include "idl/linecraft.h"

namespace linecraft {

// Draws what was measured as lines. Angles and parallels between measurements are its first class: they are
// searched with the same condition, but have no shape. Their texts are kept for later.
class MeasurementRenderer final
    : public common::LineRenderer<MeasurementRenderer, CLSID_COGOMeasurementRenderer,
                                  ICOGOMeasurementRenderer, ICOGODirectionRendererSettings> {
 public:
  HRESULT FinalConstruct();

  // ISurveyRenderer
  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_ObjectName(BSTR* ObjectName) override;
  HRESULT CanHandle(ISurveyDataset* SurveyDataset, VARIANT_BOOL* CanRender) override;
  HRESULT Init(ISurveyDataset* SurveyDataset, VARIANT_BOOL ShowAllSurveys, IEnumSurvey* Surveys) override;
  HRESULT get_DisplayText(ISurveyObject*, BSTR* DisplayText) override {
    // There is no display text for an object here, whichever object is asked about.
    return com::Answer(nullptr, DisplayText);
  }
  // Stays 2 even when composites_ is null, so that measurements keep index 1 in a dataset without
  // composites.
  HRESULT get_ClassCount(int32_t* Count) override { return com::Answer(2, Count); }
  // Valid indexes follow from get_ClassCount: 0 and 1, while 2 is already out of range.
  HRESULT get_Class(int32_t Index, ISurveyClass** Class) override;
  HRESULT GetClassFilter(int32_t Index, BSTR* WhereClause, VARIANT_BOOL* IncludeReferenced) override;
  HRESULT Draw(int32_t Index, HostDrawPhase DrawPhase, IHostDisplay* Display,
               IHostCancelTracker* TrackCancel) override;
  HRESULT DrawHighlighted(int32_t Index, IHostColor* HighlightColor, ISurveyObjectFilter* Filter,
                          IHostDisplay* Display, IHostCancelTracker* TrackCancel) override;
  HRESULT Search(int32_t Index, ISurveyObjectFilter* Filter, VARIANT_BOOL Recycling,
                 IHostCancelTracker* TrackCancel, IEnumSurveyObject** Objects) override;

  // ICOGOMeasurementRenderer
  HRESULT get_Symbol(IHostSymbol** Symbol) override { return Get(&IHostLegendClass::get_Symbol, Symbol); }
  HRESULT putref_Symbol(IHostSymbol* Symbol) override {
    return Put(&IHostLegendClass::putref_Symbol, Symbol);
  }
  HRESULT get_Label(BSTR* Label) override { return Get(&IHostLegendClass::get_Label, Label); }
  HRESULT put_Label(BSTR Label) override { return Put(&IHostLegendClass::put_Label, Label); }
  HRESULT get_Description(BSTR* Description) override {
    return Get(&IHostLegendClass::get_Description, Description);
  }
  HRESULT put_Description(BSTR Description) override {
    return Put(&IHostLegendClass::put_Description, Description);
  }
  HRESULT put_WhereClause(BSTR WhereClause) override { return PutCondition(WhereClause); }
  HRESULT get_WhereClause(BSTR* WhereClause) override {
    return shown_.objects.whereClause.CopyTo(WhereClause);
  }
  HRESULT get_ParallelAndAngleTextRendererProperties(ISurveyTextRendererProperties** Properties) override {
    return lines_.texts[kComposites].CopyTo(Properties);
  }
  HRESULT get_DirectionAndDistanceTextRendererProperties(
      ISurveyTextRendererProperties** Properties) override {
    return lines_.texts[kMeasurements].CopyTo(Properties);
  }

  // ICOGODirectionRendererSettings
  HRESULT get_DirectionType(voskSurveyCOGORenderingUnit* Type) override {
    return com::Answer(lines_.lengths.type, Type);
  }
  HRESULT put_DirectionType(voskSurveyCOGORenderingUnit Type) override {
    // The braces turn the enumeration into the int32_t handed to Change, and a narrowing
    // conversion would not compile.
    return Change(&lines_.lengths.type, int32_t{Type});
  }
  HRESULT SetDirectionLength(voskSurveyCOGORenderingUnit Type, VARIANT Value) override {
    return PutLength(Type, Value);
  }
  HRESULT GetDirectionLength(voskSurveyCOGORenderingUnit Type, VARIANT* Value) override {
    // Looks up the length under the unit asked for, not under the one that get_DirectionType
    // reports.
    return lines_.lengths.Get(Type, Value);
  }

 private:
  enum Kind { kComposites, kMeasurements };  // the classes and their texts

  // SeenMeasurements::Next calls its shaping without a test for an empty one, so test this result
  // before passing it there.
  common::Shaping DirectionsAsSeen() const;  // empty: all are drawn as they are

  com::Ref<ISurveyClass> composites_;  // null: the dataset has none
};

}  // namespace linecraft
