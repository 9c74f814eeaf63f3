// Surveys to choose from, by dataset: which are shown, which are marked, and the folders on the way to them.
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "com/object.h"
#include "idl/fieldstore.h"

namespace inputkit {

struct SurveyChoice {
  com::Ref<ISurveyDataset> dataset;
  std::set<int32_t> shown, marked, folders;

  bool Mark(int32_t survey, bool mark) {
    return mark ? marked.insert(survey).second : marked.erase(survey) > 0;
  }
  bool MarkAll(bool mark);  // whether anything has changed
};
// Enumerations that follow the marks keep them alive.
using SurveyChoices = std::vector<std::shared_ptr<SurveyChoice>>;

// Deleted surveys are left out. Only surveys that are shown can be marked.
HRESULT AddSurveys(IEnumSurvey* surveys, bool marked, SurveyChoices* choices);

// Dataset by dataset, by ID. Reads what is marked when it comes to it.
class ChosenSurveys final : public com::Object<ChosenSurveys, IEnumSurvey> {
 public:
  HRESULT FinalConstruct(SurveyChoices choices, bool marked, bool unmarked);
  HRESULT Next(ISurvey** Survey) override;
  HRESULT Reset() override;

 private:
  SurveyChoices choices_;
  bool marked_ = true, unmarked_ = true;
  std::size_t choice_ = 0;
  int32_t last_ = -1;  // survey of the current choice
};

}  // namespace inputkit
