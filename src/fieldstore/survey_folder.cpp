#include "fieldstore/survey_folder.h"

HRESULT SurveyFolder::InitFromRow(SurveyDataset* dataset, IHostRow* row) { return E_NOTIMPL; }

HRESULT SurveyFolder::InitNew(SurveyDataset* dataset, std::u16string_view name, int32_t parent) {
  return E_NOTIMPL;
}

void SurveyFolder::FinalRelease() {}

void SurveyFolder::Detach() {}

HRESULT SurveyFolder::GetName(BSTR* Name) { return E_NOTIMPL; }

HRESULT SurveyFolder::GetFullName(IHostName** FullName) { return E_NOTIMPL; }

HRESULT SurveyFolder::GetBrowseName(BSTR* BrowseName) { return E_NOTIMPL; }

HRESULT SurveyFolder::SetBrowseName(BSTR BrowseName) { return E_NOTIMPL; }

HRESULT SurveyFolder::GetDatasetType(HostDatasetType* Type) { return E_NOTIMPL; }

HRESULT SurveyFolder::GetCategory(BSTR* Category) { return E_NOTIMPL; }

HRESULT SurveyFolder::GetSubsets(IHostEnumDataset** Subsets) { return E_NOTIMPL; }

HRESULT SurveyFolder::GetWorkspace(IHostWorkspace** Workspace) { return E_NOTIMPL; }

HRESULT SurveyFolder::GetPropertySet(IHostPropertySet** PropertySet) { return E_NOTIMPL; }

HRESULT SurveyFolder::CanCopy(VARIANT_BOOL* CanCopy) { return E_NOTIMPL; }

HRESULT SurveyFolder::Copy(BSTR CopyName, IHostWorkspace* CopyWorkspace, IHostDataset** Dataset) {
  return E_NOTIMPL;
}

HRESULT SurveyFolder::CanDelete(VARIANT_BOOL* CanDelete) { return E_NOTIMPL; }

HRESULT SurveyFolder::Delete() { return E_NOTIMPL; }

HRESULT SurveyFolder::CanRename(VARIANT_BOOL* CanRename) { return E_NOTIMPL; }

HRESULT SurveyFolder::Rename(BSTR Name) { return E_NOTIMPL; }

HRESULT SurveyFolder::get_SurveyDataset(ISurveyDataset** SurveyDataset) { return E_NOTIMPL; }

HRESULT SurveyFolder::get_ID(int32_t* ID) { return E_NOTIMPL; }

HRESULT SurveyFolder::get_ParentFolderID(int32_t* ParentFolderID) { return E_NOTIMPL; }

HRESULT SurveyFolder::get_ParentFolder(ISurveyFolder** ParentFolder) { return E_NOTIMPL; }

HRESULT SurveyFolder::putref_ParentFolder(ISurveyFolder* ParentFolder) { return E_NOTIMPL; }

HRESULT SurveyFolder::CreateSurvey(BSTR Name, IHostSpatialReference* SpatialReference, IHostEnvelope* Extent,
                                   ISurvey** Survey) {
  return E_NOTIMPL;
}

HRESULT SurveyFolder::CreateSurveyFolder(BSTR Name, ISurveyFolder** Folder) { return E_NOTIMPL; }

HRESULT SurveyFolder::IsDeleted(VARIANT_BOOL* IsDeleted) { return E_NOTIMPL; }

HRESULT SurveyFolder::get_SurveyFolder(int32_t Index, ISurveyFolder** SurveyFolder) { return E_NOTIMPL; }

HRESULT SurveyFolder::get_SurveyFolderByID(int32_t ID, ISurveyFolder** SurveyFolderByID) { return E_NOTIMPL; }

HRESULT SurveyFolder::get_SurveyFolderByName(BSTR Name, ISurveyFolder** SurveyFolderByName) {
  return E_NOTIMPL;
}

HRESULT SurveyFolder::get_SurveyFolderCount(int32_t* SurveyFolderCount) { return E_NOTIMPL; }

HRESULT SurveyFolder::get_SurveyFolders(IEnumSurveyFolder** SurveyFolders) { return E_NOTIMPL; }

HRESULT SurveyFolder::get_SystemFields(IHostFields** SystemFields) { return E_NOTIMPL; }

HRESULT SurveyFolder::FindSystemField(int32_t Field, int32_t* Index) { return E_NOTIMPL; }

HRESULT SurveyFolder::get_Survey(int32_t Index, ISurvey** Survey) { return E_NOTIMPL; }

HRESULT SurveyFolder::get_SurveyByID(int32_t ID, ISurvey** SurveyByID) { return E_NOTIMPL; }

HRESULT SurveyFolder::get_SurveyByName(BSTR Name, ISurvey** SurveyByName) { return E_NOTIMPL; }

HRESULT SurveyFolder::get_SurveyCount(int32_t* SurveyCount) { return E_NOTIMPL; }

HRESULT SurveyFolder::get_Surveys(IEnumSurvey** Surveys) { return E_NOTIMPL; }

HRESULT SurveyFolder::get_SurveySchema(ISchema** SurveySchema) { return E_NOTIMPL; }

HRESULT SurveyFolder::RegisterSurveyExtension(IHostIdentifier* ExtClsid) { return E_NOTIMPL; }

HRESULT SurveyFolder::UnRegisterSurveyExtension(IHostIdentifier* ExtClsid) { return E_NOTIMPL; }

HRESULT SurveyFolder::get_Metadata(IHostMetadataDocument** Document) { return E_NOTIMPL; }

HRESULT SurveyFolder::put_Metadata(IHostMetadataDocument* Document) { return E_NOTIMPL; }

HRESULT SurveyFolder::Synchronize(int32_t Action, int32_t Interval) { return E_NOTIMPL; }
