#include "markcraft/checks/coordinate_check.h"

#include <algorithm>
#include <cmath>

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

HRESULT ForEachCoordinate(ISurveyClass* points, ISurveyObjectFilter* among, bool onlyCurrent,
                          const std::function<void(ISurveyObject*, ISurveyObject*, int32_t, bool)>& visit) {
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
  com::Ref<ISurveyObject> point, coordinate;
  int32_t itsRole = -1;
  VARIANT_BOOL active = VARIANT_FALSE;
  HRESULT next = S_OK;
  while (pairs && (next = pairs->NextPair(point.Out(), coordinate.Out(), &itsRole, &active)) == S_OK && point)
    visit(point, coordinate, itsRole, active != VARIANT_FALSE);
  return FAILED(next) ? next : S_OK;
}

bool CheckedPoint::Exceeds() const {
  return std::ranges::any_of(coordinates, [](const CheckedCoordinate& checked) {
    return checked.counts && checked.difference.Exceeds();
  });
}

HRESULT CoordinateCheck::Find(ISurveyClass* points, ISurveyObjectFilter* among,
                              std::vector<com::Ref<ISurveyPoint>>* found) const {
  return com::Guard([&]() -> HRESULT {
    com::Ref<ISurveyPoint> point;
    std::vector<Relation> relations;
    int32_t id = -1;
    const auto finish = [&] {
      if (point && Check(point, relations).Exceeds()) found->push_back(point);
      relations.clear();
    };
    // The pairs come point by point.
    RETURN_IF_FAILED(
        ForEachCoordinate(points, among, method_ == CheckMethod::kGlobal,
                          [&](ISurveyObject* next, ISurveyObject* coordinate, int32_t role, bool active) {
                            int32_t nextId = -1;
                            next->get_ID(&nextId);
                            if (nextId != id) {
                              finish();
                              point = com::Query<ISurveyPoint>(next);
                              id = nextId;
                            }
                            relations.push_back({coordinate, role, active});
                          }));
    finish();
    return S_OK;
  });
}

CheckedPoint CoordinateCheck::Check(ISurveyPoint* point) const {
  std::vector<Relation> relations;
  com::Ref<IEnumRel> all;
  const auto edit = com::Query<IRelsEdit>(point);
  if (edit) edit->get_ModRels(voskSurveySOCoordinate, voskSurveyAllRoles, all.Out());
  Relation next;
  VARIANT_BOOL active = VARIANT_FALSE;
  while (all && SUCCEEDED(all->NextRel(next.coordinate.Out(), &next.role, &active)) && next.coordinate) {
    next.active = active != VARIANT_FALSE;
    relations.push_back(next);
  }
  return Check(point, relations);
}

CheckedPoint CoordinateCheck::Check(ISurveyPoint* point, const std::vector<Relation>& relations) const {
  const bool local = method_ == CheckMethod::kLocal;
  CheckedPoint checked;
  com::Ref<ISurvey> own;
  bool isUsed = true;  // the current coordinate, for the place on the map
  point->get_Survey(own.Out());
  for (const Relation& relation : relations) {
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
