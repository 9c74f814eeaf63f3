/*
 * Makes units, converts numbers between them and compares values that carry different units. Units
 * come from the unit environment, either by code or built from a name and a factor. CompareValues
 * relies on ConvertUnits to bring both numbers to one unit first.
 */
#include "common/values/units.h"

#include <cmath>

#include "com/module.h"
#include "com/text.h"
#include "common/values/values.h"

namespace common {

HRESULT CreatePredefinedUnit(int32_t code, com::Ref<IUnitbase>* unit) {
  com::Ref<IUnitbaseEnvironment> environment;
  RETURN_IF_FAILED(com::CreateObject(CLSID_UnitbaseEnvironment, &environment));
  return environment->CreatePredefinedUnitbase(code, unit->Out());
}

// Builds the predefined unit anew for each call and compares by content, so the two needn't be the
// same object.
bool IsPredefinedUnit(IUnitbase* unit, int32_t code) {
  com::Ref<IUnitbase> predefined;
  VARIANT_BOOL equal = VARIANT_FALSE;
  return unit && SUCCEEDED(CreatePredefinedUnit(code, &predefined)) &&
         SUCCEEDED(predefined->IsEqual(unit, &equal)) && equal;
}

HRESULT CreateUnit(std::u16string_view name, bool angular, double factor, com::Ref<IUnitbase>* unit) {
  com::Ref<IUnitbaseEnvironment> environment;
  com::Ref<IUnitbaseBase> base;
  com::Ref<IUnitbaseEdit> made;
  RETURN_IF_FAILED(com::CreateObject(CLSID_UnitbaseEnvironment, &environment));
  RETURN_IF_FAILED(com::CreateObject(CLSID_Unitbase, &made));
  RETURN_IF_FAILED(
      environment->get_BaseByTypeID(com::String(angular ? u"Angle" : u"Length").get(), base.Out()));
  RETURN_IF_FAILED(made->put_Name(com::String(name).get()));
  RETURN_IF_FAILED(made->putref_Base(base));
  RETURN_IF_FAILED(made->put_BaseUnitsPerUnit(factor));
  // An origin of 0 makes the unit a pure scale, without an offset.
  RETURN_IF_FAILED(made->put_ValueAtBaseOrigin(0));
  *unit = made;
  return S_OK;
}

HRESULT ConvertUnits(IUnitbase* from, IUnitbase* to, double value, double* result) {
  // Two base units need no converter; a single null is passed on to SetRefs.
  if (!from && !to) {
    *result = value;
    return S_OK;
  }
  com::Ref<IScalarValueConverter> converter;
  RETURN_IF_FAILED(com::CreateObject(CLSID_ScalarValueConverter, &converter));
  RETURN_IF_FAILED(converter->SetRefs(from, to));
  return converter->Convert(VARIANT(), value, result);
}

HRESULT CompareValues(IUnitbase* unitA, const VARIANT& a, IUnitbase* unitB, const VARIANT& b, int* result) {
  // NaN marks a missing value from here on. A value that is present but not a number fails
  // instead.
  double numberA = NAN, numberB = NAN;
  if (!IsMissing(a)) RETURN_IF_FAILED(ToDouble(a, &numberA));
  if (!IsMissing(b)) RETURN_IF_FAILED(ToDouble(b, &numberB));
  if (std::isnan(numberA) || std::isnan(numberB)) {
    *result = std::isnan(numberA) ? (std::isnan(numberB) ? 0 : -2) : 2;
    return S_OK;
  }
  // Compares in the unit of `b`: 1 km against 1000 m becomes 1000 against 1000 and gives 0. The
  // comparison is exact, without a tolerance.
  if (unitA && unitB) RETURN_IF_FAILED(ConvertUnits(unitA, unitB, numberA, &numberA));
  *result = numberA == numberB ? 0 : numberA > numberB ? 1 : -1;
  return S_OK;
}

}  // namespace common
