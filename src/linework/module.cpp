/*
 * Defines the table of COM classes that this library offers, tying C++ types to their CLSIDs and
 * ProgIDs. The model comes first, and the settings page and the settings object come last. Between
 * them, a survey object's own class stands beside an entry for its class extension, which the
 * Extension template builds from a ClassSpec. Class takes the implementing type as a template
 * argument, so the headers of these types have to be included here.
 */
#include "com/module.h"

#include "com/categories.h"
#include "common/packages/class_extension.h"
#include "common/packages/package_model.h"
#include "idl/fieldpages.h"
#include "linework/cogo_model.h"
#include "linework/constructions/deflection_angle.h"
#include "linework/constructions/delta_xy.h"
#include "linework/constructions/direction_distance.h"
#include "linework/constructions/direction_distance_intersection.h"
#include "linework/constructions/direction_intersection.h"
#include "linework/constructions/distance_intersection.h"
#include "linework/curves/circular_curve.h"
#include "linework/curves/fillet_curve.h"
#include "linework/measurements/composite_measurement.h"
#include "linework/measurements/simple_measurement.h"
#include "linework/settings_page.h"
#include "linework/stationing/station_and_offset.h"
#include "linework/survey_settings.h"
#include "linework/traverse/traverse.h"

namespace linework {

namespace {

// The spec is a template parameter, not a function argument, so different specs give different
// ClassExtension types from the same template. Such a parameter has to name an object with static
// storage, which is why the specs are constants and can't be built on the spot. To add a survey
// object, add its spec through this helper and its implementing class beside it.
template <const common::ClassSpec& spec>
com::ClassEntry Extension(std::u16string_view progId) {
  // The CLSID comes from the spec itself, so that the table can't pair a spec with another one's
  // identifier. The ProgID is the part that has to be given by hand.
  return com::Class<common::ClassExtension<spec>>(spec.extension, progId);
}

}  // namespace

}  // namespace linework

using namespace linework;

// The qualified name defines a variable that namespace com has already declared, so it stands
// outside linework and needs the using directive above. CLSIDs and ProgIDs are what COM clients
// look classes up by: a C++ type can be renamed freely, but changing its identifiers cuts off
// existing clients. The two sets of names do differ, as SimpleMeasurement is registered under
// COGOSegment and CompositeMeasurement under COGOAngle.
const com::Library com::thisLibrary = {
    .libid = "{38E43221-BCB8-11D4-BA8B-5AF858000000}"_guid,
    .name = u"Vosk Benchwise Linework",
    .classes =
        {
            com::Class<common::PackageModel<kCogoModel>>(CLSID_COGOModel, u"voskQuarto.COGOPkg.COGOModel.1")
                .In({CATID_SurveyModels}),
            com::Class<SimpleMeasurement>(CLSID_COGOSimpleMeas, u"voskQuarto.COGOPkg.COGOSegment.1"),
            Extension<kSimpleClass>(u"voskQuarto.COGOPkg.COGOSegmentClass.1"),
            com::Class<CompositeMeasurement>(CLSID_COGOCompositeMeas, u"voskQuarto.COGOPkg.COGOAngle.1"),
            Extension<kCompositeClass>(u"voskQuarto.COGOPkg.COGOAngleClass.1"),
            Extension<kDirectionDistanceClass>(u"voskQuarto.COGOPkg.COGODirDistClass.1"),
            com::Class<DirectionDistance>(CLSID_COGODirDist, u"voskQuarto.COGOPkg.COGODirDist.1"),
            Extension<kDeflectionClass>(u"voskQuarto.COGOPkg.COGODeflAngleDistClass.1"),
            com::Class<DeflectionAngle>(CLSID_COGODeflAngleDist, u"voskQuarto.COGOPkg.COGODeflAngleDist.1"),
            Extension<kDeltaXYClass>(u"voskQuarto.COGOPkg.COGODeltaXYClass.1"),
            com::Class<DeltaXY>(CLSID_COGODeltaXY, u"voskQuarto.COGOPkg.COGODeltaXY.1"),
            Extension<kDirDirClass>(u"voskQuarto.COGOPkg.COGODirDirInterClass.1"),
            com::Class<DirectionIntersection>(CLSID_COGODirDirInter, u"voskQuarto.COGOPkg.COGODirDirInter.1"),
            Extension<kDirDistClass>(u"voskQuarto.COGOPkg.COGODirDistInterClass.1"),
            com::Class<DirectionDistanceIntersection>(CLSID_COGODirDistInter,
                                                      u"voskQuarto.COGOPkg.COGODirDistInter.1"),
            Extension<kDistDistClass>(u"voskQuarto.COGOPkg.COGODistDistInterClass.1"),
            com::Class<DistanceIntersection>(CLSID_COGODistDistInter,
                                             u"voskQuarto.COGOPkg.COGODistDistInter.1"),
            Extension<kCurveClass>(u"voskQuarto.COGOPkg.COGOCircularCurveClass.1"),
            com::Class<CircularCurve>(CLSID_COGOCircularCurve, u"voskQuarto.COGOPkg.COGOCircularCurve.1"),
            Extension<kFilletClass>(u"voskQuarto.COGOPkg.COGOFilletCurveClass.1"),
            com::Class<FilletCurve>(CLSID_COGOFilletCurve, u"voskQuarto.COGOPkg.COGOFilletCurve.1"),
            Extension<kTraverseClass>(u"voskQuarto.COGOPkg.COGOTraverseClass.1"),
            Extension<kStationingClass>(u"voskQuarto.COGOPkg.COGOStationAndOffsetClass.1"),
            com::Class<Traverse>(CLSID_COGOTraverse, u"voskQuarto.COGOPkg.COGOTraverse.1"),
            com::Class<StationAndOffset>(CLSID_COGOStationAndOffset,
                                         u"voskQuarto.COGOPkg.COGOStationAndOffset.1"),
            com::Class<SettingsPage>(CLSID_SurveyExtensionCOGOPkgPP,
                                     u"voskQuarto.COGOPkg.SurveyExtensionCOGOPkgPP.1")
                .In({CATID_SurveyPropertyPages})
                .Programmable(),
            com::Class<SurveySettings>(CLSID_SurveyExtensionCOGOPkg,
                                       u"voskQuarto.COGOPkg.SurveyExtensionCOGOPkg.1"),
        },
    .categories = {{CATID_COGOPackageSurveyObjects, u"Vosk Benchwise COGOPackage Custom Survey Objects"}},
};
