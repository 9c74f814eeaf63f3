/*
 * Declares a renderer that the host drives through COM interfaces: it is constructed, then given
 * its data by Init or its settings by Load, and then asked to draw, search or describe its legend.
 * The base class template holds what is common to renderers of one class, such as shown_, dirty_
 * and legendFlag_, and the setters here pass their changes to it.
 */
#pragma once

#include "common/renderers/class_renderer.h"
#include "common/renderers/text_properties.h"
#include "idl/markcraft.h"

namespace markcraft {

// Draws the points of a dataset with their names and error ellipses. Stored with its layer:
//
//   i16 version | i16 legend flag | i16 ellipses | f64 enlargement | text condition | object legend of points
//   | object legend of ellipses | the text properties' own data
class PointRenderer final : public common::ClassRenderer<PointRenderer, IKVPointRenderer> {
 public:
  // Must succeed before other calls, since it creates the legend groups and texts_.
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
  // Also serves DrawHighlighted, so both find the same objects for a filter.
  HRESULT Search(int32_t Index, ISurveyObjectFilter* Filter, VARIANT_BOOL Recycling,
                 IHostCancelTracker* TrackCancel, IEnumSurveyObject** Objects) override;

  // IKVPointRenderer
  HRESULT get_WhereClause(BSTR* WhereClause) override {
    return shown_.objects.whereClause.CopyTo(WhereClause);
  }
  // The condition lies in shown_.objects, which Draw and Search both pass on to their searches, so
  // it limits what is drawn as well as what is found.
  HRESULT put_WhereClause(BSTR WhereClause) override { return PutCondition(WhereClause); }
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

  // The storage methods; their order of items is the layout given above.
  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override;
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  // Each holds one legend class. Load replaces the groups, so a pointer given out earlier may no
  // longer be the one in use.
  com::Ref<IHostLegendGroup> points_, ellipses_;
  com::Ref<common::TextRendererProperties> texts_;
  // Kept as a 16-bit VARIANT_BOOL because it is stored in that width.
  VARIANT_BOOL showEllipse_ = VARIANT_FALSE;
  // Factor on the ellipse's axes: at 10, a half axis of 0.02 map units is drawn as 0.2.
  double ellipseScale_ = 10;
};

}  // namespace markcraft
