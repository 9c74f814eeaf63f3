/*
 * Holds the links between feature vertices and survey points, each with the vertex's position and,
 * once found, the point's. ReadFeature takes the links from a shape and collects points whose
 * position isn't known; LocatePoints then looks these up in the dataset and completes the links.
 * InitCache does this for all related classes, PrepareCache for one class or area, and ReadUndone
 * for rows touched by undoing. Positions are in `reference_`, so a map sets that first; without
 * it, links have no ends and a watch reports stored features. The queries select links and pass
 * them to HandOut.
 */
#include "fieldstore/links/link_cache.h"

#include "com/events.h"
#include "com/module.h"
#include "common/editing/feature_vertices.h"
#include "common/objects/others_mark.h"
#include "common/objects/survey_fields.h"
#include "common/objects/survey_search.h"
#include "fieldstore/links/link_info.h"
#include "fieldstore/survey_dataset.h"
#include "idl/host_display.h"
#include "idl/host_undone_rows.h"

namespace fieldstore {

namespace {

constexpr double kSnapSteps = 20;  // of the storage grid
// Held by `othersMark_` while a reading isn't finished. A real mark has to differ from it, so that
// FollowOthers reads again after a failure.
constexpr int64_t kUnread = -1;

HRESULT ClassOf(IHostFeature* feature, com::Ref<IHostFeatureClass>* featureClass, int32_t* classID) {
  com::Ref<IHostObjectClass> objectClass;
  RETURN_IF_FAILED(feature->get_Class(objectClass.Out()));
  *featureClass = objectClass.As<IHostFeatureClass>();
  // An object class that isn't a feature class gives E_UNEXPECTED, as it has no shapes to link.
  return *featureClass ? (*featureClass)->get_ObjectClassID(classID) : E_UNEXPECTED;
}

HRESULT UndoneNumbers(IUnknown* table, const com::String& field, std::vector<int32_t>* numbers) {
  const auto undone = com::Query<IHostUndoneRows>(table);
  com::Ref<IHostEnumIDs> found;
  // The table can't tell which rows were undone, which is not the same as an empty list;
  // ReadUndone fails on it.
  if (!undone) return E_NOINTERFACE;
  RETURN_IF_FAILED(undone->GetNumbers(field.get(), found.Out()));
  for (int32_t number = -1; found->Next(&number) == S_OK;) numbers->push_back(number);
  return S_OK;
}

// The point object carries the source reference, from which the host projects. `position` is
// written by the last call only, so a failure before that leaves it as it was.
HRESULT Project(IHostSpatialReference* from, IHostSpatialReference* to, MapPosition* position) {
  com::Ref<IHostPoint> point;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &point));
  RETURN_IF_FAILED(point->put_SpatialReference(from));
  RETURN_IF_FAILED(point->PutCoords(position->x, position->y));
  RETURN_IF_FAILED(point->Project(to));
  return point->QueryCoords(&position->x, &position->y);
}

HRESULT ReadLinks(IHostGeometry* shape, IHostSpatialReference* map, std::vector<VertexLink>* links) {
  std::vector<common::FeatureVertex> vertices;
  com::Ref<IHostSpatialReference> reference;
  RETURN_IF_FAILED(common::ReadLinkable(shape, &vertices));
  // ID 0 means a vertex without a link. Of vertices with the IDs 0, 7, 0, 9 two links remain, and
  // each keeps its own vertex number. Class and feature are filled in by ReadFeature.
  std::erase_if(vertices, [](const common::FeatureVertex& vertex) { return vertex.id == 0; });
  if (vertices.empty()) return S_OK;
  RETURN_IF_FAILED(shape->get_SpatialReference(reference.Out()));
  RETURN_IF_FAILED(common::ProjectVertices(reference, map, &vertices));
  for (const common::FeatureVertex& vertex : vertices)
    links->push_back({.at = {.vertex = vertex.number}, .point = vertex.id, .vertex = {vertex.x, vertex.y}});
  return S_OK;
}

}  // namespace

