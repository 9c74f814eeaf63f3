/*
 * Holds an instrument's height, the unit of that height and a date, which callers set one by one
 * or take over from another setup with Assign.
 */
#pragma once

#include "common/values/deviations.h"
#include "idl/unitbase.h"
#include "survey_engine/objects/carries_results.h"
#include "survey_engine/values.h"

namespace survey_engine {

// Height and accuracy of an instrument on its point.
class InstrumentSetup final
    : public com::Object<InstrumentSetup, IInstrumentSetup, common::SetupDeviations, CarriesResults,
                         IInstrumentSetupUnitDef, IInstrumentSetupUnitDefEdit> {
 public:
  HRESULT put_InstrumentHeight(VARIANT value) override { return height_.Put(value); }
  HRESULT get_InstrumentHeight(VARIANT* value) override { return height_.Get(value); }
  HRESULT put_Date(VARIANT value) override { return date_.Put(value); }
  HRESULT get_Date(VARIANT* value) override { return date_.Get(value); }
  // Reads into locals before storing, so a setup may also be its own source.
  HRESULT Assign(IInstrumentSetup* source) override;

  HRESULT get_InstrumentHeightUnit(IUnitbase** unit) override { return heightUnit_.CopyTo(unit); }
  // Changes only how the height is read: a stored 1.5 stays 1.5 and is not converted. Null takes
  // the unit away.
  HRESULT put_InstrumentHeightUnit(IUnitbase* unit) override {
    heightUnit_ = unit;
    return S_OK;
  }

 private:
  Value height_, date_;
  com::Ref<IUnitbase> heightUnit_;
};

}  // namespace survey_engine
