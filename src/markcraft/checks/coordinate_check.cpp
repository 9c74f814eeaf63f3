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

bool IsCurrent(int32_t role) {
  return role == voskSurveyKVPointRoleCurrentCoordAutomatic || role == voskSurveyKVPointRoleCurrentCoordFixed;
}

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

HRESULT ForEachPoint(ISurveyClass* points, ISurveyObjectFilter* among, bool onlyCurrent,
                     const std::function<void(ISurveyPoint*, const RelatedCoordinates&)>& visit) {
  com::Ref<IFieldstoreEnvironment> environment;
  com::Ref<ISurveyObjectJoinFilter> join;
  com::Ref<IEnumSurveyObjectPair> pairs;
  com::String field;
  HostFieldType type{};
  if (!points) return E_FAIL;
  RETURN_IF_FAILED(com::CreateObject(CLSID_FieldstoreEnvironment, &environment));
  RETURN_IF_FAILED(environment->RelFieldDesc(voskSurveyRelFieldRole, field.Out(), &type));
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectJoinFilter, &join));
  const com::String current(field.str() + u" IN (1, 2)");
  RETURN_IF_FAILED(join->put_DestType(voskSurveySOCoordinate));
  RETURN_IF_FAILED(join->put_JoinType(voskSurveyJoinInner));
  if (onlyCurrent) RETURN_IF_FAILED(join->put_RelWhereClause(current.get()));
  RETURN_IF_FAILED(join->putref_OriginFilter(among));
  RETURN_IF_FAILED(points->JoinSearch(join, pairs.Out()));
  com::Ref<ISurveyPoint> point;
  com::Ref<ISurveyObject> next, coordinate;
  RelatedCoordinates coordinates;
  int32_t id = -1, nextId = -1, role = -1;
  VARIANT_BOOL active = VARIANT_FALSE;
  HRESULT read = S_OK;
  const auto finish = [&] {
    if (point) visit(point, coordinates);
    coordinates.clear();
  };
  // The pairs come point by point.
  while (pairs && (read = pairs->NextPair(next.Out(), coordinate.Out(), &role, &active)) == S_OK && next) {
    next->get_ID(&nextId);
    if (std::exchange(id, nextId) != nextId) {
      finish();
      point = next.As<ISurveyPoint>();
    }
    coordinates.push_back({coordinate, role, active != VARIANT_FALSE});
  }
  RETURN_IF_FAILED(read);
  finish();
  return S_OK;
}

bool CheckedPoint::Exceeds() const {
  return std::ranges::any_of(coordinates, [](const CheckedCoordinate& checked) {
    return checked.counts && checked.difference.Exceeds();
  });
}

HRESULT CoordinateCheck::Find(ISurveyClass* points, ISurveyObjectFilter* among,
                              std::vector<com::Ref<ISurveyPoint>>* found) const {
  return com::Guard([&] {
    return ForEachPoint(points, among, method_ == CheckMethod::kGlobal,
                        [&](ISurveyPoint* point, const RelatedCoordinates& coordinates) {
                          if (Check(point, coordinates).Exceeds()) found->emplace_back(point);
                        });
  });
}

CheckedPoint CoordinateCheck::Check(ISurveyPoint* point) const {
  RelatedCoordinates coordinates;
  com::Ref<IEnumRel> all;
  const auto edit = com::Query<IRelsEdit>(point);
  if (edit) edit->get_ModRels(voskSurveySOCoordinate, voskSurveyAllRoles, all.Out());
  RelatedCoordinate next;
  VARIANT_BOOL active = VARIANT_FALSE;
  while (all && SUCCEEDED(all->NextRel(next.coordinate.Out(), &next.role, &active)) && next.coordinate) {
    next.active = active != VARIANT_FALSE;
    coordinates.push_back(next);
  }
  return Check(point, coordinates);
}

CheckedPoint CoordinateCheck::Check(ISurveyPoint* point, const RelatedCoordinates& coordinates) const {
  const bool local = method_ == CheckMethod::kLocal;
  CheckedPoint checked;
  com::Ref<ISurvey> own;
  bool isUsed = true;  // the current coordinate, for the place on the map
  point->get_Survey(own.Out());
  for (const RelatedCoordinate& relation : coordinates) {
    CheckedCoordinate next{.coordinate = relation.coordinate.As<ISurveyCoordinate>()};
    if (!next.coordinate || FAILED(relation.coordinate->get_Survey(next.survey.Out())) || !next.survey)
      continue;
    if (local ? !common::IsSameSurvey(next.survey, own) : !IsCurrent(relation.role)) continue;
    next.included = IsIncluded(relation.coordinate);
    next.counts = !local || (relation.active && (IsCurrent(relation.role) || next.included));
    // Of two colleagues' current ones that which the map uses.
    if (local && IsCurrent(relation.role) && (relation.active || !checked.current)) {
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