// A map tells of the features that are stored. Without one, the cache has to hear of them itself.
class LinkCache::Watch final : public com::Object<LinkCache::Watch, IHostFeatureClassEvents> {
 public:
  // Not counted. StartWatch and DisconnectCache set it to null when the cache lets go of the
  // watch, and events that still arrive then do nothing.
  LinkCache* cache = nullptr;
  std::vector<com::Ref<IHostFeatureClass>> classes;

  HRESULT OnCreate(IHostRow* Row) override { return OnChange(Row); }
  HRESULT OnChange(IHostRow* Row) override {
    const auto feature = com::Query<IHostFeature>(Row);
    return cache && feature ? cache->UpdateLinkCache(feature, nullptr) : S_OK;
  }
  HRESULT OnDelete(IHostRow*) override { return S_OK; }
};

LinkCache::LinkCache(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}
// Cuts the watch off, which may outlive the cache and would otherwise call into freed memory.
LinkCache::~LinkCache() { LinkCache::DisconnectCache(); }

HRESULT LinkCache::get_LinkedSurveyDataset(IHostFeatureClass*, ISurveyDataset**) { return E_NOTIMPL; }

// ---- building

// What the database can't give now is read again as soon as somebody asks.
HRESULT LinkCache::InitCache() {
  const auto connectivity = com::Query<IFeatureClassConnectivity>(this);
  // Taken before reading: what others change during the reading moves the mark past this value,
  // and the next query reads again. Taken afterwards, such a change would go unnoticed.
  const int64_t mark = common::OthersMark(dataset_.workspace());
  com::Ref<IHostEnumFeatureClass> classes;
  // Set even if the reading fails below. The mark stays at kUnread then, and that makes
  // FollowOthers try again.
  complete_ = true;
  othersMark_ = kUnread;
  HRESULT result = connectivity ? connectivity->get_RelatedClasses(classes.Out()) : E_FAIL;
  if (FAILED(result) || !classes) return common::MayBeReadLater(result) ? result : E_FAIL;
  if (!reference_) RETURN_IF_FAILED(StartWatch());
  // Starts with all classes read so far and loses each that is still related. With 3, 5 and 8 read
  // and 3 and 8 related now, 5 is left and its links are forgotten.
  std::set<int32_t> gone = read_;  // to other datasets
  for (com::Ref<IHostFeatureClass> featureClass; classes->Next(featureClass.Out()) == S_OK && featureClass;) {
    uint32_t cookie = 0;
    int32_t classID = -1;
    if (SUCCEEDED(featureClass->get_ObjectClassID(&classID))) gone.erase(classID);
    const HRESULT read = ReadClass(featureClass);  // one bad class doesn't hide the others
    // Only a failure that may pass is kept, and it makes the next query read again. Any other is
    // dropped, or a broken class would cause a full reading on each query.
    if (common::MayBeReadLater(read)) result = read;
    if (!watch_) continue;
    // The cookie isn't kept: the watch is silenced through its `cache` pointer, not by unadvising.
    com::AdviseWeakly(featureClass, watch_->Unknown(), IHostFeatureClassEvents::iid, &cookie);
    watch_->classes.push_back(featureClass);
  }
  for (const int32_t classID : gone) Forget(classID, -1, nullptr);
  RETURN_IF_FAILED(result);
  // Only now does the reading count as done.
  othersMark_ = mark;
  return S_OK;
}

HRESULT LinkCache::StartWatch() {
  // Classes may still report to the old watch. Without its cache it ignores them, so a change
  // isn't read twice.
  if (watch_) watch_->cache = nullptr;
  RETURN_IF_FAILED(com::Create(&watch_));
  watch_->cache = this;
  return S_OK;
}

// Cheap as long as the marks agree; otherwise all related classes are read again.
HRESULT LinkCache::FollowOthers() {
  return complete_ && common::OthersMark(dataset_.workspace()) == othersMark_ ? S_OK : InitCache();
}

// Keeps `reference_` and `tolerance_`, so that InitCache can fill the cache again at once.
// RebuildCache drops the reference itself when it gets an extent.
HRESULT LinkCache::DisconnectCache() {
  complete_ = false;
  if (watch_) watch_->cache = nullptr;  // it may be in use
  watch_.Reset();
  links_.Clear();
  classes_.clear();
  read_.clear();
  return S_OK;
}

