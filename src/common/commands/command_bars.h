// What the host can do, by class ids: also what stands on no bar.
#pragma once

#include "com/ref.h"
#include "idl/host_application.h"
#include "idl/host_commands.h"

namespace common {

com::Ref<IHostFrameworkFacet> FindItem(IHostApplication* application, const CLSID& clsid);  // null: none

// Makes a tool the current one, as a click on its button does; also when it is that already. E_FAIL: there is
// none.
HRESULT TakeTool(IHostApplication* application, const CLSID& clsid);
// If it is the current one, another takes its place; null: the plain pointer.
void PutToolAway(IHostApplication* application, const CLSID& clsid, IHostFrameworkFacet* next);

}  // namespace common
