/*
 * Answers the calls made on a survey class with fixed values; only the constructor passes anything
 * on. The HRESULT methods return E_NOTIMPL and leave their outputs as they were. The methods with
 * a plain return type have no error code to give, so they answer -1 or a null pointer, and their
 * callers must test for these values instead of using FAILED. No method here calls another or
 * changes a member, so no order of calls is needed between them.
 */
#include "fieldstore/survey_class.h"

// The object goes straight to the Face base, which is built before the members of this class. Code
// added to the body can therefore count on the base being ready.
SurveyClass::SurveyClass(IUnknown* object) : Face(object) {}

HRESULT SurveyClass::GetName(BSTR* Name) { return E_NOTIMPL; }

HRESULT SurveyClass::GetFullName(IHostName** FullName) { return E_NOTIMPL; }

HRESULT SurveyClass::GetBrowseName(BSTR* BrowseName) { return E_NOTIMPL; }

HRESULT SurveyClass::SetBrowseName(BSTR BrowseName) { return E_NOTIMPL; }

HRESULT SurveyClass::GetDatasetType(HostDatasetType* Type) { return E_NOTIMPL; }

HRESULT SurveyClass::GetCategory(BSTR* Category) { return E_NOTIMPL; }

HRESULT SurveyClass::GetSubsets(IHostEnumDataset** Subsets) { return E_NOTIMPL; }

HRESULT SurveyClass::GetWorkspace(IHostWorkspace** Workspace) { return E_NOTIMPL; }

HRESULT SurveyClass::GetPropertySet(IHostPropertySet** PropertySet) { return E_NOTIMPL; }

HRESULT SurveyClass::CanCopy(VARIANT_BOOL* CanCopy) { return E_NOTIMPL; }

HRESULT SurveyClass::Copy(BSTR CopyName, IHostWorkspace* CopyWorkspace, IHostDataset** Dataset) {
  return E_NOTIMPL;
}

HRESULT SurveyClass::CanDelete(VARIANT_BOOL* CanDelete) { return E_NOTIMPL; }

HRESULT SurveyClass::Delete() { return E_NOTIMPL; }

HRESULT SurveyClass::CanRename(VARIANT_BOOL* CanRename) { return E_NOTIMPL; }

HRESULT SurveyClass::Rename(BSTR Name) { return E_NOTIMPL; }

HRESULT SurveyClass::get_AliasName(BSTR* AliasName) { return E_NOTIMPL; }

HRESULT SurveyClass::get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType) { return E_NOTIMPL; }

HRESULT SurveyClass::get_GeometryDef(IHostGeometryDef** GeometryDef) { return E_NOTIMPL; }

HRESULT SurveyClass::get_SurveyDataset(ISurveyDataset** SurveyDataset) { return E_NOTIMPL; }

HRESULT SurveyClass::get_Extension(ISurveyClassExtension** Extension) { return E_NOTIMPL; }

HRESULT SurveyClass::get_ID(int32_t* ID) { return E_NOTIMPL; }

HRESULT SurveyClass::get_ExtensionClsid(IHostIdentifier** ExtensionClsid) { return E_NOTIMPL; }

HRESULT SurveyClass::get_ObjectClsid(IHostIdentifier** ObjectClsid) { return E_NOTIMPL; }

HRESULT SurveyClass::get_ModelID(IHostIdentifier** ModelID) { return E_NOTIMPL; }

// A failure leaves the object pointer unwritten, so it can't be told from the pointer alone
// whether an object was found; the HRESULT decides.
HRESULT SurveyClass::GetSurveyObject(int32_t ID, ISurveyObject** Object) { return E_NOTIMPL; }

// Recycling is a VARIANT_BOOL, where true is -1 and not 1. Pass VARIANT_TRUE or VARIANT_FALSE,
// since a comparison with VARIANT_TRUE fails for a plain 1.
HRESULT SurveyClass::Search(ISurveyObjectFilter* Filter, VARIANT_BOOL Recycling,
                            IEnumSurveyObject** Objects) {
  return E_NOTIMPL;
}

HRESULT SurveyClass::JoinSearch(ISurveyObjectJoinFilter* Filter, IEnumSurveyObjectPair** Pairs) {
  return E_NOTIMPL;
}

