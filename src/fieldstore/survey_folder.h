// A folder of surveys. Folders form a tree; the dataset keeps one live object for each open folder.
#pragma once

#include "fieldstore/tree_item.h"
#include "idl/host_metadata.h"

class SurveyFolder final
    : public TreeItem<SurveyFolder, ISurveyFolder, ISurveyFolderContainer, ISurveyContainer, IHostMetadata,
                      com::ReportsErrors<ISurveyFolder>> {
 public:
  HRESULT InitFromRow(SurveyDataset* dataset, IHostRow* row);
  HRESULT InitNew(SurveyDataset* dataset, std::u16string_view name, int32_t parent);
  void FinalRelease();

  // ISurveyFolder
  HRESULT GetDatasetType(HostDatasetType* Type) override;
  HRESULT GetSubsets(IHostEnumDataset** Subsets) override;
  HRESULT CanDelete(VARIANT_BOOL* CanDelete) override;
  HRESULT Delete() override;
  HRESULT Rename(BSTR Name) override;
  HRESULT putref_ParentFolder(ISurveyFolder* ParentFolder) override;
  HRESULT CreateSurvey(BSTR Name, IHostSpatialReference* SpatialReference, IHostEnvelope* Extent,
                       ISurvey** Survey) override;
  HRESULT CreateSurveyFolder(BSTR Name, ISurveyFolder** Folder) override;
  HRESULT IsDeleted(VARIANT_BOOL* IsDeleted) override;
  // ISurveyFolderContainer
  HRESULT get_SurveyFolder(int32_t Index, ISurveyFolder** SurveyFolder) override;
  HRESULT get_SurveyFolderByID(int32_t ID, ISurveyFolder** SurveyFolderByID) override;
  HRESULT get_SurveyFolderByName(BSTR Name, ISurveyFolder** SurveyFolderByName) override;
  HRESULT get_SurveyFolderCount(int32_t* SurveyFolderCount) override;
  HRESULT get_SurveyFolders(IEnumSurveyFolder** SurveyFolders) override;
  HRESULT get_SystemFields(IHostFields** SystemFields) override;
  HRESULT FindSystemField(int32_t Field, int32_t* Index) override;
  // ISurveyContainer
  HRESULT get_Survey(int32_t Index, ISurvey** Survey) override;
  HRESULT get_SurveyByID(int32_t ID, ISurvey** SurveyByID) override;
  HRESULT get_SurveyByName(BSTR Name, ISurvey** SurveyByName) override;
  HRESULT get_SurveyCount(int32_t* SurveyCount) override;
  HRESULT get_Surveys(IEnumSurvey** Surveys) override;
  HRESULT get_SurveySchema(ISchema** SurveySchema) override;
  HRESULT RegisterSurveyExtension(IHostIdentifier* ExtClsid) override;
  HRESULT UnRegisterSurveyExtension(IHostIdentifier* ExtClsid) override;

 private:
  HRESULT DeleteContents();
  HRESULT DeleteRowIfEmpty();
};
