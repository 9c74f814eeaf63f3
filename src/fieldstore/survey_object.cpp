#include "fieldstore/survey_object.h"

SurveyObjectBase::SurveyObjectBase(IUnknown* object) : Face(object) {}

HRESULT SurveyObjectBase::get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::get_GeometryDef(IHostGeometryDef** GeometryDef) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::get_SurveyClass(ISurveyClass** SurveyClass) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::get_Survey(ISurvey** Survey) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::get_SurveyReferences(IEnumSurvey** SurveyReferences) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::put_Value(int32_t Index, VARIANT Value) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::get_Value(int32_t Index, VARIANT* Value) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::get_ID(int32_t* ID) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::get_SurveyClassID(int32_t* SurveyClassID) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::get_SurveyID(int32_t* SurveyID) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::get_LatestModified(int32_t* LatestModified) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::Store() { return E_NOTIMPL; }

HRESULT SurveyObjectBase::Delete() { return E_NOTIMPL; }

HRESULT SurveyObjectBase::IsNew(VARIANT_BOOL* IsNew) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::IsDeleted(VARIANT_BOOL* IsDeleted) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::IsDirty(VARIANT_BOOL* IsDirty) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::IsReferenced(ISurvey* Survey, VARIANT_BOOL* IsReferenced) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::IsLocked(VARIANT_BOOL* IsLocked) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::get_Rels(voskSurveyObjectType Type, int32_t Role, IEnumRel** Rels) {
  return E_NOTIMPL;
}

HRESULT SurveyObjectBase::get_RelsData(voskSurveyObjectType Type, int32_t Role, IEnumRelData** RelsData) {
  return E_NOTIMPL;
}

HRESULT SurveyObjectBase::get_RelObjects(voskSurveyObjectType Type, int32_t Role,
                                         IEnumSurveyObject** RelObjects) {
  return E_NOTIMPL;
}

HRESULT SurveyObjectBase::get_RelObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** RelObject) {
  return E_NOTIMPL;
}

HRESULT SurveyObjectBase::InitExisting(ISurveyDataset* Dataset, ISurveyClass* Class, IHostTable* ClassTable,
                                       IHostRow* Row) {
  return E_NOTIMPL;
}

HRESULT SurveyObjectBase::Recycle() { return E_NOTIMPL; }

HRESULT SurveyObjectBase::AttachStoreCursors(IInsertCursorSource* Source) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::GetObjectID(int32_t* ID) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::GetSurveyID(int32_t* SurveyID) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::GetObjectType(voskSurveyObjectType* Type) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::GetObjectClass(IHostObjectClass** Class) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::GetRawValue(int32_t TableField, VARIANT* Value) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::GetRelationList(int32_t List, RelationList** Relations) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::DumpValues(BSTR* Text) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::get_ObjectName(BSTR* ObjectName) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::get_OriginalValue(int32_t Index, VARIANT* OriginalValue) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::IsValueDirty(int32_t Index, VARIANT_BOOL* IsDirty) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::ResetValue(int32_t Index) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::InsertRow(IInsertCursorSource* source, int32_t* id) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::AfterInsert() { return E_NOTIMPL; }

HRESULT SurveyObjectBase::UpdateRow(IInsertCursorSource* source) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::AfterUpdate() { return E_NOTIMPL; }

HRESULT SurveyObjectBase::DeleteRows() { return E_NOTIMPL; }

HRESULT SurveyObjectBase::AfterDelete() { return E_NOTIMPL; }

HRESULT SurveyObjectBase::InitNew(ISurveyDataset* dataset, ISurveyClass* surveyClass, int32_t surveyID,
                                  IHostTable* hostTable) {
  return E_NOTIMPL;
}

void SurveyObjectBase::MarkNew() {}

HRESULT SurveyObjectBase::EnsureRow() { return E_NOTIMPL; }

HRESULT SurveyObjectBase::InsertObjectRow(IInsertCursorSource* source, int32_t* id) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::UpdateObjectRow(IInsertCursorSource* source, bool force) { return E_NOTIMPL; }

HRESULT SurveyObjectBase::DeleteObjectRow() { return E_NOTIMPL; }

void SurveyObjectBase::FinalRelease() {}