// The count isn't set to 0 on failure. A caller that skips the result check goes on with whatever
// number its variable held before.
HRESULT SurveyClass::ObjectCount(ISurveyObjectFilter* Filter, int32_t* Count) { return E_NOTIMPL; }

HRESULT SurveyClass::OpenFromRow(ISurveyDataset* Dataset, IHostRow* ClassRow, IHostTable* ClassTable) {
  return E_NOTIMPL;
}

// Five of the parameters are BSTRs and three are GUIDs passed by value, so the compiler accepts
// two of them in swapped order. Check the position of each argument against this list when a call
// is changed.
HRESULT SurveyClass::CreateNew(ISurveyDataset* Dataset, BSTR Name, BSTR TablePrefix, IHostFields* Fields,
                               GUID ObjectClsid, GUID ExtensionClsid, IHostSpatialReference* SpatialReference,
                               IHostWorkspace* Workspace, BSTR DatabaseName, BSTR Owner,
                               IHostGeometryDef* GeometryDef, BSTR ConfigKeyword, GUID ModelID,
                               VARIANT_BOOL Versioned) {
  return E_NOTIMPL;
}

HRESULT SurveyClass::DeleteClassTable() { return E_NOTIMPL; }

HRESULT SurveyClass::SubmitRow(IHostRow* Row) { return E_NOTIMPL; }

HRESULT SurveyClass::SetRegisteredAsVersioned(VARIANT_BOOL Registered) { return E_NOTIMPL; }

HRESULT SurveyClass::GetTableVersionState(VARIANT_BOOL* HasVersionedEdits) { return E_NOTIMPL; }

// The answer is a number, not a bool. Since -1 isn't zero, a bare `if (HasGeometry())` takes the
// branch for yes; compare with a definite value instead.
int32_t SurveyClass::HasGeometry() { return -1; }

HRESULT SurveyClass::Detach() { return E_NOTIMPL; }

HRESULT SurveyClass::GetObjectForRow(IHostRow* Row, ISurveyObject** Object) { return E_NOTIMPL; }

// Returns a raw pointer, which is null here, so a caller has to test it before the first use. No
// reference is added for the caller to release.
IHostTable* SurveyClass::GetClassTable() { return nullptr; }

// -1 can't be an index, so it must be tested for before the value is used to reach a field. Turned
// into an unsigned 32-bit number it would become 4294967295.
int32_t SurveyClass::GetUserFieldIndex(int32_t SchemaField) { return -1; }

int32_t SurveyClass::GetSystemFieldIndex(int32_t Field) { return -1; }

// The void** must match the type that the interface ID names, which the compiler can't check.
// Unlike COM's QueryInterface, which sets its output to null on failure, this leaves the pointer
// untouched, so start it at null.
HRESULT SurveyClass::QueryExtension(const GUID& Iid, void** Object) { return E_NOTIMPL; }

// The answer comes in two parts: the HRESULT tells whether the check was made, and only then does
// IsUnique tell its outcome. A failure isn't a duplicate key.
HRESULT SurveyClass::IsKeyUnique(ISurveyObject* Object, VARIANT_BOOL* IsUnique) { return E_NOTIMPL; }

HRESULT SurveyClass::SetSkipKeyCheck(VARIANT_BOOL Skip) { return E_NOTIMPL; }

// As with HasGeometry, -1 counts as true in a plain condition, so callers need an explicit
// comparison.
int32_t SurveyClass::IsKeyField(int32_t SchemaField) { return -1; }

HRESULT SurveyClass::FireOnCreate(ISurveyObject* Object) { return E_NOTIMPL; }

HRESULT SurveyClass::FireOnChange(ISurveyObject* Object) { return E_NOTIMPL; }

HRESULT SurveyClass::FireOnDelete(ISurveyObject* Object) { return E_NOTIMPL; }

// Six of the eight arguments are int32_t, and object IDs stand before class IDs in both pairs:
// owner object, owner class, part object, part class. A swapped pair compiles without a word.
HRESULT SurveyClass::FireOnCreateRel(int32_t SurveyID, voskSurveyObjectType PartType, int32_t OwnerObjectID,
                                     int32_t OwnerClassID, int32_t PartObjectID, int32_t PartClassID,
                                     int32_t Role, VARIANT_BOOL Active) {
  return E_NOTIMPL;
}

