// The links themselves: a feature's vertex carries the unique ID of the survey point that it is linked to, 0
// for none.
#pragma once

#include <span>

#include "idl/host_rows.h"
#include "idl/host_workspace.h"

// Unlinks vertices of a feature and stores it, in one edit operation.
HRESULT UnlinkVertices(IHostWorkspace* workspace, IHostFeature* feature, std::span<const int32_t> vertices);
