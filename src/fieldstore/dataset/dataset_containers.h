// What clients find in a dataset: classes, folders and surveys at the top, points by their unique ID.
#pragma once

#include <string>

#include "com/object.h"
#include "fieldstore/surveys/item_container.h"

namespace fieldstore {

// Forward declarations are enough here, since the class has just a reference to the dataset and a
// WeakBack to the schema.
class SurveyDataset;
class SurveySchema;

// The dataset is held by plain reference, so it must outlive this object. get_Surveys and
// get_SurveyFolders, which SurveyDataset::GetSubsets calls, aren't declared here but come from
// ItemContainer.
class DatasetContainers final
    : public ItemContainer<com::Face<ISurveyClassContainer, ISurveyFolderContainer, ISurveyContainer,
                                     ISurveyPointContainer, ISurveyDatasetAdmin>> {
 public:
  explicit DatasetContainers(SurveyDataset& dataset);
  void ForgetSchema() { schema_.Clear(); }  // it ends

  // ISurveyClassContainer
  HRESULT get_SurveyClass(voskSurveyObjectType Type, int32_t Index, ISurveyClass** SurveyClass) override;
  // Success doesn't promise a class. GetObject, FetchObjects and the enumerator of class relations
  // in DatasetInternal test the pointer as well as the result, because a class may be gone by
  // then.
  HRESULT get_SurveyClassByID(int32_t ID, ISurveyClass** SurveyClassByID) override;
  HRESULT get_SurveyClassByName(BSTR Name, ISurveyClass** SurveyClassByName) override;
  HRESULT get_SurveyClassCount(voskSurveyObjectType Type, int32_t* SurveyClassCount) override;
  HRESULT get_SurveyClasses(voskSurveyObjectType Type, IEnumSurveyClass** SurveyClasses) override;
  // ISurveyFolderContainer
  HRESULT get_SystemFields(IHostFields** SystemFields) override;
  HRESULT FindSystemField(int32_t Field, int32_t* Index) override;
  // ISurveyContainer
  HRESULT get_SurveyByID(int32_t ID, ISurvey** SurveyByID) override;
  HRESULT get_SurveySchema(ISchema** SurveySchema) override;
  HRESULT RegisterSurveyExtension(IHostIdentifier* ExtClsid) override;
  HRESULT UnRegisterSurveyExtension(IHostIdentifier* ExtClsid) override;
  // ISurveyPointContainer
  HRESULT get_Point(int32_t UniqueID, ISurveyPoint** Point) override;
  HRESULT get_Points(IUnknown* UniqueIDs, VARIANT_BOOL Recycling, IEnumSurveyObject** Points) override;
  // ISurveyDatasetAdmin
  HRESULT put_NetworkPageSize(int32_t NetworkPageSize) override;
  HRESULT get_NetworkPageSize(int32_t* NetworkPageSize) override;
  HRESULT put_NetworkReleaseThreshold(int32_t NetworkReleaseThreshold) override;
  HRESULT get_NetworkReleaseThreshold(int32_t* NetworkReleaseThreshold) override;
  HRESULT Compact() override;

 private:
  // Private, yet ItemContainer reaches it through the virtual call.
  HRESULT Open(const void* out, DatasetRegistries** registries, int32_t* id) override;
  HRESULT Check(const void* out) const;
  std::u16string ClassesWhere(voskSurveyObjectType type) const;

  SurveyDataset& dataset_;
  // Doesn't own the schema. ForgetSchema has to run when the schema ends, or this would point to
  // an object that is gone.
  com::WeakBack<SurveySchema> schema_;
  // Both hold -1 from construction until another value is assigned, so code that reads them must
  // expect a negative number.
  int32_t pageSize_ = -1, releaseThreshold_ = -1;
};

}  // namespace fieldstore
