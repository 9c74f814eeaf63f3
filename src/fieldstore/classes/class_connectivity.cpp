// Which other classes' objects may be related to those of a class, and its fields. The dataset keeps both:
// relations in SDB_SCConn, units in SDB_FieldSpecs.
#include "fieldstore/classes/survey_class.h"
#include "fieldstore/relations/connectivity_rules.h"

namespace fieldstore {

// 1: objects of this class own those of the type, -1: they are owned by them.
HRESULT SurveyClass::DirectionTo(voskSurveyObjectType type, int32_t* direction) const {
  *direction = NativeConnectability(ObjectType(), type);
  return *direction ? S_OK : E_INVALIDARG;
}

HRESULT SurveyClass::FindOther(ISurveyClass* other, int32_t* direction, int32_t* otherID) const {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  if (!other) return E_INVALIDARG;
  voskSurveyObjectType type;
  com::Ref<ISurveyDataset> itsDataset;
  RETURN_IF_FAILED(other->get_SurveyDataset(itsDataset.Out()));
  if (itsDataset.get() != dataset_.get()) return E_INVALIDARG;
  RETURN_IF_FAILED(other->get_SurveyObjectType(&type));
  RETURN_IF_FAILED(other->get_ID(otherID));
  return DirectionTo(type, direction);
}

HRESULT SurveyClass::get_ClassRels(voskSurveyObjectType Type, IEnumSurveyClassRel** ClassRels) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  if (!ClassRels) return E_POINTER;
  int32_t direction = 0;
  RETURN_IF_FAILED(DirectionTo(Type, &direction));
  return dataset_->internal().SurveyClassRelations(direction, id_, Type, ClassRels);
}

HRESULT SurveyClass::get_RoleDomain(ISurveyClass* Class, IRoleDomain** RoleDomain) {
  int32_t direction = 0, otherID = 0;
  if (id_ >= 0 && !RoleDomain) return E_POINTER;
  RETURN_IF_FAILED(FindOther(Class, &direction, &otherID));
  return dataset_->internal().GetRoleDomain(direction, id_, otherID, RoleDomain);
}

HRESULT SurveyClass::put_RoleDomain(ISurveyClass* Class, IRoleDomain* RoleDomain) {
  int32_t direction = 0, otherID = 0;
  com::Ref<IRoleDomain> checked;
  RETURN_IF_FAILED(FindOther(Class, &direction, &otherID));
  RETURN_IF_FAILED(CheckRoles(Class, RoleDomain, &checked));
  return dataset_->internal().PutRoleDomain(direction, id_, otherID, checked);
}

HRESULT SurveyClass::Add(ISurveyClass* Class, IRoleDomain* RoleDomain) {
  int32_t direction = 0, otherID = 0;
  com::Ref<IRoleDomain> checked;
  RETURN_IF_FAILED(FindOther(Class, &direction, &otherID));
  RETURN_IF_FAILED(AgreeToConnect(Class));
  RETURN_IF_FAILED(CheckRoles(Class, RoleDomain, &checked));
  return dataset_->internal().AddClassRelation(direction, id_, otherID, checked);
}

HRESULT SurveyClass::Remove(ISurveyClass* Class) {
  int32_t direction = 0, otherID = 0;
  RETURN_IF_FAILED(FindOther(Class, &direction, &otherID));
  return dataset_->internal().RemoveClassRelation(direction, id_, otherID);
}

HRESULT SurveyClass::IsRelatedClass(ISurveyClass* Class, VARIANT_BOOL* IsRelated) {
  int32_t direction = 0, otherID = 0;
  RETURN_IF_FAILED(FindOther(Class, &direction, &otherID));
  return dataset_->internal().IsRelated(direction, id_, otherID, IsRelated);
}

namespace {

// Whether the extension of `a` takes relations with objects of `b`. Without an opinion it does.
HRESULT Agrees(ISurveyClass* a, ISurveyClass* b) {
  const auto internal = com::Query<ISurveyClassInternal>(a);
  com::Ref<ISurveyClassConnectivityDescription> description;
  if (!internal) return E_INVALIDARG;
  internal->QueryExtension(ISurveyClassConnectivityDescription::iid, description.OutVoid());
  if (!description) return S_OK;
  com::Ref<IHostIdentifier> ownObject, otherObject, otherExtension;
  VARIANT_BOOL connectable = VARIANT_FALSE;
  RETURN_IF_FAILED(a->get_ObjectClsid(ownObject.Out()));
  RETURN_IF_FAILED(b->get_ObjectClsid(otherObject.Out()));
  RETURN_IF_FAILED(b->get_ExtensionClsid(otherExtension.Out()));
  RETURN_IF_FAILED(description->IsConnectable(ownObject, otherObject, otherExtension, &connectable));
  return connectable ? S_OK : E_INVALIDARG;
}

}  // namespace

HRESULT SurveyClass::AgreeToConnect(ISurveyClass* other) {
  RETURN_IF_FAILED(Agrees(self_, other));
  return Agrees(other, self_);
}

// Roles that the rules don't allow are left out; a domain of nothing else is refused.
HRESULT SurveyClass::CheckRoles(ISurveyClass* other, IRoleDomain* requested, com::Ref<IRoleDomain>* checked) {
  bool corrected = false;
  int32_t left = 0;
  RETURN_IF_FAILED(com::Guard([&] { return CheckRoleDomain(self_, other, requested, checked, &corrected); }));
  if (corrected) RETURN_IF_FAILED((*checked)->get_CodeCount(&left));
  return corrected && left == 0 ? E_INVALIDARG : S_OK;
}

// ---- fields

HRESULT SurveyClass::get_Fields(IHostFields** Fields) { return schema_.get_Fields(Fields); }
HRESULT SurveyClass::get_Indexes(IHostIndexes** Indexes) { return schema_.get_Indexes(Indexes); }
HRESULT SurveyClass::get_SystemFields(IHostFields** SystemFields) {
  return schema_.get_SystemFields(SystemFields);
}
HRESULT SurveyClass::GetUnitbase(int32_t Index, IUnitbase** Unitbase, IHostIdentifier** Category) {
  return schema_.GetUnitbase(Index, Unitbase, Category);
}
HRESULT SurveyClass::SetUnitbase(int32_t Index, IUnitbase* Unitbase, IHostIdentifier* Category) {
  return schema_.SetUnitbase(Index, Unitbase, Category);
}
HRESULT SurveyClass::FindField(BSTR Name, int32_t* Index) { return schema_.FindField(Name, Index); }
HRESULT SurveyClass::FindFieldByAliasName(BSTR AliasName, int32_t* Index) {
  return schema_.FindFieldByAliasName(AliasName, Index);
}
HRESULT SurveyClass::FindSystemField(int32_t Field, int32_t* Index) {
  return schema_.FindSystemField(Field, Index);
}
HRESULT SurveyClass::AddField(IHostField* Field, int32_t* Index) { return schema_.AddField(Field, Index); }
HRESULT SurveyClass::AddIndex(IHostIndex* Index) { return schema_.AddIndex(Index); }
HRESULT SurveyClass::DeleteIndex(IHostIndex* Index) { return schema_.DeleteIndex(Index); }

int32_t SurveyClass::GetUserFieldIndex(int32_t SchemaField) {
  return schema_.TableFieldOfUserField(SchemaField);
}
int32_t SurveyClass::GetSystemFieldIndex(int32_t Field) { return schema_.TableFieldOfSystemField(Field); }

}  // namespace fieldstore
