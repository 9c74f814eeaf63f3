/*
 * Behaves as a cache without links. The queries set their out pointer to null and return S_OK; the
 * notifications and the commands that build or change the cache return S_OK and do nothing. No
 * call depends on an earlier one.
 */
#include "fieldstore/link_cache.h"
#include "fieldstore/survey_dataset.h"

LinkCache::LinkCache(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}

// There are no links yet, and the cache says so.

HRESULT LinkCache::get_LinkedSurveyDataset(IHostFeatureClass* Class, ISurveyDataset** LinkedSurveyDataset) {
  // Only a missing out pointer is an error; `Class` isn't looked at.
  if (!LinkedSurveyDataset) return E_POINTER;
  *LinkedSurveyDataset = nullptr;
  return S_OK;
}

HRESULT LinkCache::InitCache() { return S_OK; }

HRESULT LinkCache::DisconnectCache() { return S_OK; }

HRESULT LinkCache::PrepareCache(IHostFeatureClass* Class, IHostSpatialFilter* Filter) { return S_OK; }

HRESULT LinkCache::RebuildCache(IHostEnvelope* Extent) { return S_OK; }

HRESULT LinkCache::GetLinksByFeature(IHostFeature* Feature, IEnumLinkInfo** Links) {
  // S_OK comes with a null enumerator here, so a caller has to test the pointer before it calls
  // Next.
  if (!Links) return E_POINTER;
  *Links = nullptr;
  return S_OK;
}

HRESULT LinkCache::GetLinksBySurveyPoint(int32_t UniqueID, IEnumLinkInfo** Links) {
  if (!Links) return E_POINTER;
  *Links = nullptr;
  return S_OK;
}

HRESULT LinkCache::GetLinksByShape(IHostGeometry* Shape, IEnumLinkInfo** Links) {
  if (!Links) return E_POINTER;
  *Links = nullptr;
  return S_OK;
}

HRESULT LinkCache::OnSurveyPointDeleted(int32_t UniqueID) { return S_OK; }

HRESULT LinkCache::OnSurveyPointChanged(ISurveyObject* Point) { return S_OK; }

HRESULT LinkCache::OnFeatureClassDeleted(IHostFeatureClass* Class, int32_t FeatureID,
                                         IHostInvalidArea* InvalidArea) {
  return S_OK;
}

HRESULT LinkCache::get_IDSet(IIDSet** IDSet) {
  // Null rather than an empty set: success alone doesn't mean there is a set to use.
  if (!IDSet) return E_POINTER;
  *IDSet = nullptr;
  return S_OK;
}

HRESULT LinkCache::UpdateLinkVisibility(int32_t UniqueID, VARIANT_BOOL Visible) { return S_OK; }

HRESULT LinkCache::UpdateLinkCache(IHostFeature* Feature, IHostInvalidArea* InvalidArea) { return S_OK; }

HRESULT LinkCache::UpdateCacheSpatialRef(IHostSpatialReference* SpatialReference) { return S_OK; }

HRESULT LinkCache::DeleteSurveyClassLinks(ISurvey* Survey) { return S_OK; }

HRESULT LinkCache::DeleteLink(int32_t UniqueID) { return S_OK; }
