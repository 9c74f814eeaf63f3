#include "fieldstore/dataset_internal.h"
#include "fieldstore/survey_dataset.h"

DatasetInternal::DatasetInternal(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}

void DatasetInternal::RememberStored(int32_t classID, int32_t objectID, ISurveyObjectInternal* object) {}

void DatasetInternal::ForgetStored(int32_t classID, int32_t objectID, ISurveyObjectInternal* object) {}

com::Ref<ISurveyObjectInternal> DatasetInternal::FindStored(int32_t classID, int32_t objectID) { return {}; }

IHostTable* DatasetInternal::GetSystemTable(int32_t Table) { return nullptr; }

IHostTable* DatasetInternal::GetClassTable(int32_t ClassID) { return nullptr; }

HRESULT DatasetInternal::RenameClassTable(int32_t ClassID, voskSurveyObjectType Type, BSTR NewName,
                                          IHostTable* Table) {
  return E_NOTIMPL;
}

int32_t DatasetInternal::NextUniqueID() { return -1; }

int32_t DatasetInternal::NextTimeTag() { return -1; }

IHostRowBuffer* DatasetInternal::GetPointIDRowBuffer() { return nullptr; }

int32_t DatasetInternal::GetID() { return -1; }

IHostWorkspace* DatasetInternal::GetWorkspace() { return nullptr; }

HRESULT DatasetInternal::GetDatabaseName(BSTR* DatabaseName) { return E_NOTIMPL; }

HRESULT DatasetInternal::GetOwner(BSTR* Owner) { return E_NOTIMPL; }

HRESULT DatasetInternal::GetName(BSTR* Name) { return E_NOTIMPL; }

HRESULT DatasetInternal::GetSystemTableName(int32_t Table, BSTR* Name) { return E_NOTIMPL; }

HRESULT DatasetInternal::IsInEditOperation() { return E_NOTIMPL; }

HRESULT DatasetInternal::BeginEditOperation(VARIANT_BOOL* Started) { return E_NOTIMPL; }

HRESULT DatasetInternal::EndEditOperation(VARIANT_BOOL Started) { return E_NOTIMPL; }

HRESULT DatasetInternal::AbortEditOperation(VARIANT_BOOL Started) { return E_NOTIMPL; }

HRESULT DatasetInternal::GetClassObjectType(int32_t ClassID, voskSurveyObjectType* Type) { return E_NOTIMPL; }

HRESULT DatasetInternal::ObjectAdded(voskSurveyObjectType Type, ISurveyObject* Object, int32_t Lists) {
  return E_NOTIMPL;
}

HRESULT DatasetInternal::ObjectChanged(voskSurveyObjectType Type, ISurveyObject* Object, int32_t Lists) {
  return E_NOTIMPL;
}

HRESULT DatasetInternal::ObjectRemoved(voskSurveyObjectType Type, ISurveyObject* Object) { return E_NOTIMPL; }

HRESULT DatasetInternal::ObjectRemovedByID(voskSurveyObjectType Type, int32_t ObjectID, int32_t ClassID) {
  return E_NOTIMPL;
}

HRESULT DatasetInternal::GetRelated(ISurveyObject* Object, int32_t List, IEnumRelRows** Rows) {
  return E_NOTIMPL;
}

HRESULT DatasetInternal::GetRelatedByRelation(voskSurveyObjectType Type, IEnumIDPair* Sources, int32_t List,
                                              IRelRowsList** Rows) {
  return E_NOTIMPL;
}

HRESULT DatasetInternal::GetObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** Object) {
  return E_NOTIMPL;
}

HRESULT DatasetInternal::FindCachedObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** Object) {
  return E_NOTIMPL;
}

HRESULT DatasetInternal::FetchObjects(IEnumIDPair* IDs, IEnumSurveyObjectEdit* Receiver) { return E_NOTIMPL; }

HRESULT DatasetInternal::SurveyClassRelations(int32_t Direction, int32_t ClassID, voskSurveyObjectType Type,
                                              IEnumSurveyClassRel** Rels) {
  return E_NOTIMPL;
}

HRESULT DatasetInternal::GetRoleDomain(int32_t Direction, int32_t ClassA, int32_t ClassB,
                                       IRoleDomain** RoleDomain) {
  return E_NOTIMPL;
}

HRESULT DatasetInternal::PutRoleDomain(int32_t Direction, int32_t ClassA, int32_t ClassB,
                                       IRoleDomain* RoleDomain) {
  return E_NOTIMPL;
}

HRESULT DatasetInternal::AddClassRelation(int32_t Direction, int32_t ClassA, int32_t ClassB,
                                          IRoleDomain* RoleDomain) {
  return E_NOTIMPL;
}

HRESULT DatasetInternal::RemoveClassRelation(int32_t Direction, int32_t ClassA, int32_t ClassB) {
  return E_NOTIMPL;
}

HRESULT DatasetInternal::IsRelated(int32_t Direction, int32_t ClassA, int32_t ClassB,
                                   VARIANT_BOOL* IsRelated) {
  return E_NOTIMPL;
}

HRESULT DatasetInternal::GetScalarRefID(IUnitbase* Unitbase, int32_t* ID) { return E_NOTIMPL; }

HRESULT DatasetInternal::GetScalarRef(int32_t ID, IUnitbase** Unitbase) { return E_NOTIMPL; }

HRESULT DatasetInternal::AllSurveysFree(VARIANT_BOOL* Free) { return E_NOTIMPL; }

HRESULT DatasetInternal::GetMaxQueryLength(int32_t* Length) { return E_NOTIMPL; }

HRESULT DatasetInternal::GetMaxInListIDs(int32_t* Count) { return E_NOTIMPL; }

HRESULT DatasetInternal::GetProcessValue(int32_t* Value) { return E_NOTIMPL; }

HRESULT DatasetInternal::RegisterIDSet(IDSet* Set, int32_t* Handle) { return E_NOTIMPL; }

HRESULT DatasetInternal::UnregisterIDSet(int32_t Handle) { return E_NOTIMPL; }

HRESULT DatasetInternal::FreeIDSetMemory(int32_t* IDs, VARIANT_BOOL UseLastCount) { return E_NOTIMPL; }

HRESULT DatasetInternal::FindIDSetEntry(int32_t Handle, IDSetEntry** Entry) { return E_NOTIMPL; }
