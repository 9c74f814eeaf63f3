#include "transferdesk/pages/survey_page.h"

namespace transferdesk {

// The list is sorted by name, the collection's first survey is the one proposed.
void SurveyPage::Open() {
  com::Ref<IEnumSurvey> offered;
  ui::Choices list(Item(IDC_SURVEY));
  surveys_.clear();
  BeginAt(IDC_SURVEY);
  if (SUCCEEDED(definition()->get_SurveyCollection(offered.Out()))) offered->Reset();
  for (com::Ref<ISurvey> survey; offered && offered->Next(survey.Out()) == S_OK && survey;) {
    com::String name;
    if (FAILED(survey->GetName(name.Out())) || name.empty()) continue;
    list.Add(name, std::ssize(surveys_));
    surveys_.push_back(survey);
  }
  if (!surveys_.empty()) list.SelectData(0);
  Choose();
  SetDirty(true);  // it is applied also when the user changes nothing
}

bool SurveyPage::Choose() {
  const auto row = static_cast<std::size_t>(ui::Choices(Item(IDC_SURVEY)).SelectedData(-1));
  return row < surveys_.size() && SUCCEEDED(definition()->putref_Survey(surveys_[row]));
}

void SurveyPage::OnCommand(int id, int code) {
  if (id != IDC_SURVEY || (code != ui::CBN_SELCHANGE && code != ui::CBN_CLOSEUP) || !definition()) return;
  Choose();
  SetDirty(true);
}

HRESULT SurveyPage::Apply() {
  if (!definition()) return E_FAIL;
  if (!Choose()) return E_UNEXPECTED;
  SetDirty(false);
  return S_OK;
}

}  // namespace transferdesk
