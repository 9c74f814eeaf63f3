// The classes of the point package.
#pragma once

#include "common/packages/class_specs.h"
#include "common/packages/point_prefix.h"
#include "idl/markwork.h"
#include "idl/survey_editor.h"
#include "idl/unitbase.h"
#include "markwork/resource_ids.h"

namespace markwork {

// Leaves unit and category at their defaults, unlike Position, so the spec itself gives M0 and the
// cofactors no unit. Their scale is 24 where positions have 20.
constexpr common::FieldSpec Accuracy(std::u16string_view name, int alias) {
  return {.name = name, .type = hostFieldDouble, .size = 38, .scale = 24, .alias = alias};
}

// The same length unit goes into every position field; what tells plan from height is the
// category: X and Y pass UOMCategory_PointPosition, Z passes UOMCategory_Height. GetFieldSR of the
// class definition hands both back.
constexpr common::FieldSpec Position(std::u16string_view name, int alias, const GUID& category) {
  return {.name = name,
          .type = hostFieldDouble,
          .size = 38,
          .scale = 20,
          .alias = alias,
          .unit = voskSurveySRLengthMeter,
          .category = category};
}

// ---- points; by voskSurveyKVPointFieldID

inline constexpr common::FieldSpec kPointFields[] = {
    {.name = u"Name", .type = hostFieldString, .size = 32, .nullable = false, .alias = IDS_NAME},
    Position(u"X", IDS_EASTING, UOMCategory_PointPosition),
    Position(u"Y", IDS_NORTHING, UOMCategory_PointPosition),
    Position(u"Z", IDS_ELEVATION, UOMCategory_Height),
    Accuracy(u"M0", IDS_POINT_M0),
    Accuracy(u"Qxx", IDS_POINT_QXX),
    Accuracy(u"Qxy", IDS_POINT_QXY),
    Accuracy(u"Qxz", IDS_POINT_QXZ),
    Accuracy(u"Qyy", IDS_POINT_QYY),
    Accuracy(u"Qyz", IDS_POINT_QYZ),
    Accuracy(u"Qzz", IDS_POINT_QZZ),
    {.name = u"CreationDate", .type = hostFieldDate, .alias = IDS_POINT_DATE},
};

// Names are unique in a survey.
inline constexpr int32_t kNameIndexSystemFields[] = {voskSurveyObjectSFSurveyID};
// A field ID, so it depends on the order of kPointFields. Together with the survey ID the index
// has two fields: a second point "1" in the same survey fails to store, while a "1" in another
// survey is accepted.
inline constexpr int32_t kNameIndexFields[] = {voskSurveyKVPointName};
inline constexpr common::IndexSpec kPointIndexes[] = {
    {.name = u"KVPnt_Name", .systemFields = kNameIndexSystemFields, .fields = kNameIndexFields}};

// The role domain that points report for the package's coordinates has exactly these two codes;
// another row changes what get_SupportedRoles tells.
inline constexpr common::CodeSpec kCoordinateRoles[] = {
    {voskSurveyKVPointRoleCurrentCoordAutomatic, IDS_ROLE_CURRENT},
    {voskSurveyKVPointRoleNotCurrentCoord, IDS_ROLE_NOT_CURRENT}};
// A partner is matched by object class and extension together: CLSID_KVCoordinate with a different
// extension is refused.
inline constexpr common::PartnerSpec kPointPartners[] = {
    {CLSID_KVCoordinate, CLSID_KVCoordinateClass, kCoordinateRoles}};

// The bit in partnersOnly restricts coordinates to the listed partners. Other types stay free: a
// simple measurement can still be connected, but has no roles.
inline constexpr common::ClassSpec kPointClass = {.name = u"Point",
                                                  .type = voskSurveySOSurveyPoint,
                                                  .object = CLSID_KVPoint,
                                                  .extension = CLSID_KVPointClass,
                                                  .category = IDS_POINT,
                                                  .fields = kPointFields,
                                                  .indexes = kPointIndexes,
                                                  .partners = kPointPartners,
                                                  .partnersOnly = common::TypeBit(voskSurveySOCoordinate)};

// ---- coordinates; by voskSurveyKVCoordinateFieldID

inline constexpr common::CodeSpec kYesNo[] = {{VARIANT_TRUE, IDS_YES}, {VARIANT_FALSE, IDS_NO}};
// Fields refer to the domain by address, so it must be an object with static storage. VARIANT_TRUE
// is -1 and VARIANT_FALSE 0, and both fit the small integer of IncludeInMean.
inline constexpr common::DomainSpec kYesNoDomain = {u"Kelvar_Point_YesNo", IDS_YES_NO_DOMAIN, kYesNo};

// The first seven must stay together in this order, because PositionObject finds a cofactor by
// counting from M0: Qyy is M0 + 4, Qzz is M0 + 6. The position is not among these fields, unlike
// in kPointFields.
inline constexpr common::FieldSpec kCoordinateFields[] = {
    Accuracy(u"M0", IDS_COORDINATE_M0),
    Accuracy(u"Qxx", IDS_COORDINATE_QXX),
    Accuracy(u"Qxy", IDS_COORDINATE_QXY),
    Accuracy(u"Qxz", IDS_COORDINATE_QXZ),
    Accuracy(u"Qyy", IDS_COORDINATE_QYY),
    Accuracy(u"Qyz", IDS_COORDINATE_QYZ),
    Accuracy(u"Qzz", IDS_COORDINATE_QZZ),
    {.name = u"CreationRole", .type = hostFieldInteger, .nullable = false, .alias = IDS_CREATION_ROLE},
    {.name = u"IncludeInMean",
     .type = hostFieldSmallInteger,
     .alias = IDS_INCLUDE_IN_MEAN,
     .domain = &kYesNoDomain},
    {.name = u"Provider", .type = hostFieldInteger, .alias = IDS_PROVIDER},
    {.name = u"ProvidingCoord", .type = hostFieldInteger, .alias = IDS_PROVIDING_COORDINATE},
    {.name = u"CreationDate", .type = hostFieldDate, .alias = IDS_COORDINATE_DATE},
    {.name = u"Info", .type = hostFieldString, .size = 32, .alias = IDS_INFO},
};

// Has no partners of its own: points describe the relation from their side, and asking
// CLSID_KVCoordinateClass for its connectivity description gives E_NOINTERFACE.
inline constexpr common::ClassSpec kCoordinateClass = {.name = u"Coordinate",
                                                       .type = voskSurveySOCoordinate,
                                                       .object = CLSID_KVCoordinate,
                                                       .extension = CLSID_KVCoordinateClass,
                                                       .category = IDS_COORDINATE,
                                                       .fields = kCoordinateFields,
                                                       .tellsRelations = false};

// ---- the model

inline constexpr const common::ClassSpec* kClasses[] = {&kPointClass, &kCoordinateClass};
// The same ID that SurveyExtension::GetClassID answers, by which a survey finds its extension.
inline constexpr CLSID kExtensions[] = {CLSID_SurveyExtensionPointPkg};
// Holds the prefix that SurveyExtension reads and writes. With 16 characters here and 32 in a
// point's name, a shown name has up to 49, counting the dot between them.
inline constexpr common::FieldSpec kSurveyFields[] = {
    {.name = common::kPointPrefixField, .type = hostFieldString, .size = 16}};

// The order of kClasses is the index of get_SurveyClassDef: 0 gives points, 1 coordinates, and 2
// is refused with E_INVALIDARG.
inline constexpr common::ModelSpec kPointModel = {.id = CLSID_PointModel,
                                                  .name = IDS_MODEL,
                                                  .description = IDS_MODEL_DESCRIPTION,
                                                  .classes = kClasses,
                                                  .moreClasses = CATID_PointPackageSurveyObjects,
                                                  .extensions = kExtensions,
                                                  .surveyFields = kSurveyFields};

}  // namespace markwork
