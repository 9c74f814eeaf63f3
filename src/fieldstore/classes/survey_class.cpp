// A class's life, simple properties and events. Binding to a stored class: survey_class_binding.cpp; other
// classes and fields: class_connectivity.cpp; its objects: class_objects.cpp; as a dataset of the host:
// class_dataset.cpp.
#include "fieldstore/classes/survey_class.h"

#include "com/answer.h"
#include "common/identifiers.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

// Runs the life of a class object, answers its simple properties, lends out system tables and
// passes events to listeners. FinalConstruct makes the helper before any binding can hand it to an
// extension; FinalRelease takes the parts down and removes a bound object from the dataset's
// registry. The getters answer from members that binding fills in, and an `id_` below 0 means that
// the object stands for no class. GetSystemTable and ReleaseSystemTable belong together, as the
// exclusive schema lock is held between them.
SurveyClass::SurveyClass(IUnknown* object) : Face(object), self_(static_cast<ISurveyClass*>(object)) {}

HRESULT SurveyClass::FinalConstruct() { return com::Create(&helper_, self_.get()); }

void SurveyClass::FinalRelease() {
  // The extension got the helper in `Init`, so it is shut down while the helper is still attached.
  if (extension_) extension_->Shutdown();
  if (helper_) helper_->Detach();
  // `dataset_` alone doesn't prove a binding: OpenFromRow sets it before the steps that can fail.
  // After Detach `id_` is -1, so nothing is forgotten twice.
  if (dataset_ && id_ >= 0) dataset_->registries().Forget(table::SurveyClasses, id_, self_);
}

// ---- properties

HRESULT SurveyClass::get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType) {
  if (!SurveyObjectType) return E_POINTER;
  *SurveyObjectType = ObjectType();
  return S_OK;
}

HRESULT SurveyClass::get_GeometryDef(IHostGeometryDef** GeometryDef) {
  // `id_` is also -1 while the extension's `Init` runs, so a call from there gets this error too.
  return id_ < 0 ? E_SDB_OBJECTDELETED : geometryDef_.CopyTo(GeometryDef);
}

HRESULT SurveyClass::get_SurveyDataset(ISurveyDataset** SurveyDataset) {
  return dataset_.CopyTo(SurveyDataset);
}

HRESULT SurveyClass::get_Extension(ISurveyClassExtension** Extension) { return extension_.CopyTo(Extension); }

HRESULT SurveyClass::get_ID(int32_t* ID) { return com::Answer(id_, ID); }

namespace {

HRESULT HandOut(const GUID& guid, IHostIdentifier** out) {
  com::Ref<IHostIdentifier> identifier;
  // `*out` is cleared before anything can fail, so a caller never finds an old pointer there after
  // an error.
  if (!out) return E_POINTER;
  *out = nullptr;
  RETURN_IF_FAILED(common::CreateUID(guid, &identifier));
  return identifier.CopyTo(out);
}

}  // namespace

HRESULT SurveyClass::get_ExtensionClsid(IHostIdentifier** ExtensionClsid) {
  return HandOut(extensionClsid_, ExtensionClsid);
}
// For a bound class that names no object class this is the type's default, although its row holds
// GUID_NULL.
HRESULT SurveyClass::get_ObjectClsid(IHostIdentifier** ObjectClsid) {
  return HandOut(objectClsid_, ObjectClsid);
}
HRESULT SurveyClass::get_ModelID(IHostIdentifier** ModelID) { return HandOut(modelID_, ModelID); }

HRESULT SurveyClass::QueryExtension(const GUID& Iid, void** Object) {
  if (!Object) return E_POINTER;
  *Object = nullptr;
  // Without an extension the answer is S_OK and a null `*Object`, so callers have to test the
  // pointer as well as the result.
  return extension_ ? extension_->QueryInterface(Iid, Object) : S_OK;
}

// ---- tables

HRESULT SurveyClass::GetSystemTable(int32_t Table, com::Ref<IHostTable>* hostTable) {
  if (!dataset_) return E_UNEXPECTED;
  *hostTable = dataset_->internal().GetSystemTable(Table);
  const com::Ref<IHostSchemaLock> lock = hostTable->As<IHostSchemaLock>();
  if (!lock) return E_UNEXPECTED;
  // Success codes other than S_OK count as failure too. `*hostTable` may be set even then, but
  // only S_OK means that the lock is held.
  return lock->ChangeSchemaLock(hostSchemaLockExclusive) == S_OK ? S_OK : E_FAIL;
}

HRESULT SurveyClass::ReleaseSystemTable(IHostTable* hostTable) {
  const auto lock = com::Query<IHostSchemaLock>(hostTable);
  // Steps down to the shared lock and leaves the caller's reference to the table alone.
  return lock ? lock->ChangeSchemaLock(hostSchemaLockShared) : E_UNEXPECTED;
}

// ---- events

HRESULT SurveyClass::FireOnCreate(ISurveyObject* Object) {
  // S_OK says only that the event was passed on; it tells nothing about how the listeners fared.
  Fire(&ISurveyClassEvents::OnCreate, Object);
  return S_OK;
}

HRESULT SurveyClass::FireOnChange(ISurveyObject* Object) {
  Fire(&ISurveyClassEvents::OnChange, Object);
  return S_OK;
}

HRESULT SurveyClass::FireOnDelete(ISurveyObject* Object) {
  Fire(&ISurveyClassEvents::OnDelete, Object);
  return S_OK;
}

HRESULT SurveyClass::FireOnCreateRel(int32_t SurveyID, voskSurveyObjectType PartType, int32_t OwnerObjectID,
                                     int32_t OwnerClassID, int32_t PartObjectID, int32_t PartClassID,
                                     int32_t Role, VARIANT_BOOL Active) {
  // Relation events go out through IRelEvents, the second event interface, so a listener can
  // follow them without those of objects.
  Fire(&IRelEvents::OnCreateRel, SurveyID, PartType, OwnerObjectID, OwnerClassID, PartObjectID, PartClassID,
       Role, Active);
  return S_OK;
}

HRESULT SurveyClass::FireOnDeleteRel(int32_t SurveyID, voskSurveyObjectType PartType, int32_t OwnerObjectID,
                                     int32_t OwnerClassID, int32_t PartObjectID, int32_t PartClassID,
                                     int32_t Role) {
  Fire(&IRelEvents::OnDeleteRel, SurveyID, PartType, OwnerObjectID, OwnerClassID, PartObjectID, PartClassID,
       Role);
  return S_OK;
}

HRESULT SurveyClass::FireOnChangeRel(int32_t SurveyID, voskSurveyObjectType PartType, int32_t OwnerObjectID,
                                     int32_t OwnerClassID, int32_t OldObjectID, int32_t OldClassID,
                                     int32_t OldRole, int32_t NewObjectID, int32_t NewClassID,
                                     int32_t NewRole, VARIANT_BOOL NewActive) {
  Fire(&IRelEvents::OnChangeRel, SurveyID, PartType, OwnerObjectID, OwnerClassID, OldObjectID, OldClassID,
       OldRole, NewObjectID, NewClassID, NewRole, NewActive);
  return S_OK;
}

}  // namespace fieldstore
