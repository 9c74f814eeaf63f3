#include "fieldstore/class_id_set_map.h"

void ClassIDSetMap::SetSource(ISurveyDataset* dataset, int32_t cacheSize) {}

HRESULT ClassIDSetMap::AddID(int32_t objectID, int32_t classID) { return E_NOTIMPL; }

HRESULT ClassIDSetMap::RemoveID(int32_t objectID, int32_t classID) { return E_NOTIMPL; }

void ClassIDSetMap::Clear() {}
