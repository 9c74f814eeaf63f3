/*
 * Converts numbers from one unit into another that measures the same base. SetRefs reads the scale
 * of both units, checks that their bases agree and stores one finished conversion, which Convert
 * then applies without asking the units again. Until SetRefs has succeeded once, Convert has
 * nothing to apply and returns E_FAIL.
 */
#include "unitbase/value_converter.h"

#include <cmath>

namespace unitbase {

namespace {

// A missing unit is the base unit: the scale stays as it is.
HRESULT ReadUnit(IUnitbase* unit, com::Ref<IUnitbaseBase>* quantity, Scale* scale) {
  if (!unit) return S_OK;
  RETURN_IF_FAILED(unit->get_Base(quantity->Out()));
  if (!*quantity) return E_INVALIDARG;
  RETURN_IF_FAILED(unit->get_BaseUnitsPerUnit(&scale->baseUnitsPerUnit));
  return unit->get_ValueAtBaseOrigin(&scale->valueAtBaseOrigin);
}

}  // namespace

HRESULT ValueConverter::SetRefs(IUnitbase* SourceRef, IUnitbase* TargetRef) {
  com::Ref<IUnitbaseBase> sourceQuantity, targetQuantity;
  Scale sourceScale, targetScale;
  RETURN_IF_FAILED(ReadUnit(SourceRef, &sourceQuantity, &sourceScale));
  RETURN_IF_FAILED(ReadUnit(TargetRef, &targetQuantity, &targetScale));
  // One side may be null and then stands for the base unit of the other one's base. With both null
  // there is no base at all.
  if (!sourceQuantity && !targetQuantity) return E_INVALIDARG;
  if (sourceQuantity && targetQuantity) {
    VARIANT_BOOL same = VARIANT_FALSE;
    RETURN_IF_FAILED(sourceQuantity->IsSameBase(targetQuantity, &same));
    if (!same) return E_INVALIDARG;
  }
  const com::Ref<IUnitbaseBase>& quantity = targetQuantity ? targetQuantity : sourceQuantity;
  VARIANT_BOOL hasCycles = VARIANT_FALSE;
  std::optional<double> cycleLength;
  RETURN_IF_FAILED(quantity->get_HasCycles(&hasCycles));
  // Without cycles the optional stays empty; emplace() gives the getter a double to fill.
  if (hasCycles) RETURN_IF_FAILED(quantity->get_CycleLength(&cycleLength.emplace()));

  const auto conversion = Conversion::Between(sourceScale, targetScale, cycleLength);
  if (!conversion) return E_FAIL;
  conversion_ = conversion;
  source_ = SourceRef;
  target_ = TargetRef;
  return S_OK;
}

HRESULT ValueConverter::Convert(VARIANT CycleStart, double Value, double* Result) {
  if (!Result) return E_POINTER;
  if (!conversion_) return E_FAIL;
  if (std::isnan(Value)) return E_INVALIDARG;
  // Only a VT_R8 cycle start folds the result into a cycle; with any other variant type, VT_EMPTY
  // included, it stays as converted.
  const double converted = conversion_->Convert(Value);
  *Result = CycleStart.vt == VT_R8 ? conversion_->Fold(converted, CycleStart.dblVal) : converted;
  return S_OK;
}

}  // namespace unitbase
