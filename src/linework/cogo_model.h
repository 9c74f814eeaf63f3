// The classes of the COGO package.
#pragma once

#include "common/packages/class_specs.h"
#include "idl/linework.h"
#include "idl/markwork.h"
#include "idl/survey_editor.h"
#include "idl/unitbase.h"
#include "linework/resource_ids.h"

namespace linework {

// ---- coded values

inline constexpr common::CodeSpec kSimpleTypes[] = {
    {voskSurveyCOGOMeasurementSegment, IDS_SEGMENT},
    {voskSurveyCOGOMeasurementDirection, IDS_SUBTYPE_DIRECTION},
    {voskSurveyCOGOMeasurementDistance, IDS_SUBTYPE_DISTANCE},
    {voskSurveyCOGOMeasurementVector, IDS_VECTOR}};
// FieldSpec holds the address of its domain, so this object needs static storage. Being inline
// constexpr, it is one and the same object in each translation unit that includes the header.
inline constexpr common::DomainSpec kSimpleTypeDomain = {u"Kelvar_COGO_SMSubType", IDS_SIMPLE_DOMAIN,
                                                         kSimpleTypes};

// The values come from the idl enum and end up in rows, so a code can be added here but an
// existing one can't be given another meaning without changing what stored rows say.
inline constexpr common::CodeSpec kCompositeTypes[] = {{voskSurveyCOGOMeasurementAngle, IDS_SUBTYPE_ANGLE},
                                                       {voskSurveyCOGOMeasurementParallel, IDS_PARALLEL}};
// Belongs to the composite MeasSubType field. The simple class has a field of the same name with
// kSimpleTypeDomain, so the field name alone doesn't tell which codes apply.
inline constexpr common::DomainSpec kCompositeTypeDomain = {u"Kelvar_COGO_CMSubType", IDS_COMPOSITE_DOMAIN,
                                                            kCompositeTypes};

// Unlike the two subtype lists, this one has a code for unknown, so a row can state that the kind
// of angle isn't known.
inline constexpr common::CodeSpec kAngleTypes[] = {{voskSurveyCOGOAngleUnknown, IDS_ANGLE_UNKNOWN},
                                                   {voskSurveyCOGOAnglePlanar, IDS_ANGLE_PLANAR},
                                                   {voskSurveyCOGOAngleSpatial, IDS_ANGLE_SPATIAL}};
inline constexpr common::DomainSpec kAngleTypeDomain = {u"Kelvar_COGO_CMAngleType", IDS_ANGLE_TYPE_DOMAIN,
                                                        kAngleTypes};

// Built like kAngleTypes, with an unknown code beside planar and spatial. The two lists use
// separate enums, so their codes must not be mixed even where the numbers agree.
inline constexpr common::CodeSpec kDistanceTypes[] = {{voskSurveyCOGODistUnknown, IDS_DISTANCE_UNKNOWN},
                                                      {voskSurveyCOGODistPlanar, IDS_DISTANCE_PLANAR},
                                                      {voskSurveyCOGODistSpatial, IDS_DISTANCE_SPATIAL}};
inline constexpr common::DomainSpec kDistanceTypeDomain = {u"Kelvar_COGO_CMDistanceType",
                                                           IDS_DISTANCE_TYPE_DOMAIN, kDistanceTypes};

// Codes that tell which of the two intersection points a direction and a distance give is meant.
// They are stored in the Solution field of kDirDistClass.
inline constexpr common::CodeSpec kDirDistSolutions[] = {
    {voskSurveyCOGODirDistInterFirstSolution, IDS_FIRST},
    {voskSurveyCOGODirDistInterSecondSolution, IDS_SECOND}};
inline constexpr common::DomainSpec kDirDistSolutionDomain = {u"Kelvar_COGO_DirDistSolution",
                                                              IDS_DIR_DIST_DOMAIN, kDirDistSolutions};

// Right stands before left here, while kCurveSolutions has left first. Each code is paired with
// its own text, so the order of the entries doesn't change what a code means. Both lists share
// IDS_LEFT and IDS_RIGHT: a new wording shows up in both.
inline constexpr common::CodeSpec kDistDistSolutions[] = {
    {voskSurveyCOGODistDistInterRightSolution, IDS_RIGHT},
    {voskSurveyCOGODistDistInterLeftSolution, IDS_LEFT}};
// The domain name is the general Kelvar_COGO_Solution, though just the distance-distance class
// uses it. The other two Solution fields have domains of their own, so check the pointer in the
// field, not the name.
inline constexpr common::DomainSpec kDistDistSolutionDomain = {u"Kelvar_COGO_Solution", IDS_SOLUTION_DOMAIN,
                                                               kDistDistSolutions};

// Left and right of a circular curve have their own enum here. A code from kDistDistSolutions
// can't be carried over, although the texts are the same.
inline constexpr common::CodeSpec kCurveSolutions[] = {{voskSurveyCOGOCircularCurveLeftSolution, IDS_LEFT},
                                                       {voskSurveyCOGOCircularCurveRightSolution, IDS_RIGHT}};
inline constexpr common::DomainSpec kCurveSolutionDomain = {u"Kelvar_COGO_CurveSolution", IDS_CURVE_DOMAIN,
                                                            kCurveSolutions};

inline constexpr common::CodeSpec kStationingTypes[] = {
    {voskSurveyCOGOStationAndOffsetSpacedEven, IDS_EVEN},
    {voskSurveyCOGOStationAndOffsetFixedDist, IDS_FIXED},
    {voskSurveyCOGOStationAndOffsetVariableDist, IDS_VARIABLE}};
// Used by the DirType field of kStationingFields. The even, fixed and variable codes say how the
// stations are spaced.
inline constexpr common::DomainSpec kStationingTypeDomain = {u"Kelvar_COGO_StationAndOffsetType",
                                                             IDS_STATIONING_DOMAIN, kStationingTypes};

// VARIANT_TRUE is -1, so yes is stored as -1 and no as 0. Code that writes 1 for yes would store a
// value which this domain doesn't contain.
inline constexpr common::CodeSpec kYesNo[] = {{VARIANT_TRUE, IDS_YES}, {VARIANT_FALSE, IDS_NO}};
// Shared by UseOffset, Proportion and both CreateCenterPoint fields. A change here reaches four
// classes at once.
inline constexpr common::DomainSpec kYesNoDomain = {u"Kelvar_COGO_YesNo", IDS_YES_NO_DOMAIN, kYesNo};

inline constexpr common::CodeSpec kTraverseTypes[] = {
    {voskSurveyCOGOTraverseTypeBearing, IDS_BEARING},
    {voskSurveyCOGOTraverseTypeAngleRight, IDS_ANGLE_RIGHT}};
// The traverse field that uses this domain is called AngleType, like the composite field that uses
// kAngleTypeDomain. The two have nothing but the name in common.
inline constexpr common::DomainSpec kTraverseTypeDomain = {u"Kelvar_COGO_TraverseAngleType",
                                                           IDS_TRAVERSE_TYPE_DOMAIN, kTraverseTypes};

// No adjustment is a code of its own, so a row can tell a deliberate choice of none from an empty
// field.
inline constexpr common::CodeSpec kAdjustments[] = {
    {voskSurveyCOGOTraverseAdjustNone, IDS_ADJUST_NONE},
    {voskSurveyCOGOTraverseAdjustCrandall, IDS_CRANDALL},
    {voskSurveyCOGOTraverseAdjustTransit, IDS_TRANSIT},
    {voskSurveyCOGOTraverseAdjustCompass, IDS_COMPASS},
    {voskSurveyCOGOTraverseAdjustLeastSquare, IDS_LEAST_SQUARES}};
inline constexpr common::DomainSpec kAdjustmentDomain = {u"Kelvar_COGO_TraverseAdjType",
                                                         IDS_ADJUSTMENT_DOMAIN, kAdjustments};

// Makes a coded field of small integers, so the codes of its domain must fit into 16 bits.
// Nullability is left at the default of FieldSpec, which is why the MeasSubType fields, set to not
// nullable, are written out in full instead. The domain is kept by address and must outlive the
// field.
constexpr common::FieldSpec Choice(std::u16string_view name, const common::DomainSpec* domain,
                                   int alias = 0) {
  return {.name = name, .type = hostFieldSmallInteger, .alias = alias, .domain = domain};
}

// Makes a double field with the unit in which its values are kept. A field that names no unit
// passes on -1 and GUID_NULL, as VAngle, VAngleOrthoOffset and RelErrorLimit do. Unit and category
// belong together: a length has voskSurveySRLengthMeter with UOMCategory_Length.
constexpr common::FieldSpec Measure(std::u16string_view name, int32_t size, int32_t scale, int alias,
                                    int32_t unit = -1, const GUID& category = GUID_NULL) {
  return {.name = name,
          .type = hostFieldDouble,
          .size = size,
          .scale = scale,
          .alias = alias,
          .unit = unit,
          .category = category};
}

// ---- measurements

inline constexpr common::PartnerSpec kPoints[] = {{CLSID_KVPoint, CLSID_KVPointClass}};

// By voskSurveyCOGOSimpleMeasFieldID.
inline constexpr common::FieldSpec kSimpleFields[] = {
    {.name = u"MeasSubType",
     .type = hostFieldSmallInteger,
     .nullable = false,
     .alias = IDS_FIELD_SEGMENT_TYPE,
     .domain = &kSimpleTypeDomain},
    Measure(u"Dir", 23, 18, IDS_DIRECTION, voskSurveySRSurveyAngleGon, UOMCategory_Direction),
    Measure(u"Length", 38, 18, IDS_LENGTH, voskSurveySRLengthMeter, UOMCategory_Length),
    Measure(u"OrthoOffset", 20, 10, IDS_ORTHO_OFFSET, voskSurveySRLengthMeter, UOMCategory_Length),
    Measure(u"VAngle", 23, 18, IDS_VERTICAL_ANGLE),
    Measure(u"VAngleOrthoOffset", 15, 10, IDS_VERTICAL_ORTHO_OFFSET),
};
// Origin and destination are told apart by role alone, as both ends are points of the same class.
// Exchanging the codes would turn the segment round.
inline constexpr common::CodeSpec kEndRoles[] = {
    {voskSurveyCOGOSimpleMeasRoleOriginPoint, IDS_ROLE_ORIGIN},
    {voskSurveyCOGOSimpleMeasRoleDestinationPoint, IDS_ROLE_DESTINATION}};
inline constexpr common::PartnerSpec kSimplePartners[] = {{CLSID_KVPoint, CLSID_KVPointClass, kEndRoles}};
// The mask joins one bit per object type, so that points and coordinates are both named in a
// single value. Coordinates appear in the mask only: the partner list names just the point class.
inline constexpr common::ClassSpec kSimpleClass = {
    .name = u"COGOSimpleMeas",
    .type = voskSurveySOSimpleMeasurement,
    .object = CLSID_COGOSimpleMeas,
    .extension = CLSID_COGOSimpleMeasClass,
    .category = IDS_CATEGORY_SIMPLE,
    .fields = kSimpleFields,
    .partners = kSimplePartners,
    .partnersOnly = common::TypeBit(voskSurveySOSurveyPoint) | common::TypeBit(voskSurveySOCoordinate)};

// By voskSurveyCOGOCompositeMeasFieldID.
inline constexpr common::FieldSpec kCompositeFields[] = {
    {.name = u"MeasSubType",
     .type = hostFieldSmallInteger,
     .nullable = false,
     .alias = IDS_FIELD_ANGLE_SUBTYPE,
     .domain = &kCompositeTypeDomain},
    Choice(u"AngleType", &kAngleTypeDomain, IDS_ANGLE_TYPE),
    Measure(u"Angle", 23, 18, IDS_ANGLE, voskSurveySRSurveyAngleGon, UOMCategory_Angle),
    Choice(u"DistType", &kDistanceTypeDomain, IDS_DISTANCE_TYPE),
    Measure(u"Dist", 38, 18, IDS_DISTANCE, voskSurveySRLengthMeter, UOMCategory_Length),
};
// The two segments of an angle are of the same class too, so the role decides which is the start
// line and which the end line.
inline constexpr common::CodeSpec kSegmentRoles[] = {
    {voskSurveyCOGOCompositeMeasRoleSegment1, IDS_ROLE_START_LINE},
    {voskSurveyCOGOCompositeMeasRoleSegment2, IDS_ROLE_END_LINE}};
// Points come without named roles, segments with the two roles above. The segment class is named
// by its CLSIDs, not by a pointer to kSimpleClass, so the order in which the classes are made
// known isn't fixed by this entry.
inline constexpr common::PartnerSpec kCompositePartners[] = {
    {CLSID_KVPoint, CLSID_KVPointClass}, {CLSID_COGOSimpleMeas, CLSID_COGOSimpleMeasClass, kSegmentRoles}};
// Compared with kSimpleClass the mask has one more bit, for simple measurements, because an angle
// is built on segments. This is also the one class in the model that sets hasLines.
inline constexpr common::ClassSpec kCompositeClass = {
    .name = u"COGOCompositeMeas",
    .type = voskSurveySOCompositeMeasurement,
    .object = CLSID_COGOCompositeMeas,
    .extension = CLSID_COGOCompositeMeasClass,
    .category = IDS_CATEGORY_COMPOSITE,
    .fields = kCompositeFields,
    .partners = kCompositePartners,
    .partnersOnly = common::TypeBit(voskSurveySOSurveyPoint) |
                    common::TypeBit(voskSurveySOSimpleMeasurement) | common::TypeBit(voskSurveySOCoordinate),
    .hasLines = true};

// ---- computations

constexpr common::ClassSpec ComputationClass(std::u16string_view name, const CLSID& object,
                                             const CLSID& extension, int category,
                                             std::span<const common::FieldSpec> fields = {}) {
  // What the computations have in common: the type, kPoints as partner and a mask that takes in
  // all types. The span for the fields doesn't own them, so the caller has to pass an array with
  // static storage. Without that argument it is empty and the class adds no fields of its own.
  return {.name = name,
          .type = voskSurveySOComputation,
          .object = object,
          .extension = extension,
          .category = category,
          .fields = fields,
          .partners = kPoints,
          .partnersOnly = common::kAllTypes};
}

// This class and the next two leave out the fields, because they have no option to keep. What they
// work with has to come through their relations.
inline constexpr common::ClassSpec kDirectionDistanceClass = ComputationClass(
    u"COGO_DirDist", CLSID_COGODirDist, CLSID_COGODirDistClass, IDS_CATEGORY_DIRECTION_DISTANCE);
inline constexpr common::ClassSpec kDeflectionClass = ComputationClass(
    u"COGO_DeflAngleDist", CLSID_COGODeflAngleDist, CLSID_COGODeflAngleDistClass, IDS_CATEGORY_DEFLECTION);
inline constexpr common::ClassSpec kDeltaXYClass =
    ComputationClass(u"COGO_DeltaXY", CLSID_COGODeltaXY, CLSID_COGODeltaXYClass, IDS_CATEGORY_DELTA_XY);

// An array of one element, not a single FieldSpec, since ComputationClass takes a span.
inline constexpr common::FieldSpec kDirDirFields[] = {Choice(u"UseOffset", &kYesNoDomain, IDS_USE_OFFSET)};
inline constexpr common::ClassSpec kDirDirClass =
    ComputationClass(u"COGO_DirDirInter", CLSID_COGODirDirInter, CLSID_COGODirDirInterClass,
                     IDS_CATEGORY_DIR_DIR, kDirDirFields);
// An option like this is read by ComputationTools::Option, which accepts a 16-bit integer and
// otherwise falls back on the caller's default. The small integer type that Choice sets is
// therefore needed.
inline constexpr common::FieldSpec kDirDistFields[] = {
    Choice(u"Solution", &kDirDistSolutionDomain, IDS_DIR_DIST_SOLUTION)};
inline constexpr common::ClassSpec kDirDistClass =
    ComputationClass(u"COGO_DirDistInter", CLSID_COGODirDistInter, CLSID_COGODirDistInterClass,
                     IDS_CATEGORY_DIR_DIST_INTERSECTION, kDirDistFields);
inline constexpr common::FieldSpec kDistDistFields[] = {
    Choice(u"Solution", &kDistDistSolutionDomain, IDS_DIST_DIST_SOLUTION)};
inline constexpr common::ClassSpec kDistDistClass =
    ComputationClass(u"COGO_DistDistInter", CLSID_COGODistDistInter, CLSID_COGODistDistInterClass,
                     IDS_CATEGORY_DIST_DIST, kDistDistFields);

// The field for the centre point has the same name, domain and alias as the one in kFilletFields,
// but belongs to another class. Its position differs: second here, first there.
inline constexpr common::FieldSpec kCurveFields[] = {
    Choice(u"Solution", &kCurveSolutionDomain, IDS_CURVE_SOLUTION),
    Choice(u"CreateCenterPoint", &kYesNoDomain, IDS_CREATE_CENTER_POINT)};
inline constexpr common::ClassSpec kCurveClass =
    ComputationClass(u"COGO_CircularCurve", CLSID_COGOCircularCurve, CLSID_COGOCircularCurveClass,
                     IDS_CATEGORY_CURVE, kCurveFields);
inline constexpr common::FieldSpec kFilletFields[] = {
    Choice(u"CreateCenterPoint", &kYesNoDomain, IDS_CREATE_CENTER_POINT)};
inline constexpr common::ClassSpec kFilletClass =
    ComputationClass(u"COGO_FilletCurve", CLSID_COGOFilletCurve, CLSID_COGOFilletCurveClass,
                     IDS_CATEGORY_FILLET, kFilletFields);

// By voskSurveyCOGOTraverseFieldID.
inline constexpr common::FieldSpec kTraverseFields[] = {
    {.name = u"Name", .type = hostFieldString, .size = 48},
    {.name = u"CreationDate", .type = hostFieldDate},
    {.name = u"Remarks", .type = hostFieldString, .size = 255},
    Choice(u"AngleType", &kTraverseTypeDomain),
    Choice(u"AdjMethod", &kAdjustmentDomain),
    Measure(u"MisclLimit", 18, 10, 0, voskSurveySRLengthMeter, UOMCategory_Length),
    Measure(u"RelErrorLimit", 18, 10, 0),
    Measure(u"StdDevAngle", 15, 10, 0, voskSurveySRSurveyAngleGon, UOMCategory_Angle),
    Measure(u"StdDevDistance", 18, 10, 0, voskSurveySRLengthMeter, UOMCategory_Length),
    {.name = u"Sideshots", .type = hostFieldInteger},
    {.name = u"Arguments", .type = hostFieldBlob},
    {.name = u"Results", .type = hostFieldBlob},
};
// None of the traverse fields names an alias resource. Limits and standard deviations are plain
// columns, while arguments and results are kept as blobs.
inline constexpr common::ClassSpec kTraverseClass = ComputationClass(
    u"COGO_Traverse", CLSID_COGOTraverse, CLSID_COGOTraverseClass, IDS_CATEGORY_TRAVERSE, kTraverseFields);

// By voskSurveyCOGOStationAndOffsetFieldID.
inline constexpr common::FieldSpec kStationingFields[] = {
    Choice(u"DirType", &kStationingTypeDomain, IDS_STATIONING_TYPE),
    {.name = u"Polyline", .type = hostFieldBlob, .alias = IDS_STATIONING_LINE},
    {.name = u"Arguments", .type = hostFieldBlob, .alias = IDS_STATIONING_PARAMETERS},
    Choice(u"Proportion", &kYesNoDomain, IDS_PROPORTION),
};
// The line and the parameters are blobs. The type and the proportion remain coded fields, so they
// can be read without unpacking a blob.
inline constexpr common::ClassSpec kStationingClass =
    ComputationClass(u"COGO_StationOffset", CLSID_COGOStationAndOffset, CLSID_COGOStationAndOffsetClass,
                     IDS_CATEGORY_STATIONING, kStationingFields);

// ---- the model

inline constexpr const common::ClassSpec* kClasses[] = {
    &kCompositeClass, &kSimpleClass, &kDirectionDistanceClass, &kDeflectionClass,
    &kDeltaXYClass,   &kDirDirClass, &kDirDistClass,           &kDistDistClass,
    &kCurveClass,     &kFilletClass, &kTraverseClass,          &kStationingClass};
// Arrays of one element, as the model takes lists of parents and extensions. The point model is
// the parent because the classes above name its point class as their partner.
inline constexpr CLSID kParents[] = {CLSID_PointModel};
inline constexpr CLSID kExtensions[] = {CLSID_SurveyExtensionCOGOPkg};
// Ties the package together. A class reaches the model through kClasses, so a new ClassSpec has no
// effect on it until its address is added there.
inline constexpr common::ModelSpec kCogoModel = {.id = CLSID_COGOModel,
                                                 .name = IDS_MODEL,
                                                 .description = IDS_MODEL_DESCRIPTION,
                                                 .classes = kClasses,
                                                 .moreClasses = CATID_COGOPackageSurveyObjects,
                                                 .parents = kParents,
                                                 .extensions = kExtensions};

}  // namespace linework
