// The open survey datasets of the process, so that every dataset has one live object.
#pragma once

#include <string_view>
#include <vector>

#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/table_names.h"

namespace fieldstore {

namespace open_datasets {

void Add(SurveyDataset* dataset);
void Forget(SurveyDataset* dataset);  // by the dataset's final release
com::Ref<SurveyDataset> Find(IHostWorkspace* workspace, int32_t datasetID);
com::Ref<SurveyDataset> Find(IHostWorkspace* workspace, const QualifiedName& name);
// A copy that keeps them open.
std::vector<com::Ref<SurveyDataset>> Of(IHostWorkspace* workspace);

}  // namespace open_datasets

}  // namespace fieldstore
