#pragma once

#include "com/ref.h"
#include "idl/host_display.h"

namespace rubberband {

// Takes the display out of the map editor; E_INVALIDARG for anything else.
HRESULT FindDisplay(IUnknown* application, com::Ref<IHostScreenDisplay>* display);

}  // namespace rubberband
