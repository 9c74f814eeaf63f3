/*
 * Decides what a dataset's link cache must read before links are drawn, and which of the links
 * show. Prepare fills the cache the first time, adds classes that were related later and reads the
 * drawn area again when others have stored; UpdateVisibility then collects the linked points of
 * the drawn features and asks the point classes which of them are shown. The two share content_,
 * which Prepare sets and UpdateVisibility filters by, and checked_, the points that needn't be
 * asked about again. So Prepare has to come first.
 */
#include "layerhost/links/dataset_links.h"

#include <algorithm>

#include "com/enumeration.h"
#include "com/module.h"
#include "common/editing/feature_vertices.h"
#include "common/objects/others_mark.h"
#include "common/objects/survey_fields.h"
#include "common/renderers/searches.h"
#include "common/sql.h"
#include "idl/host_enumerations.h"
#include "os/text.h"

namespace layerhost {

using com::Ref;
using com::String;

static int32_t IDOf(IHostFeatureClass* featureClass) {
  int32_t id = -1;
  featureClass->get_ObjectClassID(&id);
  return id;
}

DatasetLinks::DatasetLinks(ISurveyDataset* dataset)
    : dataset_(dataset), cache_(com::Query<IFeatureSurveyLinkCache>(dataset)) {}

// built_ goes back to false, so that a later Prepare would fill the cache again.
void DatasetLinks::Disconnect() {
  if (cache_ && built_) cache_->DisconnectCache();
  built_ = false;
}

void DatasetLinks::SetReference(IHostSpatialReference* mapReference) {
  if (built_) cache_->UpdateCacheSpatialRef(mapReference);
  // Their sides are coordinates in the former reference and can't be compared with those of the
  // next filter.
  areas_.clear();
}

HRESULT DatasetLinks::Build(IHostSpatialReference* mapReference) {
  Ref<IHostEnumFeatureClass> related;
  // Taken before the reading: what others store meanwhile changes the mark, and FollowOthers reads
  // it again. Taken afterwards, it would hide that.
  builtMark_ = OthersMark();
  RETURN_IF_FAILED(cache_->UpdateCacheSpatialRef(mapReference));
  RETURN_IF_FAILED(cache_->RebuildCache(nullptr));
  built_ = true;
  classes_.clear();
  checked_.clear();
  if (const auto relations = dataset_.As<IFeatureClassConnectivity>())
    relations->get_RelatedClasses(related.Out());
  for (Ref<IHostFeatureClass> each; related && related->Next(each.Out()) == S_OK && each;)
    classes_.insert(IDOf(each));
  return S_OK;
}

// If the class is related again, Prepare doesn't find it here and reads it anew.
void DatasetLinks::Forget(IHostFeatureClass* featureClass) { classes_.erase(IDOf(featureClass)); }

int64_t DatasetLinks::OthersMark() const {
  Ref<IHostWorkspace> workspace;
  dataset_->GetWorkspace(workspace.Out());
  return common::OthersMark(workspace);
}

// A colleague who edits changes the mark with each new object.
HRESULT DatasetLinks::FollowOthers(IHostFeatureClass* featureClass, IHostSpatialFilter* drawn) {
  Area area{.othersMark = OthersMark()};
  Ref<IHostGeometry> place;
  Ref<IHostEnvelope> box;
  if (area.othersMark == builtMark_) return S_OK;
  RETURN_IF_FAILED(drawn->get_Geometry(place.Out()));
  RETURN_IF_FAILED(place->get_Envelope(box.Out()));
  RETURN_IF_FAILED(box->QueryCoords(&area.left, &area.bottom, &area.right, &area.top));
  // One area is kept for a class, the last. With the same mark, a box from 20 to 50 within a known
  // one from 0 to 100 needs no reading; one from 90 to 120 is read and takes its place, and so is
  // a box within the known one once the mark has changed.
  Area& known = areas_[IDOf(featureClass)];
  if (known.Covers(area)) return S_OK;
  RETURN_IF_FAILED(cache_->PrepareCache(featureClass, drawn));
  known = area;
  checked_.clear();
  return S_OK;
}

HRESULT DatasetLinks::Prepare(IHostFeatureClass* featureClass, IHostSpatialReference* mapReference,
                              const common::ShownContent& content, IHostSpatialFilter* drawn) {
  if (!cache_) return E_FAIL;
  if (!built_) RETURN_IF_FAILED(Build(mapReference));
  if (!classes_.contains(IDOf(featureClass))) {  // related since then
    // Without a geometry or a condition, the filter takes in the whole class.
    Ref<IHostSpatialFilter> all;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialFilter, &all));
    RETURN_IF_FAILED(cache_->PrepareCache(featureClass, all));
    classes_.insert(IDOf(featureClass));
    checked_.clear();
  }
  RETURN_IF_FAILED(FollowOthers(featureClass, drawn));
  if (content == content_) return S_OK;
  content_ = content;
  checked_.clear();
  return S_OK;
}

