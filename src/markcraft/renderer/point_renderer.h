#pragma once

#include "com/object.h"
#include "com/stream.h"
#include "common/renderers/label_pass.h"
#include "common/renderers/searches.h"
#include "common/renderers/text_properties.h"
#include "idl/host_symbols.h"
#include "idl/markcraft.h"

namespace markcraft {

// Draws the points of a dataset with their names and error ellipses. Stored with its layer:
//
//   i16 version | i16 legend flag | i16 ellipses | f64 enlargement | text condition | object legend of points
//   | object legend of ellipses | the text properties' own data
class PointRenderer final : public com::Object<PointRenderer, IKVPointRenderer, IHostLegendInfo,
                                               IPrimarySurveyRenderer, IPersistStream> {
 public:
  HRESULT FinalConstruct();

  // ISurveyRenderer
  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_ObjectName(BSTR* ObjectName) override;
  HRESULT CanHandle(ISurveyDataset* SurveyDataset, VARIANT_BOOL* CanRender) override;
  HRESULT Init(ISurveyDataset* SurveyDataset, VARIANT_BOOL ShowAllSurveys, IEnumSurvey* Surveys) override;
  HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset) override {
    return dataset_.CopyTo(SurveyDataset);
  }
  HRESULT get_Surveys(IEnumSurvey** Surveys) override { return shown_.surveys.CopyTo(Surveys); }
  HRESULT get_SupportedDrawPhases(int32_t* DrawPhases) override;
  HRESULT Draw(int32_t Index, HostDrawPhase DrawPhase, IHostDisplay* Display,
               IHostCancelTracker* TrackCancel) override;
  HRESULT DrawHighlighted(int32_t Index, IHostColor* HighlightColor, ISurveyObjectFilter* Filter,
                          IHostDisplay* Display, IHostCancelTracker* TrackCancel) override;
  HRESULT get_DisplayText(ISurveyObject* Object, BSTR* DisplayText) override;
  HRESULT get_ClassCount(int32_t* Count) override;
  HRESULT get_Class(int32_t Index, ISurveyClass** Class) override;
  HRESULT GetClassFilter(int32_t Index, BSTR* WhereClause, VARIANT_BOOL* IncludeReferenced) override;
  HRESULT Search(int32_t Index, ISurveyObjectFilter* Filter, VARIANT_BOOL Recycling,
                 IHostCancelTracker* TrackCancel, IEnumSurveyObject** Objects) override;

  // IKVPointRenderer
  HRESULT get_WhereClause(BSTR* WhereClause) override { return shown_.whereClause.CopyTo(WhereClause); }
  HRESULT put_WhereClause(BSTR WhereClause) override;
  HRESULT get_PointSymbol(IHostSymbol** PointSymbol) override;
  HRESULT putref_PointSymbol(IHostSymbol* PointSymbol) override;
  HRESULT get_PointLabel(BSTR* PointLabel) override;
  HRESULT put_PointLabel(BSTR PointLabel) override;
  HRESULT get_PointDescription(BSTR* PointDescription) override;
  HRESULT put_PointDescription(BSTR PointDescription) override;
  HRESULT get_PointTextRendererProperties(
      ISurveyTextRendererProperties** PointTextRendererProperties) override;
  HRESULT get_ShowEllipse(VARIANT_BOOL* ShowEllipse) override;
  HRESULT put_ShowEllipse(VARIANT_BOOL ShowEllipse) override;
  HRESULT get_EllipseScale(double* EllipseScale) override;
  HRESULT put_EllipseScale(double EllipseScale) override;
  HRESULT get_EllipseSymbol(IHostSymbol** EllipseSymbol) override;
  HRESULT putref_EllipseSymbol(IHostSymbol* EllipseSymbol) override;
  HRESULT get_EllipseLabel(BSTR* EllipseLabel) override;
  HRESULT put_EllipseLabel(BSTR EllipseLabel) override;
  HRESULT get_EllipseDescription(BSTR* EllipseDescription) override;
  HRESULT put_EllipseDescription(BSTR EllipseDescription) override;

  // IHostLegendInfo
  HRESULT get_LegendGroupCount(int32_t* Count) override;
  HRESULT get_LegendGroup(int32_t Index, IHostLegendGroup** Group) override;
  HRESULT get_LegendItem(IHostLegendGroup** Item) override;
  HRESULT get_LegendFlag(VARIANT_BOOL* Flag) override;
  HRESULT put_LegendFlag(VARIANT_BOOL Flag) override;

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override;
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  template <class T>
  HRESULT Change(T* held, T value) {
    if (*held != value) dirty_ = true;
    *held = value;
    return S_OK;
  }
  template <class T>
  HRESULT PutInLegend(IHostLegendGroup* group, HRESULT (IHostLegendClass::*put)(T), T value);
  HRESULT DrawPoints(IEnumSurveyObject* points, HostDrawPhase phase, IHostSymbol* symbol,
                     IHostDisplay* display, IHostCancelTracker* tracker, common::LabelPass* labels);

  bool dirty_ = false;
  com::Ref<ISurveyDataset> dataset_;
  com::Ref<ISurveyClass> class_;  // null: the dataset has no points
  int32_t nameField_ = -1;
  common::ShownObjects shown_{.includeReferenced = true};
  com::Ref<IHostLegendGroup> points_, ellipses_;
  com::Ref<common::TextRendererProperties> texts_;
  VARIANT_BOOL legendFlag_ = VARIANT_FALSE, showEllipse_ = VARIANT_FALSE;
  double ellipseScale_ = 10;
};

}  // namespace markcraft