// Links are looked for by point as well, so all features take part. Those of an area are read again.
HRESULT LinkCache::PrepareCache(IHostFeatureClass* Class, IHostSpatialFilter* Filter) {
  if (!Class || !Filter) return E_INVALIDARG;
  com::Ref<IHostGeometry> area;
  // If this fails, `area` stays null and the whole class is read, which takes longer but misses
  // nothing.
  Filter->get_Geometry(area.Out());
  if (!reference_) return E_FAIL;
  return area ? ReadArea(Class, Filter) : ReadClass(Class);
}

HRESULT LinkCache::ReadArea(IHostFeatureClass* featureClass, IHostSpatialFilter* area) {
  return com::Guard([&]() -> HRESULT {
    int32_t classID = -1;
    com::Ref<IHostFeatureCursor> features;
    std::set<int32_t> points;
    RETURN_IF_FAILED(featureClass->get_ObjectClassID(&classID));
    RETURN_IF_FAILED(featureClass->Search(area, VARIANT_TRUE, features.Out()));
    for (com::Ref<IHostFeature> feature; features->NextFeature(feature.Out()) == S_OK && feature;) {
      int32_t featureID = -1;
      // The result isn't looked at: one unreadable feature doesn't keep the others of the area
      // from being read.
      ReadFeature(feature, nullptr, &points);
      if (FAILED(feature->get_OID(&featureID))) continue;
      // ReadFeature carries known ends over to the new links. Here they are cleared, and the
      // points are added to the set, so that LocatePoints has to find each anew.
      for (VertexLink& link : links_.OfFeature(classID, featureID)) {
        link.end.reset();  // its point may have moved, or be gone
        links_.Put(link);
        points.insert(link.point);
      }
    }
    return LocatePoints(points, nullptr);
  });
}

HRESULT LinkCache::ReadClass(IHostFeatureClass* featureClass) {
  return com::Guard([&]() -> HRESULT {
    int32_t classID = -1;
    com::Ref<IHostFeatureCursor> features;
    RETURN_IF_FAILED(featureClass->get_ObjectClassID(&classID));
    RETURN_IF_FAILED(featureClass->Search(nullptr, VARIANT_TRUE, features.Out()));
    // Noted even if no feature turns out to have a link: GetLinksByFeature then answers S_FALSE
    // for the class instead of E_FAIL.
    read_.insert(classID);
    std::set<int32_t> newPoints, gone;
    // Starts with the features that have links now and loses each that the cursor still finds.
    // With links on 4 and 9 and a cursor that gives 4 and 12, feature 9 is left and is forgotten.
    for (const VertexLink& link : links_.OfFeature(classID, -1)) gone.insert(link.at.feature);
    HRESULT next = S_OK;
    for (com::Ref<IHostFeature> feature; (next = features->NextFeature(feature.Out())) == S_OK && feature;) {
      int32_t featureID = -1;
      if (SUCCEEDED(feature->get_OID(&featureID))) gone.erase(featureID);
      ReadFeature(feature, nullptr, &newPoints);
    }
    // Comes before the check of the cursor, so that links read until it failed get their ends too.
    RETURN_IF_FAILED(LocatePoints(newPoints, nullptr));
    // After a failed cursor the features left in `gone` may merely not have been reached, so none
    // may be forgotten.
    RETURN_IF_FAILED(next);
    for (const int32_t featureID : gone) Forget(classID, featureID, nullptr);
    return S_OK;
  });
}

HRESULT LinkCache::RebuildCache(IHostEnvelope* Extent) {
  if (Extent) {
    com::Ref<IHostSpatialReference> reference;
    RETURN_IF_FAILED(Extent->get_SpatialReference(reference.Out()));
    DisconnectCache();
    // Without an old reference UpdateCacheSpatialRef neither compares nor projects, but takes the
    // new one as it is, with its tolerance.
    reference_.Reset();
    if (reference) RETURN_IF_FAILED(UpdateCacheSpatialRef(reference));
  }
  DisconnectCache();
  // A null extent keeps the reference from before. If there is none, the cache stays empty and the
  // call fails.
  return reference_ ? InitCache() : E_FAIL;
}

