// Listening to an object's events without being kept alive by it.
#pragma once

#include "com/events.h"

namespace common {

inline HRESULT AtlAdviseChecked(IUnknown* source, IUnknown* sink, const IID& events, uint32_t* cookie) {
  return com::AdviseWeakly(source, sink, events, cookie);
}
// The cookie is 0 afterwards, whatever the result.
inline HRESULT AtlUnadviseChecked(IUnknown* source, IUnknown* /*sink*/, const IID& events, uint32_t* cookie) {
  return com::Unadvise(source, events, cookie);
}

}  // namespace common
