// The property sheets of layers and of the map, with the pages that servers offer for them.
#pragma once

#include "idl/host_application.h"

namespace host {

// S_FALSE: cancelled. E_FAIL: there is nothing to change.
HRESULT EditLayerProperties(IHostApplication* application, IHostMapDocument* document, IHostLayer* layer);
HRESULT EditMapProperties(IHostApplication* application, IHostMapDocument* document);

}  // namespace host
