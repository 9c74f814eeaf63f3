/*
 * Narrows searches to the surveys and the condition that a renderer shows. FilterShown merges
 * these with the caller's filter into a new one, which SearchShown runs; SearchDrawn builds its
 * filter from the display's extent instead. To SharedSurveys a null or empty enumeration means all
 * surveys, while in ShownObjects an empty one with `allSurveys` off means none, so that case is
 * tested before anything is merged or searched. Finding nothing to search for is a success with a
 * null result, not a failure.
 */
#include "common/renderers/searches.h"

#include <algorithm>

#include "com/enumeration.h"
#include "com/module.h"
#include "common/renderers/legends.h"
#include "common/sql.h"
#include "idl/host_workspace.h"

namespace common {

namespace {

// Reads from the start, wherever an earlier reader stopped. Null, or an enumeration that can't be
// reset, gives an empty list.
std::vector<com::Ref<ISurvey>> ListOf(IEnumSurvey* surveys) {
  std::vector<com::Ref<ISurvey>> list;
  if (!surveys || FAILED(surveys->Reset())) return list;
  for (com::Ref<ISurvey> survey; surveys->Next(survey.Out()) == S_OK && survey;) list.push_back(survey);
  return list;
}

}  // namespace

bool HasSurveys(IEnumSurvey* surveys) {
  com::Ref<ISurvey> first;
  const bool any = surveys && SUCCEEDED(surveys->Reset()) && surveys->Next(first.Out()) == S_OK && first;
  // Rewinds, as the test has taken the first survey and the next reader would miss it.
  if (surveys) surveys->Reset();
  return any;
}

// Compares by object identity and keeps the order of `shown`: surveys A, B, C shown and B, C, D
// asked for give B, C. If one side is empty the other is handed on itself, not a copy; if both
// are, the result is null with S_OK, which means all.
HRESULT SharedSurveys(IEnumSurvey* shown, IEnumSurvey* asked, com::Ref<IEnumSurvey>* surveys) {
  return com::Guard([&]() -> HRESULT {
    const auto first = ListOf(shown), second = ListOf(asked);
    surveys->Reset();
    if (first.empty() || second.empty()) {
      if (first.size() + second.size() > 0) *surveys = first.empty() ? asked : shown;
      return S_OK;
    }
    std::vector<com::Ref<ISurvey>> both;
    for (const auto& survey : first) {
      const auto isSame = [&](const auto& other) { return com::SameObject(survey, other); };
      if (std::any_of(second.begin(), second.end(), isSame)) both.push_back(survey);
    }
    // Null alone would be read as all surveys, so only S_FALSE tells the caller that nothing is
    // left.
    if (both.empty()) return S_FALSE;
    com::Ref<com::EnumerationOf<IEnumSurvey, ISurvey>> made;
    RETURN_IF_FAILED(com::Create(&made, std::move(both)));
    *surveys = made;
    return S_OK;
  });
}

HRESULT FilterShown(const ShownObjects& shown, ISurveyObjectFilter* filter,
                    com::Ref<ISurveyObjectFilter>* search) {
  search->Reset();
  // Must come before SharedSurveys, which would take the empty enumeration for no restriction and
  // so show everything.
  if (!shown.allSurveys && !HasSurveys(shown.surveys)) return S_FALSE;
  com::Ref<ISurveyObjectFilter> made;
  com::Ref<IEnumSurvey> surveys = shown.allSurveys ? nullptr : shown.surveys;
  com::String condition;
  // Holds only without a filter; otherwise the filter's own setting replaces it below.
  VARIANT_BOOL referenced = shown.includeReferenced ? VARIANT_TRUE : VARIANT_FALSE;
  // A spatial filter needs a spatial counterpart, or its area would be lost. Only relation and
  // geometry are copied here; what both kinds have in common follows further down.
  if (const auto area = com::Query<IGraphicsObjectFilter>(filter)) {
    com::Ref<IGraphicsObjectFilter> spatial;
    com::Ref<IHostGeometry> geometry;
    int32_t relation = 0;
    RETURN_IF_FAILED(com::CreateObject(CLSID_GraphicsObjectFilter, &spatial));
    RETURN_IF_FAILED(area->get_SpatialRel(&relation));
    RETURN_IF_FAILED(spatial->put_SpatialRel(relation));
    RETURN_IF_FAILED(area->get_Geometry(geometry.Out()));
    RETURN_IF_FAILED(spatial->putref_Geometry(geometry));
    made = spatial;
  } else {
    RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &made));
  }
  if (filter) {
    com::Ref<IEnumSurvey> asked;
    com::Ref<IHostSpatialReference> reference;
    RETURN_IF_FAILED(filter->get_IncludeReferenced(&referenced));
    RETURN_IF_FAILED(filter->get_Surveys(asked.Out()));
    // `surveys` is input and output at once: the temporary reference keeps the enumeration alive
    // when the output is reset.
    const HRESULT result = SharedSurveys(com::Ref(surveys), asked, &surveys);
    // S_FALSE counts as success for RETURN_IF_FAILED, so it is returned by hand, with `search`
    // still null.
    if (result != S_OK) return result;
    RETURN_IF_FAILED(filter->get_OutputSpatialReference(reference.Out()));
    RETURN_IF_FAILED(made->putref_OutputSpatialReference(reference));
    RETURN_IF_FAILED(filter->get_WhereClause(condition.Out()));
  }
  RETURN_IF_FAILED(made->put_IncludeReferenced(referenced));
  RETURN_IF_FAILED(made->put_Surveys(surveys));
  // Without a filter `condition` is still empty here, and the renderer's own clause is the only
  // one given.
  RETURN_IF_FAILED(made->put_WhereClause(com::String(sql::And(shown.whereClause, condition)).get()));
  *search = made;
  return S_OK;
}

