// Class ids in the host's identifier objects.
#pragma once

#include "com/ref.h"
#include "idl/host_identifier.h"

namespace common {

HRESULT SetUIDFromGuid(IHostIdentifier* identifier, const GUID& guid);
GUID GuidFromUID(IHostIdentifier* identifier);  // zero: null, unreadable or no braced identifier
HRESULT CreateUID(const GUID& guid, com::Ref<IHostIdentifier>* identifier);

}  // namespace common
