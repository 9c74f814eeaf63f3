/*
 * Draws the points of one class, with optional error ellipses beneath and labels on top, and keeps
 * the look of both in legend groups. FinalConstruct makes the groups and text properties that the
 * other methods rely on, and Init chooses the class and surveys; until a class is found, Draw does
 * nothing. Symbols, labels and descriptions are read from and written to the legend groups, so
 * drawing and legend share one source. Save and Load must treat the same items in the same order,
 * and GetSizeMax must count them.
 */
#include "markcraft/renderer/point_renderer.h"

#include "com/answer.h"
#include "com/persist.h"
#include "com/variant.h"
#include "common/points/point_classes.h"
#include "common/renderers/label_pass.h"
#include "common/renderers/legends.h"
#include "common/renderers/point_texts.h"
#include "common/stream_items.h"
#include "markcraft/renderer/ellipse_pass.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"

namespace markcraft {

namespace {

// Written first by Save. Load refuses a higher number and reads lower ones by the present layout,
// so a change of layout needs a higher number and a branch in Load.
constexpr int16_t kVersion = 1;
// Red is the lowest byte, as in a Windows COLORREF.
constexpr uint32_t kRed = 0x0000FF;

}  // namespace

// Gives each group a single class, a marker for points and an area for ellipses. The getters, Draw
// and storage use these objects without making them on demand.
HRESULT PointRenderer::FinalConstruct() {
  using enum common::SymbolKind;
  RETURN_IF_FAILED(common::NewLegendGroup({{kMarker, kRed, os::Text(IDS_POINT)}}, &points_));
  RETURN_IF_FAILED(common::NewLegendGroup({{kArea, kRed, os::Text(IDS_ERROR_ELLIPSE)}}, &ellipses_));
  RETURN_IF_FAILED(com::Create(&texts_));
  // A new renderer has not been stored yet, so it reports itself as changed until a Save that
  // clears the mark, or a Load.
  dirty_ = true;
  return S_OK;
}

// ---- what it shows

HRESULT PointRenderer::get_Name(BSTR* Name) { return com::CopyText(os::Text(IDS_POINTS), Name); }
HRESULT PointRenderer::get_ObjectName(BSTR* ObjectName) {
  return com::CopyText(os::Text(IDS_XY_POINT), ObjectName);
}

// The same lookup as in Init, so a dataset accepted here also yields the class to draw.
HRESULT PointRenderer::CanHandle(ISurveyDataset* SurveyDataset, VARIANT_BOOL* CanRender) {
  return com::Answer(common::FindPointClass(SurveyDataset) != nullptr, CanRender);
}

HRESULT PointRenderer::Init(ISurveyDataset* SurveyDataset, VARIANT_BOOL ShowAllSurveys,
                            IEnumSurvey* Surveys) {
  shown_.Show(SurveyDataset, common::FindPointClass(SurveyDataset), ShowAllSurveys, Surveys);
  return S_OK;
}

HRESULT PointRenderer::Search(int32_t Index, ISurveyObjectFilter* Filter, VARIANT_BOOL Recycling,
                              IHostCancelTracker*, IEnumSurveyObject** Objects) {
  if (!Objects) return E_POINTER;
  *Objects = nullptr;
  // There is a single set of objects, at index 0. The result is already null here, so a caller
  // with a wrong index doesn't read an old pointer.
  if (Index != 0) return E_INVALIDARG;
  com::Ref<IEnumSurveyObject> found;
  RETURN_IF_FAILED(
      common::SearchShown(shown_.surveyClass, shown_.objects, Filter, Recycling != VARIANT_FALSE, &found));
  return found.CopyTo(Objects);
}

// ---- drawing

HRESULT PointRenderer::Draw(int32_t Index, HostDrawPhase DrawPhase, IHostDisplay* Display,
                            IHostCancelTracker* TrackCancel) {
  if (!Display || Index != 0) return E_INVALIDARG;
  // The host draws a layer in several phases. Points belong to the geography phase alone, and the
  // others succeed without drawing, as does a renderer that has no class.
  if (!shown_.surveyClass || DrawPhase != hostDrawGeography) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Ref<ISurveyObjectFilter> filter;
    com::Ref<IEnumSurveyObject> points;
    com::Ref<IHostSymbol> symbol, ellipse;
    RETURN_IF_FAILED(get_PointSymbol(symbol.Out()));
    RETURN_IF_FAILED(
        common::SearchDrawn(shown_.surveyClass, shown_.objects, Display, points_, &filter, &points));
    // The search may succeed and still leave no enumerator, which means nothing to draw.
    if (!points) return S_OK;
    // Ellipses go first, so that the markers and labels drawn later stay visible over them.
    if (showEllipse_) {
      RETURN_IF_FAILED(get_EllipseSymbol(ellipse.Out()));
      RETURN_IF_FAILED(DrawErrorEllipses(points, ellipseScale_, ellipse, Display, TrackCancel));
    }
    // Declared before labels, whose wording refers to it: it must live as long as the pass does.
    common::PointTexts texts;
    common::LabelPass labels(
        {.display = Display,
         .tracker = TrackCancel,
         .surveyClass = shown_.surveyClass,
         .filter = filter,
         .wording = [&](ISurveyObject* point, int32_t field,
                        VARIANT* value) { texts.Word(point, field, value); },
         .prepare = [&](auto... parts) { return common::PreparePointLabels(Display, parts...); }});
    // Begin has to come before the points are drawn, because DrawObjects hands them to the pass;
    // Draw comes after, which puts the texts above the markers.
    labels.Begin(texts_);
    RETURN_IF_FAILED(common::DrawObjects(points, DrawPhase, symbol, Display, TrackCancel, &labels));
    labels.Draw();
    return S_OK;
  });
}

