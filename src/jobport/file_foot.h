#pragma once

#include "idl/host_geometry.h"

namespace jobport {

// There are two feet, and files only say "foot". They mean that of their reference, else the US survey foot.
// In metres.
double FootOf(IHostSpatialReference* reference);

}  // namespace jobport
