// Makes an empty feature class in a workspace: the dialog asks for its name, its shapes and its coordinate
// system.
#pragma once

#include "idl/host_catalog.h"
#include "ui/types.h"

namespace host {

// S_FALSE: the user gave up. A refused name is told in the dialog, so that another one can be typed.
HRESULT NewFeatureClass(ui::HWND owner, IHostCatalogObject* workspace);

}  // namespace host