// Searches anew with the caller's filter and draws markers in the highlight colour only: the null
// last argument leaves out labels, and ellipses are not repeated. A wrong index is refused by
// Search.
HRESULT PointRenderer::DrawHighlighted(int32_t Index, IHostColor* HighlightColor, ISurveyObjectFilter* Filter,
                                       IHostDisplay* Display, IHostCancelTracker* TrackCancel) {
  if (!Display) return E_INVALIDARG;
  com::Ref<IEnumSurveyObject> points;
  com::Ref<IHostSymbol> symbol;
  RETURN_IF_FAILED(Search(Index, Filter, VARIANT_FALSE, TrackCancel, points.Out()));
  RETURN_IF_FAILED(common::NewDefaultSymbol(common::SymbolKind::kMarker, true, HighlightColor, &symbol));
  return common::DrawObjects(points, hostDrawSelection, symbol, Display, TrackCancel, nullptr);
}

// ---- how it draws

HRESULT PointRenderer::get_PointSymbol(IHostSymbol** PointSymbol) {
  return common::GetOfLegend(points_, &IHostLegendClass::get_Symbol, PointSymbol);
}
// The setters go through PutInLegend with a pointer to the legend class's own method, so a symbol
// set here is the one that Draw fetches and the legend shows.
HRESULT PointRenderer::putref_PointSymbol(IHostSymbol* PointSymbol) {
  return PutInLegend(points_, &IHostLegendClass::putref_Symbol, PointSymbol);
}
HRESULT PointRenderer::get_PointLabel(BSTR* PointLabel) {
  return common::GetOfLegend(points_, &IHostLegendClass::get_Label, PointLabel);
}
HRESULT PointRenderer::put_PointLabel(BSTR PointLabel) {
  return PutInLegend(points_, &IHostLegendClass::put_Label, PointLabel);
}
HRESULT PointRenderer::get_PointDescription(BSTR* PointDescription) {
  return common::GetOfLegend(points_, &IHostLegendClass::get_Description, PointDescription);
}
HRESULT PointRenderer::put_PointDescription(BSTR PointDescription) {
  return PutInLegend(points_, &IHostLegendClass::put_Description, PointDescription);
}
HRESULT PointRenderer::get_EllipseSymbol(IHostSymbol** EllipseSymbol) {
  return common::GetOfLegend(ellipses_, &IHostLegendClass::get_Symbol, EllipseSymbol);
}
HRESULT PointRenderer::putref_EllipseSymbol(IHostSymbol* EllipseSymbol) {
  return PutInLegend(ellipses_, &IHostLegendClass::putref_Symbol, EllipseSymbol);
}
HRESULT PointRenderer::get_EllipseLabel(BSTR* EllipseLabel) {
  return common::GetOfLegend(ellipses_, &IHostLegendClass::get_Label, EllipseLabel);
}
HRESULT PointRenderer::put_EllipseLabel(BSTR EllipseLabel) {
  return PutInLegend(ellipses_, &IHostLegendClass::put_Label, EllipseLabel);
}
HRESULT PointRenderer::get_EllipseDescription(BSTR* EllipseDescription) {
  return common::GetOfLegend(ellipses_, &IHostLegendClass::get_Description, EllipseDescription);
}
HRESULT PointRenderer::put_EllipseDescription(BSTR EllipseDescription) {
  return PutInLegend(ellipses_, &IHostLegendClass::put_Description, EllipseDescription);
}

