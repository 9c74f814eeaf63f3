#include "markcraft/checks/coordinate_check.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "com/module.h"
#include "common/layers/survey_layers.h"
#include "common/values/coordinate_mean.h"
#include "common/values/spatial_units.h"
#include "common/values/units.h"

namespace markcraft {

namespace {

constexpr double kEarthRadius = 6371007;

MetresPerUnit UnitsOf(IHostSpatialReference* reference, const common::CoordinateValues& at) {
  MetresPerUnit units;
  com::Ref<IUnitbase> height;
  units.east = units.north = common::PlanarUnitFactor(reference);
  if (com::Query<IHostGeographicCoordinateSystem>(reference)) {
    const double latitude = at.northing.value_or(0) * units.north;
    units.north *= kEarthRadius;
    units.east *= kEarthRadius * std::cos(latitude);
    units.turn = common::FullTurn(reference);
  }
  if (SUCCEEDED(common::CreateUnitOfMeasureReference(reference, true, &height)) && height)
    common::ConvertUnits(height, nullptr, 1, &units.up);
  return units;
}

bool IsIncluded(ISurveyObject* coordinate) {
  VARIANT_BOOL included = VARIANT_FALSE;
  if (const auto computed = com::Query<IKVComputedCoordinate>(coordinate)) {
    computed->get_IncludeInMean(&included);
  } else if (const auto imported = com::Query<IKVImportedCoordinate>(coordinate)) {
    imported->get_IncludeInMean(&included);
  }
  return included != VARIANT_FALSE;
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
    RETURN_IF_FAILED(
        common::ForEachPoint(points, among, method_ == CheckMethod::kGlobal,
                             [&](ISurveyPoint* point, const common::RelatedCoordinates& coordinates) {
                               const CheckedPoint checked = Check(point, coordinates);
                               hasCompared = hasCompared || checked.coordinates.size() > 1;
                               if (checked.Exceeds()) found->emplace_back(point);
                             }));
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
    next.counts = !local || (relation.active && (relation.IsCurrent() || next.included));
    // Of two colleagues' current ones that which the map uses.
    if (local && relation.IsCurrent() && (relation.active || !checked.current)) {
      checked.current = next.coordinate;
      isUsed = relation.active;
    }
    checked.coordinates.push_back(std::move(next));
  }
  for (CheckedCoordinate& each : checked.coordinates) each.counts = each.counts && isUsed;
  if (!local) checked.current = com::Query<ISurveyCoordinate>(point);
  if (!checked.current) return {};

  com::Query<ISurveyCoordinate>(point)->get_SpatialReference(checked.reference.Out());
  common::ReadCoordinate(checked.current, &checked.values);
  const MetresPerUnit units = UnitsOf(checked.reference, checked.values);
  for (CheckedCoordinate& next : checked.coordinates) {
    com::Ref<IHostSpatialReference> from;
    if (FAILED(common::ReadCoordinate(next.coordinate, &next.values)) ||
        FAILED(next.coordinate->get_SpatialReference(from.Out())) ||
        FAILED(common::ProjectCoordinate(from, checked.reference, &next.values)))
      continue;
    next.difference = Compare(checked.values, next.values, units, limits_);
  }
  return checked;
}

}  // namespace markcraft
