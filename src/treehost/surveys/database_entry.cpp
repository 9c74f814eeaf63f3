#include "treehost/surveys/database_entry.h"

#include "common/editing/edit_bracket.h"
#include "os/resources.h"

namespace treehost {

bool IsHidden(IHostCatalogObject* entry) {
  const auto survey = com::Query<IGxSurvey>(entry);
  com::Ref<IHostDatasetName> name;
  VARIANT_BOOL hidden = VARIANT_FALSE;
  if (!survey || FAILED(survey->get_DatasetName(name.Out()))) return false;
  const auto surveyName = name.As<ISurveyName>();
  return surveyName && SUCCEEDED(surveyName->get_IsDeleted(&hidden)) && hidden;
}

HRESULT CanEdit(IHostDataset* object) {
  com::Ref<IHostWorkspace> workspace;
  bool editable = false;
  RETURN_IF_FAILED(object->GetWorkspace(workspace.Out()));
  return common::StartEditingWorkspace(workspace, &editable, os::ModuleResources(), 0, false);
}

}  // namespace treehost
