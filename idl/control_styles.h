// Looks that several controls share.
#pragma once

#include "idl/types.h"

enum BorderStyleSettings : int32_t { bsNone = 0, bsFlat = 1, bs3D = 2 };

enum AppearanceType : int32_t { apFlat = 0, ap3D = 1, apSlim3D = 2 };
using AppearanceSettings = AppearanceType;  // controls other than the grid know the first two
