/*
 * Draws setups as points and their sights as lines, and finds setups for a search by place or by
 * condition. Init picks the two classes that the rest works on, and Draw sets the view that a
 * search along shortened lines needs. The condition on setups names their fields, so a search for
 * sights leaves it out: sights are joined to their setups, and the ids that fit go into a new
 * condition. ForEachPair makes these joins for searching, drawing and highlighting.
 */
#include "stationcraft/renderer/measurement_renderer.h"

#include "com/answer.h"
#include "com/enumeration.h"
#include "com/module.h"
#include "common/objects/survey_fields.h"
#include "common/objects/survey_objects.h"
#include "common/packages/find_class.h"
#include "common/renderers/label_pass.h"
#include "common/renderers/legends.h"
#include "common/renderers/unit_texts.h"
#include "common/sql.h"
#include "idl/host_workspace.h"
#include "idl/stationwork.h"
#include "os/resources.h"
#include "os/text.h"
#include "stationcraft/resource_ids.h"

namespace stationcraft {

namespace {

// Reads the same whether red or blue is the lowest byte.
constexpr uint32_t kGreen = 0x00FF00;

com::Ref<ISurveyClass> FindClass(ISurveyDataset* dataset, voskSurveyObjectType type, const CLSID& extension) {
  // The result code is dropped, so callers go by null alone.
  com::Ref<ISurveyClass> found;
  common::FindPackageClass(dataset, type, extension, &found);
  return found;
}
com::Ref<ISurveyClass> FindSetups(ISurveyDataset* dataset) {
  return FindClass(dataset, voskSurveySOCompositeMeasurement, CLSID_TacmoSetupClass);
}
com::Ref<ISurveyClass> FindSights(ISurveyDataset* dataset) {
  return FindClass(dataset, voskSurveySOSimpleMeasurement, CLSID_TacmoMeasurementClass);
}

// Ids 3, 7 and 12 give the name of the id field followed by IN (3,7,12). The name is asked of the
// class, so the ids must be those of its own objects.
HRESULT NameIds(ISurveyClass* surveyClass, const std::set<int32_t>& ids, com::String* condition) {
  com::String field;
  std::string list;
  RETURN_IF_FAILED(common::GetSurveyFieldName(surveyClass, voskSurveyObjectSFID, &field));
  for (const int32_t id : ids) list += (list.empty() ? "" : ",") + std::to_string(id);
  *condition = field.str() + os::FromUtf8(" IN (" + list + ")");
  return S_OK;
}

// Calls `handle` with both objects of each pair; the second may be null.
template <class Handle>
HRESULT ForEachPair(ISurveyClass* surveyClass, ISurveyObjectFilter* search, voskSurveyObjectType other,
                    voskSurveyJoinType type, Handle handle) {
  com::Ref<ISurveyObjectJoinFilter> join;
  com::Ref<IEnumSurveyObjectPair> pairs;
  com::Ref<ISurveyObject> first, second;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectJoinFilter, &join));
  // The filter applies to the origin, which is `surveyClass`; a condition in it has to name fields
  // of that class, not of the joined one.
  RETURN_IF_FAILED(join->putref_OriginFilter(search));
  RETURN_IF_FAILED(join->put_DestType(other));
  RETURN_IF_FAILED(join->put_JoinType(type));
  RETURN_IF_FAILED(surveyClass->JoinSearch(join, pairs.Out()));
  // The pairs end where a step fails or brings no first object. Both references are filled anew at
  // each step, so `handle` takes what it needs, such as an id, before it returns.
  while (pairs && SUCCEEDED(pairs->NextPair(first.Out(), second.Out(), nullptr, nullptr)) && first) {
    if (!handle(first.get(), second.get())) break;
  }
  return S_OK;
}

int32_t IdOf(ISurveyObject* object) { return common::GetSurveyObjectIDs(object).id; }

}  // namespace

HRESULT MeasurementRenderer::FinalConstruct() {
  // The order is that of Kind: the marker is entry kSetups, the line entry kSights.
  RETURN_IF_FAILED(lines_.Create({{common::SymbolKind::kMarker, kGreen, os::Text(IDS_SETUP_SYMBOL)},
                                  {common::SymbolKind::kLine, kGreen, os::Text(IDS_MEASUREMENT)}}));
  dirty_ = true;
  return S_OK;
}

// ---- what it shows

HRESULT MeasurementRenderer::get_Name(BSTR* Name) { return com::CopyText(os::Text(IDS_RENDERER_NAME), Name); }
HRESULT MeasurementRenderer::get_ObjectName(BSTR* ObjectName) {
  return com::CopyText(os::Text(IDS_RENDERER_OBJECT), ObjectName);
}

