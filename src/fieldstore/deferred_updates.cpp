#include "fieldstore/deferred_updates.h"

#include "fieldstore/survey_dataset.h"

DeferredUpdates::DeferredUpdates(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}

// Nothing is collected: callers delete at once.

HRESULT DeferredUpdates::RecordRelationDeletion(int32_t, int32_t, int32_t) { return E_FAIL; }
HRESULT DeferredUpdates::RecordObjectDeletion(voskSurveyObjectType, int32_t, int32_t) { return E_FAIL; }
HRESULT DeferredUpdates::RecordRelationCondition(int32_t, BSTR) { return E_FAIL; }
HRESULT DeferredUpdates::RecordVertexUnlink(IHostFeature*, int32_t) { return E_FAIL; }

HRESULT DeferredUpdates::IsRelationDeletionRecorded(int32_t, int32_t, int32_t, VARIANT_BOOL* IsRecorded) {
  if (!IsRecorded) return E_POINTER;
  *IsRecorded = VARIANT_FALSE;
  return S_OK;
}

HRESULT DeferredUpdates::IsDeletingSurveys(VARIANT_BOOL* IsDeleting) {
  if (!IsDeleting) return E_POINTER;
  *IsDeleting = VARIANT_FALSE;
  return S_OK;
}

HRESULT DeferredUpdates::EndDeferredUpdates() { return E_NOTIMPL; }
HRESULT DeferredUpdates::BeginDeferredUpdates() { return E_NOTIMPL; }
