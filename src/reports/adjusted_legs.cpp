/*
 * Reads the legs of an adjusted traverse from its measurement results. AdjustedLegsOf walks the
 * enumerator once, takes the residuals kept with each measurement and adds them to the measured
 * values. Number and Sum pass a gap on as an empty optional, so a leg stays in the list even when
 * some of its numbers are missing.
 */
#include "reports/adjusted_legs.h"

#include "com/variant.h"
#include "common/values/values.h"
#include "idl/survey_engine.h"
#include "reports/values.h"

namespace reports {

namespace {

template <class I>
std::optional<double> Number(const com::Ref<I>& object, HRESULT (I::*get)(VARIANT*)) {
  com::Variant value;
  double number = 0;
  if (!object || FAILED((object.get()->*get)(value.Out())) || FAILED(common::ToDouble(value, &number)))
    return {};
  return number;
}

// One missing addend leaves the sum missing, so a raw measurement never passes for an adjusted
// one.
std::optional<double> Sum(std::optional<double> a, std::optional<double> b) {
  return a && b ? std::optional(*a + *b) : std::nullopt;
}

}  // namespace

std::vector<AdjustedLeg> AdjustedLegsOf(IUnknown* traverse) {
  std::vector<AdjustedLeg> legs;
  const auto results = com::Query<ICOGOTraverseResults>(traverse);
  com::Ref<IEnumCOGOMeasurementResult> measurements;
  if (!results || FAILED(results->get_MeasurementResults(measurements.Out())) || !measurements) return legs;
  measurements->Reset();
  for (;;) {
    com::Ref<IPolarMeasurement> measurement;
    com::Ref<IUnknown> found;
    AdjustedLeg leg;
    // The list ends at the first answer other than S_OK, or at a result without measurement or
    // target; the legs before it are kept.
    if (measurements->NextMeasResult(measurement.Out(), leg.to.Out(), nullptr) != S_OK || !measurement ||
        !leg.to)
      return legs;
    if (const auto holder = measurement.As<ISurveyResults>()) holder->get_Results(found.Out());
    const auto residuals = found.As<IResidualPolarMeasurement>();
    leg.bearingResidual = Number(residuals, &IResidualPolarMeasurement::get_ResidualHzAngle);
    leg.distanceResidual = Number(residuals, &IResidualPolarMeasurement::get_ResidualHorizontalDist);
    leg.bearing = Sum(Number(measurement, &IPolarMeasurement::get_HzAngle), leg.bearingResidual);
    leg.distance = Sum(Number(measurement, &IPolarMeasurement::get_SlopeDistance), leg.distanceResidual);
    // The residual can carry the sum over the full circle: 6.2 + 0.1 = 6.3 becomes about 0.017.
    if (leg.bearing) leg.bearing = FullCircle(*leg.bearing);
    legs.push_back(std::move(leg));
  }
}

}  // namespace reports
