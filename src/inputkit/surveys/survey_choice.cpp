/*
 * Groups surveys into one SurveyChoice per dataset and enumerates them again by mark. AddSurveys
 * runs first with marked false, which creates choices and fills shown and folders, then with
 * marked true, which sets marks on what is already there. ChosenSurveys later walks the same
 * shared choices.
 */
#include "inputkit/surveys/survey_choice.h"

#include <algorithm>

namespace inputkit {

namespace {

// Those around a survey or folder. By ID the dataset finds only those at its top.
template <class Inner>
HRESULT AddFolders(Inner* inner, SurveyChoice* choice) {
  int32_t id = -1;
  com::Ref<ISurveyFolder> folder;
  RETURN_IF_FAILED(inner->get_ParentFolderID(&id));
  // The climb ends at a negative ID or at a folder already recorded, whose own parents were
  // recorded with it.
  if (id < 0 || !choice->folders.insert(id).second) return S_OK;
  RETURN_IF_FAILED(inner->get_ParentFolder(folder.Out()));
  return folder ? AddFolders(folder.get(), choice) : E_FAIL;
}

HRESULT AddSurvey(ISurvey* survey, SurveyChoice* choice) {
  VARIANT_BOOL deleted = VARIANT_FALSE;
  int32_t id = -1;
  RETURN_IF_FAILED(survey->IsDeleted(&deleted));
  if (deleted) return S_OK;
  RETURN_IF_FAILED(survey->get_ID(&id));
  if (!choice->shown.insert(id).second) return S_OK;
  return AddFolders(survey, choice);
}

}  // namespace

bool SurveyChoice::MarkAll(bool mark) {
  const std::set<int32_t> before = std::move(marked);
  marked = mark ? shown : std::set<int32_t>();
  return marked != before;
}

HRESULT AddSurveys(IEnumSurvey* surveys, bool marked, SurveyChoices* choices) {
  RETURN_IF_FAILED(surveys->Reset());
  std::shared_ptr<SurveyChoice> choice;
  for (com::Ref<ISurvey> survey; surveys->Next(survey.Out()) == S_OK && survey;) {
    com::Ref<ISurveyDataset> dataset;
    RETURN_IF_FAILED(survey->get_SurveyDataset(dataset.Out()));
    // Neighbors from the same dataset reuse the last choice without a search.
    if (!choice || !com::SameObject(choice->dataset, dataset)) {
      const auto known = std::find_if(choices->begin(), choices->end(), [&](const auto& one) {
        return com::SameObject(one->dataset, dataset);
      });
      choice = known == choices->end() ? nullptr : *known;
      if (!choice && !marked)
        choice = choices->emplace_back(std::make_shared<SurveyChoice>(SurveyChoice{.dataset = dataset}));
    }
    // A marked survey whose dataset has no choice is skipped, not an error.
    if (!choice) continue;
    if (marked) {
      int32_t id = -1;
      RETURN_IF_FAILED(survey->get_ID(&id));
      if (choice->shown.contains(id)) choice->marked.insert(id);
    } else {
      RETURN_IF_FAILED(AddSurvey(survey, choice.get()));
    }
  }
  return S_OK;
}

HRESULT ChosenSurveys::FinalConstruct(SurveyChoices choices, bool marked, bool unmarked) {
  choices_ = std::move(choices);
  marked_ = marked;
  unmarked_ = unmarked;
  return S_OK;
}

HRESULT ChosenSurveys::Next(ISurvey** Survey) {
  if (!Survey) return E_POINTER;
  *Survey = nullptr;
  for (; choice_ < choices_.size(); ++choice_, last_ = -1) {
    const SurveyChoice& choice = *choices_[choice_];
    const auto surveys = choice.dataset.As<ISurveyContainer>();
    if (!surveys) return E_FAIL;
    // No iterator is kept between calls, just the last ID. With shown {2, 5, 9} and last_ 5, the
    // search resumes at 9.
    for (auto at = choice.shown.upper_bound(last_); at != choice.shown.end(); ++at) {
      last_ = *at;
      // A marked survey is passed over if marked_ is false, an unmarked one if unmarked_ is false.
      if (choice.marked.contains(last_) ? !marked_ : !unmarked_) continue;
      // One that was deleted meanwhile is passed over.
      if (SUCCEEDED(surveys->get_SurveyByID(last_, Survey)) && *Survey) return S_OK;
    }
  }
  return S_FALSE;
}

HRESULT ChosenSurveys::Reset() {
  choice_ = 0;
  last_ = -1;
  return S_OK;
}

}  // namespace inputkit
