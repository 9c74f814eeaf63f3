/*
 * Moves positions from one spatial reference to another and finds the units that they are in. The
 * constructor chooses one of three ways: nothing to do, a projection between two known systems, or
 * a local transformation in metres where a system is unknown. Project and ProjectHeight follow the
 * flags and factors that it has set. The point for projections is made once and shared by later
 * calls.
 */
#include "common/field_files/position_projection.h"

#include <cmath>

#include "com/module.h"
#include "common/values/coordinate_mean.h"
#include "common/values/spatial_units.h"
#include "common/values/units.h"

namespace common {
namespace {

bool IsPlanar(IHostSpatialReference* reference) {
  return static_cast<bool>(com::Query<IHostProjectedCoordinateSystem>(reference));
}

}  // namespace

bool IsKnownReference(IHostSpatialReference* reference) {
  return reference && !com::Query<IHostUnknownCoordinateSystem>(reference);
}

PositionUnits UnitsInFile(IHostSpatialReference* file, IHostSpatialReference* survey) {
  // The file's system counts only if the survey's is known too or there is no survey. Otherwise
  // the numbers are taken over unchanged, so they must be in the survey's units.
  const bool projected = IsKnownReference(file) && (!survey || IsKnownReference(survey));
  IHostSpatialReference* const reference = projected ? file : survey;
  PositionUnits units;
  CreateUnitOfMeasureReference(reference, false, &units.planar);
  CreateUnitOfMeasureReference(reference, true, &units.vertical);
  // Only an unknown system gets metres for a unit that it lacks; with a known one the missing unit
  // stays null, which UnitRatio takes as a factor of 1.
  if (!com::Query<IHostUnknownCoordinateSystem>(reference)) return units;
  for (com::Ref<IUnitbase>* const unit : {&units.planar, &units.vertical}) {
    if (!*unit) CreatePredefinedUnit(voskSurveySRLengthMeter, unit);
  }
  return units;
}

std::optional<double> UnitRatio(IUnitbase* from, IUnitbase* to) {
  double ratio = 1;
  if (!from || !to) return 1;
  // Converting 1 gives the factor itself: from feet to metres 0.3048.
  if (FAILED(ConvertUnits(from, to, 1, &ratio))) return std::nullopt;
  return ratio;
}

PositionProjection::PositionProjection(IHostSpatialReference* from, IHostSpatialReference* to,
                                       IHostGeoTransformation* transformation)
    : from_(from), to_(to), transformation_(transformation) {
  const bool knowsBoth = IsKnownReference(from) && IsKnownReference(to);
  // Without a transformation an unknown side means that nothing is done. So where local_ is set
  // below, there is a transformation, and it can be used without a check for null.
  same_ = !transformation && (!knowsBoth || IsSameReference(from, to));
  if (same_) return;
  if (knowsBoth) {
    accuracyRatio_ = AccuracyRatio(from, to);
    // Both factors are metres per unit: from feet to metres 0.3048 / 1, so a height of 10 becomes
    // 3.048.
    heightRatio_ = HeightUnitFactor(from) / HeightUnitFactor(to);
    return;
  }
  local_ = true;
  IHostSpatialReference* const known = IsKnownReference(from) ? from : IsKnownReference(to) ? to : nullptr;
  // Without a projected system to take units from, both factors stay 1 and the numbers pass as
  // metres.
  if (!IsPlanar(known)) return;
  planarMetres_ = PlanarUnitFactor(known);
  heightMetres_ = HeightUnitFactor(known);
}

// False: the transformation tilts, so it depends on the place, which nobody knows.
bool PositionProjection::ProjectHeight(double* height) const {
  if (!local_) {
    *height *= heightRatio_;
    return true;
  }
  // The height is tried at the origin and 100 km away along each axis. If all three come out
  // equal, it doesn't depend on the place; a tilt of 1 mm per km would set them 0.1 m apart.
  constexpr double kAway = 1e5;
  const double metres = *height * heightMetres_;
  HostPointZRecord places[] = {{0, 0, metres}, {kAway, 0, metres}, {0, kAway, metres}};
  // Shifts between datums fail, and leave heights alone.
  if (FAILED(transformation_->TransformPoints(hostTransformForward, from_, to_, 3, places, places)))
    return true;
  *height = places[0].z / heightMetres_;
  return places[1].z == places[0].z && places[2].z == places[0].z;
}

bool PositionProjection::Project(Position* position) {
  if (same_) return true;
  // Without both easting and northing there is no place to project; a single one of them stays as
  // it is, and only the height may change.
  if (!position->x || !position->y) return !position->z || ProjectHeight(&*position->z);
  // Noted before the position is overwritten: a missing height goes through as 0, and that result
  // must not pass for a measured one.
  const bool hasHeight = position->z.has_value();
  if (local_) {
    HostPointZRecord place = {*position->x * planarMetres_, *position->y * planarMetres_,
                              position->z.value_or(0) * heightMetres_};
    if (FAILED(transformation_->TransformPoints(hostTransformForward, from_, to_, 1, &place, &place)) ||
        !std::isfinite(place.x) || !std::isfinite(place.y)) {
      return false;
    }
    *position = {place.x / planarMetres_, place.y / planarMetres_, place.z / heightMetres_};
  } else {
    double x = 0, y = 0;
    // Made for the first position that needs it. Its reference is set anew each time, because the
    // previous position was projected to the other system.
    if (!point_) {
      if (FAILED(com::CreateObject(CLSID_HostPoint, &point_))) return false;
      point_.As<IHostHeightAware>()->put_HeightAware(VARIANT_TRUE);
    }
    const bool projected = SUCCEEDED(point_->put_SpatialReference(from_)) &&
                           SUCCEEDED(point_->PutCoords(*position->x, *position->y)) &&
                           SUCCEEDED(point_->put_Z(position->z.value_or(0))) &&
                           SUCCEEDED(point_.As<IHostGeometryFacetZ>()->ProjectWith(to_, hostTransformForward,
                                                                                   transformation_)) &&
                           SUCCEEDED(point_->QueryCoords(&x, &y)) && std::isfinite(x) && std::isfinite(y);
    if (!projected) return false;
    // Heights of field files are those above the sea, not above the ellipsoids that the shift leads between.
    *position = {x, y, position->z.value_or(0) * heightRatio_};
  }
  if (!hasHeight) position->z.reset();
  return true;
}

}  // namespace common