// A dataset with just one of the two classes is refused.
HRESULT MeasurementRenderer::CanHandle(ISurveyDataset* SurveyDataset, VARIANT_BOOL* CanRender) {
  return com::Answer(FindSetups(SurveyDataset) && FindSights(SurveyDataset), CanRender);
}

HRESULT MeasurementRenderer::Init(ISurveyDataset* SurveyDataset, VARIANT_BOOL ShowAllSurveys,
                                  IEnumSurvey* Surveys) {
  shown_.Show(SurveyDataset, FindSetups(SurveyDataset), ShowAllSurveys, Surveys);
  // May come out null: Draw and DrawHighlighted then draw nothing, and a search by area can't look
  // along the lines.
  sights_ = FindSights(SurveyDataset);
  return S_OK;
}

// ---- searching

HRESULT MeasurementRenderer::AddSetupsOfSights(ISurveyObjectFilter* search, IHostGeometry* area,
                                               Ids* setups) {
  common::SeenArea seen;
  double length = 0;
  if (!lines_.lengths.IsWhole()) {  // lines are cut as they are seen
    // Without a view a length in pixels can't be turned into map units, so no setup is found by
    // its lines.
    if (!view_) return S_OK;
    com::Ref<IHostSpatialReference> reference;
    length = lines_.lengths.On(view_);
    view_->get_SpatialReference(reference.Out());
    RETURN_IF_FAILED(seen.Set(area, view_));
    // The lines then come in the reference of the view, the same that the length is measured in.
    RETURN_IF_FAILED(search->putref_OutputSpatialReference(reference));
  }
  // A line can pass through the area with a part that isn't drawn, so a shortened one is tested
  // again by its end. With a length of 10, a line of 25 counts only if its part from 15 to 25 is
  // met.
  const auto isMet = [&](ISurveyObject* sight) {
    com::Ref<IHostGeometry> line;
    const auto drawn = com::Query<IGraphicsObject>(sight);
    return lines_.lengths.IsWhole() || (drawn && SUCCEEDED(drawn->get_Geometry(line.Out())) &&
                                        seen.Meets(common::EndOfLine(line, length)));
  };
  return ForEachPair(sights_, search, voskSurveySOCompositeMeasurement, voskSurveyJoinInner,
                     [&](ISurveyObject* sight, ISurveyObject* setup) {
                       // A setup with several sights in the area enters the set once.
                       if (setup && isMet(sight)) setups->insert(IdOf(setup));
                       return true;
                     });
}

// A setup is found at its place and at its lines.
HRESULT MeasurementRenderer::Search(int32_t Index, ISurveyObjectFilter* Filter, VARIANT_BOOL Recycling,
                                    IHostCancelTracker*, IEnumSurveyObject** Objects) {
  if (!Objects) return E_POINTER;
  *Objects = nullptr;
  if (Index != 0) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IEnumSurveyObject> found;
    com::Ref<IHostGeometry> area;
    if (const auto spatial = com::Query<IGraphicsObjectFilter>(Filter)) spatial->get_Geometry(area.Out());
    // With an area this result only supplies ids, so its objects may be recycled. Without one it
    // is handed out as it is, and the caller's choice holds.
    RETURN_IF_FAILED(
        common::SearchShown(shown_.surveyClass, shown_.objects, Filter, Recycling || area, &found));
    if (!area || !found) return found.CopyTo(Objects);

    Ids ids;
    com::Ref<ISurveyObjectFilter> search;
    // A copy without the condition, as that names fields of setups and the next search is for
    // sights. Setups that it excludes may thus get into `ids`; the last search uses shown_.objects
    // again and drops them.
    common::ShownObjects all = shown_.objects;
    all.whereClause = {};
    if (!sights_) return E_FAIL;
    common::ForEachUnlessCancelled(found, nullptr, [&](ISurveyObject* setup) {
      ids.insert(IdOf(setup));
      return true;
    });
    RETURN_IF_FAILED(common::FilterShown(all, Filter, &search));
    RETURN_IF_FAILED(search->put_WhereClause(nullptr));  // it names fields of setups
    RETURN_IF_FAILED(AddSetupsOfSights(search, area, &ids));

    com::String own, wanted;
    com::Ref<ISurveyObjectFilter> byId;
    com::Ref<IEnumSurvey> surveys;
    com::Ref<IHostSpatialReference> reference;
    VARIANT_BOOL referenced = VARIANT_FALSE;
    // The caller gets an empty enumeration here, not null.
    if (ids.empty())
      return com::Make<com::EnumerationOf<IEnumSurveyObject, ISurveyObject>>(
                 std::vector<com::Ref<ISurveyObject>>())
          .CopyTo(Objects);
    // The new filter repeats what the caller asked for, except the area: a setup found by its
    // lines may stand outside it. Filter isn't null here, since the area came from it.
    RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &byId));
    RETURN_IF_FAILED(NameIds(shown_.surveyClass, ids, &wanted));
    Filter->get_WhereClause(own.Out());
    Filter->get_Surveys(surveys.Out());
    Filter->get_OutputSpatialReference(reference.Out());
    Filter->get_IncludeReferenced(&referenced);
    // The caller's own condition was taken out for the sights and has to hold for the setups
    // again.
    RETURN_IF_FAILED(byId->put_WhereClause(com::String(sql::And(wanted, own)).get()));
    RETURN_IF_FAILED(byId->put_Surveys(surveys));
    RETURN_IF_FAILED(byId->putref_OutputSpatialReference(reference));
    RETURN_IF_FAILED(byId->put_IncludeReferenced(referenced));
    // These objects go out to the caller, so now his wish about recycling counts.
    RETURN_IF_FAILED(
        common::SearchShown(shown_.surveyClass, shown_.objects, byId, Recycling != VARIANT_FALSE, &found));
    return found.CopyTo(Objects);
  });
}

