// Reports of computations.
#pragma once

#include "idl/types.h"

enum ReportAppearanceType : int32_t {
  rapFlat = 0,
  rap3D = 1,
  rapSlim3D = 2,
};
