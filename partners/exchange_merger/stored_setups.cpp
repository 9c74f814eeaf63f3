#include "exchange_merger/stored_setups.h"

#include <algorithm>
#include <cmath>

#include "common/packages/polar_fields.h"
#include "common/values/values.h"
#include "idl/stationwork.h"
#include "idl/survey_engine.h"

namespace exchange {
namespace {

using Quantity = std::optional<double>;

template <class I>
Quantity Read(const com::Ref<I>& object, HRESULT (I::*get)(VARIANT*)) {
  com::Variant value;
  double number = 0;
  if (!object || FAILED((object.get()->*get)(value.Out())) || FAILED(common::ToDouble(value, &number)))
    return {};
  return number;
}

Quantity ReadHeight(ISurveyObject* setup) {
  return Read(com::Query<IInstrumentSetup>(setup), &IInstrumentSetup::get_InstrumentHeight);
}

// Values come back from a database as they were, units may cost the last digit.
bool AreEqual(const Quantity& a, const Quantity& b) {
  return a.has_value() == b.has_value() && (!a || std::fabs(*a - *b) <= 1e-9 * std::max(1.0, std::fabs(*a)));
}

bool AreSame(const SightReadings& a, const SightReadings& b) {
  return a.target == b.target && a.offsets == b.offsets && std::ranges::equal(a.values, b.values, AreEqual);
}

}  // namespace

SightReadings ReadSight(ISurveyObject* sight) {
  const auto values = com::Query<IPolarMeasurement>(sight);
  const auto offsets = com::Query<ITacmoMeasurementOffset>(sight);
  const auto ends = com::Query<ITacmoMeasurement>(sight);
  com::Ref<ISurveyPoint> target;
  SightReadings readings;
  for (std::size_t i = 0; i < readings.values.size(); ++i)
    readings.values[i] = Read(values, common::kPolarReadings[i].get);
  for (std::size_t i = 0; i < readings.offsets.size(); ++i) {
    const Quantity offset = Read(offsets, common::kPolarOffsets<ITacmoMeasurementOffset>[i].get);
    readings.offsets[i] = static_cast<float>(offset.value_or(0));
  }
  if (ends && SUCCEEDED(ends->get_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, target.Out())))
    target->get_UniqueID(&readings.target);
  return readings;
}

HRESULT StoredSetups::Read(ISurveyPoint* station, int32_t survey, std::vector<Setup>* setups) const {
  com::Ref<IEnumSurveyObject> found;
  RETURN_IF_FAILED(station->get_RelObjects(voskSurveySOCompositeMeasurement,
                                           voskSurveyTacmoSetupRoleSetupPoint, found.Out()));
  for (com::Ref<ISurveyObject> next; found && found->Next(next.Out()) == S_OK && next;) {
    com::Ref<IEnumSurveyObject> sights;
    int32_t own = -1;
    next->get_SurveyID(&own);
    const auto setup = next.As<ITacmoSetup>();
    if (own != survey || !setup) continue;
    Setup& read = setups->emplace_back();
    read.height = ReadHeight(next);
    RETURN_IF_FAILED(setup->GetAllMeasurements(sights.Out()));
    for (com::Ref<ISurveyObject> sight; sights && sights->Next(sight.Out()) == S_OK && sight;)
      read.sights.push_back(ReadSight(sight));
  }
  return S_OK;
}

HRESULT StoredSetups::Has(ISurveyObject* setup, const std::vector<SightReadings>& sights, bool* stored) {
  com::Ref<ISurveyPoint> station;
  int32_t survey = -1, id = -1;
  RETURN_IF_FAILED(setup->get_SurveyID(&survey));
  RETURN_IF_FAILED(com::Query<ITacmoSetup>(setup)->get_SetupPoint(station.Out()));
  RETURN_IF_FAILED(station->get_UniqueID(&id));
  const auto [known, isNew] = ofStation_.try_emplace(id);
  if (isNew) RETURN_IF_FAILED(Read(station, survey, &known->second));
  const Quantity height = ReadHeight(setup);
  *stored = std::ranges::any_of(known->second, [&](const Setup& there) {
    return AreEqual(height, there.height) && std::ranges::all_of(sights, [&](const SightReadings& wanted) {
             return std::ranges::any_of(there.sights,
                                        [&](const SightReadings& one) { return AreSame(one, wanted); });
           });
  });
  return S_OK;
}

}  // namespace exchange
