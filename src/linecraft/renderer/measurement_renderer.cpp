/*
 * Draws and finds measurements, with directions cut to the length set for them. Init picks the two
 * classes and get_Class hands them out by index. Draw and DrawHighlighted remember the display's
 * transformation in view_; DirectionsAsSeen makes from it the function that shortens directions,
 * which drawing and searching by area share, so that both work with the same lines. Composites are
 * offered as a class and can be searched, but Draw leaves them out.
 */
#include "linecraft/renderer/measurement_renderer.h"

#include "com/module.h"
#include "common/renderers/unit_texts.h"
#include "linecraft/measurement_classes.h"
#include "linecraft/renderer/seen_measurements.h"
#include "linecraft/resource_ids.h"
#include "os/resources.h"

namespace linecraft {

namespace {

// Blue, green and red from the high byte down: 00, 80 and FF are blue 0, green 128 and red 255.
constexpr uint32_t kOrange = 0x0080FF;

}  // namespace

HRESULT MeasurementRenderer::FinalConstruct() {
  RETURN_IF_FAILED(lines_.Create({{common::SymbolKind::kLine, kOrange, os::Text(IDS_LEGEND)}}));
  dirty_ = true;
  return S_OK;
}

// ---- what it shows

HRESULT MeasurementRenderer::get_Name(BSTR* Name) { return com::CopyText(os::Text(IDS_MEASUREMENTS), Name); }
HRESULT MeasurementRenderer::get_ObjectName(BSTR* ObjectName) {
  return com::CopyText(os::Text(IDS_MEASUREMENT), ObjectName);
}

// Both classes are needed; one alone isn't enough.
HRESULT MeasurementRenderer::CanHandle(ISurveyDataset* SurveyDataset, VARIANT_BOOL* CanRender) {
  const bool can = FindMeasurements(SurveyDataset) && FindComposites(SurveyDataset);
  return com::Answer(can, CanRender);
}

HRESULT MeasurementRenderer::Init(ISurveyDataset* SurveyDataset, VARIANT_BOOL ShowAllSurveys,
                                  IEnumSurvey* Surveys) {
  shown_.Show(SurveyDataset, FindMeasurements(SurveyDataset), ShowAllSurveys, Surveys);
  // Agrees with GetClassFilter, which reports false for both classes.
  shown_.objects.includeReferenced = false;
  composites_ = FindComposites(SurveyDataset);
  return S_OK;
}

HRESULT MeasurementRenderer::get_Class(int32_t Index, ISurveyClass** Class) {
  if (!Class) return E_POINTER;
  *Class = nullptr;
  if (Index != kComposites && Index != kMeasurements) return E_INVALIDARG;
  const com::Ref<ISurveyClass>& its = Index == kComposites ? composites_ : shown_.surveyClass;
  // Fails before Init, or if the dataset lacks the class; the output is null by then.
  return its ? its.CopyTo(Class) : E_FAIL;
}

HRESULT MeasurementRenderer::GetClassFilter(int32_t Index, BSTR* WhereClause,
                                            VARIANT_BOOL* IncludeReferenced) {
  if (!WhereClause || !IncludeReferenced) return E_POINTER;
  if (Index != kComposites && Index != kMeasurements) return E_INVALIDARG;
  *IncludeReferenced = VARIANT_FALSE;
  // One condition serves both indexes.
  return shown_.objects.whereClause.CopyTo(WhereClause);
}

// ---- directions

common::Shaping MeasurementRenderer::DirectionsAsSeen() const {
  // Empty if directions are drawn whole or nothing has been drawn yet, since the length depends on
  // the view.
  if (lines_.lengths.IsWhole() || !view_) return {};
  com::Ref<IHostSpatialReference> reference;
  view_->get_SpatialReference(reference.Out());
  // The length is worked out once and captured with the reference, so the function doesn't depend
  // on later changes of view_.
  return [length = lines_.lengths.On(view_), reference](IGraphicsObject* object) -> com::Ref<IHostGeometry> {
    const auto measurement = com::Query<ICOGOSimpleMeas>(object);
    voskSurveyCOGOMeasurementType type = voskSurveyCOGOMeasurementUnknown;
    com::Ref<IHostGeometry> line;
    // Anything but a direction gives null. The geometry is a copy, so projecting and cutting leave
    // the stored line alone; it is projected first, to be cut in the coordinates of the view.
    if (!measurement || FAILED(measurement->get_SubType(&type)) ||
        type != voskSurveyCOGOMeasurementDirection || FAILED(object->get_GeometryCopy(line.Out())) || !line ||
        FAILED(line->Project(reference)))
      return nullptr;
    return common::StartOfLine(line, length);
  };
}

HRESULT MeasurementRenderer::Search(int32_t Index, ISurveyObjectFilter* Filter, VARIANT_BOOL Recycling,
                                    IHostCancelTracker*, IEnumSurveyObject** Objects) {
  if (!Objects) return E_POINTER;
  *Objects = nullptr;
  return com::Guard([&]() -> HRESULT {
    com::Ref<ISurveyClass> surveyClass;
    com::Ref<IEnumSurveyObject> found;
    com::Ref<IHostGeometry> area;
    RETURN_IF_FAILED(get_Class(Index, surveyClass.Out()));
    RETURN_IF_FAILED(
        common::SearchShown(surveyClass, shown_.objects, Filter, Recycling != VARIANT_FALSE, &found));
    if (const auto spatial = com::Query<IGraphicsObjectFilter>(Filter)) spatial->get_Geometry(area.Out());
    // Shortening matters just for measurements searched by area. A filter with attributes alone,
    // or one for composites, gets the plain result.
    const common::Shaping shape = area && Index == kMeasurements ? DirectionsAsSeen() : nullptr;
    if (!found || !shape) return found.CopyTo(Objects);
    common::SeenArea seen;
    com::Ref<SeenMeasurements> kept;
    RETURN_IF_FAILED(seen.Set(area, view_));
    // The wrapper takes over the results and gets the same shaping as the drawing, so it can judge
    // a direction by its visible part.
    RETURN_IF_FAILED(com::Create(&kept, std::move(found), std::move(seen), shape));
    return kept.CopyTo(Objects);
  });
}

// ---- drawing

HRESULT MeasurementRenderer::Draw(int32_t Index, HostDrawPhase DrawPhase, IHostDisplay* Display,
                                  IHostCancelTracker* TrackCancel) {
  if (!Display) return E_INVALIDARG;
  if (DrawPhase != hostDrawGeography) return S_OK;
  com::Ref<ISurveyClass> surveyClass;
  RETURN_IF_FAILED(get_Class(Index, surveyClass.Out()));
  // Comes after get_Class, so a wrong index or a missing class is still an error.
  if (Index == kComposites) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Ref<ISurveyObjectFilter> filter;
    com::Ref<IEnumSurveyObject> measurements;
    com::Ref<IHostSymbol> symbol;
    // Must precede DirectionsAsSeen, which reads view_; later searches use it too.
    Display->get_DisplayTransformation(view_.Out());
    RETURN_IF_FAILED(get_Symbol(symbol.Out()));
    RETURN_IF_FAILED(
        common::SearchDrawn(surveyClass, shown_.objects, Display, lines_.legend, &filter, &measurements));
    if (!measurements) return S_OK;
    common::UnitTexts texts(surveyClass);
    const common::Shaping shape = DirectionsAsSeen();
    common::LabelPass labels(
        {.display = Display,
         .tracker = TrackCancel,
         .surveyClass = surveyClass,
         .filter = filter,
         .wording = [&](ISurveyObject*, int32_t field, VARIANT* value) { texts.Word(field, value); },
         .prepare = [&](auto... parts) { return common::PrepareLineLabels(Display, parts...); },
         .shape = shape});
    // The labels are begun before the objects are drawn and drawn after them, so the texts lie
    // over the lines. If drawing fails, they are left out.
    labels.Begin(lines_.texts[kMeasurements]);
    RETURN_IF_FAILED(
        common::DrawObjects(measurements, DrawPhase, symbol, Display, TrackCancel, &labels, shape));
    labels.Draw();
    return S_OK;
  });
}

HRESULT MeasurementRenderer::DrawHighlighted(int32_t Index, IHostColor* HighlightColor,
                                             ISurveyObjectFilter* Filter, IHostDisplay* Display,
                                             IHostCancelTracker* TrackCancel) {
  if (!Display) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IEnumSurveyObject> objects;
    com::Ref<IHostSymbol> symbol;
    // Set ahead of Search, which needs the view for its own shaping.
    Display->get_DisplayTransformation(view_.Out());
    RETURN_IF_FAILED(Search(Index, Filter, VARIANT_TRUE, TrackCancel, objects.Out()));
    RETURN_IF_FAILED(common::NewDefaultSymbol(common::SymbolKind::kLine, true, HighlightColor, &symbol));
    // Null for the labels: highlighting draws no texts.
    return common::DrawObjects(objects, hostDrawSelection, symbol, Display, TrackCancel, nullptr,
                               DirectionsAsSeen());
  });
}

}  // namespace linecraft
