// Automation values of survey objects. A value is missing when it is VT_EMPTY or VT_NULL.
#pragma once

#include <optional>

#include "com/variant.h"

namespace common {

inline bool IsMissing(const VARIANT& value) { return value.vt == VT_EMPTY || value.vt == VT_NULL; }

void ClearVariantToNull(VARIANT* value);

// Nothing for any value but a double.
inline std::optional<double> NumberIn(const VARIANT& value) {
  return value.vt == VT_R8 ? std::optional(value.dblVal) : std::nullopt;
}
inline com::Variant NumberOrNull(std::optional<double> number) {
  return number ? com::Variant(*number) : com::Variant::Null();
}

// The value as a double; texts in the user's way of writing numbers. Fails for a missing one.
HRESULT ToDouble(const VARIANT& value, double* number);

// A text that a person has typed becomes a value. Fails where that would be another one: "2.5" is no whole
// number, "2026" no date.
HRESULT ReadTyped(com::Variant* typed, VARTYPE type);

// Same type, same content; objects by identity.
bool SameValue(const VARIANT& a, const VARIANT& b);

}  // namespace common
