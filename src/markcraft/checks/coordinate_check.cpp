/*
 * Compares the coordinates of a survey point and finds points where they differ by more than the
 * limits. The local method takes the coordinates within the point's own survey, the other the
 * current coordinate of each survey. Check brings them all into the point's reference, settles
 * which position to measure from, and computes each difference from there. Find runs this over
 * many points and keeps those where a difference that counts exceeds the limits.
 */
#include "markcraft/checks/coordinate_check.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "com/module.h"
#include "common/layers/survey_layers.h"
#include "common/values/coordinate_mean.h"
#include "common/values/spatial_units.h"
#include "common/values/units.h"
#include "idl/stationwork.h"

namespace markcraft {

namespace {

constexpr double kEarthRadius = 6371007;

MetresPerUnit UnitsOf(IHostSpatialReference* reference, const common::CoordinateValues& at) {
  MetresPerUnit units;
  com::Ref<IUnitbase> height;
  units.east = units.north = common::PlanarUnitFactor(reference);
  if (com::Query<IHostGeographicCoordinateSystem>(reference)) {
    // The latitude is needed in radians, so it is taken before north becomes metres; without a
    // northing the equator is assumed. For degrees, one unit north is about 111,195 m; at latitude
    // 60 one unit east is half of that, about 55,597 m.
    const double latitude = at.northing.value_or(0) * units.north;
    units.north *= kEarthRadius;
    units.east *= kEarthRadius * std::cos(latitude);
    units.turn = common::FullTurn(reference);
  }
  if (SUCCEEDED(common::CreateUnitOfMeasureReference(reference, true, &height)) && height)
    common::ConvertUnits(height, nullptr, 1, &units.up);
  return units;
}

// A coordinate that is neither computed nor imported is never included.
bool IsIncluded(ISurveyObject* coordinate) {
  VARIANT_BOOL included = VARIANT_FALSE;
  if (const auto computed = com::Query<IKVComputedCoordinate>(coordinate)) {
    computed->get_IncludeInMean(&included);
  } else if (const auto imported = com::Query<IKVImportedCoordinate>(coordinate)) {
    imported->get_IncludeInMean(&included);
  }
  return included != VARIANT_FALSE;
}

// Instruments have coordinates of their own also for the known points of their stations. These haven't moved.
bool IsKnownInStation(ISurveyPoint* point, int32_t survey) {
  com::Ref<IEnumSurveyObject> computations;
  int32_t its = -1;
  point->get_RelObjects(voskSurveySOComputation, voskSurveyComputationRoleFixedPoint, computations.Out());
  for (com::Ref<ISurveyObject> one; computations && computations->Next(one.Out()) == S_OK && one;) {
    if (SUCCEEDED(one->get_SurveyID(&its)) && its == survey && one.As<ITacmoComputation>()) return true;
  }
  return false;
}

// Files that name another survey's point leave a copy of where it lies there, to compute with. Whether it has
// moved is told by what this survey has itself: what it has measured, else what the files say. Nothing: the
// current coordinate tells.
std::optional<common::CoordinateValues> PlaceBesideCopy(ISurveyPoint* point, const CheckedCoordinate& current,
                                                        const common::RelatedCoordinates& coordinates) {
  common::WeightedMean included(common::FullTurnOf(current.coordinate)), leftOut = included;
  bool hasCopy = false;
  int32_t survey = -1;
  current.survey->get_ID(&survey);
  for (const common::RelatedCoordinate& each : coordinates) {
    common::CoordinateValues values;
    int32_t its = -1, provider = -1;
    if (FAILED(each.coordinate->get_SurveyID(&its)) || its != survey) continue;
    // A current coordinate that was fixed by hand stands, whatever else the survey has.
    if (each.role == voskSurveyKVPointRoleCurrentCoordFixed) return {};  // people have chosen it
    const auto given = each.coordinate.As<IKVImportedCoordinate>();
    // An imported coordinate with a provider ID of 0 or more is the copy. It goes into neither
    // mean, or it would vouch for itself.
    if (given && SUCCEEDED(given->get_ProviderID(&provider)) && provider >= 0) {
      hasCopy = true;
    } else if (SUCCEEDED(common::ReadCoordinate(each.coordinate.As<ISurveyCoordinate>(), &values))) {
      // Included values count as measured, imported ones that were left out as what the files say.
      // Computed ones that were left out count for nothing.
      if (IsIncluded(each.coordinate))
        included.Add(values);
      else if (given)
        leftOut.Add(values);
    }
  }
  const common::CoordinateValues nothing, measured = included.Result(), ofFiles = leftOut.Result();
  if (!hasCopy) return {};
  if (measured != nothing) return measured;
  // Values from files are the second choice, and not used where the point was a known one of a
  // station in this survey.
  if (ofFiles != nothing && !IsKnownInStation(point, survey)) return ofFiles;
  return {};
}

}  // namespace

bool CheckedPoint::Exceeds() const {
  return std::ranges::any_of(coordinates, [](const CheckedCoordinate& checked) {
    return checked.counts && checked.difference.Exceeds();
  });
}

HRESULT CoordinateCheck::Find(ISurveyClass* points, ISurveyObjectFilter* among,
                              std::vector<com::Ref<ISurveyPoint>>* found) const {
  return com::Guard([&]() -> HRESULT {
    bool hasCompared = false;
    RETURN_IF_FAILED(common::ForEachPoint(
        points, among, false, [&](ISurveyPoint* point, const common::RelatedCoordinates& coordinates) {
          const CheckedPoint checked = Check(point, coordinates);
          hasCompared = hasCompared || checked.coordinates.size() > 1;
          if (checked.Exceeds()) found->emplace_back(point);
        }));
    // S_FALSE says that no point had two coordinates to compare, which is different from finding
    // no deviation.
    return hasCompared ? S_OK : S_FALSE;
  });
}

CheckedPoint CoordinateCheck::Check(ISurveyPoint* point) const {
  return Check(point, common::CoordinatesOf(point));
}

CheckedPoint CoordinateCheck::Check(ISurveyPoint* point,
                                    const common::RelatedCoordinates& coordinates) const {
  const bool local = method_ == CheckMethod::kLocal;
  CheckedPoint checked;
  com::Ref<ISurvey> own;
  bool isUsed = true;  // the current coordinate, for the place on the map
  point->get_Survey(own.Out());
  for (const common::RelatedCoordinate& relation : coordinates) {
    CheckedCoordinate next{.coordinate = relation.coordinate.As<ISurveyCoordinate>()};
    if (!next.coordinate || FAILED(relation.coordinate->get_Survey(next.survey.Out())) || !next.survey)
      continue;
    if (local ? !common::IsSameSurvey(next.survey, own) : !relation.IsCurrent()) continue;
    next.included = IsIncluded(relation.coordinate);
    // Locally a coordinate counts if it is active and either current or part of the mean; the
    // others are listed with their difference but don't make the point exceed.
    next.counts = !local || (relation.active && (relation.IsCurrent() || next.included));
    // Of two colleagues' current ones that which the map uses.
    if (local && relation.IsCurrent() && (relation.active || !checked.current)) {
      // The first current coordinate is taken, and an active one replaces it.
      checked.current = next.coordinate;
      isUsed = relation.active;
    }
    checked.coordinates.push_back(std::move(next));
  }
  // If the current coordinate isn't the one in use, none of the differences counts. The other
  // method leaves isUsed true.
  for (CheckedCoordinate& each : checked.coordinates) each.counts = each.counts && isUsed;
  if (!local) checked.current = com::Query<ISurveyCoordinate>(point);
  // Without a current coordinate there is nothing to measure from; the empty result never exceeds.
  if (!checked.current) return {};

  com::Query<ISurveyCoordinate>(point)->get_SpatialReference(checked.reference.Out());
  common::ReadCoordinate(checked.current, &checked.values);
  const MetresPerUnit units = UnitsOf(checked.reference, checked.values);
  // Copies of another survey's point matter only where several surveys are compared.
  const bool isShared = !local && checked.coordinates.size() > 1;
  common::WeightedMean all(units.turn);
  bool hasCopies = false;
  for (CheckedCoordinate& next : checked.coordinates) {
    com::Ref<IHostSpatialReference> from;
    const auto place = isShared ? PlaceBesideCopy(point, next, coordinates) : std::nullopt;
    if (place) next.values = *place;
    // The place found beside a copy is projected like a coordinate that was read. If any of these
    // steps fails, the values are left empty.
    if ((!place && FAILED(common::ReadCoordinate(next.coordinate, &next.values))) ||
        FAILED(next.coordinate->get_SpatialReference(from.Out())) ||
        FAILED(common::ProjectCoordinate(from, checked.reference, &next.values)))
      next.values = {};
    hasCopies |= place.has_value();
    all.Add({next.values.easting, next.values.northing, next.values.height, {}, {}});  // all alike
  }
  // Copies hold the point back on the map. Outdated ones pull it aside, which is to be found, too.
  const common::CoordinateValues mean = all.Result();
  // With a limit of 0.05, a current position 0.02 from the mean gives way to the mean, and the
  // surveys are measured from there. One that is 0.30 away stays, so that the differences show it.
  if (hasCopies && !Compare(checked.values, mean, units, limits_).Exceeds()) checked.values = mean;
  for (CheckedCoordinate& next : checked.coordinates)
    next.difference = Compare(checked.values, next.values, units, limits_);
  return checked;
}

}  // namespace markcraft
