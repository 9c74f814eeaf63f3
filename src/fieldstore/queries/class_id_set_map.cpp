/*
 * Sorts object IDs into one ID set per class, made when its first ID arrives. SetSource has to
 * come before that, as new sets take dataset and cache size from it; existing sets keep theirs.
 */
#include "fieldstore/queries/class_id_set_map.h"

namespace fieldstore {

void ClassIDSetMap::SetSource(ISurveyDataset* dataset, int32_t cacheSize) {
  dataset_ = dataset;
  cacheSize_ = cacheSize;
}

HRESULT ClassIDSetMap::AddID(int32_t objectID, int32_t classID) {
  return com::Guard([&]() -> HRESULT {
    com::Ref<IDSet>& set = sets_[classID];
    if (!set) {
      const HRESULT created = NewSet(&set);
      if (FAILED(created)) {
        // Otherwise a later AddID would find the entry and use a set that is missing or half set
        // up.
        sets_.erase(classID);
        return created;
      }
    }
    return set->AddID(objectID, nullptr);
  });
}

HRESULT ClassIDSetMap::NewSet(com::Ref<IDSet>* set) const {
  const com::Ref<ISurveyDatasetInternal> internal = dataset_.As<ISurveyDatasetInternal>();
  if (!internal) return E_UNEXPECTED;
  RETURN_IF_FAILED(com::Create(set));
  RETURN_IF_FAILED((*set)->Init(internal));
  return cacheSize_ >= 0 ? (*set)->put_CacheSize(cacheSize_) : S_OK;
}

HRESULT ClassIDSetMap::RemoveID(int32_t objectID, int32_t classID) {
  IDSet* const set = Find(classID);
  return set ? set->RemoveID(objectID) : S_OK;
}

void ClassIDSetMap::Clear() { sets_.clear(); }

}  // namespace fieldstore
