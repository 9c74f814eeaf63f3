// Tools and drawing for COGO data.
#pragma once

#include "idl/types.h"

enum voskSurveyCOGORenderingUnit : int32_t {
  voskSurveyCOGORenderingUnitDefault = 0,
  voskSurveyCOGORenderingUnitMapUnits = 1,
  voskSurveyCOGORenderingUnitUIUnits = 2,
};
