#include "common/values/values.h"

#include <cmath>

#include "common/values/number_text.h"
#include "os/locale.h"

namespace common {

void ClearVariantToNull(VARIANT* value) {
  com::ClearVariant(value);
  value->vt = VT_NULL;
}

HRESULT ToDouble(const VARIANT& value, double* number) {
  if (IsMissing(value)) return DISP_E_TYPEMISMATCH;
  com::Variant converted;
  RETURN_IF_FAILED(com::ChangeType(&converted, &value, VT_R8));
  *number = converted.dblVal;
  return S_OK;
}

// Checks what the user typed before converting it, and leaves `typed` as it is when a check fails.
HRESULT ReadTyped(com::Variant* typed, VARTYPE type) {
  com::Variant number(*typed);
  if (type == VT_DATE && !os::UserLocale().ParseDateTime(typed->Text())) return DISP_E_TYPEMISMATCH;
  const bool isMeasure = type == VT_R8 || type == VT_R4;
  if (isMeasure && !ReadMeasure(typed->Text())) return DISP_E_TYPEMISMATCH;
  const bool isWhole = type == VT_I2 || type == VT_I4;
  // The conversion alone would round: 2.5 differs from its floor, 2, and is refused as a whole
  // number.
  if (isWhole && SUCCEEDED(number.ChangeType(VT_R8)) && number.dblVal != std::floor(number.dblVal))
    return DISP_E_TYPEMISMATCH;
  return typed->ChangeType(type);
}

bool SameValue(const VARIANT& a, const VARIANT& b) {
  // Nothing is converted, so a VT_I4 of 5 and a VT_R8 of 5 differ.
  if (a.vt != b.vt) return false;
  switch (a.vt) {
    case VT_EMPTY:
    case VT_NULL:
      return true;
    case VT_I1:
    case VT_UI1:
      return a.bVal == b.bVal;
    case VT_I2:
    case VT_UI2:
    case VT_BOOL:
      return a.iVal == b.iVal;
    case VT_I4:
    case VT_UI4:
    case VT_INT:
    case VT_UINT:
    case VT_ERROR:
      return a.lVal == b.lVal;
    case VT_I8:
    case VT_UI8:
    case VT_CY:
      return a.llVal == b.llVal;
    case VT_R4:
      return a.fltVal == b.fltVal;
    case VT_R8:
    case VT_DATE:
      return a.dblVal == b.dblVal;
    case VT_BSTR:
      return com::View(a.bstrVal) == com::View(b.bstrVal);
    case VT_UNKNOWN:
    case VT_DISPATCH:
      return com::SameObject(a.punkVal, b.punkVal);
    // Other types, such as arrays, count as different even from themselves.
    default:
      return false;
  }
}

}  // namespace common
