/*
 * Describes the tables of the survey database, their fields and indexes, and the relations between
 * object types as constants built at compile time. Small helpers make the field descriptions,
 * arrays collect them for each table, and kSystemTables and kObjectTables collect the tables. The
 * functions at the end look entries up by position, so the order of the arrays has to agree with
 * the enumerations in the header. Relations are looked up by list number or by searching for a
 * pair of types. Nothing here changes at run time.
 */
#include "fieldstore/tables/system_tables.h"

#include "fieldstore/resource_ids.h"

namespace fieldstore {

// Returns a changed copy, so calls can be chained in the constants below. The body has to stand
// before those constants, since the compiler evaluates it while building them.
constexpr FieldSpec FieldSpec::Nullable() const {
  FieldSpec spec = *this;
  spec.nullable = true;
  return spec;
}

// An alias other than 0 is also what makes published() true, so this one call both names the field
// and publishes it.
constexpr FieldSpec FieldSpec::Published(int aliasText) const {
  FieldSpec spec = *this;
  spec.alias = aliasText;
  return spec;
}

namespace {

using Name = std::u16string_view;

constexpr FieldSpec Oid(Name name) { return {name, hostFieldOID}; }
constexpr FieldSpec Integer(Name name) { return {name, hostFieldInteger}; }
constexpr FieldSpec Short(Name name) { return {name, hostFieldSmallInteger}; }
// Not nullable by itself, unlike Double, Date, Blob and Shape; columns that may stay without a
// text add Nullable().
constexpr FieldSpec Text(Name name, int32_t length) { return {name, hostFieldString, length}; }
// Nullable from the start, as PutExtent writes null for each coordinate that isn't set.
constexpr FieldSpec Double(Name name) { return {name, hostFieldDouble, 38, 20, true}; }
constexpr FieldSpec Date(Name name) { return {name, hostFieldDate, 0, 0, true}; }
constexpr FieldSpec Blob(Name name) { return {name, hostFieldBlob, 0, 0, true}; }
constexpr FieldSpec Shape(Name name, HostGeometryType type) {
  return {name, hostFieldGeometry, 0, 0, true, type};
}

// Has the order of SurveyDatasetsField; a field put in between needs the same change there. MinX
// to MaxZ are positions 7 to 12 and must stay adjacent, because PutExtent and ReadExtent count up
// from the first. SpatialRef is nullable since PutSpatialReference stores null when there is no
// reference.
constexpr FieldSpec kSurveyDatasetsFields[] = {Oid(u"ID"),
                                               Integer(u"Major"),
                                               Integer(u"Minor"),
                                               Integer(u"Bugfix"),
                                               Text(u"Name", 128),
                                               Text(u"DBName", 32).Nullable(),
                                               Text(u"Owner", 32).Nullable(),
                                               Double(u"MinX"),
                                               Double(u"MaxX"),
                                               Double(u"MinY"),
                                               Double(u"MaxY"),
                                               Double(u"MinZ"),
                                               Double(u"MaxZ"),
                                               Text(u"SpatialRef", 1024).Nullable(),
                                               Blob(u"DataValue")};
// The numbers in an index are positions in the field array: 4, 6, 5 are Name, Owner and DBName.
// Moving a field means renumbering its indexes. The index is unique over all three, so a name may
// recur under another owner.
constexpr IndexSpec kSurveyDatasetsIndexes[] = {{u"SrvDS1", {4, 6, 5}, true}};
// SOType is a small integer, one of the fields for which ReadInteger accepts VT_I2.
constexpr FieldSpec kSurveyClassesFields[] = {Oid(u"ID"),
                                              Integer(u"SDID"),
                                              Text(u"Name", 128),
                                              Text(u"DBName", 32).Nullable(),
                                              Text(u"Owner", 32).Nullable(),
                                              Short(u"SOType"),
                                              Text(u"ObjCLSID", 38),
                                              Text(u"ExtCLSID", 38),
                                              Text(u"ModelID", 38),
                                              Blob(u"DataValue")};
// SDID and Name: a class name is unique within its dataset, and another dataset may use it again.
constexpr IndexSpec kSurveyClassesIndexes[] = {{u"SrvCL1", {1, 2}, true}};
constexpr FieldSpec kSCConnFields[] = {Integer(u"SDID"), Integer(u"OrigID"), Integer(u"DestID"),
                                       Blob(u"RoleDomain")};
// The pair of OrigID and DestID can occur once. SDID isn't part of the index, so the same pair
// can't be entered for a second dataset either.
constexpr IndexSpec kSCConnIndexes[] = {{u"SCCnc1", {1, 2}, true}};
constexpr FieldSpec kFCConnFields[] = {Integer(u"SDID"), Integer(u"FCID")};
// FCID alone is unique, so one class can't be entered under two datasets.
constexpr IndexSpec kFCConnIndexes[] = {{u"FCCnc1", {1}, true}};
constexpr FieldSpec kScalarRefsFields[] = {Oid(u"RID"), Text(u"SRText", 1024)};
constexpr FieldSpec kFieldSpecsFields[] = {Oid(u"ID"), Integer(u"SchemaID"), Text(u"FieldName", 64),
                                           Integer(u"RID"), Text(u"UOMCatID", 38)};
// SchemaID and FieldName: one row for a field name in each schema.
constexpr IndexSpec kFieldSpecsIndexes[] = {{u"FldSp1", {1, 2}, true}};
constexpr FieldSpec kReleaseInfoFields[] = {Integer(u"Major"), Integer(u"Minor"), Integer(u"Bugfix")};
constexpr FieldSpec kIDSetIDsFields[] = {Integer(u"SetID"), Integer(u"ID")};
// Covers both columns, so an ID can be in many sets but only once in each. Adding it to the same
// set again violates the index.
constexpr IndexSpec kIDSetIDsIndexes[] = {{u"IDSet1", {0, 1}, true}};
constexpr FieldSpec kSPIDFields[] = {Oid(u"RowIdent"), Integer(u"UniqueID"), Integer(u"ClassID"),
                                     Integer(u"ObjectID")};
// On UniqueID, but not declared unique: the flag is left at its default, false, so this
// description doesn't rule out rows with the same UniqueID.
constexpr IndexSpec kSPIDIndexes[] = {{u"SPID1", {1}}};
// The three CompSeq tables have neither an object ID nor an index. InsertSystemRow can still fill
// them with a null `id`, when the returned value isn't examined.
constexpr FieldSpec kCompSeqFields[] = {Integer(u"CompCID"), Integer(u"CompOID"), Integer(u"PointCID"),
                                        Integer(u"PointOID"), Integer(u"CompType")};
constexpr FieldSpec kCompSeqPointsFields[] = {Integer(u"PointCID"), Integer(u"PointOID"), Integer(u"Occur")};
constexpr FieldSpec kCompSeqComputationsFields[] = {Integer(u"CompCID"), Integer(u"CompOID")};
// DataValue has no alias and so isn't among the published fields, unlike the three before it.
constexpr FieldSpec kSurveyFoldersFields[] = {
    Oid(u"ObjectID").Published(IDS_ALIAS_OBJECT_ID), Integer(u"PFID").Published(IDS_ALIAS_PARENT_FOLDER),
    Text(u"Name", 255).Published(IDS_ALIAS_FOLDER_NAME), Blob(u"DataValue")};
// PFID and Name: two folders may share a name as long as their parents differ.
constexpr IndexSpec kSurveyFoldersIndexes[] = {{u"SrvFd1", {1, 2}, true}};
// The extent is at positions 8 to 13 here, not at 7 to 12 as in SurveyDatasets, so the caller of
// PutExtent and ReadExtent has to pass the first field that fits the table. The lock columns, the
// spatial reference and the blobs have no alias and stay unpublished.
constexpr FieldSpec kSurveysFields[] = {Oid(u"SDB_OID").Published(IDS_ALIAS_OBJECT_ID),
                                        Integer(u"SDB_PFID").Published(IDS_ALIAS_PARENT_FOLDER),
                                        Text(u"SDB_Name", 128).Published(IDS_ALIAS_SURVEY_NAME),
                                        Integer(u"SDB_IsDeleted").Published(IDS_ALIAS_DELETED),
                                        Text(u"SDB_LockedBy", 128).Nullable(),
                                        Integer(u"SDB_LockEditing"),
                                        Date(u"SDB_LockDate"),
                                        Text(u"SDB_LockComment", 255).Nullable(),
                                        Double(u"SDB_MinX").Published(IDS_ALIAS_MIN_X),
                                        Double(u"SDB_MaxX").Published(IDS_ALIAS_MAX_X),
                                        Double(u"SDB_MinY").Published(IDS_ALIAS_MIN_Y),
                                        Double(u"SDB_MaxY").Published(IDS_ALIAS_MAX_Y),
                                        Double(u"SDB_MinZ").Published(IDS_ALIAS_MIN_Z),
                                        Double(u"SDB_MaxZ").Published(IDS_ALIAS_MAX_Z),
                                        Text(u"SDB_SpatialRef", 1024).Nullable(),
                                        Blob(u"SDB_Metadata"),
                                        Blob(u"SDB_ExtensionData")};
// PFID, SDB_Name and SDB_IsDeleted. As the deleted mark is part of the key, a survey marked as
// deleted doesn't block its name for one in the same folder that isn't.
constexpr IndexSpec kSurveysIndexes[] = {{u"Srvey1", {1, 2, 3}, true}};
constexpr FieldSpec kSurveyExtensionsFields[] = {Oid(u"ObjectID"), Text(u"Name", 128), Text(u"ExtCLSID", 38)};
// Positions in kRelationFields: {2, 1} is CompCID with CompOID, {4, 3} is PartCID with PartOID,
// and {2} and {4} are the class IDs alone. Both ends are indexed because a relation table is read
// from the owner and from the part. None is unique, so the index doesn't stop a repeated relation.
constexpr IndexSpec kSM2SPIndexes[] = {
    {u"SM2SP1", {2, 1}}, {u"SM2SP2", {4, 3}}, {u"SM2SP3", {2}}, {u"SM2SP4", {4}}};
constexpr IndexSpec kCM2SPIndexes[] = {
    {u"CM2SP1", {2, 1}}, {u"CM2SP2", {4, 3}}, {u"CM2SP3", {2}}, {u"CM2SP4", {4}}};
constexpr IndexSpec kCM2SMIndexes[] = {
    {u"CM2SM1", {2, 1}}, {u"CM2SM2", {4, 3}}, {u"CM2SM3", {2}}, {u"CM2SM4", {4}}};
// The fifth index is on position 7, SurveyID. Only tables that take all of kRelationFields can
// have it; in those cut to seven fields the position would be past the end.
constexpr IndexSpec kCO2SPIndexes[] = {
    {u"CO2SP1", {2, 1}}, {u"CO2SP2", {4, 3}}, {u"CO2SP3", {2}}, {u"CO2SP4", {4}}, {u"CO2SP5", {7}}};
constexpr IndexSpec kCO2SMIndexes[] = {
    {u"CO2SM1", {2, 1}}, {u"CO2SM2", {4, 3}}, {u"CO2SM3", {2}}, {u"CO2SM4", {4}}, {u"CO2SM5", {7}}};
constexpr IndexSpec kCO2CMIndexes[] = {
    {u"CO2CM1", {2, 1}}, {u"CO2CM2", {4, 3}}, {u"CO2CM3", {2}}, {u"CO2CM4", {4}}, {u"CO2CM5", {7}}};
constexpr IndexSpec kSP2CRIndexes[] = {
    {u"SP2CR1", {2, 1}}, {u"SP2CR2", {4, 3}}, {u"SP2CR3", {2}}, {u"SP2CR4", {4}}, {u"SP2CR5", {7}}};
// DMI is nullable, so a row can be added without any value, just to obtain its object ID.
constexpr FieldSpec kCounterFields[] = {Oid(u"ObjectID"), Integer(u"DMI").Nullable()};
// Shared by all relation tables. SurveyID has to stay last, since the tables without it take the
// first seven fields. HasSurveyIDField tells them apart by the count: 7 > 7 is false, 8 > 7 is
// true.
constexpr FieldSpec kRelationFields[] = {Oid(u"ObjectID"),     Integer(u"CompOID"), Integer(u"CompCID"),
                                         Integer(u"PartOID"),  Integer(u"PartCID"), Integer(u"PartRole"),
                                         Short(u"PartActive"), Integer(u"SurveyID")};
// The position of an entry is its number in the `table` enumeration: SurveyDatasets is 0, SP2CR is
// 24. The array takes its size from the entries, so an entry missing or out of place still
// compiles and SystemTable returns the wrong description. The scope adds flags: kWorkspaceWide |
// kDictionary | kDirect is 1 + 2 + 4 = 7, while 0, as for SPID and the relation tables, is a table
// of the dataset that takes part in edit sessions. Entries that end after the fields have no
// indexes.
constexpr TableSpec kSystemTables[] = {
    {u"SurveyDatasets", kWorkspaceWide | kDictionary | kDirect, &CLSID_RowEx, kSurveyDatasetsFields,
     kSurveyDatasetsIndexes},
    {u"SurveyClasses", kWorkspaceWide | kDictionary | kDirect, nullptr, kSurveyClassesFields,
     kSurveyClassesIndexes},
    {u"SCConn", kWorkspaceWide | kDictionary, nullptr, kSCConnFields, kSCConnIndexes},
    {u"FCConn", kWorkspaceWide | kDictionary, nullptr, kFCConnFields, kFCConnIndexes},
    {u"ScalarRefs", kWorkspaceWide | kDictionary | kDirect, nullptr, kScalarRefsFields},
    {u"FieldSpecs", kWorkspaceWide | kDictionary | kDirect, nullptr, kFieldSpecsFields, kFieldSpecsIndexes},
    {u"ReleaseInfo", kWorkspaceWide | kDictionary | kDirect, nullptr, kReleaseInfoFields},
    {u"IDSetDefs", kDictionary | kPrivate, nullptr, kCounterFields},
    {u"IDSetIDs", kDictionary | kPrivate, nullptr, kIDSetIDsFields, kIDSetIDsIndexes},
    {u"UniqueIDs", kDictionary | kDirect, nullptr, kCounterFields},
    {u"TimeTags", kDictionary | kDirect, nullptr, kCounterFields},
    {u"SPID", 0, nullptr, kSPIDFields, kSPIDIndexes},
    {u"CompSeq", kDictionary | kPrivate, nullptr, kCompSeqFields},
    {u"CompSeqPoints", kDictionary | kPrivate, nullptr, kCompSeqPointsFields},
    {u"CompSeqComputations", kDictionary | kPrivate, nullptr, kCompSeqComputationsFields},
    {u"SurveyFolders", kDictionary, nullptr, kSurveyFoldersFields, kSurveyFoldersIndexes},
    {u"Surveys", kDictionary, nullptr, kSurveysFields, kSurveysIndexes},
    {u"SurveyExtensions", kDictionary, nullptr, kSurveyExtensionsFields},
    {u"SM2SP", 0, nullptr, std::span(kRelationFields).first(7), kSM2SPIndexes},
    {u"CM2SP", 0, nullptr, std::span(kRelationFields).first(7), kCM2SPIndexes},
    {u"CM2SM", 0, nullptr, std::span(kRelationFields).first(7), kCM2SMIndexes},
    {u"CO2SP", 0, nullptr, kRelationFields, kCO2SPIndexes},
    {u"CO2SM", 0, nullptr, kRelationFields, kCO2SMIndexes},
    {u"CO2CM", 0, nullptr, kRelationFields, kCO2CMIndexes},
    {u"SP2CR", 0, nullptr, kRelationFields, kSP2CRIndexes},
};
// The object tables all begin with SDB_OID, SDB_LatestMod and SDB_SurveyID at positions 0 to 2, so
// these can be addressed without regard to the type. From position 3 on they differ.
constexpr FieldSpec kSurveyPointsFields[] = {
    Oid(u"SDB_OID").Published(IDS_ALIAS_OBJECT_ID),
    Integer(u"SDB_LatestMod").Nullable().Published(IDS_ALIAS_LATEST_MODIFIED),
    Integer(u"SDB_SurveyID").Published(IDS_ALIAS_OWNING_SURVEY), Shape(u"SDB_SHAPE", hostGeometryPoint),
    Integer(u"SDB_UniqueID").Nullable().Published(IDS_ALIAS_UNIQUE_ID)};
// The shape is at position 3 in this table as in those of the points and the composite
// measurements; only the geometry type differs.
constexpr FieldSpec kSimpleMeasurementsFields[] = {
    Oid(u"SDB_OID").Published(IDS_ALIAS_OBJECT_ID),
    Integer(u"SDB_LatestMod").Nullable().Published(IDS_ALIAS_LATEST_MODIFIED),
    Integer(u"SDB_SurveyID").Published(IDS_ALIAS_OWNING_SURVEY), Shape(u"SDB_SHAPE", hostGeometryPolyline)};
constexpr FieldSpec kCompositeMeasurementsFields[] = {
    Oid(u"SDB_OID").Published(IDS_ALIAS_OBJECT_ID),
    Integer(u"SDB_LatestMod").Nullable().Published(IDS_ALIAS_LATEST_MODIFIED),
    Integer(u"SDB_SurveyID").Published(IDS_ALIAS_OWNING_SURVEY), Shape(u"SDB_SHAPE", hostGeometryMultipoint)};
// No shape: the position is kept in three doubles, which may be null. The computation's object ID
// and class ID aren't nullable, so a row needs both.
constexpr FieldSpec kCoordinatesFields[] = {
    Oid(u"SDB_OID").Published(IDS_ALIAS_OBJECT_ID),
    Integer(u"SDB_LatestMod").Nullable().Published(IDS_ALIAS_LATEST_MODIFIED),
    Integer(u"SDB_SurveyID").Published(IDS_ALIAS_OWNING_SURVEY),
    Integer(u"SDB_CompuOID").Published(IDS_ALIAS_COMPUTATION_OBJECT_ID),
    Integer(u"SDB_CompuCID").Published(IDS_ALIAS_COMPUTATION_CLASS_ID),
    Double(u"SDB_X").Published(IDS_ALIAS_X),
    Double(u"SDB_Y").Published(IDS_ALIAS_Y),
    Double(u"SDB_Z").Published(IDS_ALIAS_Z)};
// Position 3 is SDB_LatestComp here, where the feature tables have their shape.
constexpr FieldSpec kComputationsFields[] = {
    Oid(u"SDB_OID").Published(IDS_ALIAS_OBJECT_ID),
    Integer(u"SDB_LatestMod").Nullable().Published(IDS_ALIAS_LATEST_MODIFIED),
    Integer(u"SDB_SurveyID").Published(IDS_ALIAS_OWNING_SURVEY),
    Integer(u"SDB_LatestComp").Nullable().Published(IDS_ALIAS_LATEST_COMPUTED)};
// The position is the value of voskSurveyObjectType, 0 to 4. The first three are the types for
// which IsFeatureType is true; they have a shape and the row class CLSID_FeatureEx, the other two
// CLSID_RowEx.
constexpr TableSpec kObjectTables[] = {
    {u"SurveyPoints", 0, &CLSID_FeatureEx, kSurveyPointsFields},
    {u"SimpleMeasurements", 0, &CLSID_FeatureEx, kSimpleMeasurementsFields},
    {u"CompositeMeasurements", 0, &CLSID_FeatureEx, kCompositeMeasurementsFields},
    {u"Coordinates", 0, &CLSID_RowEx, kCoordinatesFields},
    {u"Computations", 0, &CLSID_RowEx, kComputationsFields},
};

// Each relation table has two neighbouring entries, one for each direction. From list 2 on the
// even number leads from owner to part: list 8 has a computation as source and points as target,
// list 9 the reverse. For SP2CR it is the other way round, so list 0 leads from a coordinate to
// its point. The size is fixed by kRelationLists: an entry too many doesn't compile, but a missing
// one would be filled with zeros unnoticed.
constexpr RelationListSpec kRelations[kRelationLists] = {
    // A point's coordinates are list 1: here the part's direction comes first.
    {table::SP2CR, voskSurveySOSurveyPoint, voskSurveySOCoordinate, false},
    {table::SP2CR, voskSurveySOSurveyPoint, voskSurveySOCoordinate, true},
    {table::SM2SP, voskSurveySOSimpleMeasurement, voskSurveySOSurveyPoint, true},
    {table::SM2SP, voskSurveySOSimpleMeasurement, voskSurveySOSurveyPoint, false},
    {table::CM2SP, voskSurveySOCompositeMeasurement, voskSurveySOSurveyPoint, true},
    {table::CM2SP, voskSurveySOCompositeMeasurement, voskSurveySOSurveyPoint, false},
    {table::CM2SM, voskSurveySOCompositeMeasurement, voskSurveySOSimpleMeasurement, true},
    {table::CM2SM, voskSurveySOCompositeMeasurement, voskSurveySOSimpleMeasurement, false},
    {table::CO2SP, voskSurveySOComputation, voskSurveySOSurveyPoint, true},
    {table::CO2SP, voskSurveySOComputation, voskSurveySOSurveyPoint, false},
    {table::CO2SM, voskSurveySOComputation, voskSurveySOSimpleMeasurement, true},
    {table::CO2SM, voskSurveySOComputation, voskSurveySOSimpleMeasurement, false},
    {table::CO2CM, voskSurveySOComputation, voskSurveySOCompositeMeasurement, true},
    {table::CO2CM, voskSurveySOComputation, voskSurveySOCompositeMeasurement, false},
};

}  // namespace

// The index isn't checked. In particular table::None, which RelationTableFor can return, is one
// past the last entry and must be sorted out before the call.
const TableSpec& SystemTable(int32_t Table) { return kSystemTables[Table]; }
const TableSpec& ObjectTable(voskSurveyObjectType Type) { return kObjectTables[Type]; }

bool HasSystemPrefix(std::u16string_view fieldName) {
  // The length comes first because std::equal reads as many characters of the name as the prefix
  // has. Only the name's letters a to z are raised, as the prefix is in capitals already:
  // "sdb_oid" matches, "SDB" is too short. The prefix alone also counts.
  return fieldName.size() >= kSystemPrefix.size() &&
         std::equal(
             kSystemPrefix.begin(), kSystemPrefix.end(), fieldName.begin(),
             [](char16_t a, char16_t b) { return a == (b >= u'a' && b <= u'z' ? b - u'a' + u'A' : b); });
}

// `List` must be from 0 to kRelationLists - 1. A -1 from FindRelationList has to be caught first.
const RelationListSpec& RelationListOf(int32_t List) { return kRelations[List]; }

// No ordered pair of types occurs twice in kRelations, so the first match is the only one. The
// order of the arguments matters: a survey point as source and a computation as target give 9,
// swapped they give 8. A coordinate and a simple measurement give -1.
int32_t FindRelationList(voskSurveyObjectType source, voskSurveyObjectType target) {
  for (int32_t list = 0; list < kRelationLists; ++list) {
    if (kRelations[list].source() == source && kRelations[list].target() == target) return list;
  }
  return -1;
}

int32_t RelationTableFor(voskSurveyObjectType a, voskSurveyObjectType b) {
  // One search is enough for either order, since kRelations holds both directions of each table. A
  // point and a computation find list 9, a computation and a point list 8, and both entries name
  // CO2SP.
  const int32_t list = FindRelationList(a, b);
  // The plus turns the enumerator into a plain integer, like the other branch of the choice.
  return list < 0 ? +table::None : kRelations[list].table;
}

}  // namespace fieldstore
