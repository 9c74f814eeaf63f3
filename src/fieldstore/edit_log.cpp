#include "fieldstore/edit_log.h"
#include "fieldstore/survey_dataset.h"

EditLog::EditLog(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}

void EditLog::Record(voskSurveyObjectType type, int32_t objectID, int32_t classID) {}

HRESULT EditLog::StartEditing(VARIANT_BOOL WithUndoRedo) { return E_NOTIMPL; }

HRESULT EditLog::StopEditing(VARIANT_BOOL Save) { return E_NOTIMPL; }

HRESULT EditLog::StartOperation() { return E_NOTIMPL; }

HRESULT EditLog::StopOperation() { return E_NOTIMPL; }

HRESULT EditLog::AbortOperation() { return E_NOTIMPL; }

HRESULT EditLog::UndoOperation() { return E_NOTIMPL; }

HRESULT EditLog::RedoOperation() { return E_NOTIMPL; }

HRESULT EditLog::IsBeingEdited(VARIANT_BOOL* IsBeingEdited) { return E_NOTIMPL; }
