/*
 * Looks up the survey extension of a workspace and, through it, the workspace's survey dataset. A
 * workspace without extensions, a failed lookup and an empty list of datasets end in null alike.
 */
#include "common/objects/survey_dataset_extension.h"

#include "common/identifiers.h"

namespace common {

com::Ref<ISurveyDatasetExtension> FindSurveyDatasetExtension(IUnknown* workspace) {
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IUnknown> extension;
  const auto extensions = com::Query<IHostWorkspaceExtensions>(workspace);
  if (!extensions || FAILED(CreateUID(CLSID_SurveyDatasetExtension, &clsid)) ||
      FAILED(extensions->FindExtension(clsid, extension.Out()))) {
    return nullptr;
  }
  return extension.As<ISurveyDatasetExtension>();
}

com::Ref<IHostDataset> OnlySurveyDataset(IUnknown* workspace) {
  com::Ref<IHostEnumDataset> all;
  com::Ref<IHostDataset> first, second;
  const auto database = FindSurveyDatasetExtension(workspace);
  if (!database || FAILED(database->get_SurveyDatasets(all.Out())) || !all) return nullptr;
  // The second Next has to come back without a dataset: with two or more, the first would be an
  // arbitrary pick.
  if (all->Next(first.Out()) != S_OK || all->Next(second.Out()) == S_OK) return nullptr;
  return first;
}

}  // namespace common
