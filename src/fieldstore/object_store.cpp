#include "fieldstore/object_store.h"

HRESULT DirectInsertCursorSource::FinalConstruct(ISurveyDatasetInternal* dataset) { return E_NOTIMPL; }

HRESULT DirectInsertCursorSource::SystemTableCursor(int32_t Table, IHostInsertCursor** Cursor) {
  return E_NOTIMPL;
}

HRESULT DirectInsertCursorSource::ClassTableCursor(int32_t ClassID, IHostInsertCursor** Cursor) {
  return E_NOTIMPL;
}

HRESULT SurveyObjectStore::FinalConstruct(ISurveyDataset* dataset, bool buffering) { return E_NOTIMPL; }

void SurveyObjectStore::FinalRelease() {}

HRESULT SurveyObjectStore::get_SurveyDataset(ISurveyDataset** SurveyDataset) { return E_NOTIMPL; }

HRESULT SurveyObjectStore::Store(ISurveyObject* Object) { return E_NOTIMPL; }

HRESULT SurveyObjectStore::Flush() { return E_NOTIMPL; }

HRESULT SurveyObjectStore::SystemTableCursor(int32_t Table, IHostInsertCursor** Cursor) { return E_NOTIMPL; }

HRESULT SurveyObjectStore::ClassTableCursor(int32_t ClassID, IHostInsertCursor** Cursor) { return E_NOTIMPL; }
