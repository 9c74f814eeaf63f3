/*
 * Keeps no object: the methods that return an HRESULT answer E_NOTIMPL and leave their out
 * parameters unwritten, Find yields an empty reference, and Detach, FinalRelease and Remove do
 * nothing. A caller gets no object from here, so it has to treat an empty Find as the normal
 * answer and E_NOTIMPL as expected.
 */
#include "fieldstore/object_cache.h"

HRESULT ObjectCache::Init(SurveyDataset* dataset, int32_t cacheSize, int32_t releaseThreshold) {
  return E_NOTIMPL;
}

void ObjectCache::Detach() {}

void ObjectCache::FinalRelease() {}

HRESULT ObjectCache::AddObject(ISurveyObject* object, int32_t lists) { return E_NOTIMPL; }

void ObjectCache::Remove(int32_t objectID, int32_t classID) {}

com::Ref<ISurveyObject> ObjectCache::Find(int32_t objectID, int32_t classID) { return {}; }

HRESULT ObjectCache::get_CacheSize(int32_t* CacheSize) { return E_NOTIMPL; }

HRESULT ObjectCache::get_ReleaseThreshold(int32_t* ReleaseThreshold) { return E_NOTIMPL; }

HRESULT ObjectCache::CacheObject(ISurveyObject* Object) { return E_NOTIMPL; }

HRESULT ObjectCache::CacheObjects(IEnumSurveyObject* Objects) { return E_NOTIMPL; }

HRESULT ObjectCache::ReleaseCachedObjects() { return E_NOTIMPL; }

HRESULT ObjectCache::SetCacheParms(int32_t CacheSize, int32_t ReleaseThreshold) { return E_NOTIMPL; }

HRESULT ObjectCache::SaveSettings() { return E_NOTIMPL; }

HRESULT ObjectCache::RestoreSettings() { return E_NOTIMPL; }
