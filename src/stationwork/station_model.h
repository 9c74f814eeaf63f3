// The classes of the total-station package.
#pragma once

#include "common/packages/class_specs.h"
#include "idl/kitbench.h"
#include "idl/markwork.h"
#include "idl/stationwork.h"
#include "idl/survey_editor.h"
#include "idl/unitbase.h"
#include "stationwork/resource_ids.h"

namespace stationwork {

// ---- domains. Their names are stored, letter by letter.

inline constexpr common::CodeSpec kYesNo[] = {{VARIANT_TRUE, IDS_YES}, {VARIANT_FALSE, IDS_NO}};
// Yes is stored as VARIANT_TRUE, which is -1 and not 1, so code that compares a stored value with
// 1 misses it. Both values fit the small integer that Coded gives its fields.
inline constexpr common::DomainSpec kYesNoDomain = {u"Kelvar_Tacmo_YesNo", IDS_YES_NO_DOMAIN, kYesNo};

// Each entry carries its own value beside the resource id of its label, so what is stored depends
// on the enumeration and not on the place in this list.
inline constexpr common::CodeSpec kVerticalTypes[] = {{voskSurveyVAngleNadir, IDS_NADIR},
                                                      {voskSurveyVAngleZenith, IDS_ZENITH},
                                                      {voskSurveyVAngleHorizon, IDS_HORIZON}};
inline constexpr common::DomainSpec kVerticalDomain = {u"Kelvar_Tacmo_VAngleType", IDS_VERTICAL_DOMAIN,
                                                       kVerticalTypes};

inline constexpr common::CodeSpec kHorizontalTypes[] = {
    {voskSurveyHzAngleClockwise, IDS_CLOCKWISE}, {voskSurveyHzAngleCounterClockwise, IDS_COUNTER_CLOCKWISE}};
inline constexpr common::DomainSpec kHorizontalDomain = {u"Kelvar_Tacmo_HzAngleType", IDS_HORIZONTAL_DOMAIN,
                                                         kHorizontalTypes};

inline constexpr common::CodeSpec kTraverseMethods[] = {
    {voskSurveyTraverseMisclosureOnly, IDS_MISCLOSURE_ONLY},
    {voskSurveyTraverseCrandallAdjustment, IDS_CRANDALL},
    {voskSurveyTraverseCompassAdjustement, IDS_COMPASS},
    {voskSurveyTraverseTransitAdjustement, IDS_TRANSIT}};
// The spelling belongs to the stored name. Another spelling would name a different domain from the
// one that existing data refers to.
inline constexpr common::DomainSpec kTraverseDomain = {u"Kelvar_Tacmo_Traverse_ComutationMethodType",
                                                       IDS_TRAVERSE_DOMAIN, kTraverseMethods};

// Traverses and adjustments both call their field ComputMethod, but each has its own domain. A
// number read from one must not be looked up in the codes of the other.
inline constexpr common::CodeSpec kAdjustmentMethods[] = {
    {voskSurveyAdjCompFreeNetwork, IDS_FREE_NETWORK},
    {voskSurveyAdjCompAbsolutlyConstraint, IDS_CONSTRAINED},
    {voskSurveyAdjCompWeightedConstraint, IDS_WEIGHTED}};
inline constexpr common::DomainSpec kAdjustmentDomain = {u"Kelvar_Tacmo_Adjustment_ComutationMethodType",
                                                         IDS_ADJUSTMENT_DOMAIN, kAdjustmentMethods};

// ---- kinds of fields

constexpr common::FieldSpec Text(std::u16string_view name, int32_t length) {
  // Members that aren't named here take their defaults, so a text states neither unit nor domain.
  return {.name = name, .type = hostFieldString, .size = length};
}
// It takes no name because measurements, setups and computations share this one, CreationDate.
constexpr common::FieldSpec Date() { return {.name = u"CreationDate", .type = hostFieldDate}; }
constexpr common::FieldSpec Blob(std::u16string_view name) { return {.name = name, .type = hostFieldBlob}; }
// The specification keeps the domain's address, so the domain must outlive it. The constants above
// do, being namespace variables.
constexpr common::FieldSpec Coded(std::u16string_view name, const common::DomainSpec* domain) {
  return {.name = name, .type = hostFieldSmallInteger, .domain = domain};
}
// Angles are stored in gon, whatever type is chosen. Angle(u"HzAngle") gives a double with size 25
// and scale 20, while Angle(u"InclinationCross", hostFieldSingle) gives a single with 0 and 0.
constexpr common::FieldSpec Angle(std::u16string_view name, HostFieldType type = hostFieldDouble) {
  // Size and scale are stated for doubles only; a single gets zeros for both.
  const bool isDouble = type == hostFieldDouble;
  return {.name = name,
          .type = type,
          .size = isDouble ? 25 : 0,
          .scale = isDouble ? 20 : 0,
          .unit = voskSurveySRSurveyAngleGon,
          .category = UOMCategory_Angle};
}
// The precision also chooses the type: 38 and 20 make SlopeDistance a double of that size and
// scale, whereas 0 and 0 make ReflectorConstant a single. A scale given with precision 0 would
// still be passed on, so singles give 0 for both. The unit is the metre in either case.
constexpr common::FieldSpec Length(std::u16string_view name, int32_t precision, int32_t scale) {
  return {.name = name,
          .type = precision > 0 ? hostFieldDouble : hostFieldSingle,
          .size = precision,
          .scale = scale,
          .unit = voskSurveySRLengthMeter,
          .category = UOMCategory_Length};
}

// ---- measurements; by voskSurveyTacmoMeasurementFieldID

inline constexpr common::FieldSpec kMeasurementFields[] = {
    Angle(u"HzAngle"),
    Angle(u"VAngle"),
    Length(u"SlopeDistance", 38, 20),
    Length(u"RodHeight", 20, 10),
    Coded(u"HzAngleType", &kHorizontalDomain),
    Coded(u"VAngleType", &kVerticalDomain),
    Angle(u"InclinationCross", hostFieldSingle),
    Angle(u"InclinationLength", hostFieldSingle),
    Length(u"ReflectorConstant", 0, 0),
    Coded(u"CompensatorOn", &kYesNoDomain),
    Coded(u"AngleCorrectionOn", &kYesNoDomain),
    Length(u"OffsetUp", 0, 0),
    Length(u"OffsetRight", 0, 0),
    Length(u"OffsetAlong", 0, 0),
    Date(),
    Text(u"Remarks", 48),
};

// Both ends of a sight are points of the same class, so the role alone tells the station from the
// target.
inline constexpr common::CodeSpec kPointsOfMeasurement[] = {
    {voskSurveyTacmoMeasurementRoleOriginPoint, IDS_ROLE_ORIGIN},
    {voskSurveyTacmoMeasurementRoleDestinationPoint, IDS_ROLE_DESTINATION}};
// One entry stands for one class of partner, with its object class, its extension class and the
// roles it may take. Several roles of a class go into its one entry, not into entries of their
// own.
inline constexpr common::PartnerSpec kMeasurementPartners[] = {
    {CLSID_KVPoint, CLSID_KVPointClass, kPointsOfMeasurement}};

// The bits in partnersOnly name the types of objects for which the partner list is complete.
// Points are limited to the class listed above. Setups and computations aren't in the mask, so
// their relations to a measurement are declared from their side, in their own partner lists.
inline constexpr common::ClassSpec kMeasurementClass = {
    .name = u"TacmoMeasurement",
    .type = voskSurveySOSimpleMeasurement,
    .object = CLSID_TacmoMeasurement,
    .extension = CLSID_TacmoMeasurementClass,
    .category = IDS_MEASUREMENT,
    .fields = kMeasurementFields,
    .partners = kMeasurementPartners,
    .partnersOnly = common::TypeBit(voskSurveySOSurveyPoint) | common::TypeBit(voskSurveySOCoordinate)};

// ---- setups; by voskSurveyTacmoSetupFieldID

inline constexpr common::FieldSpec kSetupFields[] = {Text(u"Name", 48), Length(u"InstrumentHeight", 20, 10),
                                                     Date(), Text(u"Remarks", 255)};

// This is the setup's side of the relation. The measurement's own partner list doesn't mention
// setups, so a change of this role is made here.
inline constexpr common::CodeSpec kMeasurementsOfSetup[] = {
    {voskSurveyTacmoSetupRoleMeasurement, IDS_ROLE_MEASUREMENT}};
inline constexpr common::CodeSpec kPointOfSetup[] = {
    {voskSurveyTacmoSetupRoleSetupPoint, IDS_ROLE_SETUP_POINT}};
// A setup has two kinds of parts, the measurements made from it and the point it stands on, each
// with a single role.
inline constexpr common::PartnerSpec kSetupPartners[] = {
    {CLSID_TacmoMeasurement, CLSID_TacmoMeasurementClass, kMeasurementsOfSetup},
    {CLSID_KVPoint, CLSID_KVPointClass, kPointOfSetup}};

// The mask has one bit more than that of measurements, for simple measurements, because a setup
// has those as parts and limits them to the class in its partner list.
inline constexpr common::ClassSpec kSetupClass = {
    .name = u"TacmoSetup",
    .type = voskSurveySOCompositeMeasurement,
    .object = CLSID_TacmoSetup,
    .extension = CLSID_TacmoSetupClass,
    .category = IDS_SETUP,
    .fields = kSetupFields,
    .partners = kSetupPartners,
    .partnersOnly = common::TypeBit(voskSurveySOSurveyPoint) |
                    common::TypeBit(voskSurveySOSimpleMeasurement) | common::TypeBit(voskSurveySOCoordinate)};

// ---- computations. Their first three fields are the same, and they take parts of these classes only.

inline constexpr common::CodeSpec kSetupsOfComputation[] = {
    {voskSurveyComputationRoleSetup, IDS_ROLE_STATION}};
// A measurement either helps to orient the station or determines a new point, and the role in the
// relation records which. The same measurement object can thus serve differently in two
// computations.
inline constexpr common::CodeSpec kMeasurementsOfComputation[] = {
    {voskSurveyComputationRoleOrientationMeas, IDS_ROLE_ORIENTATION},
    {voskSurveyComputationRoleSideshotMeas, IDS_ROLE_SIDESHOT}};
inline constexpr common::CodeSpec kPointsOfComputation[] = {
    {voskSurveyComputationRoleFixedPoint, IDS_ROLE_FIXED}, {voskSurveyComputationRoleNewPoint, IDS_ROLE_NEW}};
// Tacheometry, free station, resection and traverse share this list. A role added for one of them
// is open to the other three as well.
inline constexpr common::PartnerSpec kComputationPartners[] = {
    {CLSID_KVPoint, CLSID_KVPointClass, kPointsOfComputation},
    {CLSID_TacmoMeasurement, CLSID_TacmoMeasurementClass, kMeasurementsOfComputation},
    {CLSID_TacmoSetup, CLSID_TacmoSetupClass, kSetupsOfComputation}};

// An adjustment makes no difference between orientation and sideshot, so its measurements have a
// single role.
inline constexpr common::CodeSpec kMeasurementsOfAdjustment[] = {
    {voskSurveyComputationRoleNetworkMeas, IDS_ROLE_NETWORK}};
// Besides wholly fixed and new points, an adjustment can hold just the height or just the position
// of a point. The other computations have no such roles, which is why the list is separate.
inline constexpr common::CodeSpec kPointsOfAdjustment[] = {
    {voskSurveyComputationRoleFixedPoint, IDS_ROLE_FIXED},
    {voskSurveyComputationRoleFixedHeightPoint, IDS_ROLE_FIXED_HEIGHT},
    {voskSurveyComputationRoleFixedPosPoint, IDS_ROLE_FIXED_POSITION},
    {voskSurveyComputationRoleNewPoint, IDS_ROLE_NEW}};
// Setups play the same role as in the other computations, so their codes are shared and only
// points and measurements differ.
inline constexpr common::PartnerSpec kAdjustmentPartners[] = {
    {CLSID_KVPoint, CLSID_KVPointClass, kPointsOfAdjustment},
    {CLSID_TacmoMeasurement, CLSID_TacmoMeasurementClass, kMeasurementsOfAdjustment},
    {CLSID_TacmoSetup, CLSID_TacmoSetupClass, kSetupsOfComputation}};

// Adds what the computations have in common: their type and the rule on their parts. The spans
// refer to the arrays without copying them, so the arguments must be lasting constants such as
// those below, never temporary lists.
constexpr common::ClassSpec ComputationClassSpec(std::u16string_view name, const CLSID& object,
                                                 const CLSID& extension, int category,
                                                 std::span<const common::FieldSpec> fields,
                                                 std::span<const common::PartnerSpec> partners) {
  // With all types in the mask, an object of any type that the partner list doesn't name is
  // refused as a part.
  return {.name = name,
          .type = voskSurveySOComputation,
          .object = object,
          .extension = extension,
          .category = category,
          .fields = fields,
          .partners = partners,
          .partnersOnly = common::kAllTypes};
}

// By voskSurveyTacheometryFieldID, voskSurveyFreeStationFieldID.
inline constexpr common::FieldSpec kStationFields[] = {Text(u"Name", 48), Date(), Text(u"Remarks", 255),
                                                       Blob(u"Limits"), Blob(u"Results")};
// Shares its field array with the free station. A field added or moved for one changes the other
// too, and both field enumerations have to follow.
inline constexpr common::ClassSpec kTacheometryClass =
    ComputationClassSpec(u"Tacmo_Tacheometry", CLSID_Tacheometry, CLSID_TacheometryClass, IDS_TACHEOMETRY,
                         kStationFields, kComputationPartners);
inline constexpr common::ClassSpec kFreeStationClass =
    ComputationClassSpec(u"Tacmo_FreeStation", CLSID_FreeStation, CLSID_FreeStationClass, IDS_FREE_STATION,
                         kStationFields, kComputationPartners);

// Nobody reads ComputeHeight, but every stored resection has it.
inline constexpr common::FieldSpec kResectionFields[] = {
    Text(u"Name", 48), Date(),           Text(u"Remarks", 255),
    Blob(u"Limits"),   Blob(u"Results"), Coded(u"ComputeHeight", &kYesNoDomain)};
// The first five fields are those of the other stations, in the same order, and ComputeHeight
// follows as the sixth. Removing it would no longer match the rows already stored.
inline constexpr common::ClassSpec kResectionClass =
    ComputationClassSpec(u"Tacmo_Resection", CLSID_Resection, CLSID_ResectionClass, IDS_RESECTION,
                         kResectionFields, kComputationPartners);

// Only the first three fields have the same index in all computations. Counted from zero, Limits
// is 3 and Results 4 for the stations, but here they are 5 and 7, so an index from another
// enumeration would reach a different field.
inline constexpr common::FieldSpec kTraverseFields[] = {Text(u"Name", 48),
                                                        Date(),
                                                        Text(u"Remarks", 255),
                                                        Coded(u"ComputMethod", &kTraverseDomain),
                                                        Coded(u"ComputeTach", &kYesNoDomain),
                                                        Blob(u"Limits"),
                                                        Blob(u"Setups"),
                                                        Blob(u"Results")};
inline constexpr common::ClassSpec kTraverseClass =
    ComputationClassSpec(u"Tacmo_Traverse", CLSID_Traverse, CLSID_TraverseClass, IDS_TRAVERSE,
                         kTraverseFields, kComputationPartners);

// The order is again its own: counted from zero, Settings is 4, Setups 5 and Results 6.
// CheckCriticalValue comes last, so the fields before it keep their indexes.
inline constexpr common::FieldSpec kAdjustmentFields[] = {
    Text(u"Name", 48), Date(),          Text(u"Remarks", 255), Coded(u"ComputMethod", &kAdjustmentDomain),
    Blob(u"Settings"), Blob(u"Setups"), Blob(u"Results"),      Coded(u"CheckCriticalValue", &kYesNoDomain)};
// It is the one computation with the wider partner list, needed for the network role and the
// partly fixed points.
inline constexpr common::ClassSpec kAdjustmentClass =
    ComputationClassSpec(u"Tacmo_Adjustment", CLSID_Adjustment, CLSID_AdjustmentClass, IDS_ADJUSTMENT,
                         kAdjustmentFields, kAdjustmentPartners);

// ---- the model

inline constexpr const common::ClassSpec* kClasses[] = {
    &kMeasurementClass, &kSetupClass,     &kTacheometryClass, &kTraverseClass,
    &kAdjustmentClass,  &kResectionClass, &kFreeStationClass};
// The partner lists name the point class, which isn't among the classes above.
inline constexpr CLSID kParents[] = {CLSID_PointModel};
// The second is the class id that SurveyExtension returns from GetClassID, under which its stream
// is saved.
inline constexpr CLSID kExtensions[] = {CLSID_SurveyExtensionMeasCorr, CLSID_SurveyExtensionTacmoPkg};

// Ties the tables together. A class specification that isn't entered in kClasses is no part of the
// model, even if partner lists name it. moreClasses is a component category rather than a list, so
// it needs no change here when a class joins it.
inline constexpr common::ModelSpec kStationModel = {.id = CLSID_TacmoModel,
                                                    .name = IDS_MODEL,
                                                    .description = IDS_MODEL_DESCRIPTION,
                                                    .classes = kClasses,
                                                    .moreClasses = CATID_TacmoPackageSurveyObjects,
                                                    .parents = kParents,
                                                    .extensions = kExtensions};

}  // namespace stationwork
