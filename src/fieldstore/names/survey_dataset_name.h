// The name of a survey dataset: its qualified name and that of its workspace. Stored with version 1; behind
// the category comes the workspace's name as an object.
#pragma once

#include "fieldstore/names/name_object.h"

namespace fieldstore {

// Holds the workspace's name beside the name and category of its base, and reaches everything else
// through it on demand. Rights and version calls concern the dataset's tables.
class SurveyDatasetName final
    : public NameObject<SurveyDatasetName, CLSID_SurveyDatasetName, ISurveyDatasetName> {
 public:
  static constexpr int16_t kVersion = 1;
  // Called by NameObject::Load and Save through the derived type, so neither needs to be virtual.
  HRESULT LoadItems(IStream* stream, int16_t version);
  HRESULT SaveItems(IStream* stream, bool clearDirty);

  // ISurveyDatasetName
  HRESULT get_SurveyNames(VARIANT_BOOL GetDeletedSurveys, IHostEnumDatasetName** SurveyNames) override;
  HRESULT get_SurveyClassNames(IHostEnumDatasetName** SurveyClassNames) override;
  HRESULT get_SurveyFolderNames(IHostEnumDatasetName** SurveyFolderNames) override;
  HRESULT CanRegisterAsVersioned(VARIANT_BOOL* Can) override;
  HRESULT CanUnregisterAsVersioned(VARIANT_BOOL* Can) override;

  HRESULT Open(IUnknown** Object) override;
  HRESULT get_Type(HostDatasetType* Type) override;
  HRESULT get_WorkspaceName(IHostWorkspaceName** WorkspaceName) override;
  HRESULT putref_WorkspaceName(IHostWorkspaceName* WorkspaceName) override;
  HRESULT get_SubsetNames(IHostEnumDatasetName** Names) override;

  // IHostTableRights
  HRESULT get_Rights(int32_t* Rights) override;
  HRESULT Grant(BSTR UserName, int32_t Rights, VARIANT_BOOL WithGrant) override;
  HRESULT Revoke(BSTR UserName, int32_t Rights) override;

 private:
  // registered is written only when known becomes true and the tables could be asked, so callers
  // must initialise it.
  HRESULT RegisteredAsVersioned(bool* known, bool* registered) const;
  // list is called as HRESULT(IHostWorkspace*, NameList*).
  template <class List>
  HRESULT ListInto(IHostEnumDatasetName** names, List list);
  // apply is called as HRESULT(IHostTableRights*), with a pointer that is not null.
  template <class Apply>
  HRESULT ForEachTable(Apply apply);

  // Null until set or loaded; Open and the lists then return E_UNEXPECTED.
  com::Ref<IHostWorkspaceName> workspaceName_;
};

}  // namespace fieldstore
