/*
 * Converts numbers between units through a COM converter object, and orders two VARIANT numbers by
 * bringing the first into the unit of the second.
 */
#include "common/units.h"

#include <cmath>

#include "com/module.h"
#include "common/values.h"

namespace common {

HRESULT ConvertUnits(IUnitbase* from, IUnitbase* to, double value, double* result) {
  if (!from && !to) return *result = value, S_OK;
  com::Ref<IScalarValueConverter> converter;
  RETURN_IF_FAILED(com::CreateObject(CLSID_ScalarValueConverter, &converter));
  RETURN_IF_FAILED(converter->SetRefs(from, to));
  return converter->Convert(VARIANT(), value, result);
}

HRESULT CompareValues(IUnitbase* unitA, const VARIANT& a, IUnitbase* unitB, const VARIANT& b, int* result) {
  double numberA = NAN, numberB = NAN;
  if (!IsMissing(a)) RETURN_IF_FAILED(ToDouble(a, &numberA));
  if (!IsMissing(b)) RETURN_IF_FAILED(ToDouble(b, &numberB));
  // Missing values and NaN don't reach the converter: only `a` missing gives -2, only `b` missing
  // 2, both 0.
  if (std::isnan(numberA) || std::isnan(numberB)) {
    *result = std::isnan(numberA) ? (std::isnan(numberB) ? 0 : -2) : 2;
    return S_OK;
  }
  // With one unit alone the bare numbers are compared.
  if (unitA && unitB) RETURN_IF_FAILED(ConvertUnits(unitA, unitB, numberA, &numberA));
  *result = numberA == numberB ? 0 : numberA > numberB ? 1 : -1;
  return S_OK;
}

}  // namespace common
