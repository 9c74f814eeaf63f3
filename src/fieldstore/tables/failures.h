// The usual texts of failures that have none of their own.
#pragma once

#include "fieldstore/internal.h"

namespace fieldstore {

// Leaves the usual text for a general failure on the thread and returns it.
HRESULT ReportComError(HRESULT result, const CLSID& clsid, const IID& iid);

}  // namespace fieldstore