// Reads again only the features and points whose rows were undone, instead of whole classes.
// E_FAIL means that this isn't enough or can't be done here.
HRESULT LinkCache::ReadUndone() {
  const auto connectivity = com::Query<IFeatureClassConnectivity>(this);
  com::Ref<IHostEnumFeatureClass> related;
  if (!reference_ || !connectivity || FAILED(connectivity->get_RelatedClasses(related.Out())) || !related)
    return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    std::map<int32_t, com::Ref<IHostFeatureClass>> classes;
    std::set<int32_t> ids, points;
    for (com::Ref<IHostFeatureClass> each; related->Next(each.Out()) == S_OK && each;) {
      int32_t classID = -1;
      RETURN_IF_FAILED(each->get_ObjectClassID(&classID));
      classes[classID] = each;
      ids.insert(classID);
    }
    // Undoing may also have changed which classes are related. With 3 and 5 read but 3, 5 and 8
    // related now, nothing is known of 8, and reading single rows wouldn't do.
    if (ids != read_) return E_FAIL;

    for (const auto& [classID, featureClass] : classes) {
      com::String key;
      std::vector<int32_t> features;
      RETURN_IF_FAILED(featureClass->get_OIDFieldName(key.Out()));
      RETURN_IF_FAILED(UndoneNumbers(featureClass, key, &features));
      for (const int32_t id : features) {
        com::Ref<IHostFeature> feature;
        // A feature that can't be fetched or read after the undoing counts as gone, and its links
        // go with it.
        if (FAILED(featureClass->GetFeature(id, feature.Out())) || !feature ||
            FAILED(ReadFeature(feature, nullptr, &points)))
          OnFeatureClassDeleted(featureClass, id, nullptr);
      }
    }
    com::Ref<IEnumSurveyClass> pointClasses;
    RETURN_IF_FAILED(dataset_.containers().get_SurveyClasses(voskSurveySOSurveyPoint, pointClasses.Out()));
    for (com::Ref<ISurveyClass> each; pointClasses->Next(each.Out()) == S_OK && each;) {
      com::String field;
      std::vector<int32_t> changed;
      const auto pointClass = each.As<ISurveyClassInternal>();
      if (!pointClass) return E_FAIL;
      // Links know points by their unique ID, so the undone rows are asked for by that field and
      // not by their row number.
      RETURN_IF_FAILED(common::GetSurveyFieldName(each, voskDorovaVoverEFUniqueID, &field));
      RETURN_IF_FAILED(UndoneNumbers(pointClass->GetClassTable(), field, &changed));
      for (const int32_t point : changed) {
        // A point without links adds nothing to `points` and costs no search.
        for (VertexLink& link : links_.OfPoint(point)) {
          link.end.reset();  // it may be gone
          links_.Put(link);
          points.insert(point);
        }
      }
    }
    return LocatePoints(points, nullptr);
  });
}

// Replaces the links of one feature by those in its shape. Points whose position isn't known yet
// go to `newPoints`, and the caller has to pass these to LocatePoints. `area`, if given, collects
// the lines to redraw.
HRESULT LinkCache::ReadFeature(IHostFeature* feature, IHostInvalidArea* area, std::set<int32_t>* newPoints) {
  com::Ref<IHostFeatureClass> featureClass;
  int32_t classID = -1, featureID = -1;
  RETURN_IF_FAILED(ClassOf(feature, &featureClass, &classID));
  RETURN_IF_FAILED(feature->get_OID(&featureID));
  std::vector<VertexLink> vertices;
  com::Ref<IHostGeometry> shape;
  feature->get_ShapeCopy(shape.Out());
  // Fails before any old link is removed, so an unreadable shape leaves the cache as it was.
  RETURN_IF_FAILED(ReadLinks(shape, reference_, &vertices));

  std::map<VertexKey, VertexLink> before;
  for (const VertexLink& link : links_.OfFeature(classID, featureID)) {
    before[link.at] = link;
    links_.Remove(link.at);
  }
  for (VertexLink& link : vertices) {
    link.at.featureClass = classID;
    link.at.feature = featureID;
    const auto old = before.find(link.at);
    // The same vertex number isn't enough: the vertex may be linked to another point now, whose
    // position and visibility differ.
    const bool known = old != before.end() && old->second.point == link.point;
    // The feature's own old links are out by now, so this finds a link of another feature or one
    // put in by this loop. Its end serves as well, since the point is the same, and saves a
    // search.
    const VertexLink* const other = links_.FirstOfPoint(link.point);
    if (known) {
      link.end = old->second.end;
      link.visible = old->second.visible;
    } else if (other) {
      link.end = other->end;
      link.visible = other->visible;
    }
    if (!link.end) newPoints->insert(link.point);
    // An unchanged link isn't redrawn and leaves `before`. If vertex 2 moved, its new line is
    // added here, and its old one stays in `before` and is added after the loop.
    if (!known || old->second.vertex != link.vertex) Invalidate(link, area);
    if (known && old->second.vertex == link.vertex) before.erase(old);
    links_.Put(link);
  }
  for (const auto& [vertex, link] : before) Invalidate(link, area);  // moved or gone
  // Kept for HandOut, which names the class, and for OnSurveyPointDeleted, which fetches features
  // from it.
  if (!vertices.empty()) classes_[classID] = featureClass;
  return S_OK;
}

