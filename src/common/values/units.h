// Values with units.
#pragma once

#include "com/ref.h"
#include "com/variant.h"
#include "idl/unitbase.h"

namespace common {

// `code`: voskSurveyUnitbaseFactoryCodes.
HRESULT CreatePredefinedUnit(int32_t code, com::Ref<IUnitbase>* unit);

bool IsPredefinedUnit(IUnitbase* unit, int32_t code);
// `factor`: metres or radians per unit.
HRESULT CreateUnit(std::u16string_view name, bool angular, double factor, com::Ref<IUnitbase>* unit);

// A null unit is the base unit. Nothing is folded into a cycle.
HRESULT ConvertUnits(IUnitbase* from, IUnitbase* to, double value, double* result);

// -1, 0, 1; -2: only `a` is missing, 2: only `b`. NaN is missing.
// Without both units the numbers count as they are.
HRESULT CompareValues(IUnitbase* unitA, const VARIANT& a, IUnitbase* unitB, const VARIANT& b, int* result);

}  // namespace common
