// A plane for places that have none of their own: those in degrees, and on maps for the web.
#pragma once

#include "com/ref.h"
#include "idl/host_geometry.h"

namespace markcraft {

// The UTM zone around a place, on WGS 84; null when it can't be found.
com::Ref<IHostSpatialReference> ZoneOf(IHostPoint* place);
// How much longer lengths are in a zone than on the ground; points far outside have an easting, too.
double ZoneScale(double easting);

}  // namespace markcraft