// Success doesn't imply a position: for an object without point geometry, or with an empty point,
// `position` stays unset. Callers have to check both.
HRESULT LinkCache::PositionOf(IUnknown* graphicsObject, std::optional<MapPosition>* position) const {
  const auto graphics = com::Query<IGraphicsObject>(graphicsObject);
  if (!graphics) return E_UNEXPECTED;
  com::Ref<IHostGeometry> shape;
  RETURN_IF_FAILED(graphics->get_GeometryCopy(shape.Out()));
  const auto point = shape.As<IHostPoint>();
  VARIANT_BOOL empty = VARIANT_TRUE;
  if (!point || FAILED(point->get_IsEmpty(&empty)) || empty) return S_OK;
  // Works on a copy of the geometry, so the stored point isn't projected.
  RETURN_IF_FAILED(point->Project(reference_));
  MapPosition found;
  RETURN_IF_FAILED(point->QueryCoords(&found.x, &found.y));
  *position = found;
  return S_OK;
}

HRESULT LinkCache::LocatePoints(const std::set<int32_t>& points, IHostInvalidArea* area) {
  // Without a map reference there is nothing to project to. The links stay without ends, and that
  // is no failure.
  if (points.empty() || !reference_) return S_OK;
  com::Ref<IIDSet> ids;
  RETURN_IF_FAILED(dataset_.CreateIDSet(ids.Out()));
  for (const int32_t id : points) RETURN_IF_FAILED(ids->AddID(id, nullptr));
  com::Ref<IEnumSurveyObject> found;
  RETURN_IF_FAILED(dataset_.containers().get_Points(ids, VARIANT_FALSE, found.Out()));
  return common::ForEachFound(found, [&](const com::Ref<ISurveyObject>& object) -> HRESULT {
    const auto point = object.As<ISurveyPoint>();
    int32_t uniqueID = -1;
    std::optional<MapPosition> position;
    if (!point || FAILED(point->get_UniqueID(&uniqueID))) return S_OK;
    const HRESULT placed = PositionOf(point, &position);
    // A failure that may pass is reported, so that the reading is repeated. Other failures only
    // skip this point, whose links stay as they are.
    if (common::MayBeReadLater(placed)) return placed;
    if (FAILED(placed) || !position) return S_OK;
    for (VertexLink& link : links_.OfPoint(uniqueID)) {
      link.end = position;
      // Finding the point also shows links again that UpdateLinkVisibility had hidden.
      link.visible = true;
      links_.Put(link);
      // After the end is set, so that the line to redraw reaches the point's present position.
      Invalidate(link, area);
    }
    return S_OK;
  });
}

HRESULT LinkCache::UpdateLinkCache(IHostFeature* Feature, IHostInvalidArea* InvalidArea) {
  if (!Feature) return E_INVALIDARG;
  // Without a reference a cache that InitCache has built still takes changes, since the watch
  // reports them through here.
  if (!reference_ && !complete_) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    std::set<int32_t> newPoints;
    RETURN_IF_FAILED(ReadFeature(Feature, InvalidArea, &newPoints));
    return LocatePoints(newPoints, InvalidArea);
  });
}

