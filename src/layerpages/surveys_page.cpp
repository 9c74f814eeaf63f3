/*
 * Marks the surveys that a layer shows in a tree control and writes the marks back to the layer.
 * The tree and its listener are set up in OnInitDialog and given up on WM_DESTROY; between the
 * two, Load fills the tree from the layer and Apply reads it back. A mark that changes makes the
 * page dirty, and a successful Apply ends that.
 */
#include "layerpages/surveys_page.h"

#include "common/renderers/searches.h"
#include "ui/dialogs/hosted_control.h"

namespace layerpages {

SurveysPage::SurveysPage()
    : LayerPage(50, {.dialog = IDD_SURVEYS,
                     .title = IDS_SURVEYS,
                     .helpFile = IDS_HELP_FILE,
                     .description = IDS_SURVEYS_DESCRIPTION}) {}

bool SurveysPage::OnInitDialog() {
  // Load can't fill the page while tree_ is empty, so the control is fetched before the base class
  // gets its turn.
  tree_ = ui::GetDlgControl<ISurveyTree>(hwnd(), IDC_SURVEYS);
  LayerPage::OnInitDialog();
  marks_.Connect(
      tree_,
      [this](int32_t event, const com::Arguments&, VARIANT*) {
        if (event == DISPID_ISurveyTreeEvents_SurveyMarkChanged) SetDirty(true);
      },
      DIID_ISurveyTreeEvents);
  return true;
}

void SurveysPage::Load() {
  const auto layer = shown();
  const bool valid = IsValid();
  com::Ref<ISurveyDataset> dataset;
  com::Ref<IEnumSurvey> all, marked;
  VARIANT_BOOL showAll = VARIANT_FALSE;
  Enable(valid, {IDC_SELECT_ALL, IDC_CLEAR_ALL});
  if (!tree_) return;
  tree_->put_Enabled(valid ? VARIANT_TRUE : VARIANT_FALSE);
  if (layer) layer->get_SurveyDataset(dataset.Out());
  if (!dataset) return;
  // Two enumerations, since the tree reads both. It leaves out deleted surveys.
  dataset->SearchSurveys(nullptr, all.Out());
  layer->get_ShowAllSurveys(&showAll);
  // With the flag set the layer's own list isn't read, as Apply stores none then; a second search
  // of the dataset marks the surveys instead.
  if (showAll) {
    dataset->SearchSurveys(nullptr, marked.Out());
  } else {
    layer->get_Surveys(marked.Out());
  }
  tree_->SetSurveys(all, marked);
}

void SurveysPage::OnCommand(int id, int code) {
  if (!tree_ || code != ui::BN_CLICKED) return;
  if (id == IDC_SELECT_ALL) tree_->SelectAllItems(VARIANT_TRUE);
  if (id == IDC_CLEAR_ALL) tree_->SelectAllItems(VARIANT_FALSE);
}

ui::LRESULT SurveysPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_DESTROY) {
    marks_.Disconnect();
    tree_.Reset();
  }
  return LayerPage::OnMessage(message, wParam, lParam);
}

HRESULT SurveysPage::Apply() {
  const auto layer = shown();
  if (!layer || !tree_) return S_OK;
  com::Ref<IEnumSurvey> marked, others;
  // Both lists are read before the layer is touched, so a failure here leaves it as it was.
  RETURN_IF_FAILED(tree_->GetSurveys(VARIANT_FALSE, VARIANT_FALSE, VARIANT_TRUE, others.Out()));
  RETURN_IF_FAILED(tree_->GetSurveys(VARIANT_FALSE, VARIANT_TRUE, VARIANT_FALSE, marked.Out()));
  // With three surveys, three marks set the flag and store no list; two marks clear it and store
  // those two. An empty tree doesn't count as all.
  const bool all = common::HasSurveys(marked) && !common::HasSurveys(others);
  RETURN_IF_FAILED(layer->put_ShowAllSurveys(all ? VARIANT_TRUE : VARIANT_FALSE));
  RETURN_IF_FAILED(layer->put_Surveys(all ? nullptr : marked.get()));
  SetDirty(false);
  return S_OK;
}

}  // namespace layerpages
