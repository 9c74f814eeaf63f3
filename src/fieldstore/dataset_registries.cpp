#include "fieldstore/dataset_registries.h"
#include "fieldstore/survey_dataset.h"

DatasetRegistries::DatasetRegistries(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}

HRESULT DatasetRegistries::FindOpenObject(int32_t Table, int32_t id, com::Ref<IUnknown>* object) {
  return E_NOTIMPL;
}

HRESULT DatasetRegistries::ObjectFromRow(int32_t Table, IHostRow* row, com::Ref<IUnknown>* object) {
  return E_NOTIMPL;
}

HRESULT DatasetRegistries::FolderByIndex(int32_t parent, int32_t index, com::Ref<ISurveyFolder>* folder) {
  return E_NOTIMPL;
}

HRESULT DatasetRegistries::FolderByID(int32_t parent, int32_t id, com::Ref<ISurveyFolder>* folder) {
  return E_NOTIMPL;
}

HRESULT DatasetRegistries::FolderByName(int32_t parent, std::u16string_view name,
                                        com::Ref<ISurveyFolder>* folder) {
  return E_NOTIMPL;
}

HRESULT DatasetRegistries::SurveyByIndex(int32_t parent, int32_t index, com::Ref<ISurvey>* survey) {
  return E_NOTIMPL;
}

HRESULT DatasetRegistries::SurveyByID(int32_t parent, int32_t id, com::Ref<ISurvey>* survey) {
  return E_NOTIMPL;
}

HRESULT DatasetRegistries::SurveyByName(int32_t parent, std::u16string_view name, com::Ref<ISurvey>* survey) {
  return E_NOTIMPL;
}

HRESULT DatasetRegistries::FolderCount(int32_t parent, int32_t* count) { return E_NOTIMPL; }

HRESULT DatasetRegistries::SurveyCount(int32_t parent, int32_t* count) { return E_NOTIMPL; }

HRESULT DatasetRegistries::FolderEnumerator(int32_t parent, IEnumSurveyFolder** folders) { return E_NOTIMPL; }

HRESULT DatasetRegistries::SurveyEnumerator(int32_t parent, IEnumSurvey** surveys) { return E_NOTIMPL; }

HRESULT DatasetRegistries::CreateFolder(int32_t parent, std::u16string_view name,
                                        com::Ref<ISurveyFolder>* folder) {
  return E_NOTIMPL;
}

HRESULT DatasetRegistries::CreateSurveyRecord(int32_t parent, std::u16string_view name,
                                              IHostSpatialReference* spatialReference, IHostEnvelope* extent,
                                              com::Ref<ISurvey>* survey) {
  return E_NOTIMPL;
}

HRESULT DatasetRegistries::AddClass(int32_t id, const ClassEntry& entry, ISurveyClass* surveyClass) {
  return E_NOTIMPL;
}

HRESULT DatasetRegistries::ForgetClass(int32_t ClassID) { return E_NOTIMPL; }

HRESULT DatasetRegistries::DropClass(int32_t ClassID) { return E_NOTIMPL; }

HRESULT DatasetRegistries::ForgetFolder(int32_t FolderID) { return E_NOTIMPL; }

HRESULT DatasetRegistries::ForgetSurvey(int32_t SurveyID) { return E_NOTIMPL; }

HRESULT DatasetRegistries::LookupSurvey(int32_t ParentFolderID, int32_t SurveyID, ISurvey** Survey) {
  return E_NOTIMPL;
}
