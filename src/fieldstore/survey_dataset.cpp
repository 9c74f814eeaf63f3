#include "fieldstore/survey_dataset.h"

HRESULT SurveyDataset::Open(IHostWorkspace* workspace, IHostRow* datasetRow) { return E_NOTIMPL; }

HRESULT SurveyDataset::Create(IHostWorkspace* workspace, const QualifiedName& name,
                              IHostSpatialReference* spatialReference, IHostEnvelope* extent,
                              IHostFields* surveyFields, std::u16string_view keyword) {
  return E_NOTIMPL;
}

void SurveyDataset::FinalRelease() {}

void* SurveyDataset::FindFace(const GUID& iid) {
  void* found = nullptr;
  auto ask = [&](auto&... parts) { (void)((found = parts.Find(iid)) || ...); };
  ask(registries_, internal_, editLog_, containers_, surveyExtensions_, deferredUpdates_, linkCache_,
      classRelations_, versioning_, metadata_);
  return found;
}

bool SurveyDataset::Answers(const GUID& iid) {
  return (iid != IHostVersionRegistration::iid && iid != IHostVersionRegistration2::iid) ||
         com::Query<IHostVersionedWorkspace>(workspace_);
}
