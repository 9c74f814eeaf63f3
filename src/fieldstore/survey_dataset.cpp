#include "fieldstore/survey_dataset.h"

HRESULT SurveyDataset::Open(IHostWorkspace* workspace, IHostRow* datasetRow) { return E_NOTIMPL; }

HRESULT SurveyDataset::Create(IHostWorkspace* workspace, const QualifiedName& name,
                              IHostSpatialReference* spatialReference, IHostEnvelope* extent,
                              IHostFields* surveyFields, std::u16string_view keyword) {
  return E_NOTIMPL;
}

void SurveyDataset::FinalRelease() {}

void* SurveyDataset::FindFace(const GUID& iid) { return nullptr; }
