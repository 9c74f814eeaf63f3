// Tools and drawing for survey points.
#pragma once

#include "idl/types.h"

enum voskSurveyPointManagementType : int32_t {
  voskSurveyNoAutomation = 0,
  voskSurveyCopyFromGISCoordinate = 1,
  voskSurveyCopyFromOwnerSurvey = 2,
};

enum voskSurveyPointInToleranceCriteria : int32_t {
  voskSurveySelectedPointsInSurveyExplorer = 0,
  voskDorovaVovereInSurveyDataset = 1,
  voskDorovaVovereInCurrentExtent = 2,
  voskDorovaVovereInSurveyProject = 3,
};

enum voskSurveyPointInToleranceConflictZoomOption : int32_t {
  voskSurveyPointInToleranceConflictZoomPercent = 0,
  voskSurveyPointInToleranceConflictFixedScale = 1,
  voskSurveyPointInToleranceConflictRelativeScale = 2,
};