HRESULT LinkCache::UpdateCacheSpatialRef(IHostSpatialReference* SpatialReference) {
  if (!SpatialReference) return E_FAIL;
  const auto clone = com::Query<IHostClone>(SpatialReference);
  VARIANT_BOOL equal = VARIANT_FALSE;
  // If the comparison fails, `equal` stays false and the links are projected, which is right in
  // either case.
  if (reference_ && clone) clone->IsEqual(reference_.As<IHostClone>(), &equal);
  if (equal) return S_OK;
  if (!reference_) DisconnectCache();  // positions of no common reference
  return com::Guard([&]() -> HRESULT {
    // Projected as a copy and put back only when all has succeeded. A failure halfway leaves
    // links, reference and tolerance in the old system, never a mix.
    std::vector<VertexLink> links = links_.All();
    for (VertexLink& link : links) {
      RETURN_IF_FAILED(Project(reference_, SpatialReference, &link.vertex));
      if (link.end) RETURN_IF_FAILED(Project(reference_, SpatialReference, &*link.end));
    }
    double falseX = 0, falseY = 0, units = 1;
    RETURN_IF_FAILED(SpatialReference->GetFalseOriginAndUnits(&falseX, &falseY, &units));
    for (const VertexLink& link : links) links_.Put(link);
    reference_ = SpatialReference;
    // `units` is the number of grid steps in one map unit: with 1000 the tolerance is 20 / 1000 =
    // 0.02 map units.
    tolerance_ = kSnapSteps / units;
    return S_OK;
  });
}

// ---- asking

com::Ref<IHostPolyline> LinkCache::LineOf(const VertexLink& link) const {
  com::Ref<IHostPolyline> line;
  // Failures are thrown from here on, so callers that may get this far run inside com::Guard.
  com::ThrowIfFailed(com::CreateObject(CLSID_HostPolyline, &line));
  line->put_SpatialReference(reference_);
  const auto points = line.As<IHostPointCollection>();
  // A link without an end gives a line from the vertex to itself, which still marks the place to
  // redraw.
  for (const MapPosition& position : {link.vertex, link.end.value_or(link.vertex)}) {
    com::Ref<IHostPoint> point;
    com::ThrowIfFailed(com::CreateObject(CLSID_HostPoint, &point));
    com::ThrowIfFailed(point->PutCoords(position.x, position.y));
    com::ThrowIfFailed(points->AddPoint(point));
  }
  return line;
}

void LinkCache::Invalidate(const VertexLink& link, IHostInvalidArea* area) const {
  // Without an area no line is built, and nothing can throw.
  if (area) area->Add(LineOf(link));
}

HRESULT LinkCache::HandOut(const std::vector<VertexLink>& links, IEnumLinkInfo** out) const {
  return com::Guard([&]() -> HRESULT {
    std::vector<com::Ref<ILinkInfo>> infos;
    for (const VertexLink& link : links) {
      // The point's position isn't known, so there is no line to show. The enumerator may thus be
      // empty although `links` wasn't.
      if (!link.end) continue;
      const auto featureClass = classes_.find(link.at.featureClass);
      com::Ref<LinkInfo> info;
      RETURN_IF_FAILED(com::Create(
          &info,
          LinkValues{.featureClass = featureClass == classes_.end() ? nullptr : featureClass->second,
                     .featureID = link.at.feature,
                     .vertex = link.at.vertex,
                     .line = LineOf(link),
                     .visible = link.visible,
                     .state = link.Snapped(tolerance_) ? voskSurveySnappedVertex : voskSurveyLinkedVertex}));
      infos.push_back(info);
    }
    com::Ref<EnumLinkInfo> enumerator;
    RETURN_IF_FAILED(com::Create(&enumerator, std::move(infos)));
    return enumerator.CopyTo(out);
  });
}

