#pragma once

#include "com/ref.h"
#include "idl/host_application.h"
#include "idl/host_map.h"

namespace common {

// What the application shows; null: no map.
com::Ref<IHostMapDocument> MapDocumentOf(IHostApplication* application);
com::Ref<IHostMap> FocusMapOf(IHostApplication* application);

}  // namespace common
