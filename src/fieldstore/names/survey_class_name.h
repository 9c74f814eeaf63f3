// The name of a survey class. Stored with version 1; behind the category come the type of its objects and the
// dataset's name as an object.
#pragma once

#include "fieldstore/names/name_object.h"

namespace fieldstore {

class SurveyClassName final
    : public MemberName<SurveyClassName, CLSID_SurveyClassName, ISurveyClassName, ISurveyClassNameInternal> {
 public:
  static constexpr int16_t kVersion = 1;
  HRESULT LoadItems(IStream* stream, int16_t version);
  HRESULT SaveItems(IStream* stream, bool clearDirty);

  HRESULT put_SurveyObjectType(voskSurveyObjectType SurveyObjectType) override;
  HRESULT get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType) override;
  HRESULT SetDatasetID(int32_t DatasetID) override;

  HRESULT Open(IUnknown** Object) override;
  HRESULT get_Type(HostDatasetType* Type) override;
  HRESULT get_SubsetNames(IHostEnumDatasetName** Names) override;

  // IHostTableRights
  HRESULT get_Rights(int32_t* Rights) override;
  HRESULT Grant(BSTR UserName, int32_t Rights, VARIANT_BOOL WithGrant) override;
  HRESULT Revoke(BSTR UserName, int32_t Rights) override;

 private:
  HRESULT TableRights(com::Ref<IHostTableRights>* rights);

  voskSurveyObjectType type_ = voskSurveySOAny;
  int32_t datasetID_ = -1;  // found when it is needed
};

}  // namespace fieldstore
