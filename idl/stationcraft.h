// Tools and drawing for total-station data.
#pragma once

#include "idl/types.h"

enum voskSurveyTacmoRenderingUnit : int32_t {
  voskSurveyTacmoRenderingUnitDefault = 0,
  voskSurveyTacmoRenderingUnitMapUnits = 1,
  voskSurveyTacmoRenderingUnitUIUnits = 2,
};
