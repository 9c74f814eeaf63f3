#pragma once

#include <vector>

#include "com/ref.h"
#include "idl/host_application.h"
#include "idl/host_map.h"

namespace common {

com::Ref<IHostMap> FocusMapOf(IHostApplication* application);  // null: it shows none

// Those that are switched on, with their groups, from the top down.
std::vector<com::Ref<IHostRenderedFeatureLayer>> VisibleFeatureLayers(IHostMap* map);

}  // namespace common
