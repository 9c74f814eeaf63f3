#include "markcraft/point_tool/point_form.h"

namespace markcraft {

// Only new points wait with everything: one that has lost its coordinates can still be renamed. A refused
// name is told once; the positions of a point that has another one are stored meanwhile.
// None is created with a number that a slip was to replace.
Step PointForm::Next() const {
  if (overwrites) return Step::kKeep;
  if (nameTyped && !nameUsable && !nameTold) return Step::kRefuseName;
  if (isNew ? !position.IsComplete() || hidesValue : !TakesName() && !TakesPosition()) return Step::kWait;
  if (isNew && !nameUsable) return Step::kRefuseName;
  return position.IsComplete() && !hasCoordinate ? Step::kCreate : Step::kStore;
}

voskSurveyObjectDataState PointForm::State(bool outOfDate) const {
  if (!nameUsable) return voskSurveyObjectDataIncorrect;
  if (!position.IsComplete() || unreadable) return voskSurveyObjectDataIncomplete;
  return outOfDate ? voskSurveyObjectDataOutOfDate : voskSurveyObjectDataValid;
}

}  // namespace markcraft
