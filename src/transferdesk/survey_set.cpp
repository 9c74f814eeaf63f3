/*
 * Collects surveys without duplicates and hands them out through a single cursor, which adding
 * moves as well as reading.
 */
#include "transferdesk/survey_set.h"

#include <algorithm>

namespace transferdesk {

void SurveySet::Add(ISurvey* survey) {
  const auto same = [&](const com::Ref<ISurvey>& other) { return com::SameObject(other, survey); };
  // Null is passed over without a word, and the same object may come in through different
  // interface pointers.
  if (survey && std::ranges::none_of(surveys_, same)) surveys_.emplace_back(survey);
  at_ = surveys_.size();
}

HRESULT SurveySet::AddAll(ISurveyDataset* dataset) {
  com::Ref<IEnumSurvey> all;
  if (!dataset || FAILED(dataset->SearchSurveys(nullptr, all.Out())) || !all) return E_FAIL;
  // Ends at a null survey, too, whatever the result says.
  for (com::Ref<ISurvey> survey; all->Next(survey.Out()) == S_OK && survey;) Add(survey);
  return S_OK;
}

HRESULT SurveySet::Next(ISurvey** Survey) {
  if (!Survey) return E_POINTER;
  *Survey = nullptr;
  return at_ < surveys_.size() ? surveys_[at_++].CopyTo(Survey) : E_FAIL;
}

}  // namespace transferdesk
