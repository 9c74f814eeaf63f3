/*
 * Lists the survey datasets of a workspace as catalog entries and sorts them. get_Children() finds
 * the survey extension of the workspace, walks the dataset names it gives and makes a DatasetEntry
 * for each. Compare() places such entries among the others.
 */
#include "treehost/surveys/dataset_extension.h"

#include "com/answer.h"
#include "common/message_box.h"
#include "common/objects/survey_dataset_extension.h"
#include "treehost/surveys/dataset_entry.h"

namespace treehost {

HRESULT DatasetExtension::get_Name(BSTR* Name) { return com::CopyText(os::Text(IDS_SURVEY_DATABASE), Name); }

HRESULT DatasetExtension::CanHandle(IHostWorkspace*, VARIANT_BOOL* CanHandle) {
  return com::Answer(VARIANT_TRUE, CanHandle);
}

HRESULT DatasetExtension::get_Children(IHostWorkspace* Workspace, IHostCatalogObjectContainer** Children) {
  if (!Children) return E_POINTER;
  // The caller gets an empty list before the search begins, so the S_FALSE returns below still
  // leave a valid one.
  RETURN_IF_FAILED(host::ListObjects({}, Children));  // what was found stays the caller's after a failure
  com::Ref<IHostEnumDatasetName> names;
  const auto database = common::FindSurveyDatasetExtension(Workspace);
  if (!database) return S_FALSE;
  const HRESULT result = database->get_SurveyDatasetNames(names.Out());
  if (FAILED(result)) {
    // The user is told here, while the error information is still that of the failed call.
    common::ShowErrorInfoMessageBox(os::ModuleResources(), {}, IDS_SURVEY_EXTENSION, true);
    return result;
  }
  if (!names) return S_FALSE;
  names->Reset();
  for (com::Ref<IHostDatasetName> name; names->Next(name.Out()) == S_OK && name;) {
    com::Ref<DatasetEntry> entry;
    RETURN_IF_FAILED(com::Create(&entry));
    RETURN_IF_FAILED(entry->putref_DatasetName(name));
    // The entry needs this to answer get_DatasetExtension() itself.
    RETURN_IF_FAILED(entry->putref_DatasetExtension(this));
    RETURN_IF_FAILED((*Children)->Add(entry));
  }
  return S_OK;
}

// By name; behind everything that is the host's own.
HRESULT DatasetExtension::Compare(IHostCatalogObject* Object1, IHostCatalogObject* Object2,
                                  VARIANT_BOOL Ascending, int32_t* Order) {
  if (!Order) return E_POINTER;
  *Order = 0;
  const bool first = static_cast<bool>(com::Query<IGxSurveyDataset>(Object1));
  const bool second = static_cast<bool>(com::Query<IGxSurveyDataset>(Object2));
  // Without a survey dataset among the two, the order is not decided here.
  if (!first && !second) return E_FAIL;
  if (first && second) {
    com::String name1, name2;
    Object1->get_Name(name1.Out());
    Object2->get_Name(name2.Out());
    // A name that can't be read leaves the order at 0, as equal.
    if (!name1.empty() && !name2.empty()) *Order = os::CompareNoCase(name1, name2);
  } else {
    *Order = first ? 1 : -1;
  }
  // Turns the mixed case round as well: a dataset against another object gives 1 ascending and -1
  // descending.
  if (!Ascending) *Order = -*Order;
  return S_OK;
}

}  // namespace treehost