HRESULT SurveyClass::FireOnDeleteRel(int32_t SurveyID, voskSurveyObjectType PartType, int32_t OwnerObjectID,
                                     int32_t OwnerClassID, int32_t PartObjectID, int32_t PartClassID,
                                     int32_t Role) {
  return E_NOTIMPL;
}

// The owner comes first, then the old object, class and role, then the new three in the same
// order. NewActive belongs to the new side only; there is no old counterpart.
HRESULT SurveyClass::FireOnChangeRel(int32_t SurveyID, voskSurveyObjectType PartType, int32_t OwnerObjectID,
                                     int32_t OwnerClassID, int32_t OldObjectID, int32_t OldClassID,
                                     int32_t OldRole, int32_t NewObjectID, int32_t NewClassID,
                                     int32_t NewRole, VARIANT_BOOL NewActive) {
  return E_NOTIMPL;
}

HRESULT SurveyClass::get_ClassRels(voskSurveyObjectType Type, IEnumSurveyClassRel** ClassRels) {
  return E_NOTIMPL;
}

HRESULT SurveyClass::get_RoleDomain(ISurveyClass* Class, IRoleDomain** RoleDomain) { return E_NOTIMPL; }

HRESULT SurveyClass::put_RoleDomain(ISurveyClass* Class, IRoleDomain* RoleDomain) { return E_NOTIMPL; }

// Takes the class and its role domain together, while Remove needs the class alone.
HRESULT SurveyClass::Add(ISurveyClass* Class, IRoleDomain* RoleDomain) { return E_NOTIMPL; }

HRESULT SurveyClass::Remove(ISurveyClass* Class) { return E_NOTIMPL; }

HRESULT SurveyClass::IsRelatedClass(ISurveyClass* Class, VARIANT_BOOL* IsRelated) { return E_NOTIMPL; }

HRESULT SurveyClass::get_Fields(IHostFields** Fields) { return E_NOTIMPL; }

HRESULT SurveyClass::get_Indexes(IHostIndexes** Indexes) { return E_NOTIMPL; }

HRESULT SurveyClass::get_SystemFields(IHostFields** SystemFields) { return E_NOTIMPL; }

HRESULT SurveyClass::GetUnitbase(int32_t Index, IUnitbase** Unitbase, IHostIdentifier** Category) {
  return E_NOTIMPL;
}

HRESULT SurveyClass::SetUnitbase(int32_t Index, IUnitbase* Unitbase, IHostIdentifier* Category) {
  return E_NOTIMPL;
}

HRESULT SurveyClass::FindField(BSTR Name, int32_t* Index) { return E_NOTIMPL; }

HRESULT SurveyClass::FindFieldByAliasName(BSTR AliasName, int32_t* Index) { return E_NOTIMPL; }

// The field is looked up by number here, where FindField and FindFieldByAliasName take a BSTR. The
// index goes out through the pointer, not as the return value.
HRESULT SurveyClass::FindSystemField(int32_t Field, int32_t* Index) { return E_NOTIMPL; }

HRESULT SurveyClass::AddField(IHostField* Field, int32_t* Index) { return E_NOTIMPL; }

HRESULT SurveyClass::AddIndex(IHostIndex* Index) { return E_NOTIMPL; }

HRESULT SurveyClass::DeleteIndex(IHostIndex* Index) { return E_NOTIMPL; }

HRESULT SurveyClass::AlterAliasName(BSTR AliasName) { return E_NOTIMPL; }

HRESULT SurveyClass::get_Metadata(IHostMetadataDocument** Document) { return E_NOTIMPL; }

HRESULT SurveyClass::put_Metadata(IHostMetadataDocument* Document) { return E_NOTIMPL; }

HRESULT SurveyClass::Synchronize(int32_t Action, int32_t Interval) { return E_NOTIMPL; }

// This can report failure through its HRESULT; FinalRelease is void and has no way to do so.
HRESULT SurveyClass::FinalConstruct() { return E_NOTIMPL; }

void SurveyClass::FinalRelease() {}

// The table goes out through a com::Ref, not a bare pointer, and the caller's Ref keeps what it
// held when the call fails. ReleaseSystemTable takes the bare pointer.
HRESULT SurveyClass::GetSystemTable(int32_t Table, com::Ref<IHostTable>* hostTable) { return E_NOTIMPL; }

HRESULT SurveyClass::ReleaseSystemTable(IHostTable* hostTable) { return E_NOTIMPL; }
