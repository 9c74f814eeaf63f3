/*
 * Helpers for entries backed by the survey database: they tell hidden surveys, climb to the
 * dataset, explain failures and test for editing.
 */
#include "treehost/surveys/database_entry.h"

#include "common/editing/edit_bracket.h"
#include "common/errors.h"
#include "common/values/filled_text.h"
#include "os/resources.h"

namespace treehost {

// A name that is no survey, or whose state cannot be read, counts as not hidden.
bool IsHidden(IHostName* name) {
  const auto survey = com::Query<ISurveyName>(name);
  VARIANT_BOOL hidden = VARIANT_FALSE;
  return survey && SUCCEEDED(survey->get_IsDeleted(&hidden)) && hidden;
}

bool IsHidden(IHostCatalogObject* entry) {
  const auto survey = com::Query<IGxSurvey>(entry);
  com::Ref<IHostDatasetName> name;
  return survey && SUCCEEDED(survey->get_DatasetName(name.Out())) && IsHidden(name.As<IHostName>());
}

// Starts with the entry itself; the result is empty if the climb ends without a dataset.
com::Ref<IHostCatalogObject> DatasetOf(com::Ref<IHostCatalogObject> entry) {
  while (entry && !entry.As<IGxSurveyDataset>()) {
    com::Ref<IHostCatalogObject> parent;
    entry->get_Parent(parent.Out());
    entry = parent;
  }
  return entry;
}

// GetErrorInfo takes the error off the thread, so a known one has to be put back.
HRESULT ExplainAbsence(HRESULT result, IHostCatalogObject* entry, int reason) {
  com::Ref<IErrorInfo> known;
  com::String name;
  if (com::GetErrorInfo(&known) == S_OK && known) {
    com::SetErrorInfo(known);
    return result;
  }
  entry->get_Name(name.Out());
  return common::ReportErrorTextWithProgID(result, GUID_NULL, IHostCatalogObject::iid,
                                           common::FilledText(reason, {name}));
}

// The returned HRESULT is the answer; the editable flag is not read.
HRESULT CanEdit(IHostDataset* object) {
  com::Ref<IHostWorkspace> workspace;
  bool editable = false;
  RETURN_IF_FAILED(object->GetWorkspace(workspace.Out()));
  return common::StartEditingWorkspace(workspace, &editable, os::ModuleResources(), 0, false);
}

}  // namespace treehost
