/*
 * Collects the corrections that apply to observations and adds what each answers for the line
 * between two places to a sight. Both places have to be known by then, so Apply follows a first
 * solution.
 */
#include "survey_engine/objects/observation_corrections.h"

#include "survey_engine/objects/survey_coordinate.h"

namespace survey_engine {

namespace {

// New objects, so that no correction gets hold of the caller's coordinates. The height is set only
// when known, not as zero.
com::Ref<ISurveyCoordinate> CoordinateAt(const Place& place) {
  com::Ref<SurveyCoordinate> coordinate;
  com::ThrowIfFailed(com::Create(&coordinate));
  coordinate->put_Easting(com::Variant(place.east));
  coordinate->put_Northing(com::Variant(place.north));
  if (place.height) coordinate->put_Height(com::Variant(*place.height));
  return coordinate;
}

}  // namespace

ObservationCorrections::ObservationCorrections(ICorrectionContainer* container) {
  if (!container) return;
  com::Ref<ICorrection> correction;
  container->Reset();
  while (container->Next(correction.Out()) == S_OK && correction) {
    // Corrections of other kinds are passed over.
    if (const auto observation = correction.As<IObservationCorrection>()) corrections_.push_back(observation);
  }
}

void ObservationCorrections::Apply(const Place& from, const Place& to, Sight* sight) const {
  const auto start = CoordinateAt(from), end = CoordinateAt(to);
  for (const auto& correction : corrections_) {
    double slope = 0, horizontal = 0, hz = 0, zenith = 0;
    com::ThrowIfFailed(correction->put_From(start));
    com::ThrowIfFailed(correction->put_To(end));
    com::ThrowIfFailed(correction->get_SlopeDistanceCorrection(&slope));
    com::ThrowIfFailed(correction->get_HzDistanceCorrection(&horizontal));
    com::ThrowIfFailed(correction->get_HzAngleCorrection(&hz));
    com::ThrowIfFailed(correction->get_VAngleCorrection(&zenith));
    // The corrections outlive this call and should not hold on to its coordinates.
    correction->put_From(nullptr);
    correction->put_To(nullptr);
    // A reading that the sight lacks stays missing; a correction does not create it.
    if (sight->hz) *sight->hz += hz;
    if (sight->zenith) *sight->zenith += zenith;
    if (sight->slope) {
      *sight->slope += slope;
      sight->horizontalCorrection += horizontal;
    } else if (sight->zenith && Distance(from, to) > 0) {
      // Over the corrected distance it shows the same height difference.
      const double distance = Distance(from, to);
      // With 100 m, a correction of 1 m and a zenith of 45 degrees this is atan2(101, 100), about
      // 45.3 degrees. The zenith already includes its own correction here.
      sight->zenith =
          std::atan2((distance + horizontal) * std::sin(*sight->zenith), distance * std::cos(*sight->zenith));
    }
  }
}

}  // namespace survey_engine
