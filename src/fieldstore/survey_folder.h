// A folder of surveys. Folders form a tree; the dataset keeps one live object for each open folder.
#pragma once

#include "com/errors.h"
#include "com/object.h"
#include "fieldstore/survey_dataset.h"
#include "idl/host_metadata.h"

class SurveyFolder final
    : public com::Object<SurveyFolder, ISurveyFolder, ISurveyFolderContainer, ISurveyContainer, IHostMetadata,
                         com::ReportsErrors<ISurveyFolder>> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT InitFromRow(SurveyDataset* dataset, IHostRow* row);
  HRESULT InitNew(SurveyDataset* dataset, std::u16string_view name, int32_t parent);
  void FinalRelease();
  void Detach();  // the folder no longer exists

  // ISurveyFolder
  HRESULT GetName(BSTR* Name) override;
  HRESULT GetFullName(IHostName** FullName) override;
  HRESULT GetBrowseName(BSTR* BrowseName) override;
  HRESULT SetBrowseName(BSTR BrowseName) override;
  HRESULT GetDatasetType(HostDatasetType* Type) override;
  HRESULT GetCategory(BSTR* Category) override;
  HRESULT GetSubsets(IHostEnumDataset** Subsets) override;
  HRESULT GetWorkspace(IHostWorkspace** Workspace) override;
  HRESULT GetPropertySet(IHostPropertySet** PropertySet) override;
  HRESULT CanCopy(VARIANT_BOOL* CanCopy) override;
  HRESULT Copy(BSTR CopyName, IHostWorkspace* CopyWorkspace, IHostDataset** Dataset) override;
  HRESULT CanDelete(VARIANT_BOOL* CanDelete) override;
  HRESULT Delete() override;
  HRESULT CanRename(VARIANT_BOOL* CanRename) override;
  HRESULT Rename(BSTR Name) override;
  HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset) override;
  HRESULT get_ID(int32_t* ID) override;
  HRESULT get_ParentFolderID(int32_t* ParentFolderID) override;
  HRESULT get_ParentFolder(ISurveyFolder** ParentFolder) override;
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
  // IHostMetadata
  HRESULT get_Metadata(IHostMetadataDocument** Document) override;
  HRESULT put_Metadata(IHostMetadataDocument* Document) override;
  HRESULT Synchronize(int32_t Action, int32_t Interval) override;

 private:
  // What most members begin with: the folder exists, and there is a place for the answer.
  HRESULT Check(const void* out) const { return id_ < 0 ? E_SDB_OBJECTDELETED : out ? S_OK : E_POINTER; }
  HRESULT ReadValue(int32_t field, com::Variant* value);
  HRESULT WriteValue(int32_t field, const VARIANT& value);
  HRESULT DeleteContents();
  HRESULT DeleteRowIfEmpty();

  com::Ref<SurveyDataset> dataset_;
  int32_t id_ = -1;  // -1: it doesn't exist
  std::u16string name_, browseName_;
};
