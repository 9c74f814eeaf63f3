/*
 * Turns class ids into the host's identifier objects and back by way of their text form.
 */
#include "common/identifiers.h"

#include "com/module.h"
#include "com/variant.h"

namespace common {

HRESULT SetUIDFromGuid(IHostIdentifier* identifier, const GUID& guid) {
  if (!identifier) return E_POINTER;
  return identifier->put_Value(com::Variant(com::GuidText(guid)));
}

GUID GuidFromUID(IHostIdentifier* identifier) {
  com::Variant value;
  GUID guid;
  if (!identifier || FAILED(identifier->get_Value(&value))) return GUID_NULL;
  return com::ParseGuid(value.Text(), &guid) ? guid : GUID_NULL;
}

// If filling fails, the new object stays in `identifier`, so the result has to be checked, not the
// reference.
HRESULT CreateUID(const GUID& guid, com::Ref<IHostIdentifier>* identifier) {
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostIdentifier, identifier));
  return SetUIDFromGuid(*identifier, guid);
}

}  // namespace common
