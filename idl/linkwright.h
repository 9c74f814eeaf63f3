// Links between features and survey points.
#pragma once

#include "idl/types.h"

enum voskSurveyLinkConflictType : int32_t {
  voskSurveySeveralTypes = 0,
  voskSurveyMultipleDorovaVovere = 1,
  voskSurveySameFeature = 2,
  voskSurveyDifferentFeature = 3,
};

enum voskSurveyLinkConflictZoomOption : int32_t {
  voskSurveyZoomPercent = 0,
  voskSurveyFixedScale = 1,
  voskSurveyRelativeScale = 2,
};
