#include "common/packages/package_model.h"

#include "com/answer.h"
#include "com/module.h"
#include "common/categories.h"
#include "common/identifiers.h"
#include "common/packages/class_definition.h"

namespace common {

HRESULT PackageModelMembers::get_Name(BSTR* Name) { return GetText(spec_.name, Name); }
HRESULT PackageModelMembers::get_Description(BSTR* Description) {
  return GetText(spec_.description, Description);
}

HRESULT PackageModelMembers::get_ID(IHostIdentifier** ID) {
  if (!ID) return E_POINTER;
  com::Ref<IHostIdentifier> id;
  RETURN_IF_FAILED(CreateUID(spec_.id, &id));
  return id.CopyTo(ID);
}

HRESULT PackageModelMembers::get_ParentModelCount(int32_t* ParentModelCount) {
  return com::Answer(spec_.parents.size(), ParentModelCount);
}

// A parent whose package isn't there fails.
HRESULT PackageModelMembers::GetParentModelInfo(int32_t Index, IHostIdentifier** ID,
                                                voskSurveyModelDependencyType* Type) {
  if (Index < 0 || Index >= std::ssize(spec_.parents)) return E_INVALIDARG;
  if (!ID || !Type) return E_POINTER;
  *ID = nullptr;
  com::Ref<ISurveyModel> parent;
  RETURN_IF_FAILED(com::CreateObject(spec_.parents[Index], &parent));
  RETURN_IF_FAILED(parent->get_ID(ID));
  *Type = voskSurveyModelMandatory;
  return S_OK;
}

HRESULT PackageModelMembers::get_SurveyClassDefCount(int32_t* SurveyClassDefCount) {
  if (!SurveyClassDefCount) return E_POINTER;
  *SurveyClassDefCount = static_cast<int32_t>(spec_.classes.size());
  CategoryEnumerator others(spec_.moreClasses);
  com::Ref<ISurveyClassDef> definition;
  while (others.Next(&definition)) ++*SurveyClassDefCount;
  return S_OK;
}

HRESULT PackageModelMembers::get_SurveyClassDef(int32_t Index, ISurveyClassDef** SurveyClassDef) {
  if (!SurveyClassDef) return E_POINTER;
  *SurveyClassDef = nullptr;
  if (Index < 0) return E_INVALIDARG;
  if (Index < std::ssize(spec_.classes)) {
    com::Ref<ClassDefinition> definition;
    RETURN_IF_FAILED(com::Create(&definition, spec_.classes[Index], spec_.id));
    return definition.CopyTo(SurveyClassDef);
  }
  CategoryEnumerator others(spec_.moreClasses);
  com::Ref<ISurveyClassDef> definition;
  for (auto left = Index - std::ssize(spec_.classes); left >= 0; --left) {
    if (!others.Next(&definition)) return E_INVALIDARG;
  }
  return definition.CopyTo(SurveyClassDef);
}

HRESULT PackageModelMembers::get_SurveyExtensionCount(int32_t* SurveyExtensionCount) {
  return com::Answer(spec_.extensions.size(), SurveyExtensionCount);
}

// The same object each time.
HRESULT PackageModelMembers::get_SurveyExtensionClsid(int32_t Index, IHostIdentifier** SurveyExtensionClsid) {
  if (!SurveyExtensionClsid) return E_POINTER;
  *SurveyExtensionClsid = nullptr;
  if (Index < 0 || Index >= std::ssize(spec_.extensions)) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostIdentifier>& kept = extensions_[Index];
    if (!kept) RETURN_IF_FAILED(CreateUID(spec_.extensions[Index], &kept));
    return kept.CopyTo(SurveyExtensionClsid);
  });
}

HRESULT PackageModelMembers::get_SurveyFields(IHostFields** SurveyFields) {
  if (!SurveyFields) return E_POINTER;
  *SurveyFields = nullptr;
  com::Ref<IHostFields> fields;
  if (!spec_.surveyFields.empty()) RETURN_IF_FAILED(CreateFields(spec_.surveyFields, &fields));
  return fields.CopyTo(SurveyFields);
}

// None has a unit.
HRESULT PackageModelMembers::GetSurveyFieldSR(int32_t Index, IUnitbase** Unitbase,
                                              IHostIdentifier** Category) {
  if (!Unitbase || !Category) return E_POINTER;
  *Unitbase = nullptr;
  *Category = nullptr;
  return Index == 0 || !spec_.surveyFields.empty() ? S_OK : E_INVALIDARG;
}

}  // namespace common