// ---- drawing

// The condition is about setups: among the sights in view those of other setups are left out.
HRESULT MeasurementRenderer::KeepSightsOfShownSetups(ISurveyObjectFilter* filter,
                                                     com::Ref<IEnumSurveyObject>* sights) {
  Ids setups, kept;
  com::Ref<IEnumSurveyObject> shown;
  com::String condition;
  // Searched without a filter, because a sight in view may belong to a setup far outside it.
  RETURN_IF_FAILED(common::SearchShown(shown_.surveyClass, shown_.objects, nullptr, true, &shown));
  common::ForEachUnlessCancelled(shown, nullptr, [&](ISurveyObject* setup) {
    setups.insert(IdOf(setup));
    return true;
  });
  // Here the filter is still that of the drawing; its condition is replaced only after the pairs
  // have been read.
  RETURN_IF_FAILED(ForEachPair(sights_, filter, voskSurveySOCompositeMeasurement, voskSurveyJoinInner,
                               [&](ISurveyObject* sight, ISurveyObject* setup) {
                                 if (setup && setups.contains(IdOf(setup))) kept.insert(IdOf(sight));
                                 return true;
                               }));
  RETURN_IF_FAILED(NameIds(sights_, kept, &condition));
  // This changes the filter of DrawKind itself, which passes it on to the labels, so that they go
  // by the same sights.
  RETURN_IF_FAILED(filter->put_WhereClause(condition.get()));
  return sights_->Search(filter, VARIANT_TRUE, sights->Out());
}

HRESULT MeasurementRenderer::DrawKind(Kind kind, HostDrawPhase phase, IHostDisplay* display,
                                      IHostCancelTracker* tracker) {
  const com::Ref<ISurveyClass>& surveyClass = kind == kSetups ? shown_.surveyClass : sights_;
  // A copy, so that taking out the condition for sights leaves the renderer's own one alone.
  common::ShownObjects shown = shown_.objects;
  com::Ref<ISurveyObjectFilter> filter;
  com::Ref<IEnumSurveyObject> objects;
  com::Ref<IHostSymbol> symbol;
  if (kind == kSights) shown.whereClause = {};
  RETURN_IF_FAILED(Get(&Entry::get_Symbol, symbol.Out(), kind));
  RETURN_IF_FAILED(common::SearchDrawn(surveyClass, shown, display, lines_.legend, &filter, &objects));
  if (!objects) return S_OK;
  // Without a condition no sight has to be left out because of its setup, and the additional
  // searches are spared.
  if (kind == kSights && !shown_.objects.whereClause.empty())
    RETURN_IF_FAILED(KeepSightsOfShownSetups(filter, &objects));

  // Has to outlive `labels`, whose wording callback refers to it.
  common::UnitTexts texts(surveyClass);
  common::LabelPass labels(
      {.display = display,
       .tracker = tracker,
       .surveyClass = surveyClass,
       .filter = filter,
       .wording = [&](ISurveyObject*, int32_t field, VARIANT* value) { texts.Word(field, value); },
       .prepare =
           [&](auto... parts) {
             return kind == kSetups ? common::PreparePointLabels(display, parts...)
                                    : common::PrepareLineLabels(display, parts...);
           }});
  const double length = lines_.lengths.On(view_);
  common::Shaping shape;
  // For setups and whole lines `shape` stays empty.
  if (kind == kSights && !lines_.lengths.IsWhole()) {
    shape = [length](IGraphicsObject* sight) {
      com::Ref<IHostGeometry> line;
      sight->get_Geometry(line.Out());
      return common::EndOfLine(line, length);
    };
  }
  // Begin has to come before DrawObjects, which is given the labels; their own drawing comes last,
  // after the objects of this kind.
  labels.Begin(lines_.texts[kind]);
  RETURN_IF_FAILED(common::DrawObjects(objects, phase, symbol, display, tracker, &labels, shape));
  labels.Draw();
  return S_OK;
}

