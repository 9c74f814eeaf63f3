// Makes the host's and the survey database's objects from a package's tables.
#pragma once

#include <vector>

#include "com/object.h"
#include "common/packages/class_specs.h"

struct IUnitbaseEnvironment;

namespace common {

// New objects at each call.
HRESULT CreateDomain(const DomainSpec& spec, com::Ref<IHostDomainKind>* domain);
HRESULT CreateFields(std::span<const FieldSpec> specs, com::Ref<IHostFields>* fields);

// ---- what class extensions answer

HRESULT GetRequiredFields(const ClassSpec& spec, IHostFields** RequiredFields);
HRESULT GetSupportedRoles(const ClassSpec& spec, IHostIdentifier* OtherObjectClsid,
                          IHostIdentifier* OtherExtensionClsid, IRoleDomain** SupportedRoles);
// Creates an object of the other class only where its type decides. Without a class id: false.
HRESULT GetIsConnectable(const ClassSpec& spec, IHostIdentifier* OtherObjectClsid,
                         IHostIdentifier* OtherExtensionClsid, VARIANT_BOOL* IsConnectable);
HRESULT GetText(int text, BSTR* out);

// A class as the model describes it to whoever creates a dataset.
class ClassDefinition final : public com::Object<ClassDefinition, ISurveyClassDef> {
 public:
  HRESULT FinalConstruct(const ClassSpec* spec, const CLSID& model);
  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_AliasName(BSTR* AliasName) override { return get_Name(AliasName); }
  HRESULT get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType) override;
  HRESULT get_ExtensionClsid(IHostIdentifier** ExtensionClsid) override;
  HRESULT get_ObjectClsid(IHostIdentifier** ObjectClsid) override;
  HRESULT get_ModelID(IHostIdentifier** ModelID) override;
  HRESULT get_FieldCount(int32_t* FieldCount) override;
  HRESULT get_Field(int32_t Index, IHostField** Field) override;
  HRESULT get_Fields(IHostFields** Fields) override;
  HRESULT get_RelCount(int32_t* RelCount) override;
  HRESULT GetFieldSR(int32_t Index, IUnitbase** Unitbase, IHostIdentifier** Category) override;
  HRESULT GetRel(int32_t, ISurveyClassDef**, IRoleDomain**) override { return E_INVALIDARG; }
  HRESULT get_IndexCount(int32_t* IndexCount) override;
  HRESULT get_Index(int32_t Position, IHostIndex** Index) override;
  HRESULT get_GeometryDef(IHostGeometryDef** GeometryDef) override;
  HRESULT get_ConfigKeyword(BSTR* ConfigKeyword) override;

 private:
  const ClassSpec* spec_ = nullptr;
  CLSID model_;
  com::Ref<IHostFields> fields_;  // null for a class without fields of its own
};

}  // namespace common
