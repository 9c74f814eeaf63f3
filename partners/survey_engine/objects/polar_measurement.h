/*
 * Keeps one sight as its caller gave it: readings, the types of its angles, units and offsets.
 * Setters and getters pass straight to the stored values; nothing is converted or computed here.
 * Readings with their types and units form one group and offsets another, and each Assign replaces
 * exactly one of them.
 */
#pragma once

#include "common/values/deviations.h"
#include "idl/unitbase.h"
#include "survey_engine/objects/carries_results.h"
#include "survey_engine/values.h"

namespace survey_engine {

// The values of one sight, in the units that it was given; without a unit they are radians and metres.
class PolarMeasurement final
    : public com::Object<PolarMeasurement, IPolarMeasurement, IPolarMeasurementOffsets,
                         common::MeasurementDeviations, CarriesResults, IPolarMeasurementUnitDef,
                         IPolarMeasurementUnitDefEdit> {
 public:
  // The result of Put goes back to the caller, so Value alone decides what a VARIANT may hold. The
  // other value setters here work the same way.
  HRESULT put_HzAngle(VARIANT value) override { return sight_.hz.Put(value); }
  HRESULT get_HzAngle(VARIANT* value) override { return sight_.hz.Get(value); }
  HRESULT put_VAngle(VARIANT value) override { return sight_.v.Put(value); }
  HRESULT get_VAngle(VARIANT* value) override { return sight_.v.Get(value); }
  HRESULT put_SlopeDistance(VARIANT value) override { return sight_.slope.Put(value); }
  HRESULT get_SlopeDistance(VARIANT* value) override { return sight_.slope.Get(value); }
  HRESULT put_RodHeight(VARIANT value) override { return sight_.rodHeight.Put(value); }
  HRESULT get_RodHeight(VARIANT* value) override { return sight_.rodHeight.Get(value); }
  HRESULT put_HzAngleType(voskSurveyHzAngleType type) override;
  HRESULT get_HzAngleType(voskSurveyHzAngleType* type) override;
  HRESULT put_VAngleType(voskSurveyVAngleType type) override;
  HRESULT get_VAngleType(voskSurveyVAngleType* type) override;
  HRESULT put_Date(VARIANT value) override { return sight_.date.Put(value); }
  HRESULT get_Date(VARIANT* value) override { return sight_.date.Get(value); }
  // Replaces readings, types, date and units together, so that no number is left with the unit of
  // another measurement.
  HRESULT Assign(IPolarMeasurement* source) override;

  HRESULT put_OffsetUp(VARIANT value) override { return offsets_.up.Put(value); }
  HRESULT get_OffsetUp(VARIANT* value) override { return offsets_.up.Get(value); }
  HRESULT put_OffsetRight(VARIANT value) override { return offsets_.right.Put(value); }
  HRESULT get_OffsetRight(VARIANT* value) override { return offsets_.right.Get(value); }
  HRESULT put_OffsetAlong(VARIANT value) override { return offsets_.along.Put(value); }
  HRESULT get_OffsetAlong(VARIANT* value) override { return offsets_.along.Get(value); }
  // A caller whose pointer type offers both interfaces has to choose one, or the call is
  // ambiguous.
  HRESULT Assign(IPolarMeasurementOffsets* source) override;

  // No unit is S_OK and null: a failure would keep others from taking the measurement over.
  HRESULT get_HzAngleUnit(IUnitbase** unit) override { return sight_.hzUnit.CopyTo(unit); }
  HRESULT get_VAngleUnit(IUnitbase** unit) override { return sight_.vUnit.CopyTo(unit); }
  HRESULT get_SlopeDistanceUnit(IUnitbase** unit) override { return sight_.slopeUnit.CopyTo(unit); }
  HRESULT get_RodHeightUnit(IUnitbase** unit) override { return sight_.rodHeightUnit.CopyTo(unit); }
  HRESULT put_HzAngleUnit(IUnitbase* unit) override {
    // The number already stored is not converted: 100 stays 100 and counts in the new unit. Null
    // goes back to radians.
    sight_.hzUnit = unit;
    return S_OK;
  }
  HRESULT put_VAngleUnit(IUnitbase* unit) override {
    sight_.vUnit = unit;
    return S_OK;
  }
  HRESULT put_SlopeDistanceUnit(IUnitbase* unit) override {
    // Not converted either; null goes back to metres.
    sight_.slopeUnit = unit;
    return S_OK;
  }
  HRESULT put_RodHeightUnit(IUnitbase* unit) override {
    sight_.rodHeightUnit = unit;
    return S_OK;
  }

 private:
  // Within this class the name hides survey_engine::Sight, the one that computations use.
  struct Sight {
    Value hz, v, slope, rodHeight, date;
    // A caller that sets no type gets unknown back, which is also the lowest value that the setter
    // takes.
    voskSurveyHzAngleType hzType = voskSurveyHzAngleUnknown;
    voskSurveyVAngleType vType = voskSurveyVAngleUnknown;
    com::Ref<IUnitbase> hzUnit, vUnit, slopeUnit, rodHeightUnit;
  };
  // Offsets have no unit of their own in this class, unlike the readings.
  struct Offsets {
    Value up, right, along;
  };

  Sight sight_;
  Offsets offsets_;
};

}  // namespace survey_engine
