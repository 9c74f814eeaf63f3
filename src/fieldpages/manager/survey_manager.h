/*
 * Keeps the datasets and surveys that a caller gathers for one modal dialog, with surveys grouped
 * under their dataset, until Clear empties the list.
 */
#pragma once

#include <vector>

#include "com/events.h"
#include "com/object.h"
#include "idl/fieldpages.h"

namespace fieldpages {

struct ManagedDataset {
  com::Ref<ISurveyDataset> dataset;
  std::vector<com::Ref<ISurvey>> surveys;  // the only ones to show; none: all
};

class SurveyManager final
    : public com::Object<SurveyManager, ISurveyManager, com::EventSource<ISurveyManagerEvents>> {
 public:
  HRESULT AddSurveyDataset(ISurveyDataset* Dataset) override;
  HRESULT AddSurvey(ISurvey* Survey) override;
  HRESULT Clear() override {
    datasets_.clear();
    return S_OK;
  }
  HRESULT DoModal(int32_t ParentWindow) override;

 private:
  // Adds an entry if the dataset has none yet, so even a lookup can change the list.
  ManagedDataset& Find(ISurveyDataset* dataset);

  std::vector<ManagedDataset> datasets_;
};

}  // namespace fieldpages
