/*
 * Copies accuracies from another object through its interface, one property after another, each
 * ValueProperty being handed the getter to read from. The first failure ends the copying, so the
 * properties before it may already have changed.
 */
#include "common/values/deviations.h"

namespace common {

HRESULT MeasurementDeviations::Assign(IStdDevPolarMeasurement* source) {
  using From = IStdDevPolarMeasurement;
  if (!source) return E_INVALIDARG;
  RETURN_IF_FAILED(targetCentring_.Take(source, &From::get_StdDevTgtCentering));
  RETURN_IF_FAILED(rodHeight_.Take(source, &From::get_StdDevRodHeight));
  RETURN_IF_FAILED(hzAbsolute_.Take(source, &From::get_AbsStdDevHzAngle));
  RETURN_IF_FAILED(hzRelative_.Take(source, &From::get_RelStdDevHzAngle));
  RETURN_IF_FAILED(vAbsolute_.Take(source, &From::get_AbsStdDevVAngle));
  RETURN_IF_FAILED(vRelative_.Take(source, &From::get_RelStdDevVAngle));
  RETURN_IF_FAILED(slopeAbsolute_.Take(source, &From::get_AbsStdDevSlopeDistance));
  return slopeRelative_.Take(source, &From::get_RelStdDevSlopeDistance);
}

HRESULT SetupDeviations::Assign(IStdDevInstrumentSetup* source) {
  // A null source gives E_POINTER here, but E_INVALIDARG in MeasurementDeviations::Assign.
  if (!source) return E_POINTER;
  RETURN_IF_FAILED(centring_.Take(source, &IStdDevInstrumentSetup::get_StdDevCentering));
  return instrumentHeight_.Take(source, &IStdDevInstrumentSetup::get_StdDevInstrumentHeight);
}

}  // namespace common
