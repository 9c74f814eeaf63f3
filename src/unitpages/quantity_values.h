#pragma once

#include <limits>

#include "com/text.h"
#include "idl/unitbase.h"

namespace unitpages {

// What pages show of a base. NaN: it has no cycles.
struct QuantityValues {
  com::String typeId;
  com::String name;
  bool hasCycles = false;
  double cycleLength = std::numeric_limits<double>::quiet_NaN();
};

// Ends at the first value that can't be read; those behind it keep what they have.
inline HRESULT ReadQuantity(IUnitbaseBase* quantity, QuantityValues* values) {
  VARIANT_BOOL hasCycles = VARIANT_FALSE;
  RETURN_IF_FAILED(quantity->get_TypeID(values->typeId.Out()));
  RETURN_IF_FAILED(quantity->get_Name(values->name.Out()));
  RETURN_IF_FAILED(quantity->get_HasCycles(&hasCycles));
  values->hasCycles = hasCycles != VARIANT_FALSE;
  return hasCycles ? quantity->get_CycleLength(&values->cycleLength) : S_OK;
}

}  // namespace unitpages
