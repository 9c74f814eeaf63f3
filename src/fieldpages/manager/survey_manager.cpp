/*
 * Collects survey datasets and single surveys, one entry for each dataset, and hands them to a
 * modal ManagerDialog, which works on its own copy of the list. Something has to be added before
 * DoModal, which fails on an empty list. The dialog's callback is passed on as a SelectionChanged
 * event.
 */
#include "fieldpages/manager/survey_manager.h"

#include <algorithm>

#include "fieldpages/manager/manager_dialog.h"

namespace fieldpages {

ManagedDataset& SurveyManager::Find(ISurveyDataset* dataset) {
  const auto found = std::ranges::find_if(
      datasets_, [&](const ManagedDataset& other) { return com::SameObject(other.dataset, dataset); });
  // The reference points into datasets_, so it holds only until another entry is added or the list
  // is cleared.
  if (found != datasets_.end()) return *found;
  return datasets_.emplace_back(ManagedDataset{.dataset = com::Ref(dataset)});
}

HRESULT SurveyManager::AddSurveyDataset(ISurveyDataset* Dataset) {
  if (!Dataset) return E_INVALIDARG;
  return com::Guard([&] { Find(Dataset); });
}

HRESULT SurveyManager::AddSurvey(ISurvey* Survey) {
  com::Ref<ISurveyDataset> dataset;
  if (!Survey) return E_INVALIDARG;
  if (FAILED(Survey->get_SurveyDataset(dataset.Out())) || !dataset) return E_FAIL;
  return com::Guard([&] { Find(dataset).surveys.emplace_back(Survey); });
}

HRESULT SurveyManager::DoModal(int32_t ParentWindow) {
  if (datasets_.empty()) return E_FAIL;
  return com::Guard([&] {
    ManagerDialog dialog(datasets_, [this] { Fire(&ISurveyManagerEvents::SelectionChanged); });
    dialog.DoModal(ParentWindow);
  });
}

}  // namespace fieldpages
