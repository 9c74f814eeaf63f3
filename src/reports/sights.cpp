/*
 * Collects the sights of a station setup and the residuals kept with a measurement. SightsFrom
 * copies an enumerator into a list. Residuals reads values, units and the sense of the circle
 * once, in its constructor, and ClockwiseHz later works from these fields.
 */
#include "reports/sights.h"

namespace reports {

std::vector<Sight> SightsFrom(ITacmoComputationResults* results, ICompositeMeasurement* setup, int32_t role) {
  std::vector<Sight> sights;
  com::Ref<IEnumMeasurementResult> found;
  if (!results || !setup || FAILED(results->get_MeasurementResults(setup, role, found.Out())) || !found)
    return sights;
  for (;;) {
    Sight sight;
    // Anything but S_OK ends the list, and so does a result without a measurement. Target and
    // coordinate aren't tested, as a sight may lack them.
    if (found->NextMeasResult(sight.measurement.Out(), sight.target.Out(), sight.coordinate.Out(),
                              &sight.pointRole) != S_OK ||
        !sight.measurement)
      return sights;
    sights.push_back(std::move(sight));
  }
}

Residuals::Residuals(IPolarMeasurement* measurement) {
  if (const auto units = com::Query<IPolarMeasurementUnitDef>(measurement)) {
    units->get_HzAngleUnit(hzUnit.Out());
    units->get_VAngleUnit(vUnit.Out());
    units->get_SlopeDistanceUnit(distanceUnit.Out());
    units->get_RodHeightUnit(rodUnit.Out());
  }
  if (measurement) measurement->get_HzAngleType(&hzType_);
  com::Ref<IUnknown> results;
  if (const auto holder = com::Query<ISurveyResults>(measurement)) holder->get_Results(results.Out());
  // Without results the four values keep the Null of their declaration.
  if (const auto residuals = results.As<IResidualPolarMeasurement>()) {
    residuals->get_ResidualHzAngle(hz.Out());
    residuals->get_ResidualVAngle(v.Out());
    residuals->get_ResidualSlopeDistance(distance.Out());
    residuals->get_ResidualHeightDiff(height.Out());
  }
}

// Converted first, then turned: -0.002 on a counterclockwise circle becomes 0.002. A missing
// residual stays missing.
std::optional<double> Residuals::ClockwiseHz(Values* values) const {
  std::optional<double> turn = values->InSI(hzUnit, voskSurveyUOMAngle, hz);
  if (turn && hzType_ == voskSurveyHzAngleCounterClockwise) turn = -*turn;
  return turn;
}

}  // namespace reports
