#include "fieldstore/classes/fieldstore_environment.h"

#include "com/text.h"

#include "fieldstore/relations/connectivity_rules.h"
#include "fieldstore/resource_ids.h"
#include "fieldstore/tables/system_tables.h"
#include "os/resources.h"

namespace fieldstore {

namespace {

// Fields are known up to `count`.
HRESULT Describe(const TableSpec& spec, int32_t field, int32_t count, BSTR* name, HostFieldType* type) {
  if (!name || !type) return E_POINTER;
  if (field < 0 || field >= count) return E_INVALIDARG;
  const FieldSpec& found = spec.fields[field];
  *type = found.type;
  return com::CopyText(found.name, name);
}

}  // namespace

int TypeTextID(voskSurveyObjectType type) {
  constexpr int texts[] = {IDS_SURVEY_POINT, IDS_SIMPLE_MEASUREMENT, IDS_COMPOSITE_MEASUREMENT,
                           IDS_COORDINATE, IDS_COMPUTATION};
  return texts[type];
}

HRESULT FieldstoreEnvironment::get_SurveyClassCategory(voskSurveyObjectType Type, BSTR* SurveyClassCategory) {
  if (!SurveyClassCategory) return E_POINTER;
  if (Type < voskSurveySOSurveyPoint || Type > voskSurveySOComputation) return E_INVALIDARG;
  return com::CopyText(os::Text(TypeTextID(Type)), SurveyClassCategory);
}

HRESULT FieldstoreEnvironment::RelFieldDesc(voskSurveyRelFieldID Field, BSTR* Name, HostFieldType* Type) {
  if (!Name || !Type) return E_POINTER;
  if (Field != voskSurveyRelFieldRole && Field != voskSurveyRelFieldActive) return E_INVALIDARG;
  return Describe(SystemTable(table::CO2SP),
                  Field == voskSurveyRelFieldRole ? RelationField::PartRole : RelationField::PartActive,
                  RelationField::SurveyID, Name, Type);
}

HRESULT FieldstoreEnvironment::SurveyClassFieldDesc(voskSurveyObjectType ObjectType, int32_t Field,
                                                    BSTR* Name, HostFieldType* Type) {
  constexpr int32_t counts[] = {voskDorovaVoverEFCount, voskSurveySimpleMeasurementSFCount,
                                voskSurveyCompositeMeasurementSFCount, voskSurveyCoordinateSFCount,
                                voskSurveyComputationSFCount};
  if (!Name || !Type) return E_POINTER;
  if (ObjectType < voskSurveySOSurveyPoint || ObjectType > voskSurveySOComputation) return E_INVALIDARG;
  return Describe(ObjectTable(ObjectType), Field, counts[ObjectType], Name, Type);
}

HRESULT FieldstoreEnvironment::SurveyFieldDesc(voskSurveySystemFieldID Field, BSTR* Name,
                                               HostFieldType* Type) {
  return Describe(SystemTable(table::Surveys), Field, voskSurveySFCount, Name, Type);
}

HRESULT FieldstoreEnvironment::SurveyFolderFieldDesc(voskSurveyFolderSystemFieldID Field, BSTR* Name,
                                                     HostFieldType* Type) {
  return Describe(SystemTable(table::SurveyFolders), Field, voskSurveyFolderSFCount, Name, Type);
}

HRESULT FieldstoreEnvironment::NativeConnectability(voskSurveyObjectType From, voskSurveyObjectType To,
                                                    int32_t* Value) {
  if (!Value) return E_POINTER;
  *Value = fieldstore::NativeConnectability(From, To);
  return S_OK;
}

HRESULT FieldstoreEnvironment::CreateNativeRoleDomain(voskSurveyObjectType From, voskSurveyObjectType To,
                                                      IRoleDomain** RoleDomain) {
  if (!RoleDomain) return E_POINTER;
  *RoleDomain = nullptr;
  com::Ref<IRoleDomain> domain;
  RETURN_IF_FAILED(com::Guard([&] { return fieldstore::CreateNativeRoleDomain(From, To, &domain); }));
  return domain.CopyTo(RoleDomain);
}

HRESULT FieldstoreEnvironment::CreateCheckedRoleDomainClone(ISurveyClass* From, ISurveyClass* To,
                                                            IRoleDomain* RoleDomain, IRoleDomain** Clone,
                                                            VARIANT_BOOL* Corrected) {
  if (!Clone || !Corrected) return E_POINTER;
  *Clone = nullptr;
  *Corrected = VARIANT_FALSE;
  com::Ref<IRoleDomain> checked;
  bool corrected = false;
  RETURN_IF_FAILED(com::Guard([&] { return CheckRoleDomain(From, To, RoleDomain, &checked, &corrected); }));
  *Corrected = corrected ? VARIANT_TRUE : VARIANT_FALSE;
  return checked.CopyTo(Clone);
}

HRESULT FieldstoreEnvironment::IsValidNativeRole(int32_t Role, voskSurveyObjectType From,
                                                 voskSurveyObjectType To, VARIANT_BOOL* IsValid) {
  if (!IsValid) return E_POINTER;
  *IsValid = fieldstore::IsValidNativeRole(Role, From, To) ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

}  // namespace fieldstore