HRESULT LinkCache::GetLinksByFeature(IHostFeature* Feature, IEnumLinkInfo** Links) {
  if (!Feature || !Links) return E_INVALIDARG;
  *Links = nullptr;
  com::Ref<IHostFeatureClass> featureClass;
  int32_t classID = -1, featureID = -1;
  RETURN_IF_FAILED(ClassOf(Feature, &featureClass, &classID));
  RETURN_IF_FAILED(Feature->get_OID(&featureID));
  // E_FAIL says that the cache knows nothing of this class; S_FALSE below says that it does and
  // the feature has no links.
  if (!classes_.contains(classID) && !read_.contains(classID)) return E_FAIL;
  const std::vector<VertexLink> links = links_.OfFeature(classID, featureID);
  return links.empty() ? S_FALSE : HandOut(links, Links);
}

HRESULT LinkCache::GetLinksBySurveyPoint(int32_t UniqueID, IEnumLinkInfo** Links) {
  if (!Links) return E_INVALIDARG;
  *Links = nullptr;
  // A failure isn't passed on: the links already known are still answered. This also builds a
  // cache that wasn't built yet.
  FollowOthers();
  const std::vector<VertexLink> links = links_.OfPoint(UniqueID);
  // Unlike the query by feature, no links is a failure here.
  return links.empty() ? E_FAIL : HandOut(links, Links);
}

HRESULT LinkCache::GetLinksByShape(IHostGeometry* Shape, IEnumLinkInfo** Links) {
  if (!Shape || !Links) return E_INVALIDARG;
  *Links = nullptr;
  // A cache filled only by PrepareCache isn't complete, and a query by shape doesn't make it read
  // everything.
  if (complete_) FollowOthers();
  com::Ref<IHostEnvelope> box;
  double left = 0, bottom = 0, right = 0, top = 0;
  RETURN_IF_FAILED(Shape->get_Envelope(box.Out()));
  RETURN_IF_FAILED(box->Project(reference_));
  RETURN_IF_FAILED(box->QueryCoords(&left, &bottom, &right, &top));
  std::vector<VertexLink> links = links_.All();
  // Compares the box around each link with that of the shape. For a box from 0 to 10, a link from
  // x = 12 to 15 is dropped, one from 8 to 15 stays. A slanting line may stay though only its box
  // touches. If none is left, the enumerator is empty and the call succeeds.
  std::erase_if(links, [&](const VertexLink& link) {
    const MapPosition end = link.end.value_or(link.vertex);
    return std::max(link.vertex.x, end.x) < left || std::min(link.vertex.x, end.x) > right ||
           std::max(link.vertex.y, end.y) < bottom || std::min(link.vertex.y, end.y) > top;
  });
  return HandOut(links, Links);
}

HRESULT LinkCache::get_IDSet(IIDSet** IDSet) {
  if (!IDSet) return E_POINTER;
  *IDSet = nullptr;
  if (complete_) FollowOthers();
  com::Ref<IIDSet> ids;
  RETURN_IF_FAILED(dataset_.CreateIDSet(ids.Out()));
  // Includes points that couldn't be located and whose links HandOut leaves out.
  for (const int32_t point : links_.Points()) RETURN_IF_FAILED(ids->AddID(point, nullptr));
  return ids.CopyTo(IDSet);
}

// ---- changes of points and features

HRESULT LinkCache::OnSurveyPointChanged(ISurveyObject* Point) {
  if (!Point) return E_INVALIDARG;
  const auto point = com::Query<ISurveyPoint>(Point);
  if (!point) return E_FAIL;
  int32_t uniqueID = -1;
  RETURN_IF_FAILED(point->get_UniqueID(&uniqueID));
  std::vector<VertexLink> links = links_.OfPoint(uniqueID);
  // Spares the projection for points without links.
  if (links.empty()) return S_OK;
  std::optional<MapPosition> position;
  RETURN_IF_FAILED(PositionOf(point, &position));
  // The point has no coordinates now, and its links keep the end they had.
  if (!position) return S_OK;
  for (VertexLink& link : links) {
    link.end = position;
    links_.Put(link);
  }
  return S_OK;
}