HRESULT SearchShown(ISurveyClass* surveyClass, const ShownObjects& shown, ISurveyObjectFilter* filter,
                    bool recycling, com::Ref<IEnumSurveyObject>* objects) {
  com::Ref<ISurveyObjectFilter> search;
  objects->Reset();
  if (!surveyClass) return E_FAIL;
  RETURN_IF_FAILED(FilterShown(shown, filter, &search));
  // FilterShown's S_FALSE passes the check above and leaves `search` null; it becomes S_OK with
  // null objects.
  return search ? surveyClass->Search(search, recycling ? VARIANT_TRUE : VARIANT_FALSE, objects->Out())
                : S_OK;
}

HRESULT SearchDrawn(ISurveyClass* surveyClass, const ShownObjects& shown, IHostDisplay* display,
                    IHostLegendGroup* symbols, com::Ref<ISurveyObjectFilter>* filter,
                    com::Ref<IEnumSurveyObject>* objects) {
  objects->Reset();
  filter->Reset();
  if (!shown.allSurveys && !HasSurveys(shown.surveys)) return S_OK;
  com::Ref<IHostDisplayTransformation> transformation;
  com::Ref<IHostSpatialReference> ofDisplay, ofClass;
  com::Ref<IHostEnvelope> extent;
  com::Ref<IGraphicsObjectFilter> search;
  const auto spatial = com::Query<IHostSpatialDataset>(surveyClass);
  display->get_DisplayTransformation(transformation.Out());
  if (transformation) transformation->get_SpatialReference(ofDisplay.Out());
  if (spatial) spatial->get_SpatialReference(ofClass.Out());
  // The results of the calls above are not looked at one by one: a missing reference shows here.
  if (!ofDisplay || !ofClass) return E_UNEXPECTED;
  RETURN_IF_FAILED(display->get_DrawingExtent(extent.Out()));
  // Widened while the extent is still in the display's reference, since Project below converts
  // that same object to the reference of the class.
  if (symbols) RETURN_IF_FAILED(WidenBySymbols(symbols, display, extent));
  // A view of the whole earth may reach beyond what the class's reference knows: it shows all.
  auto area = extent.As<IHostGeometry>();
  if (FAILED(area->Project(ofClass))) area.Reset();
  RETURN_IF_FAILED(com::CreateObject(CLSID_GraphicsObjectFilter, &search));
  RETURN_IF_FAILED(search->put_Surveys(shown.allSurveys ? nullptr : shown.surveys.get()));
  RETURN_IF_FAILED(search->put_SpatialRel(hostRelationEnvelopeIntersects));
  RETURN_IF_FAILED(search->putref_Geometry(area));
  // The area is given in the reference of the class, but the objects found are wanted in that of
  // the display, ready to draw.
  RETURN_IF_FAILED(search->putref_OutputSpatialReference(ofDisplay));
  RETURN_IF_FAILED(search->put_IncludeReferenced(shown.includeReferenced ? VARIANT_TRUE : VARIANT_FALSE));
  RETURN_IF_FAILED(search->put_WhereClause(shown.whereClause.get()));
  *filter = search;
  // VARIANT_TRUE asks for recycling, which SearchShown leaves to its caller.
  return surveyClass->Search(search, VARIANT_TRUE, objects->Out());
}

}  // namespace common