// Hands out the renderer's own object, not a copy. Changes made through it bypass dirty_, which is
// why IsDirty also asks texts_.
HRESULT PointRenderer::get_PointTextRendererProperties(
    ISurveyTextRendererProperties** PointTextRendererProperties) {
  return texts_.CopyTo(PointTextRendererProperties);
}
HRESULT PointRenderer::get_ShowEllipse(VARIANT_BOOL* ShowEllipse) {
  return com::Answer(showEllipse_, ShowEllipse);
}
HRESULT PointRenderer::put_ShowEllipse(VARIANT_BOOL ShowEllipse) {
  return Change(&showEllipse_, ShowEllipse);
}
HRESULT PointRenderer::get_EllipseScale(double* EllipseScale) {
  return com::Answer(ellipseScale_, EllipseScale);
}
HRESULT PointRenderer::put_EllipseScale(double EllipseScale) { return Change(&ellipseScale_, EllipseScale); }

// ---- legend

HRESULT PointRenderer::get_LegendGroupCount(int32_t* Count) {
  // Must agree with get_LegendGroup: with ellipses hidden, index 1 is neither counted nor given
  // out.
  return com::Answer(showEllipse_ ? 2 : 1, Count);
}

HRESULT PointRenderer::get_LegendGroup(int32_t Index, IHostLegendGroup** Group) {
  if (!Group) return E_POINTER;
  *Group = nullptr;
  if (Index == 0) return points_.CopyTo(Group);
  // A hidden ellipse group still exists and keeps its symbol and texts, ready for when ellipses
  // are shown again.
  return Index == 1 && showEllipse_ ? ellipses_.CopyTo(Group) : E_FAIL;
}

// ---- storage

HRESULT PointRenderer::GetClassID(CLSID* clsid) { return com::Answer(CLSID_KVPointRenderer, clsid); }
HRESULT PointRenderer::IsDirty() { return dirty_ || texts_->IsDirty() == S_OK ? S_OK : S_FALSE; }

// Load reads in exactly this order. clearDirty is passed on to the stored objects, while the
// renderer's own mark is cleared only after the last write succeeded, so a failed Save leaves it
// set.
HRESULT PointRenderer::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
  RETURN_IF_FAILED(com::WriteValue(stream, legendFlag_));
  RETURN_IF_FAILED(com::WriteValue(stream, showEllipse_));
  RETURN_IF_FAILED(com::WriteValue(stream, ellipseScale_));
  RETURN_IF_FAILED(common::WriteBSTRToStream(stream, shown_.objects.whereClause));
  RETURN_IF_FAILED(com::WriteObject(stream, points_, clearDirty));
  RETURN_IF_FAILED(com::WriteObject(stream, ellipses_, clearDirty));
  RETURN_IF_FAILED(texts_->Save(stream, clearDirty));
  if (clearDirty) dirty_ = false;
  return S_OK;
}

// Reads into locals and assigns them only when every read has succeeded, so a stream that breaks
// off doesn't leave half of the old settings mixed with new ones. The text properties load
// straight into texts_, after all the other reads.
HRESULT PointRenderer::Load(IStream* stream) {
  if (!stream) return E_POINTER;
  int16_t version = 0;
  VARIANT_BOOL legendFlag = VARIANT_FALSE, showEllipse = VARIANT_FALSE;
  double ellipseScale = 0;
  com::String whereClause;
  com::Ref<IHostLegendGroup> points, ellipses;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  if (version > kVersion) return E_FAIL;
  RETURN_IF_FAILED(com::ReadValue(stream, &legendFlag));
  RETURN_IF_FAILED(com::ReadValue(stream, &showEllipse));
  RETURN_IF_FAILED(com::ReadValue(stream, &ellipseScale));
  RETURN_IF_FAILED(common::ReadBSTRFromStream(stream, &whereClause));
  RETURN_IF_FAILED(com::ReadObject(stream, &points));
  RETURN_IF_FAILED(com::ReadObject(stream, &ellipses));
  RETURN_IF_FAILED(texts_->Load(stream));
  legendFlag_ = legendFlag;
  showEllipse_ = showEllipse;
  ellipseScale_ = ellipseScale;
  shown_.objects.whereClause = whereClause;
  points_ = points;
  ellipses_ = ellipses;
  // What is held now equals what is stored.
  dirty_ = false;
  return S_OK;
}

// The 14 bytes are the version, legend flag and ellipse flag at 2 each and the enlargement at 8.
// The condition, both groups and the text properties report their own sizes. An item added to Save
// must be added here too.
HRESULT PointRenderer::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  uint64_t points = 0, ellipses = 0, texts = 0;
  RETURN_IF_FAILED(common::GetObjectStreamSizeMax(points_, &points));
  RETURN_IF_FAILED(common::GetObjectStreamSizeMax(ellipses_, &ellipses));
  RETURN_IF_FAILED(texts_->GetSizeMax(&texts));
  *size = 14 + common::GetBSTRStreamSize(shown_.objects.whereClause) + points + ellipses + texts;
  return S_OK;
}

}  // namespace markcraft
