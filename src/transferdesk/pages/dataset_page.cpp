/*
 * Lets the user mark surveys in one tree that covers the datasets of all valid survey layers. Open
 * gathers the surveys layer by layer into a SurveySet and hands it to the tree together with those
 * of the definition, which appear marked. Each change of a mark makes the page dirty, and Apply
 * puts the marked surveys into the definition.
 */
#include "transferdesk/pages/dataset_page.h"

#include "idl/host_layers.h"
#include "idl/layerhost.h"
#include "transferdesk/survey_set.h"
#include "ui/controls/tree_view.h"
#include "ui/dialogs/hosted_control.h"

namespace transferdesk {

// The definition has the surveys of the selected objects; these are marked.
void DatasetPage::Open() {
  const auto layers = FirstObject<IHostEnumLayer>();
  const auto all = com::Make<SurveySet>();
  com::Ref<IEnumSurvey> marked;
  tree_ = ui::GetDlgControl<ISurveyTree>(hwnd(), IDC_SURVEY_TREE);
  if (!layers || !tree_) return;
  layers->Reset();
  for (com::Ref<IHostLayer> layer; layers->Next(layer.Out()) == S_OK && layer;) {
    com::Ref<ISurveyDataset> dataset;
    VARIANT_BOOL valid = VARIANT_FALSE;
    const auto surveys = layer.As<ISurveyLayer>();
    // Other kinds of layers and invalid ones are passed over; they don't end the search.
    if (!surveys || FAILED(layer->get_Valid(&valid)) || !valid) continue;
    if (SUCCEEDED(surveys->get_SurveyDataset(dataset.Out())) && dataset) all->AddAll(dataset);
  }
  all->Reset();
  if (SUCCEEDED(definition()->get_SurveyCollection(marked.Out()))) marked->Reset();
  tree_->put_Checkmarks(VARIANT_TRUE);
  tree_->SetSurveys(all, marked);
  tree_->put_ShowSelAlways(VARIANT_TRUE);
  tree_->put_ShowAllFolders(VARIANT_TRUE);
  ExpandDatasets();
  // Connected only after the tree is filled, so that the marks set above don't count as a change
  // by the user.
  marks_.Connect(
      tree_,
      [this](int32_t event, const com::Arguments&, VARIANT*) {
        if (event == DISPID_ISurveyTreeEvents_SurveyMarkChanged) SetDirty(true);
      },
      DIID_ISurveyTreeEvents);
  SetDirty(false);
}

// By itself the tree shows the surveys of one dataset only.
void DatasetPage::ExpandDatasets() {
  int32_t window = 0;
  tree_->get_Window(&window);
  for (const ui::HWND child : ui::ChildWindows(static_cast<ui::HWND>(window))) {
    // A child window that isn't a tree view has no such handler and gives an empty list.
    auto* const items = ui::FindHandler<ui::TreeView>(child);
    for (const ui::TreeItem dataset : items ? items->Children(0) : std::vector<ui::TreeItem>())
      items->Expand(dataset);
  }
}

ui::LRESULT DatasetPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_DESTROY) {
    // The listener lets go of the tree before the page does.
    marks_.Disconnect();
    tree_.Reset();
  }
  return ExchangePage::OnMessage(message, wParam, lParam);
}

// No survey would mean all of them.
com::Ref<IEnumSurvey> DatasetPage::Marked() {
  com::Ref<IEnumSurvey> marked;
  com::Ref<ISurvey> first;
  tree_->GetSurveys(VARIANT_FALSE, VARIANT_TRUE, VARIANT_FALSE, marked.Out());
  if (marked) marked->Reset();
  if (marked && marked->Next(first.Out()) == S_OK && first) return marked;
  Warn(IDS_NO_SURVEY_CHECKED);
  return nullptr;
}

HRESULT DatasetPage::Apply() {
  if (!tree_ || !definition()) return E_FAIL;
  const auto marked = Marked();
  // Marked has warned the user already; the definition keeps the surveys it had.
  if (!marked) return E_UNEXPECTED;
  RETURN_IF_FAILED(definition()->putref_SurveyCollection(marked));
  SetDirty(false);
  return S_OK;
}

}  // namespace transferdesk
