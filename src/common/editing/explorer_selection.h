#pragma once

#include "com/ref.h"
#include "com/text.h"
#include "idl/fieldstore.h"
#include "idl/survey_editor.h"

namespace common {

struct SelectedPoints {
  com::Ref<ISurveyClass> surveyClass;  // null: no points are selected
  com::Ref<IIDSet> ids;
};
// The survey points that are selected in the open explorer, or the one that it shows in detail. Of one class:
// `only`, if it is given, else the first that has any.
SelectedPoints PointsSelectedInExplorer(ISurveyEditor* editor, ISurveyClass* only = nullptr);

}  // namespace common