// Storing a feature may bring it back here through `UpdateLinkCache`, so each is unlinked in one go, after
// its links were forgotten. Which vertices those are, the feature tells: others may have changed it.
HRESULT LinkCache::OnSurveyPointDeleted(int32_t UniqueID) {
  // Others may have linked further features to the point; those have to be unlinked too.
  FollowOthers();
  return com::Guard([&]() -> HRESULT {
    // Still needed after the links are removed: it tells what to put back if a feature can't be
    // stored.
    const std::vector<VertexLink> links = links_.OfPoint(UniqueID);
    // A set, so that a feature is stored once: links at vertices 2 and 5 of one feature give a
    // single entry.
    std::set<std::pair<int32_t, int32_t>> features;
    for (const VertexLink& link : links) {
      features.insert({link.at.featureClass, link.at.feature});
      links_.Remove(link.at);
    }
    for (const auto& [classID, id] : features) {
      com::Ref<IHostFeature> feature;
      if (FAILED(classes_[classID]->GetFeature(id, feature.Out())) || !feature) continue;
      // While surveys are being deleted, the unlinking is only recorded and runs later with the
      // others; otherwise the feature is changed at once.
      const HRESULT result =
          dataset_.deferredUpdates().collecting()
              ? dataset_.deferredUpdates().RecordVertexUnlink(feature, UniqueID)
              : common::UnlinkVertices(dataset_.workspace(), feature, std::span(&UniqueID, 1));
      if (SUCCEEDED(result)) continue;
      for (const VertexLink& link : links) links_.Put(link);  // the point stays
      return result;
    }
    return S_OK;
  });
}

// The ID is that of a survey point, so all links of the point go, not a single one.
HRESULT LinkCache::DeleteLink(int32_t UniqueID) { return OnSurveyPointDeleted(UniqueID); }

HRESULT LinkCache::DeleteSurveyClassLinks(ISurvey* Survey) {
  if (!Survey) return E_INVALIDARG;
  com::Ref<ISurveyObjectFilter> filter;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  // Limits the search in each point class to the points of this survey.
  RETURN_IF_FAILED(filter->AddSurvey(Survey));
  com::Ref<IEnumSurveyClass> classes;
  RETURN_IF_FAILED(dataset_.containers().get_SurveyClasses(voskSurveySOSurveyPoint, classes.Out()));
  for (com::Ref<ISurveyClass> pointClass; classes->Next(pointClass.Out()) == S_OK && pointClass;) {
    com::Ref<IEnumSurveyObject> objects;
    // A class that can't be searched is passed over, as is the result of each DeleteLink below:
    // the remaining points still get their turn.
    if (FAILED(pointClass->Search(filter, VARIANT_FALSE, objects.Out()))) continue;
    for (com::Ref<ISurveyObject> object; objects->Next(object.Out()) == S_OK && object;) {
      const auto point = object.As<ISurveyPoint>();
      int32_t uniqueID = -1;
      if (point && SUCCEEDED(point->get_UniqueID(&uniqueID))) DeleteLink(uniqueID);
    }
  }
  return S_OK;
}

// A `FeatureID` below 0 means the whole class, as FeatureClassRelations::Remove uses it; otherwise
// only that feature's links go.
HRESULT LinkCache::OnFeatureClassDeleted(IHostFeatureClass* Class, int32_t FeatureID,
                                         IHostInvalidArea* InvalidArea) {
  if (!Class) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    int32_t classID = -1;
    RETURN_IF_FAILED(Class->get_ObjectClassID(&classID));
    Forget(classID, FeatureID, InvalidArea);
    return S_OK;
  });
}

void LinkCache::Forget(int32_t classID, int32_t featureID, IHostInvalidArea* area) {
  for (const VertexLink& link : links_.OfFeature(classID, featureID)) {
    Invalidate(link, area);
    links_.Remove(link.at);
  }
  // Other features of the class may still have links, so the class stays known. Only when all are
  // forgotten does it leave `classes_` and `read_`, and GetLinksByFeature then fails for it.
  if (featureID >= 0) return;
  classes_.erase(classID);
  read_.erase(classID);
}

HRESULT LinkCache::UpdateLinkVisibility(int32_t UniqueID, VARIANT_BOOL Visible) {
  // Applies to each link of the point and succeeds if there is none. Links read later from other
  // features take the flag over in ReadFeature.
  for (VertexLink& link : links_.OfPoint(UniqueID)) {
    link.visible = Visible != VARIANT_FALSE;
    links_.Put(link);
  }
  return S_OK;
}

}  // namespace fieldstore
