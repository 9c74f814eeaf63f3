// Pages that tell what they apply to.
#pragma once

#include "idl/host_application.h"
#include "idl/sheetbox.h"

namespace common {

bool AppliesTo(IHostPropertyPageExt* page, IUnknown* object);
// Those of a category that apply to the object, in the order of their priorities. S_FALSE: none does.
HRESULT AppendPagesFor(IUnknown* object, const CATID& category, IPropertyDlg* sheet);

}  // namespace common
