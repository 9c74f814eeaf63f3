#include "fieldstore/survey.h"

HRESULT Survey::get_LockState(voskSurveyLockState* LockState) { return E_NOTIMPL; }

HRESULT Survey::RefreshLockState() { return E_NOTIMPL; }

HRESULT Survey::get_LockedBy(BSTR* LockedBy) { return E_NOTIMPL; }

HRESULT Survey::get_Date(VARIANT* Date) { return E_NOTIMPL; }

HRESULT Survey::put_Comment(BSTR Comment) { return E_NOTIMPL; }

HRESULT Survey::get_Comment(BSTR* Comment) { return E_NOTIMPL; }

HRESULT Survey::Lock() { return E_NOTIMPL; }

HRESULT Survey::Unlock() { return E_NOTIMPL; }

HRESULT Survey::StartEditingLock() { return E_NOTIMPL; }

HRESULT Survey::StopEditingLock() { return E_NOTIMPL; }

HRESULT Survey::ValidateEditLock(VARIANT_BOOL* Corrected) { return E_NOTIMPL; }
