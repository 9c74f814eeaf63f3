#include "fieldstore/object_sketch.h"
#include "fieldstore/survey_dataset.h"

HRESULT SurveyDataset::get_DatasetCache(IDatasetCache** DatasetCache) { return E_NOTIMPL; }

HRESULT SurveyDataset::get_ObjectCache(IObjectCache** ObjectCache) { return E_NOTIMPL; }

HRESULT SurveyDataset::StoreSurveyObjects(VARIANT_BOOL UseBuffering, IStoreSurveyObjects** Store) {
  return E_NOTIMPL;
}

HRESULT SurveyDataset::CreateSurveyClass(BSTR Name, voskSurveyObjectType SurveyObjectType,
                                         IHostIdentifier* ExtensionClsid, IHostIdentifier* ObjectClsid,
                                         IHostFields* Fields, IHostGeometryDef* GeometryDef,
                                         BSTR ConfigKeyword, IHostIdentifier* ModelID, ISurveyClass** Class) {
  return E_NOTIMPL;
}

HRESULT SurveyDataset::CreateSurvey(BSTR Name, IHostSpatialReference* SpatialReference, IHostEnvelope* Extent,
                                    ISurvey** Survey) {
  return E_NOTIMPL;
}

HRESULT SurveyDataset::CreateSurveyFolder(BSTR Name, ISurveyFolder** Folder) { return E_NOTIMPL; }

HRESULT SurveyDataset::CreateIDSet(IIDSet** IDSet) { return E_NOTIMPL; }

HRESULT SurveyDataset::CreateSketch(ISurveyObjectSketch** Sketch) {
  if (!Sketch) return E_POINTER;
  *Sketch = nullptr;
  com::Ref<SurveyObjectSketch> sketch;
  RETURN_IF_FAILED(com::Create(&sketch, this));
  return sketch.CopyTo(Sketch);
}

HRESULT SurveyDataset::SurveyCount(BSTR Where, int32_t* Count) { return E_NOTIMPL; }

HRESULT SurveyDataset::SearchSurveys(BSTR Where, IEnumSurvey** Surveys) { return E_NOTIMPL; }

HRESULT SurveyDataset::SurveyFolderCount(BSTR Where, int32_t* Count) { return E_NOTIMPL; }

HRESULT SurveyDataset::SearchSurveyFolders(BSTR Where, IEnumSurveyFolder** Folders) { return E_NOTIMPL; }

HRESULT SurveyDataset::NextTimeTag(int32_t* TimeTag) { return E_NOTIMPL; }

HRESULT SurveyDataset::get_ID(int32_t* ID) { return E_NOTIMPL; }
