#pragma once

#include <vector>

#include "com/ref.h"
#include "idl/host_map.h"

namespace common {

// Those that are switched on, with their groups, from the top down.
std::vector<com::Ref<IHostRenderedFeatureLayer>> VisibleFeatureLayers(IHostMap* map);

}  // namespace common
