// Shows where objects are: their shapes flash on the map.
#pragma once

#include "idl/host_display.h"

namespace common {

// `geometryOrArray`: IHostGeometry or IHostArray of them; points, multipoints, polylines and polygons flash.
// `animate`: lines run towards them first. Drawing on the display has been started; afterwards it shows what
// it showed before. Takes 0.3 seconds, the lines another 0.1.
void FlashObjectsAnimated(bool animate, IHostDisplay* display, IUnknown* geometryOrArray);

}  // namespace common
