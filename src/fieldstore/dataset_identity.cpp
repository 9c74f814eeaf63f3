#include "fieldstore/survey_dataset.h"

HRESULT SurveyDataset::GetName(BSTR* Name) { return E_NOTIMPL; }

HRESULT SurveyDataset::GetFullName(IHostName** FullName) { return E_NOTIMPL; }

HRESULT SurveyDataset::GetBrowseName(BSTR* BrowseName) { return E_NOTIMPL; }

HRESULT SurveyDataset::SetBrowseName(BSTR BrowseName) { return E_NOTIMPL; }

HRESULT SurveyDataset::GetDatasetType(HostDatasetType* Type) { return E_NOTIMPL; }

HRESULT SurveyDataset::GetCategory(BSTR* Category) { return E_NOTIMPL; }

HRESULT SurveyDataset::GetSubsets(IHostEnumDataset** Subsets) { return E_NOTIMPL; }

HRESULT SurveyDataset::GetWorkspace(IHostWorkspace** Workspace) { return E_NOTIMPL; }

HRESULT SurveyDataset::GetPropertySet(IHostPropertySet** PropertySet) { return E_NOTIMPL; }

HRESULT SurveyDataset::CanCopy(VARIANT_BOOL* CanCopy) { return E_NOTIMPL; }

HRESULT SurveyDataset::Copy(BSTR CopyName, IHostWorkspace* CopyWorkspace, IHostDataset** Dataset) {
  return E_NOTIMPL;
}

HRESULT SurveyDataset::CanDelete(VARIANT_BOOL* CanDelete) { return E_NOTIMPL; }

HRESULT SurveyDataset::Delete() { return E_NOTIMPL; }

HRESULT SurveyDataset::CanRename(VARIANT_BOOL* CanRename) { return E_NOTIMPL; }

HRESULT SurveyDataset::Rename(BSTR Name) { return E_NOTIMPL; }

HRESULT SurveyDataset::get_SpatialReference(IHostSpatialReference** Reference) { return E_NOTIMPL; }

HRESULT SurveyDataset::get_Extent(IHostEnvelope** Extent) { return E_NOTIMPL; }

HRESULT SurveyDataset::ChangeSchemaLock(int32_t Lock) { return E_NOTIMPL; }

HRESULT SurveyDataset::PutOption(int32_t Option) { return E_NOTIMPL; }
