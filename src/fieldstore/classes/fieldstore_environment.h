// What holds for every dataset: names and types of the system fields, and the rules of relations.
#pragma once

#include "com/object.h"
#include "fieldstore/internal.h"

namespace fieldstore {

// What objects of a type are called: a text of the resources. The type is one from 0 to 4.
int TypeTextID(voskSurveyObjectType type);

class FieldstoreEnvironment final
    : public com::Object<FieldstoreEnvironment, IFieldstoreEnvironment, IConnectivityEnvironment> {
 public:
  HRESULT get_SurveyClassCategory(voskSurveyObjectType Type, BSTR* SurveyClassCategory) override;
  HRESULT RelFieldDesc(voskSurveyRelFieldID Field, BSTR* Name, HostFieldType* Type) override;
  HRESULT SurveyClassFieldDesc(voskSurveyObjectType ObjectType, int32_t Field, BSTR* Name,
                               HostFieldType* Type) override;
  HRESULT SurveyFieldDesc(voskSurveySystemFieldID Field, BSTR* Name, HostFieldType* Type) override;
  HRESULT SurveyFolderFieldDesc(voskSurveyFolderSystemFieldID Field, BSTR* Name,
                                HostFieldType* Type) override;

  HRESULT NativeConnectability(voskSurveyObjectType From, voskSurveyObjectType To, int32_t* Value) override;
  HRESULT CreateNativeRoleDomain(voskSurveyObjectType From, voskSurveyObjectType To,
                                 IRoleDomain** RoleDomain) override;
  HRESULT CreateCheckedRoleDomainClone(ISurveyClass* From, ISurveyClass* To, IRoleDomain* RoleDomain,
                                       IRoleDomain** Clone, VARIANT_BOOL* Corrected) override;
  HRESULT IsValidNativeRole(int32_t Role, voskSurveyObjectType From, voskSurveyObjectType To,
                            VARIANT_BOOL* IsValid) override;
};

}  // namespace fieldstore
