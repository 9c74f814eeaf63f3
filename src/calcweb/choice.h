// The computations that the user has chosen in the survey explorer: the one whose details show, or the marked
// ones of a list.
#pragma once

#include <vector>

#include "com/ref.h"
#include "com/text.h"
#include "idl/fieldstore.h"
#include "idl/survey_editor.h"

namespace calcweb {

bool ShowsDetails(ISurveyEditor* editor);
bool CanEdit(ISurveyEditor* editor);

class Choice {
 public:
  explicit Choice(ISurveyEditor* editor);
  bool HasAny() const { return active_ || !sets_.empty(); }
  bool HasOne() const { return active_ || (onlyComputations_ && sets_.size() == 1 && sets_[0].count == 1); }
  // In the order of their numbers.
  std::vector<com::Ref<IComputation>> Read() const;

 private:
  struct Set {
    com::Ref<ISurveyClass> surveyClass;
    com::Ref<IIDSet> ids;
    int32_t count;
  };
  com::Ref<IComputation> active_;
  std::vector<Set> sets_;
  bool onlyComputations_ = true;
};

}  // namespace calcweb
