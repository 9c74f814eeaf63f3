/*
 * Reads the units of spatial references and uses them to compare references, to scale numbers and
 * to change the units of geometries. HorizontalUnit finds the planar unit for the functions that
 * need one; heights have their own unit on the reference. What happens without a unit differs: the
 * factor functions fall back to 1, while the ratio functions can return no value. Geometries take
 * another path, in which FactorOf turns the wanted units into factors and ProjectToFactors
 * projects onto the same system with those factors.
 */
#include "common/values/spatial_units.h"

#include "com/module.h"
#include "com/text.h"
#include "common/values/units.h"
#include "idl/host_clone.h"
#include "idl/host_display.h"

namespace common {

namespace {

// The unit sits on the geographic or the projected interface, so a reference with neither fails.
// Callers test the unit as well as the result.
HRESULT HorizontalUnit(IHostSpatialReference* reference, com::Ref<IHostUnit>* unit) {
  if (const auto geographic = com::Query<IHostGeographicCoordinateSystem>(reference)) {
    return geographic->get_CoordinateUnit(unit->Out());
  }
  if (const auto projected = com::Query<IHostProjectedCoordinateSystem>(reference)) {
    return projected->get_CoordinateUnit(unit->Out());
  }
  return E_FAIL;
}

// A null unit stands for the base unit, hence factor 1; a foot of 0.3048 m gives 0.3048.
HRESULT FactorOf(IUnitbase* unit, double* factor) {
  *factor = 1;
  return unit ? unit->get_BaseUnitsPerUnit(factor) : S_OK;
}

// `verticalFactor` 0 leaves heights as they are.
HRESULT ProjectToFactors(IHostGeometry* geometry, double horizontalFactor, double verticalFactor) {
  com::Ref<IHostSpatialReference> reference, inUnits;
  RETURN_IF_FAILED(geometry->get_SpatialReference(reference.Out()));
  const auto units = reference.As<IHostUnitRedefinition>();
  if (!units) return E_FAIL;
  // The new reference differs from the geometry's own in its units, so projecting onto it rescales
  // the coordinates in place.
  RETURN_IF_FAILED(units->WithUnits(horizontalFactor, verticalFactor, inUnits.Out()));
  return geometry->Project(inUnits);
}

}  // namespace

com::Ref<IHostSpatialReference> ReferenceOf(IUnknown* data) {
  com::Ref<IHostSpatialReference> reference;
  // A failed read isn't reported: the caller gets null, as for data that has no reference.
  if (const auto place = com::Query<IHostSpatialDataset>(data)) place->get_SpatialReference(reference.Out());
  return reference;
}

bool IsSameReference(IHostSpatialReference* a, IHostSpatialReference* b) {
  const auto first = com::Query<IHostClone>(a), second = com::Query<IHostClone>(b);
  VARIANT_BOOL equal = VARIANT_FALSE;
  // Identity comes first, as it also covers two null references. Otherwise both must be comparable
  // by content, and a comparison that fails counts as different.
  return com::SameObject(a, b) || (first && second && SUCCEEDED(first->IsEqual(second, &equal)) && equal);
}

HRESULT CreateUnitOfMeasureReference(IHostSpatialReference* reference, bool vertical,
                                     com::Ref<IUnitbase>* unit) {
  // Reset first, so that S_OK without a reference, or an early failure, doesn't leave an older
  // unit with the caller.
  unit->Reset();
  if (!reference) return S_OK;
  com::Ref<IHostUnit> hostUnit;
  RETURN_IF_FAILED(vertical ? reference->get_ZCoordinateUnit(hostUnit.Out())
                            : HorizontalUnit(reference, &hostUnit));
  // The host can succeed without giving a unit. That is an error here, unlike a missing reference.
  if (!hostUnit) return E_FAIL;
  com::String name;
  double factor = 0;
  VARIANT_BOOL angular = VARIANT_FALSE;
  RETURN_IF_FAILED(hostUnit->get_Name(name.Out()));
  RETURN_IF_FAILED(hostUnit->get_Factor(&factor));
  RETURN_IF_FAILED(hostUnit->get_IsAngular(&angular));
  return CreateUnit(name, angular != VARIANT_FALSE, factor, unit);
}

double PlanarUnitFactor(IHostSpatialReference* reference) {
  com::Ref<IHostUnit> unit;
  double factor = 1;
  const bool known =
      SUCCEEDED(HorizontalUnit(reference, &unit)) && unit && SUCCEEDED(unit->get_Factor(&factor));
  // `factor` is used only if the whole chain succeeded, whatever a failed call left in it.
  return known ? factor : 1;
}

double HeightUnitFactor(IHostSpatialReference* reference) {
  com::Ref<IHostUnit> unit;
  double factor = 1;
  // Zero and negative factors count as no unit, so callers can divide by the result.
  const bool known = reference && SUCCEEDED(reference->get_ZCoordinateUnit(unit.Out())) && unit &&
                     SUCCEEDED(unit->get_Factor(&factor)) && factor > 0;
  return known ? factor : 1;
}

std::optional<double> PlanarUnitRatio(IHostSpatialReference* from, IHostSpatialReference* to) {
  com::Ref<IHostUnit> source, target;
  double sourceFactor = 1, targetFactor = 1;
  VARIANT_BOOL sourceAngular = VARIANT_FALSE, targetAngular = VARIANT_FALSE;
  // Without both references there is nothing to scale, so lengths stay as they are.
  if (com::SameObject(from, to) || !from || !to) return 1;
  if (FAILED(HorizontalUnit(from, &source)) || FAILED(HorizontalUnit(to, &target)) || !source || !target) {
    return 1;
  }
  if (FAILED(source->get_Factor(&sourceFactor)) || FAILED(target->get_Factor(&targetFactor)) ||
      FAILED(source->get_IsAngular(&sourceAngular)) || FAILED(target->get_IsAngular(&targetAngular)) ||
      sourceAngular != targetAngular) {
    return std::nullopt;
  }
  // Feet to metres gives 0.3048 / 1, so 100 becomes 30.48. Equal factors skip the division, which
  // would give NaN for two zeros.
  return sourceFactor == targetFactor ? 1 : sourceFactor / targetFactor;
}

// Unlike PlanarUnitRatio, a missing unit gives no value, so the caller decides what to do with
// such heights. Metres to feet gives 1 / 0.3048, about 3.2808.
std::optional<double> HeightUnitRatio(IHostSpatialReference* from, IHostSpatialReference* to) {
  com::Ref<IHostUnit> source, target;
  double sourceFactor = 1, targetFactor = 1;
  const bool known = from && to && SUCCEEDED(from->get_ZCoordinateUnit(source.Out())) && source &&
                     SUCCEEDED(to->get_ZCoordinateUnit(target.Out())) && target &&
                     SUCCEEDED(source->get_Factor(&sourceFactor)) &&
                     SUCCEEDED(target->get_Factor(&targetFactor));
  return known ? std::optional(sourceFactor / targetFactor) : std::nullopt;
}

bool IsGeographicDataset(IUnknown* dataset) {
  return static_cast<bool>(ReferenceOf(dataset).As<IHostGeographicCoordinateSystem>());
}

bool IsGeographicDisplay(IHostDisplay* display) {
  com::Ref<IHostDisplayTransformation> transformation;
  com::Ref<IHostSpatialReference> reference;
  return display && SUCCEEDED(display->get_DisplayTransformation(transformation.Out())) && transformation &&
         SUCCEEDED(transformation->get_SpatialReference(reference.Out())) &&
         reference.As<IHostGeographicCoordinateSystem>();
}

HRESULT ProjectGeometryToUnits(IHostGeometry* geometry, IUnitbase* horizontal, IUnitbase* vertical) {
  double horizontalFactor = 1, verticalFactor = 1;
  VARIANT_BOOL withHeights = VARIANT_FALSE;
  RETURN_IF_FAILED(FactorOf(horizontal, &horizontalFactor));
  RETURN_IF_FAILED(FactorOf(vertical, &verticalFactor));
  // If the geometry isn't height aware, or can't say, `withHeights` stays false and the vertical
  // factor becomes 0, which leaves heights alone.
  if (const auto heights = com::Query<IHostHeightAware>(geometry)) heights->get_HeightAware(&withHeights);
  return ProjectToFactors(geometry, horizontalFactor, withHeights ? verticalFactor : 0);
}

HRESULT ProjectGeometryToUnits2D(IHostGeometry* geometry, IUnitbase* horizontal) {
  double factor = 1;
  RETURN_IF_FAILED(FactorOf(horizontal, &factor));
  return ProjectToFactors(geometry, factor, 0);
}

}  // namespace common
