/*
 * Takes height, date and height unit over from any object with the setup interface.
 */
#include "survey_engine/objects/instrument_setup.h"

namespace survey_engine {

HRESULT InstrumentSetup::Assign(IInstrumentSetup* source) {
  if (!source) return E_INVALIDARG;
  Value height, date;
  RETURN_IF_FAILED(height.Take(source, &IInstrumentSetup::get_InstrumentHeight));
  RETURN_IF_FAILED(date.Take(source, &IInstrumentSetup::get_Date));
  const auto units = com::Query<IInstrumentSetupUnitDef>(source);
  // Stored only after both reads have succeeded: a failure leaves the old values whole.
  height_ = std::move(height);
  date_ = std::move(date);
  heightUnit_ = UnitOf(units.get(), &IInstrumentSetupUnitDef::get_InstrumentHeightUnit);
  return S_OK;
}

}  // namespace survey_engine
