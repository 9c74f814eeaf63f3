// The property sheets of layers and of the map, with the pages that servers offer for them.
#pragma once

#include <vector>

#include "host/export.h"
#include "idl/host_application.h"

namespace host {

// The members of a category of pages that apply to the object, as they stand in its sheet.
HOST_EXPORT std::vector<CLSID> PagesFor(const CATID& category, IUnknown* object);

// S_FALSE: cancelled. E_FAIL: there is nothing to change.
HRESULT EditLayerProperties(IHostApplication* application, IHostMapDocument* document, IHostLayer* layer);
HRESULT EditMapProperties(IHostApplication* application, IHostMapDocument* document);

}  // namespace host
