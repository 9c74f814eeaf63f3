#include "host/catalog/item_commands.h"

#include "idl/fieldpages.h"

namespace host {

void RenameCommand::Run() {
  com::Ref<IHostCatalogView> view;
  Application()->get_ActiveView(view.Out());
  if (const auto labels = view.As<IHostCatalogLabelEdit>()) labels->BeginEdit();
}

namespace {

com::Ref<ISurveyDataset> SelectedDataset(CatalogApplication* application) {
  com::Ref<IHostDataset> dataset;
  const auto entry = application->catalog().selection().Target().As<IHostCatalogDataset>();
  if (entry) entry->get_Dataset(dataset.Out());
  return dataset.As<ISurveyDataset>();
}

}  // namespace

bool SurveyManagerCommand::Enabled() {
  const auto entry = Application()->catalog().selection().Target().As<IHostCatalogDataset>();
  com::Ref<IHostDatasetName> name;
  return entry && SUCCEEDED(entry->get_DatasetName(name.Out())) && name.As<ISurveyDatasetName>();
}

void SurveyManagerCommand::Run() {
  com::Ref<ISurveyManager> manager;
  int32_t window = 0;
  const auto dataset = SelectedDataset(Application());
  if (!dataset || FAILED(com::CreateObject(CLSID_SurveyManagerDlg, &manager))) return;
  Application()->get_hWnd(&window);
  manager->AddSurveyDataset(dataset);
  manager->DoModal(window);
  Application()->RefreshSelected();
}

}  // namespace host
