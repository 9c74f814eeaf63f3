/*
 * Both methods answer E_NOTIMPL and leave their arguments untouched.
 */
#include "fieldstore/row_ex.h"

HRESULT RowEx::SetBoundObject(ISurveyObjectInternal* Object) { return E_NOTIMPL; }

HRESULT RowEx::GetBoundObject(ISurveyObjectInternal** Object) { return E_NOTIMPL; }
