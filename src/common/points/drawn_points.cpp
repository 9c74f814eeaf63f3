/*
 * Compares the place where a point is drawn with the mean of its coordinates. A caller gets those
 * coordinates for a single point from CoordinatesOf, or for many points through one joined search
 * from ForEachPoint, and both give the same list type. ReadDrawn brings the active, current ones
 * into the point's own reference and averages them, and IsDrawnElsewhere judges the difference.
 */
#include "common/points/drawn_points.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "com/module.h"
#include "common/values/coordinate_mean.h"
#include "idl/markwork.h"

namespace common {

bool RelatedCoordinate::IsCurrent() const {
  return role == voskSurveyKVPointRoleCurrentCoordAutomatic || role == voskSurveyKVPointRoleCurrentCoordFixed;
}

RelatedCoordinates CoordinatesOf(ISurveyPoint* point) {
  RelatedCoordinates coordinates;
  com::Ref<IEnumRel> all;
  const auto edit = com::Query<IRelsEdit>(point);
  if (edit) edit->get_ModRels(voskSurveySOCoordinate, voskSurveyAllRoles, all.Out());
  RelatedCoordinate next;
  VARIANT_BOOL active = VARIANT_FALSE;
  // SUCCEEDED also lets S_FALSE pass, so it takes the null coordinate to end the loop. Without the
  // relation interface `all` stays null and the list is empty.
  while (all && SUCCEEDED(all->NextRel(next.coordinate.Out(), &next.role, &active)) && next.coordinate) {
    next.active = active != VARIANT_FALSE;
    coordinates.push_back(next);
  }
  return coordinates;
}

// Runs one search over pairs of point and coordinate, and gathers successive pairs of the same
// point before it calls `visit`. The list belongs to this method and is cleared after the call, so
// a visitor has to copy what it wants to keep.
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
  // A left join also brings points without a coordinate. Their pair has a null coordinate, and
  // `visit` gets an empty list for them.
  RETURN_IF_FAILED(join->put_JoinType(voskSurveyJoinLeft));
  if (onlyCurrent) RETURN_IF_FAILED(join->put_RelWhereClause(current.get()));
  RETURN_IF_FAILED(join->putref_OriginFilter(among));
  RETURN_IF_FAILED(points->JoinSearch(join, pairs.Out()));
  com::Ref<ISurveyPoint> point;
  com::Ref<ISurveyObject> next, coordinate;
  RelatedCoordinates coordinates;
  int32_t id = -1, nextId = -1, role = -1;
  VARIANT_BOOL active = VARIANT_FALSE;
  HRESULT read = S_OK;
  // Hands over the point gathered so far. On the first call there is none yet, and nothing is
  // visited.
  const auto finish = [&] {
    if (point) visit(point, coordinates);
    coordinates.clear();
  };
  // The pairs come point by point.
  while (pairs && (read = pairs->NextPair(next.Out(), coordinate.Out(), &role, &active)) == S_OK && next) {
    next->get_ID(&nextId);
    // The exchange stores the new ID and compares the one before it. With the IDs 4, 4, 7, the
    // first 4 only begins a point, 7 has point 4 visited with both its pairs, and the call after
    // the loop has 7 visited.
    if (std::exchange(id, nextId) != nextId) {
      finish();
      point = next.As<ISurveyPoint>();
    }
    if (coordinate) coordinates.push_back({coordinate, role, active != VARIANT_FALSE});
  }
  // Comes before the last visit: if reading broke off, the list of the last point may be
  // incomplete. The points before it have been visited by then.
  RETURN_IF_FAILED(read);
  finish();
  return S_OK;
}

bool ReadDrawn(ISurveyCoordinate* point, const RelatedCoordinates& coordinates, CoordinateValues* drawn,
               CoordinateValues* mean) {
  WeightedMean shown(FullTurnOf(point));
  com::Ref<IHostSpatialReference> from, to;
  if (FAILED(ReadCoordinate(point, drawn)) || FAILED(point->get_SpatialReference(to.Out()))) return false;
  for (const RelatedCoordinate& each : coordinates) {
    CoordinateValues values;
    const auto its = each.coordinate.As<ISurveyCoordinate>();
    if (!each.active || !each.IsCurrent()) continue;
    // One counting coordinate that can't be read or projected spoils the whole comparison, as a
    // mean of the others would be a different place.
    if (!its || FAILED(ReadCoordinate(its, &values)) || FAILED(its->get_SpatialReference(from.Out())) ||
        FAILED(ProjectCoordinate(from, to, &values)))
      return false;
    shown.Add(values);
  }
  *mean = shown.Result();
  return true;
}

bool IsDrawnElsewhere(ISurveyPoint* point, const RelatedCoordinates& coordinates) {
  CoordinateValues drawn, mean;
  // The tolerance grows with the value: for a northing of 5,000,000 it is 0.0005, and for values
  // below 1 it stays at 1e-10. A value that only one side has is a difference; one that both lack
  // is none.
  const auto differ = [](std::optional<double> a, std::optional<double> b) {
    constexpr double kRounding = 1e-10;  // less than a millimetre, in degrees, too
    return a && b ? std::abs(*a - *b) > kRounding * std::max(1.0, std::abs(*a))
                  : a.has_value() != b.has_value();
  };
  // A point that can't be compared counts as not drawn elsewhere.
  return ReadDrawn(com::Query<ISurveyCoordinate>(point), coordinates, &drawn, &mean) &&
         (differ(drawn.easting, mean.easting) || differ(drawn.northing, mean.northing) ||
          differ(drawn.height, mean.height));
}

}  // namespace common
