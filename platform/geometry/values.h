// Small steps that members of interfaces share.
#pragma once

#include <string>

#include "com/stream.h"

namespace geometry {

template <class T>
HRESULT Put(const T& value, T* out) {
  if (!out) return E_POINTER;
  *out = value;
  return S_OK;
}
inline HRESULT PutBool(bool value, VARIANT_BOOL* out) {
  return Put(value ? VARIANT_TRUE : VARIANT_FALSE, out);
}

// Stored texts: the number of their UTF-16 units (u32), then these.
inline HRESULT WriteText(IStream* stream, const std::u16string& text) {
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<uint32_t>(text.size())));
  return com::WriteExact(stream, text.data(), text.size() * sizeof(char16_t));
}
inline HRESULT ReadText(IStream* stream, std::u16string* text) {
  return com::Guard([&]() -> HRESULT {
    uint32_t size = 0;
    RETURN_IF_FAILED(com::ReadValue(stream, &size));
    if (size > com::BytesLeft(stream) / sizeof(char16_t)) return E_FAIL;
    text->resize(size);
    return com::ReadExact(stream, text->data(), size * sizeof(char16_t));
  });
}

}  // namespace geometry
