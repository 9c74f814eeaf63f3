/*
 * Keeps no record of datasets: adding and forgetting do nothing, both lookups return null, and the
 * list for a workspace is empty.
 */
#include "fieldstore/open_datasets.h"

void open_datasets::Add(SurveyDataset* dataset) {}

void open_datasets::Forget(SurveyDataset* dataset) {}

com::Ref<SurveyDataset> open_datasets::Find(IHostWorkspace* workspace, int32_t datasetID) { return {}; }

com::Ref<SurveyDataset> open_datasets::Find(IHostWorkspace* workspace, const QualifiedName& name) {
  return {};
}

std::vector<com::Ref<SurveyDataset>> open_datasets::Of(IHostWorkspace* workspace) { return {}; }
