// The accuracies of total-station work: those of one measurement or setup, or what a method or a survey takes
// for those that have none. A class lists them in the place of the plain interface.
#pragma once

#include "com/object.h"
#include "common/values/value_property.h"
#include "idl/survey_engine.h"

namespace common {

// Forwards each property to a ValueProperty of its own, so a class that derives from this one gets
// storage and accessors at once. It defines no QueryInterface, AddRef or Release; the deriving
// class has to bring them.
class MeasurementDeviations : public IStdDevPolarMeasurement {
 public:
  // The accessors are final: a deriving class can't step in to check a value or to note a change.
  // What is accepted is decided by ValueProperty alone.
  HRESULT put_StdDevTgtCentering(VARIANT value) final { return targetCentring_.Put(value); }
  HRESULT get_StdDevTgtCentering(VARIANT* value) final { return targetCentring_.Get(value); }
  HRESULT put_StdDevRodHeight(VARIANT value) final { return rodHeight_.Put(value); }
  HRESULT get_StdDevRodHeight(VARIANT* value) final { return rodHeight_.Get(value); }
  HRESULT put_AbsStdDevHzAngle(VARIANT value) final { return hzAbsolute_.Put(value); }
  HRESULT get_AbsStdDevHzAngle(VARIANT* value) final { return hzAbsolute_.Get(value); }
  // Absolute and relative parts are stored apart; neither is computed from the other here.
  HRESULT put_RelStdDevHzAngle(VARIANT value) final { return hzRelative_.Put(value); }
  HRESULT get_RelStdDevHzAngle(VARIANT* value) final { return hzRelative_.Get(value); }
  HRESULT put_AbsStdDevVAngle(VARIANT value) final { return vAbsolute_.Put(value); }
  HRESULT get_AbsStdDevVAngle(VARIANT* value) final { return vAbsolute_.Get(value); }
  HRESULT put_RelStdDevVAngle(VARIANT value) final { return vRelative_.Put(value); }
  HRESULT get_RelStdDevVAngle(VARIANT* value) final { return vRelative_.Get(value); }
  HRESULT put_AbsStdDevSlopeDistance(VARIANT value) final { return slopeAbsolute_.Put(value); }
  HRESULT get_AbsStdDevSlopeDistance(VARIANT* value) final { return slopeAbsolute_.Get(value); }
  HRESULT put_RelStdDevSlopeDistance(VARIANT value) final { return slopeRelative_.Put(value); }
  HRESULT get_RelStdDevSlopeDistance(VARIANT* value) final { return slopeRelative_.Get(value); }
  // Reads the source through its getters, so it may be an object of another class.
  HRESULT Assign(IStdDevPolarMeasurement* source) final;

 private:
  // A property added here also needs a line in Assign, or copies would lack it without any error.
  ValueProperty targetCentring_, rodHeight_, hzAbsolute_, hzRelative_, vAbsolute_, vRelative_, slopeAbsolute_,
      slopeRelative_;
};

// Works as MeasurementDeviations does, with the two values of an instrument setup.
class SetupDeviations : public IStdDevInstrumentSetup {
 public:
  HRESULT put_StdDevCentering(VARIANT value) final { return centring_.Put(value); }
  HRESULT get_StdDevCentering(VARIANT* value) final { return centring_.Get(value); }
  HRESULT put_StdDevInstrumentHeight(VARIANT value) final { return instrumentHeight_.Put(value); }
  HRESULT get_StdDevInstrumentHeight(VARIANT* value) final { return instrumentHeight_.Get(value); }
  HRESULT Assign(IStdDevInstrumentSetup* source) final;

 private:
  ValueProperty centring_, instrumentHeight_;
};

}  // namespace common
