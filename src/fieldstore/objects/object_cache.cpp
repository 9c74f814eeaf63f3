/*
 * A map of counted references by object ID and class ID, which keeps objects alive until they are
 * dropped. `AddObject` makes room first and then inserts the object and, if asked, the loaded
 * parts of its relation lists. Releasing an object can lead back into the cache, so removed
 * entries are held until the map is whole again. `Find` checks an entry before it hands it out.
 */
#include "fieldstore/objects/object_cache.h"

#include <algorithm>

#include "com/answer.h"
#include "fieldstore/relations/relation_list.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

HRESULT ObjectCache::Init(SurveyDataset* dataset, int32_t cacheSize, int32_t releaseThreshold) {
  if (!dataset) return E_INVALIDARG;
  dataset_ = dataset;
  limits_.threshold = std::max(releaseThreshold, 0);
  // The size is raised to at least the threshold and at least 1: a size of 500 with a threshold of
  // 1200 becomes 1200 and 1200.
  limits_.size = std::max({cacheSize, limits_.threshold, 1});
  return S_OK;
}

void ObjectCache::Detach() {
  ReleaseCachedObjects();
  dataset_.Reset();
}

void ObjectCache::FinalRelease() {
  // The dataset holds a bare pointer to this cache, which must go before `Detach` gives up the
  // dataset. After an earlier `Detach` there is no dataset left to tell.
  if (dataset_) dataset_->objectCache().Clear();
  Detach();
}

HRESULT ObjectCache::Insert(ISurveyObject* object) {
  IDPair ids;
  RETURN_IF_FAILED(object->get_ID(&ids.first));
  if (ids.first < 0) return E_INVALIDARG;
  RETURN_IF_FAILED(object->get_SurveyClassID(&ids.second));
  // An entry that is there already stays, even if `object` is another instance for the same row.
  objects_.try_emplace(ids, object);
  return S_OK;
}

HRESULT ObjectCache::AddObject(ISurveyObject* object, int32_t lists) {
  return com::Guard([&]() -> HRESULT {
    const auto count = static_cast<int32_t>(objects_.size());
    if (count >= limits_.size) {
      // Ending objects may come back here, so they go when the map is in order again.
      std::map<IDPair, com::Ref<ISurveyObject>> dropped;
      // With 1800 and 1200, the call that finds 1800 objects drops 600 and keeps 1200.
      for (int32_t i = limits_.threshold; i < count; ++i) dropped.insert(objects_.extract(objects_.begin()));
    }
    RETURN_IF_FAILED(Insert(object));
    if (lists == 0) return S_OK;
    const com::Ref<ISurveyObjectInternal> internal = com::Query<ISurveyObjectInternal>(object);
    if (!internal) return E_UNEXPECTED;
    for (int32_t list = 0; list < kRelationLists; ++list) {
      if (!(lists & RelationListBit(list))) continue;
      RelationList* relations = nullptr;
      RETURN_IF_FAILED(internal->GetRelationList(list, &relations));
      if (!relations) return E_UNEXPECTED;
      // Parts go in without a look at the limit, so the map may grow beyond it until the next call
      // makes room.
      for (const com::Ref<ISurveyObject>& part : relations->LoadedParts()) RETURN_IF_FAILED(Insert(part));
    }
    return S_OK;
  });
}

void ObjectCache::Remove(int32_t objectID, int32_t classID) {
  // The extracted entry lives until the return, so its object ends only after the map has been
  // changed.
  const auto dropped = objects_.extract({objectID, classID});
}

com::Ref<ISurveyObject> ObjectCache::Find(int32_t objectID, int32_t classID) {
  const auto found = objects_.find({objectID, classID});
  if (found == objects_.end()) return {};
  com::Ref<ISurveyObject> object = found->second;
  // The object may have been deleted, or stand for another row since.
  int32_t id = -1;
  if (SUCCEEDED(object->get_ID(&id)) && id == objectID) return object;
  // `object` still holds a reference here, so the erase itself can't end the object.
  objects_.erase(found);
  return {};
}

HRESULT ObjectCache::get_CacheSize(int32_t* CacheSize) { return com::Answer(limits_.size, CacheSize); }

HRESULT ObjectCache::get_ReleaseThreshold(int32_t* ReleaseThreshold) {
  return com::Answer(limits_.threshold, ReleaseThreshold);
}

HRESULT ObjectCache::CacheObject(ISurveyObject* Object) {
  return Object ? AddObject(Object, 0) : E_INVALIDARG;
}

HRESULT ObjectCache::CacheObjects(IEnumSurveyObject* Objects) {
  if (!Objects) return E_INVALIDARG;
  RETURN_IF_FAILED(Objects->Reset());
  for (com::Ref<ISurveyObject> object; Objects->Next(object.Out()) == S_OK && object;) {
    RETURN_IF_FAILED(AddObject(object, 0));
  }
  return S_OK;
}

HRESULT ObjectCache::ReleaseCachedObjects() {
  // The map is empty before the old entries are released.
  std::exchange(objects_, {});
  return S_OK;
}

HRESULT ObjectCache::SetCacheParms(int32_t CacheSize, int32_t ReleaseThreshold) {
  if (CacheSize < 1 || ReleaseThreshold < 0 || ReleaseThreshold > CacheSize) return E_INVALIDARG;
  // Nothing is dropped here; the new limits take effect with the next object added.
  limits_ = {CacheSize, ReleaseThreshold};
  return S_OK;
}

HRESULT ObjectCache::SaveSettings() {
  return com::Guard([&] { saved_.push_back(limits_); });
}

HRESULT ObjectCache::RestoreSettings() {
  // Settings come back in reverse order of saving. Without a saved one the present limits stay,
  // and that is no error.
  if (saved_.empty()) return S_OK;
  limits_ = saved_.back();
  saved_.pop_back();
  return S_OK;
}

}  // namespace fieldstore
