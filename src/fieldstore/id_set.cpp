/*
 * Each call that returns an HRESULT answers E_NOTIMPL, whatever its arguments, and that includes
 * Init. Out parameters keep what the caller put there, so they mean nothing after a call. No state
 * is read or written here: the calls need no order, and FinalRelease has nothing to give back.
 */
#include "fieldstore/id_set.h"

HRESULT IDSet::Init(ISurveyDatasetInternal* dataset) { return E_NOTIMPL; }

void IDSet::FinalRelease() {}

HRESULT IDSet::put_CacheSize(int32_t CacheSize) { return E_NOTIMPL; }

HRESULT IDSet::get_CacheSize(int32_t* CacheSize) { return E_NOTIMPL; }

HRESULT IDSet::get_QueryString(int32_t MaxStringSize, BSTR* QueryString) { return E_NOTIMPL; }

HRESULT IDSet::get_IDs(IHostEnumIDs** IDs) { return E_NOTIMPL; }

HRESULT IDSet::get_Count(int32_t* Count) { return E_NOTIMPL; }

HRESULT IDSet::AddID(int32_t ID, VARIANT_BOOL* Success) { return E_NOTIMPL; }

HRESULT IDSet::RemoveID(int32_t ID) { return E_NOTIMPL; }

HRESULT IDSet::AddOIDsByFilter(ISurveyClass* Class, ISurveyObjectFilter* Filter) { return E_NOTIMPL; }

HRESULT IDSet::AddSystemTableIDs(int32_t Table, int32_t Field, BSTR Where) { return E_NOTIMPL; }

HRESULT IDSet::ReportUsage(IDSetEntry* Entry) { return E_NOTIMPL; }

HRESULT IDSet::BuildQueryString(int32_t Size, int32_t MaxIDs, BSTR* Text, int32_t* Chunk) {
  return E_NOTIMPL;
}

HRESULT IDSet::Shutdown() { return E_NOTIMPL; }
