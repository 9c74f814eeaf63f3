/*
 * Runs the host's catalog dialog, limited to survey datasets and a single choice, and hands over
 * the object picked. Errors are returned as they come. An end without a choice gives S_FALSE,
 * which also passes SUCCEEDED, so callers have to compare with S_OK.
 */
#include "common/layers/dataset_choice.h"

#include "com/module.h"
#include "com/text.h"
#include "com/variant.h"
#include "common/commands/survey_extensions.h"
#include "common/map/map_document.h"
#include "idl/fieldpages.h"
#include "os/paths.h"

namespace common {

HRESULT ChooseSurveyDataset(ui::HWND owner, std::u16string_view title, IHostDataset* near,
                            com::Ref<IHostCatalogObject>* chosen) {
  com::Ref<IHostCatalogDialog> dialog;
  com::Ref<IHostCatalogFilter> datasets;
  com::Ref<IHostCatalogObjectContainer> objects;
  com::Ref<IHostWorkspace> workspace;
  com::String path;
  chosen->Reset();
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostCatalogDialog, &dialog));
  RETURN_IF_FAILED(com::CreateObject(CLSID_GxFilterSurveyDatasets, &datasets));
  RETURN_IF_FAILED(dialog->put_Title(com::String(title).get()));
  RETURN_IF_FAILED(dialog->put_AllowMultiSelect(VARIANT_FALSE));
  RETURN_IF_FAILED(dialog->putref_ObjectFilter(datasets));
  // If the workspace or its path can't be had, the map's folder is tried next; a map without a
  // path leaves the starting place unset.
  if (near && SUCCEEDED(near->GetWorkspace(workspace.Out())) && workspace &&
      SUCCEEDED(workspace->get_PathName(path.Out()))) {
    RETURN_IF_FAILED(dialog->put_StartingLocation(com::Variant(path)));
  } else if (const auto map = MapDocumentOf(RunningMapEditor()).As<IHostDocument>();
             map && SUCCEEDED(map->get_PathName(path.Out())) && !path.empty()) {
    RETURN_IF_FAILED(dialog->put_StartingLocation(com::Variant(os::Path(path.view()).Folder().text())));
  }
  const HRESULT result = dialog->DoModalOpen(static_cast<int32_t>(owner), objects.Out());
  // Success codes other than S_OK, and S_OK without objects, both become S_FALSE.
  if (result != S_OK || !objects) return FAILED(result) ? result : S_FALSE;
  return objects->Next(chosen->Out()) == S_OK && *chosen ? S_OK : S_FALSE;
}

}  // namespace common
