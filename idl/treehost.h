// Surveys and units in the catalog.
#pragma once

#include "idl/types.h"

using voskTreehostError = HRESULT;
inline constexpr HRESULT E_TREEHOST_OBJECTALREADYEXISTS = MakeResult(0x80040200);
