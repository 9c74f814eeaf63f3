#pragma once

#include "idl/host_geometry.h"

namespace jobport {

// There are two feet, and files only say "foot". They mean that of their reference: its metres, 0 when the
// reference isn't in feet.
double FootOf(IHostSpatialReference* reference);

}  // namespace jobport
