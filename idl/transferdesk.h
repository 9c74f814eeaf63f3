// Commands and pages of data exchange.
#pragma once

#include "idl/types.h"

enum voskSurveyExportedCoordType : int32_t {
  voskSurveyExportedCoordCurrent = 0,
  voskSurveyExportedCoordAll = 1,
};
