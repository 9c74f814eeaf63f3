#include "fieldstore/dataset_containers.h"
#include "fieldstore/survey_dataset.h"

DatasetContainers::DatasetContainers(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}

HRESULT DatasetContainers::get_SurveyClass(voskSurveyObjectType Type, int32_t Index,
                                           ISurveyClass** SurveyClass) {
  return E_NOTIMPL;
}

HRESULT DatasetContainers::get_SurveyClassByID(int32_t ID, ISurveyClass** SurveyClassByID) {
  return E_NOTIMPL;
}

HRESULT DatasetContainers::get_SurveyClassByName(BSTR Name, ISurveyClass** SurveyClassByName) {
  return E_NOTIMPL;
}

HRESULT DatasetContainers::get_SurveyClassCount(voskSurveyObjectType Type, int32_t* SurveyClassCount) {
  return E_NOTIMPL;
}

HRESULT DatasetContainers::get_SurveyClasses(voskSurveyObjectType Type, IEnumSurveyClass** SurveyClasses) {
  return E_NOTIMPL;
}

HRESULT DatasetContainers::get_SurveyFolder(int32_t Index, ISurveyFolder** SurveyFolder) { return E_NOTIMPL; }

HRESULT DatasetContainers::get_SurveyFolderByID(int32_t ID, ISurveyFolder** SurveyFolderByID) {
  return E_NOTIMPL;
}

HRESULT DatasetContainers::get_SurveyFolderByName(BSTR Name, ISurveyFolder** SurveyFolderByName) {
  return E_NOTIMPL;
}

HRESULT DatasetContainers::get_SurveyFolderCount(int32_t* SurveyFolderCount) { return E_NOTIMPL; }

HRESULT DatasetContainers::get_SurveyFolders(IEnumSurveyFolder** SurveyFolders) { return E_NOTIMPL; }

HRESULT DatasetContainers::get_SystemFields(IHostFields** SystemFields) { return E_NOTIMPL; }

HRESULT DatasetContainers::FindSystemField(int32_t Field, int32_t* Index) { return E_NOTIMPL; }

HRESULT DatasetContainers::get_Survey(int32_t Index, ISurvey** Survey) { return E_NOTIMPL; }

HRESULT DatasetContainers::get_SurveyByID(int32_t ID, ISurvey** SurveyByID) { return E_NOTIMPL; }

HRESULT DatasetContainers::get_SurveyByName(BSTR Name, ISurvey** SurveyByName) { return E_NOTIMPL; }

HRESULT DatasetContainers::get_SurveyCount(int32_t* SurveyCount) { return E_NOTIMPL; }

HRESULT DatasetContainers::get_Surveys(IEnumSurvey** Surveys) { return E_NOTIMPL; }

HRESULT DatasetContainers::get_SurveySchema(ISchema** SurveySchema) { return E_NOTIMPL; }

HRESULT DatasetContainers::RegisterSurveyExtension(IHostIdentifier* ExtClsid) { return E_NOTIMPL; }

HRESULT DatasetContainers::UnRegisterSurveyExtension(IHostIdentifier* ExtClsid) { return E_NOTIMPL; }

HRESULT DatasetContainers::get_Point(int32_t UniqueID, ISurveyPoint** Point) { return E_NOTIMPL; }

HRESULT DatasetContainers::get_Points(IUnknown* UniqueIDs, VARIANT_BOOL Recycling,
                                      IEnumSurveyObject** Points) {
  return E_NOTIMPL;
}

HRESULT DatasetContainers::put_NetworkPageSize(int32_t NetworkPageSize) { return E_NOTIMPL; }

HRESULT DatasetContainers::get_NetworkPageSize(int32_t* NetworkPageSize) { return E_NOTIMPL; }

HRESULT DatasetContainers::put_NetworkReleaseThreshold(int32_t NetworkReleaseThreshold) { return E_NOTIMPL; }

HRESULT DatasetContainers::get_NetworkReleaseThreshold(int32_t* NetworkReleaseThreshold) { return E_NOTIMPL; }

HRESULT DatasetContainers::Compact() { return E_NOTIMPL; }
