#pragma once

#include "idl/layerhost.h"

namespace layerhost {

// The class that shows what is found in a sublayer: of the host's category, else the installed default.
// GUID_NULL: there is none.
CLSID FindIdentifyView(IHostLayer* layer);

}  // namespace layerhost
