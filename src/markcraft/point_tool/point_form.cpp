#include "markcraft/point_tool/point_form.h"

namespace markcraft {

// Only new points wait with everything: one that has lost its coordinates can still be renamed.
Step PointForm::Next() const {
  if (!nameTyped && !positionTyped) return Step::kNothing;
  if (isNew ? !position.IsComplete() : !nameTyped && !TakesPosition()) return Step::kWait;
  if (!nameUsable) return Step::kRefuseName;
  return position.IsComplete() && !hasCoordinate ? Step::kCreate : Step::kStore;
}

voskSurveyObjectDataState PointForm::State(bool outOfDate) const {
  if (!nameUsable) return voskSurveyObjectDataIncorrect;
  if (!position.IsComplete() || unreadable) return voskSurveyObjectDataIncomplete;
  return outOfDate ? voskSurveyObjectDataOutOfDate : voskSurveyObjectDataValid;
}

}  // namespace markcraft
