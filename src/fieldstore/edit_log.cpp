#include "fieldstore/edit_log.h"

#include "fieldstore/object_cache.h"
#include "fieldstore/survey_dataset.h"

EditLog::EditLog(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}

void EditLog::ReleaseObjects() {
  if (com::Ref<ObjectCache> cache = dataset_.objectCache().get()) cache->ReleaseCachedObjects();
}

void EditLog::ReadAgain() {
  dataset_.graph().Clear();
  dataset_.registries().LoadAll();
  ReleaseObjects();
}

HRESULT EditLog::StartEditing(VARIANT_BOOL WithUndoRedo) {
  ReleaseObjects();
  editing_ = true;
  return S_OK;
}

HRESULT EditLog::StopEditing(VARIANT_BOOL Save) {
  if (Save) {
    ReleaseObjects();
  } else {
    ReadAgain();
  }
  dataset_.internal().ClearUniqueIDs();
  dataset_.internal().ClearTimeTags();
  editing_ = false;
  return S_OK;
}

HRESULT EditLog::StartOperation() { return S_OK; }
HRESULT EditLog::StopOperation() { return S_OK; }

HRESULT EditLog::AbortOperation() {
  ReadAgain();
  return S_OK;
}

HRESULT EditLog::UndoOperation() {
  ReadAgain();
  return S_OK;
}

HRESULT EditLog::RedoOperation() {
  ReadAgain();
  return S_OK;
}

HRESULT EditLog::IsBeingEdited(VARIANT_BOOL* IsBeingEdited) {
  if (dataset_.id() < 0) return E_SDB_OBJECTDELETED;
  if (!IsBeingEdited) return E_POINTER;
  *IsBeingEdited = editing_ ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}
