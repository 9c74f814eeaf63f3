#pragma once

#include "common/values/value_property.h"
#include "idl/unitbase.h"

namespace survey_engine {

// The whole outside of measurements, setups and results is made of these.
using Value = common::ValueProperty;

// The unit that an object tells for one of its values. Null, the base unit, also where it can't.
template <class I>
com::Ref<IUnitbase> UnitOf(I* units, HRESULT (I::*get)(IUnitbase**)) {
  com::Ref<IUnitbase> unit;
  return units && SUCCEEDED((units->*get)(unit.Out())) ? unit : nullptr;
}

}  // namespace survey_engine
