#pragma once

#include "com/ref.h"
#include "idl/host_application.h"
#include "idl/host_commands.h"

namespace calcweb {

// A bar or menu of the application, by the class of its definition; null: there is none.
com::Ref<IHostFrameworkFacet2> FindBar(IHostApplication* application, const CLSID& clsid);

}  // namespace calcweb