// Those of the linked points that a class shows.
HRESULT DatasetLinks::FindVisible(const common::ShownPointClass& points, const std::vector<int32_t>& linked,
                                  std::vector<int32_t>* visible) const {
  constexpr std::size_t kAtOnce = 20'000;  // IDs in one condition
  String field;
  RETURN_IF_FAILED(common::GetSurveyFieldName(points.surveyClass, voskDorovaVoverEFUniqueID, &field));
  // 45,000 IDs make three searches, of 20,000, 20,000 and 5,000.
  for (std::size_t at = 0; at < linked.size(); at += kAtOnce) {
    std::string list;
    for (std::size_t i = at; i < std::min(at + kAtOnce, linked.size()); ++i)
      (list += list.empty() ? "" : ",") += std::to_string(linked[i]);
    const std::u16string ids = field.str() + u" IN (" + os::FromUtf8(list) + u")";
    Ref<ISurveyObjectFilter> filter;
    Ref<IEnumSurveyObject> found;
    RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
    RETURN_IF_FAILED(filter->put_IncludeReferenced(VARIANT_TRUE));
    RETURN_IF_FAILED(filter->put_SubFields(field.get()));
    RETURN_IF_FAILED(filter->put_WhereClause(String(sql::And(points.condition, ids)).get()));
    if (!content_.allSurveys)
      RETURN_IF_FAILED(
          filter->put_Surveys(com::Make<com::EnumerationOf<IEnumSurvey, ISurvey>>(content_.surveys)));
    RETURN_IF_FAILED(points.surveyClass->Search(filter, VARIANT_TRUE, found.Out()));
    for (Ref<ISurveyObject> object; found && found->Next(object.Out()) == S_OK && object;) {
      int32_t id = -1;
      if (SUCCEEDED(object.As<ISurveyPoint>()->get_UniqueID(&id))) visible->push_back(id);
    }
  }
  return S_OK;
}

HRESULT DatasetLinks::UpdateVisibility(IHostFeatureCursor* features) {
  return com::Guard([&]() -> HRESULT {
    std::vector<int32_t> linked, visible;
    for (Ref<IHostFeature> feature; features->NextFeature(feature.Out()) == S_OK && feature;) {
      Ref<IHostGeometry> shape;
      std::vector<common::FeatureVertex> vertices;
      if (FAILED(feature->get_Shape(shape.Out())) || FAILED(common::ReadLinkable(shape, &vertices))) continue;
      for (const common::FeatureVertex& vertex : vertices) {
        // 0 stands for a free vertex. With 8 checked before, the vertices 5, 5, 0 and 8 add just
        // 5.
        if (vertex.id && checked_.insert(vertex.id).second) linked.push_back(vertex.id);
      }
    }
    if (linked.empty()) return S_OK;
    // With no survey shown, nothing is searched and the points below are all hidden.
    if (content_.allSurveys || !content_.surveys.empty()) {
      // A condition that doesn't run hides the class's links only.
      for (const common::ShownPointClass& points : content_.points) FindVisible(points, linked, &visible);
    }
    std::sort(visible.begin(), visible.end());
    for (const int32_t id : linked) {
      const bool shown = std::binary_search(visible.begin(), visible.end(), id);
      // Hidden ones are told too, as new links count as visible: of 3, 7 and 9 with 7 found, 3 and
      // 9 are switched off.
      cache_->UpdateLinkVisibility(id, shown ? VARIANT_TRUE : VARIANT_FALSE);
    }
    return S_OK;
  });
}

}  // namespace layerhost
