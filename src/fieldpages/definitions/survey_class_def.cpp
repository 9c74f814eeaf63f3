#include "fieldpages/definitions/survey_class_def.h"

#include "common/identifiers.h"
#include "idl/host_clone.h"

namespace fieldpages {

HRESULT SurveyClassDef::put_RelCount(int32_t Count) {
  if (Count < 0) return E_INVALIDARG;
  return com::Guard([&] { relations_.resize(static_cast<std::size_t>(Count)); });
}

HRESULT SurveyClassDef::GetRel(int32_t Index, ISurveyClassDef** Destination, IRoleDomain** RoleDomain) {
  if (!Destination || !RoleDomain) return E_POINTER;
  if (!HasRelation(Index)) return E_INVALIDARG;
  const Relation& relation = relations_[Index];
  relation.destination.CopyTo(Destination);
  return relation.roles.CopyTo(RoleDomain);
}

HRESULT SurveyClassDef::SetRel(int32_t Index, ISurveyClassDef* Destination, IRoleDomain* RoleDomain) {
  if (!HasRelation(Index)) return E_INVALIDARG;
  relations_[Index] = {Destination, RoleDomain};
  return S_OK;
}

// ---- copying a package's definition

namespace {

// A copy of its own, the null class where the other has none.
HRESULT CopyIdentifier(ISurveyClassDef* other, HRESULT (ISurveyClassDef::*get)(IHostIdentifier**),
                       com::Ref<IHostIdentifier>* copy) {
  com::Ref<IHostIdentifier> original;
  RETURN_IF_FAILED((other->*get)(original.Out()));
  return common::CreateUID(common::GuidFromUID(original), copy);
}

}  // namespace

HRESULT SurveyClassDef::Assign(ISurveyClassDef* Other) {
  if (!Other) return E_INVALIDARG;
  RETURN_IF_FAILED(Other->get_Name(name_.Out()));
  RETURN_IF_FAILED(Other->get_AliasName(alias_.Out()));
  RETURN_IF_FAILED(Other->get_SurveyObjectType(&type_));
  RETURN_IF_FAILED(CopyIdentifier(Other, &ISurveyClassDef::get_ExtensionClsid, &extension_));
  RETURN_IF_FAILED(CopyIdentifier(Other, &ISurveyClassDef::get_ObjectClsid, &object_));
  RETURN_IF_FAILED(CopyIdentifier(Other, &ISurveyClassDef::get_ModelID, &model_));
  RETURN_IF_FAILED(AssignFields(Other));
  int32_t count = 0;
  RETURN_IF_FAILED(Other->get_RelCount(&count));
  RETURN_IF_FAILED(put_RelCount(count));
  for (Relation& relation : relations_) {
    const auto index = static_cast<int32_t>(&relation - relations_.data());
    RETURN_IF_FAILED(Other->GetRel(index, relation.destination.Out(), relation.roles.Out()));
  }
  RETURN_IF_FAILED(Other->get_IndexCount(&count));
  RETURN_IF_FAILED(indexes_.Resize(count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostIndex> index;
    RETURN_IF_FAILED(Other->get_Index(i, index.Out()));
    RETURN_IF_FAILED(indexes_.Set(i, index));
  }
  RETURN_IF_FAILED(Other->get_GeometryDef(shape_.Out()));
  return Other->get_ConfigKeyword(keyword_.Out());
}

// Fields are copied, since a table keeps those that it is made of.
HRESULT SurveyClassDef::AssignFields(ISurveyClassDef* other) {
  int32_t count = 0;
  RETURN_IF_FAILED(other->get_FieldCount(&count));
  RETURN_IF_FAILED(fields_.Resize(count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostField> field;
    com::Ref<IHostClone> copy;
    RETURN_IF_FAILED(other->get_Field(i, field.Out()));
    const auto original = field.As<IHostClone>();
    if (!original) return E_UNEXPECTED;
    RETURN_IF_FAILED(original->Clone(copy.Out()));
    RETURN_IF_FAILED(fields_.Set(i, copy.As<IHostField>()));
    RETURN_IF_FAILED(AssignUnit(i, other));
  }
  return S_OK;
}

HRESULT SurveyClassDef::AssignUnit(int32_t index, ISurveyClassDef* other) {
  com::Ref<IUnitbase> unit;
  com::Ref<IHostIdentifier> category;
  com::Ref<IUnitbaseEdit> copy;
  other->GetFieldSR(index, unit.Out(), category.Out());
  if (unit) {
    RETURN_IF_FAILED(com::CreateObject(CLSID_Unitbase, &copy));
    RETURN_IF_FAILED(copy->Assign(unit));
  }
  return fields_.SetUnit(index, copy, category);
}

}  // namespace fieldpages
