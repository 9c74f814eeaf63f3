#include "host/catalog/item_commands.h"

#include "com/errors.h"
#include "idl/fieldpages.h"

namespace host {

void RenameCommand::Run() {
  com::Ref<IHostCatalogView> view;
  Application()->get_ActiveView(view.Out());
  if (const auto labels = view.As<IHostCatalogLabelEdit>()) labels->BeginEdit();
}

bool SurveyManagerCommand::Enabled() {
  const auto entry = Application()->catalog().selection().Target().As<IHostCatalogDataset>();
  com::Ref<IHostDatasetName> name;
  return entry && SUCCEEDED(entry->get_DatasetName(name.Out())) && name.As<ISurveyDatasetName>();
}

void SurveyManagerCommand::Run() {
  const auto entry = Application()->catalog().selection().Target().As<IHostCatalogDataset>();
  com::Ref<ISurveyManager> manager;
  com::Ref<IHostDataset> dataset;
  int32_t window = 0;
  if (!entry) return;
  com::SetErrorInfo(nullptr);
  HRESULT result = entry->get_Dataset(dataset.Out());
  if (SUCCEEDED(result)) result = com::CreateObject(CLSID_SurveyManagerDlg, &manager);
  if (FAILED(result)) return Application()->ShowFailure(result);
  Application()->get_hWnd(&window);
  manager->AddSurveyDataset(dataset.As<ISurveyDataset>());
  manager->DoModal(window);
  Application()->RefreshSelected();
}

}  // namespace host
