/*
 * Brings stored coordinates, map points and segments into metres in a plane, and PointAt leads
 * back from there. SurveyPlane takes the reference and its unit factor from the survey once, on
 * construction, and its conversions of map places share them; without a survey given, a default
 * plane has no reference and the factor 1. Places are projected first and scaled afterwards, since
 * the factor belongs to the survey's unit.
 */
#include "common/constructions/survey_plane.h"

#include "com/module.h"
#include "com/variant.h"
#include "common/values/spatial_units.h"
#include "idl/host_clone.h"

namespace common {

std::optional<Vec> PositionOf(ISurveyCoordinate* coordinate) {
  com::Ref<IHostSpatialReference> reference;
  com::Variant easting, northing;
  if (!coordinate || FAILED(coordinate->get_Easting(&easting)) ||
      FAILED(coordinate->get_Northing(&northing)) || easting.vt != VT_R8 || northing.vt != VT_R8)
    return {};
  coordinate->get_SpatialReference(reference.Out());
  if (reference.As<IHostGeographicCoordinateSystem>()) return {};
  // Scaled by the coordinate's own reference: at 0.3048 m per unit, an easting of 1000 becomes
  // 304.8.
  return Vec{easting.dblVal, northing.dblVal} * PlanarUnitFactor(reference);
}

std::optional<Vec> CurrentPosition(ISurvey* survey, IKVPoint* point, HRESULT* read) {
  com::Ref<IKVCoordinate> current;
  VARIANT_BOOL fixed = VARIANT_FALSE;
  // A null point is no failure: `read` gets S_OK and the position is empty, so callers can tell
  // the two apart.
  const HRESULT found = point ? point->GetCurrentCoordinate(survey, current.Out(), &fixed) : S_OK;
  if (read) *read = found;
  return FAILED(found) ? std::nullopt : PositionOf(current.get());
}

SurveyPlane::SurveyPlane(ISurvey* survey) : survey_(survey), reference_(ReferenceOf(survey)) {
  factor_ = PlanarUnitFactor(reference_);
}

std::optional<Vec> SurveyPlane::PositionOf(IHostPoint* place) const {
  com::Ref<IHostClone> copy;
  Vec at;
  // Project changes the point it is called on, hence the copy.
  if (const auto original = com::Query<IHostClone>(place); !original || FAILED(original->Clone(copy.Out())))
    return {};
  const auto projected = copy.As<IHostPoint>();
  // Without a reference the coordinates are taken as they are. The sum is finite only if both are,
  // so one check catches NaN and infinity in either.
  if (!projected || (reference_ && FAILED(projected->Project(reference_))) ||
      FAILED(projected->QueryCoords(&at.x, &at.y)) || !std::isfinite(at.x + at.y))
    return {};
  return at * factor_;
}

// Projected, an arc would become its chord: its length changes as the way over its middle does. The ends of a
// circle lie too close together to tell.
std::optional<PlacedSegment> SurveyPlane::Place(IHostSegment* segment) const {
  com::Ref<IHostPoint> from, middle, to;
  com::Ref<IHostSpatialReference> its;
  Vec first, half, last;
  double length = 0;
  if (!segment || FAILED(segment->get_FromPoint(from.Out())) || FAILED(segment->get_ToPoint(to.Out())) ||
      FAILED(segment->get_Length(&length)) || FAILED(com::CreateObject(CLSID_HostPoint, &middle)))
    return {};
  from->get_SpatialReference(its.Out());
  // The new point needs the segment's reference before it can be projected like the two ends.
  middle->put_SpatialReference(its);
  // VARIANT_TRUE makes 0.5 a share of the length, so this is the middle and not a point half a
  // unit along.
  if (FAILED(
          middle.As<IHostPointConstruction>()->ConstructAlong(segment, hostNoExtension, 0.5, VARIANT_TRUE)) ||
      FAILED(from->QueryCoords(&first.x, &first.y)) || FAILED(middle->QueryCoords(&half.x, &half.y)) ||
      FAILED(to->QueryCoords(&last.x, &last.y)))
    return {};
  const auto start = PositionOf(from.get()), over = PositionOf(middle.get()), end = PositionOf(to.get());
  if (!start || !over || !end) return {};
  const double way = Distance(first, half) + Distance(half, last);
  // If the way over the middle shrinks from 100 units to 30 m, a length of 110 becomes 33 m. A
  // segment without extent gets 0 instead of a division by zero.
  return PlacedSegment{*start, *over, *end,
                       way > 0 ? length * (Distance(*start, *over) + Distance(*over, *end)) / way : 0};
}

com::Ref<IHostPoint> SurveyPlane::PointAt(Vec place) const {
  com::Ref<IHostPoint> point;
  if (FAILED(com::CreateObject(CLSID_HostPoint, &point))) return nullptr;
  point->put_SpatialReference(reference_);
  // Metres back into units of the reference, the reverse of PositionOf: 304.8 at 0.3048 becomes
  // 1000.
  point->PutCoords(place.x / factor_, place.y / factor_);
  return point;
}

}  // namespace common
