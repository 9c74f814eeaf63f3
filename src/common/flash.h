// Shows where objects are: their shapes flash on the map.
#pragma once

#include "idl/host_display.h"

namespace common {

// `geometryOrArray`: IHostGeometry or IHostArray of them. `animate`: lines run towards them first. Drawing on
// the display has been started.
void FlashObjectsAnimated(bool animate, IHostScreenDisplay* display, IUnknown* geometryOrArray);

}  // namespace common
