// Automation values and what the database keeps, by the type of a field (see HostFieldType).
#pragma once

#include "com/variant.h"
#include "geodb/core/schema.h"

namespace geodb {

VARTYPE VariantType(FieldType type);

// Blobs become streams of their own. A stored value of another type is converted.
HRESULT ToVariant(const Value& value, FieldType type, VARIANT* out);
// Empty and null are null. What can't be converted, is too long or may not be null fails and leaves `out`.
HRESULT FromVariant(const VARIANT& variant, const FieldInfo& field, Value* out);

}  // namespace geodb
