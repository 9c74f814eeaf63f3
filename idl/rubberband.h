// Shapes that follow the pointer while editing.
#pragma once

#include "idl/types.h"

enum voskSurveyLineFeedbackPhase : int32_t {
  voskSurveyLineFeedbackPoint1 = 1,
  voskSurveyLineFeedbackPoint2 = 2,
};

enum voskSurveyCircleFeedbackPhase : int32_t {
  voskSurveyCircleFeedbackCenter = 1,
  voskSurveyCircleFeedbackRadius = 2,
};

enum voskSurveyAngleFeedbackPhase : int32_t {
  voskSurveyAngleFeedbackLine1 = 1,
  voskSurveyAngleFeedbackLine2 = 2,
};
