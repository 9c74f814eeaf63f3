// Commands and pages of data exchange.
#pragma once

#include "com/types.h"

enum voskSurveyExportedCoordType : int32_t {
  voskSurveyExportedCoordCurrent = 0,
  voskSurveyExportedCoordAll = 1,
};
