// The survey model of a package: what it adds to a dataset, from its table.
#pragma once

#include <map>

#include "com/object.h"
#include "common/packages/class_specs.h"
#include "idl/host_identifier.h"

namespace common {

class PackageModelMembers : public ISurveyModel {
 public:
  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_Description(BSTR* Description) override;
  HRESULT get_ID(IHostIdentifier** ID) override;
  HRESULT get_ParentModelCount(int32_t* ParentModelCount) override;
  HRESULT GetParentModelInfo(int32_t Index, IHostIdentifier** ID,
                             voskSurveyModelDependencyType* Type) override;
  HRESULT get_SurveyClassDefCount(int32_t* SurveyClassDefCount) override;
  HRESULT get_SurveyClassDef(int32_t Index, ISurveyClassDef** SurveyClassDef) override;
  HRESULT get_SurveyExtensionCount(int32_t* SurveyExtensionCount) override;
  HRESULT get_SurveyExtensionClsid(int32_t Index, IHostIdentifier** SurveyExtensionClsid) override;
  HRESULT get_SurveyFields(IHostFields** SurveyFields) override;
  HRESULT GetSurveyFieldSR(int32_t Index, IUnitbase** Unitbase, IHostIdentifier** Category) override;

 protected:
  explicit PackageModelMembers(const ModelSpec& spec) : spec_(spec) {}
  ~PackageModelMembers() = default;

 private:
  const ModelSpec& spec_;
  std::map<int32_t, com::Ref<IHostIdentifier>> extensions_;
};

template <const ModelSpec& spec>
struct PackageModelOf : PackageModelMembers {
 protected:
  PackageModelOf() : PackageModelMembers(spec) {}
  ~PackageModelOf() = default;
};

template <const ModelSpec& spec>
class PackageModel final : public com::Object<PackageModel<spec>, PackageModelOf<spec>> {};

}  // namespace common
