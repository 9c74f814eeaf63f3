/*
 * Answers what an import or export must know about two coordinate systems. Compare reduces them to
 * the facts that the rules in system_check.h work on, using the geographic system below each;
 * LacksTransformation applies those rules and, for an export, also asks the host's factory for a
 * known shift.
 */
#include "transferdesk/coordinate_systems.h"

#include "com/module.h"
#include "idl/host_geometry.h"

namespace transferdesk {
namespace {

// The system itself, or the one below a projection.
com::Ref<IUnknown> GeographicSystemOf(IHostSpatialReference* reference) {
  if (const auto geographic = com::Query<IHostGeographicCoordinateSystem>(reference)) return geographic;
  com::Ref<IHostGeographicCoordinateSystem> below;
  if (const auto projected = com::Query<IHostProjectedCoordinateSystem>(reference))
    projected->get_GeographicCoordinateSystem(below.Out());
  // Null for a system that is neither geographic nor projected; Compare turns that into a false
  // flag.
  return below;
}

bool HasKnownShift(IHostSpatialReference* from, IHostSpatialReference* to) {
  com::Ref<IHostSpatialReferenceFactory> factory;
  VARIANT_BOOL has = VARIANT_FALSE;
  // A failure counts as no known shift, so somebody has to choose one.
  return SUCCEEDED(com::CreateObject(CLSID_HostSpatialReferenceFactory, &factory)) &&
         SUCCEEDED(factory->HasDatumTransformation(from, to, &has)) && has;
}

}  // namespace

bool SameReference(IUnknown* a, IUnknown* b) {
  VARIANT_BOOL equal = VARIANT_FALSE;
  // An object without IHostClone equals nothing, not even itself.
  const auto first = com::Query<IHostClone>(a), second = com::Query<IHostClone>(b);
  return first && second && SUCCEEDED(first->IsEqual(second, &equal)) && equal;
}

std::u16string NameOf(IHostSpatialReference* reference) {
  com::String name;
  if (reference) reference->get_Name(name.Out());
  return name.str();
}

voskSurveyUOMType PositionsIn(IHostSpatialReference* reference) {
  // Whatever is neither projected nor geographic, an unknown system for example, counts as
  // lengths.
  const bool angles = !com::Query<IHostProjectedCoordinateSystem>(reference) &&
                      com::Query<IHostGeographicCoordinateSystem>(reference);
  return angles ? voskSurveyUOMGCSCoordinate : voskSurveyUOMPCSCoordinate;
}

ExchangedSystems Compare(IHostSpatialReference* survey, IHostSpatialReference* file) {
  const auto below = GeographicSystemOf(survey), fileBelow = GeographicSystemOf(file);
  // datasetDefined and transformed stay false; who goes on to MayExchange has to fill them in.
  return {.surveyGeographic = static_cast<bool>(below),
          .fileGeographic = static_cast<bool>(fileBelow),
          .same = SameReference(survey, file),
          .sameGeographic = SameReference(below, fileBelow)};
}

bool LacksTransformation(IHostSpatialReference* survey, IHostSpatialReference* file, bool import) {
  const ExchangedSystems systems = Compare(survey, file);
  // `same` must be tested too: two equal systems without a datum would need a transformation by
  // the second rule. Two projections on one datum lack nothing. On two datums an import always
  // lacks one, an export only if no shift is known.
  return !systems.same && NeedsTransformation(systems) && (import || !HasKnownShift(survey, file));
}

}  // namespace transferdesk
