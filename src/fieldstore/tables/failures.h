// What failures mean, and the usual texts of those that have none of their own.
#pragma once

#include "fieldstore/internal.h"

namespace fieldstore {

// Leaves the usual text for a general failure on the thread and returns it.
HRESULT ReportComError(HRESULT result, const CLSID& clsid, const IID& iid);

// Whether the database couldn't be read or written just now, which says nothing about what was asked for.
bool IsOfDatabase(HRESULT failure);

}  // namespace fieldstore
