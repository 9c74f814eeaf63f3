// How members of interfaces run code that may fail: exceptions become result codes, and the thread's error
// information says in words what went wrong.
#pragma once

#include "com/result.h"
#include "com/text.h"
#include "geodb/core/value.h"

namespace geodb {

HRESULT ResultOf(const DatabaseError& error);  // sets the error information as well

template <class Body>
HRESULT Run(Body&& body) noexcept {
  return com::Guard([&]() -> HRESULT {
    try {
      if constexpr (std::is_void_v<decltype(body())>) {
        body();
        return S_OK;
      } else {
        return body();
      }
    } catch (const DatabaseError& error) {
      return ResultOf(error);
    }
  });
}

std::string ToUtf8(std::u16string_view text);
inline std::string ToUtf8(BSTR text) { return ToUtf8(com::View(text)); }
com::String ToText(std::string_view text);
com::String PathText(std::string_view path);  // leads back to the file, also when its name isn't UTF-8

template <class T, class U>
HRESULT Put(const U& value, T* out) {
  if (!out) return E_POINTER;
  *out = static_cast<T>(value);
  return S_OK;
}
inline HRESULT PutBool(bool value, VARIANT_BOOL* out) {
  return Put(value ? VARIANT_TRUE : VARIANT_FALSE, out);
}

}  // namespace geodb
