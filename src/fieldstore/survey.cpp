/*
 * Answers the calls made on a survey with fixed results: each HRESULT method returns E_NOTIMPL
 * without reading its arguments or writing its outputs, and the final release does nothing. The
 * methods keep no state between them, so the order of calls makes no difference to what they
 * return. E_NOTIMPL is 0x80004001; its top bit is set, so FAILED is true, and a caller has to test
 * the result before it uses an output.
 */
#include "fieldstore/survey.h"

HRESULT Survey::OpenFromRow(SurveyDataset* dataset, IHostRow* row) { return E_NOTIMPL; }

// The name is a view, not a BSTR: it carries its own length and need not end in a zero, so code
// that hands it on as a BSTR must copy it first. The parent is a plain number here, not a folder
// pointer.
HRESULT Survey::CreateNew(SurveyDataset* dataset, IHostSpatialReference* spatialReference,
                          IHostEnvelope* extent, std::u16string_view name, int32_t parent) {
  return E_NOTIMPL;
}

void Survey::FinalRelease() {}

HRESULT Survey::GetName(BSTR* Name) { return E_NOTIMPL; }

HRESULT Survey::GetFullName(IHostName** FullName) { return E_NOTIMPL; }

HRESULT Survey::GetBrowseName(BSTR* BrowseName) { return E_NOTIMPL; }

HRESULT Survey::SetBrowseName(BSTR BrowseName) { return E_NOTIMPL; }

HRESULT Survey::GetDatasetType(HostDatasetType* Type) { return E_NOTIMPL; }

HRESULT Survey::GetCategory(BSTR* Category) { return E_NOTIMPL; }

HRESULT Survey::GetSubsets(IHostEnumDataset** Subsets) { return E_NOTIMPL; }

HRESULT Survey::GetWorkspace(IHostWorkspace** Workspace) { return E_NOTIMPL; }

HRESULT Survey::GetPropertySet(IHostPropertySet** PropertySet) { return E_NOTIMPL; }

HRESULT Survey::CanCopy(VARIANT_BOOL* CanCopy) { return E_NOTIMPL; }

HRESULT Survey::Copy(BSTR CopyName, IHostWorkspace* CopyWorkspace, IHostDataset** Dataset) {
  return E_NOTIMPL;
}

HRESULT Survey::CanDelete(VARIANT_BOOL* CanDelete) { return E_NOTIMPL; }

HRESULT Survey::Delete() { return E_NOTIMPL; }

HRESULT Survey::CanRename(VARIANT_BOOL* CanRename) { return E_NOTIMPL; }

HRESULT Survey::Rename(BSTR Name) { return E_NOTIMPL; }

HRESULT Survey::get_SurveyDataset(ISurveyDataset** SurveyDataset) { return E_NOTIMPL; }

HRESULT Survey::get_ID(int32_t* ID) { return E_NOTIMPL; }

// The VARIANT stays as the caller passed it. A caller that clears it whatever the result must have
// run VariantInit on it before the call, or VariantClear works on random memory.
HRESULT Survey::get_Value(int32_t Index, VARIANT* Value) { return E_NOTIMPL; }

HRESULT Survey::put_Value(int32_t Index, VARIANT Value) { return E_NOTIMPL; }

HRESULT Survey::get_Extent(IHostEnvelope** Extent) { return E_NOTIMPL; }

HRESULT Survey::put_Extent(IHostEnvelope* Extent) { return E_NOTIMPL; }

HRESULT Survey::get_ParentFolder(ISurveyFolder** ParentFolder) { return E_NOTIMPL; }

// The putref_ form is COM's way to set a property by reference, so the folder comes as an
// interface pointer, while get_ParentFolderID deals in its number.
HRESULT Survey::putref_ParentFolder(ISurveyFolder* ParentFolder) { return E_NOTIMPL; }

HRESULT Survey::get_ParentFolderID(int32_t* ParentFolderID) { return E_NOTIMPL; }

HRESULT Survey::get_ComputationDependency(IComputationDependency** ComputationDependency) {
  return E_NOTIMPL;
}

HRESULT Survey::Store() { return E_NOTIMPL; }

HRESULT Survey::IsLocked(VARIANT_BOOL* IsLocked) { return E_NOTIMPL; }

// An unwritten VARIANT_BOOL means neither yes nor no, so a failed call must not be read as "not
// deleted".
HRESULT Survey::IsDeleted(VARIANT_BOOL* IsDeleted) { return E_NOTIMPL; }

HRESULT Survey::get_SpatialReference(IHostSpatialReference** Reference) { return E_NOTIMPL; }

HRESULT Survey::get_SurveyClass(voskSurveyObjectType Type, int32_t Index, ISurveyClass** SurveyClass) {
  return E_NOTIMPL;
}

HRESULT Survey::get_SurveyClassByID(int32_t ID, ISurveyClass** SurveyClassByID) { return E_NOTIMPL; }

HRESULT Survey::get_SurveyClassByName(BSTR Name, ISurveyClass** SurveyClassByName) { return E_NOTIMPL; }

HRESULT Survey::get_SurveyClassCount(voskSurveyObjectType Type, int32_t* SurveyClassCount) {
  return E_NOTIMPL;
}

HRESULT Survey::get_SurveyClasses(voskSurveyObjectType Type, IEnumSurveyClass** SurveyClasses) {
  return E_NOTIMPL;
}

HRESULT Survey::Detach() { return E_NOTIMPL; }

HRESULT Survey::ReleaseComputationDependency() { return E_NOTIMPL; }

HRESULT Survey::LoadSurveyExtensions() { return E_NOTIMPL; }

HRESULT Survey::DeleteRow() { return E_NOTIMPL; }

HRESULT Survey::ReadValue(int32_t Field, VARIANT* Value) { return E_NOTIMPL; }

HRESULT Survey::WriteValue(int32_t Field, VARIANT Value) { return E_NOTIMPL; }

HRESULT Survey::get_ExtensionCount(int32_t* ExtensionCount) { return E_NOTIMPL; }

HRESULT Survey::get_Extension(int32_t Index, ISurveyExtension** Extension) { return E_NOTIMPL; }

// The pointer isn't set to null on failure. A caller that starts with a null pointer can release
// it afterwards without looking at the result.
HRESULT Survey::FindExtension(IHostIdentifier* ExtClsid, ISurveyExtension** Extension) { return E_NOTIMPL; }
