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

}  // namespace common
