#include "fieldstore/survey.h"

HRESULT Survey::get_Metadata(IHostMetadataDocument** Document) { return E_NOTIMPL; }

HRESULT Survey::put_Metadata(IHostMetadataDocument* Document) { return E_NOTIMPL; }

HRESULT Survey::Synchronize(int32_t Action, int32_t Interval) { return E_NOTIMPL; }
