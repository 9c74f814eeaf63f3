#pragma once

#include "idl/types.h"

namespace com {

// The usual end of a getter: E_POINTER when the caller has no place for the value.
template <class T, class U>
HRESULT Answer(const T& value, U* out) {
  if (!out) return E_POINTER;
  *out = static_cast<U>(value);
  return S_OK;
}
inline HRESULT Answer(bool value, VARIANT_BOOL* out) {
  return Answer(value ? VARIANT_TRUE : VARIANT_FALSE, out);
}

}  // namespace com