// Setups lie over the lines.
HRESULT MeasurementRenderer::Draw(int32_t Index, HostDrawPhase DrawPhase, IHostDisplay* Display,
                                  IHostCancelTracker* TrackCancel) {
  if (!Display || Index != 0) return E_INVALIDARG;
  // Everything is drawn in the geography phase. Other phases, and a dataset that lacks a class,
  // are no error.
  if (!shown_.surveyClass || !sights_ || DrawPhase != hostDrawGeography) return S_OK;
  return com::Guard([&]() -> HRESULT {
    // Stays true if there is no tracker to ask.
    VARIANT_BOOL goesOn = VARIANT_TRUE;
    // Has to come first: DrawKind needs the view to turn pixels into map units, and
    // AddSetupsOfSights uses it in later searches.
    Display->get_DisplayTransformation(view_.Out());
    RETURN_IF_FAILED(DrawKind(kSights, DrawPhase, Display, TrackCancel));
    if (TrackCancel) TrackCancel->Continue(&goesOn);
    // If the user cancels after the lines, the setups are left out and the call still succeeds.
    return goesOn ? DrawKind(kSetups, DrawPhase, Display, TrackCancel) : S_OK;
  });
}

// With whole lines.
HRESULT MeasurementRenderer::DrawHighlighted(int32_t Index, IHostColor* HighlightColor,
                                             ISurveyObjectFilter* Filter, IHostDisplay* Display,
                                             IHostCancelTracker* TrackCancel) {
  if (!Display || Index != 0) return E_INVALIDARG;
  if (!shown_.surveyClass || !sights_ || !Filter) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostGeometry> area;
    com::Ref<ISurveyObjectFilter> search;
    com::Ref<IHostSymbol> marker, line;
    int32_t last = -1;
    if (const auto spatial = com::Query<IGraphicsObjectFilter>(Filter)) spatial->get_Geometry(area.Out());
    // A filter with an area highlights nothing and succeeds.
    if (area) return S_OK;
    // Default symbols in the highlight colour stand in for those of the legend.
    RETURN_IF_FAILED(common::NewDefaultSymbol(common::SymbolKind::kMarker, true, HighlightColor, &marker));
    RETURN_IF_FAILED(common::NewDefaultSymbol(common::SymbolKind::kLine, true, HighlightColor, &line));
    RETURN_IF_FAILED(common::FilterShown(shown_.objects, Filter, &search));
    if (!search) return S_OK;
    const auto draw = [&](ISurveyObject* object, IHostSymbol* symbol) {
      constexpr int32_t kNormal = 1;
      if (const auto drawn = com::Query<IGraphicsObject>(object))
        drawn->Draw(hostDrawSelection, Display, symbol, VARIANT_TRUE, nullptr, kNormal);
    };
    // The left join also brings setups without sights, with a null sight, so that they get their
    // marker. The condition may stay in this search, as it starts from the setups.
    return ForEachPair(shown_.surveyClass, search, voskSurveySOSimpleMeasurement, voskSurveyJoinLeft,
                       [&](ISurveyObject* setup, ISurveyObject* sight) {
                         VARIANT_BOOL goesOn = VARIANT_TRUE;
                         if (std::exchange(last, IdOf(setup)) != last) {
                           Display->SetSymbol(marker);
                           draw(setup, marker);
                           Display->SetSymbol(line);
                         }
                         if (sight) draw(sight, line);
                         if (TrackCancel) TrackCancel->Continue(&goesOn);
                         // False ends the pairs early; ForEachPair still answers S_OK.
                         return goesOn != VARIANT_FALSE;
                       });
  });
}

}  // namespace stationcraft
