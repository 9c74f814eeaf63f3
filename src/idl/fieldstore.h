// The survey database.
#pragma once

#include "com/types.h"

// Consecutive numbers, not bits: 5 stands for any type and is no mask of the others.
enum voskSurveyObjectType : int32_t {
  voskSurveySOSurveyPoint = 0,
  voskSurveySOSimpleMeasurement = 1,
  voskSurveySOCompositeMeasurement = 2,
  voskSurveySOCoordinate = 3,
  voskSurveySOComputation = 4,
  voskSurveySOAny = 5,
};

// Powers of two, so states can be combined: out of date and incomplete together give 2 | 4 = 6.
enum voskSurveyComputationStateFlag : int32_t {
  voskSurveyComputationStateValid = 1,
  voskSurveyComputationStateOutOfDate = 2,
  voskSurveyComputationStateIncomplete = 4,
  voskSurveyComputationStateIncorrect = 8,
};

enum voskSurveyComputationDependencySortType : int32_t {
  voskSurveyComputationDependencySortAll = 0,
  voskSurveyComputationDependencySortUpstream = 1,
  voskSurveyComputationDependencySortDownstream = 2,
};

// Consecutive values, unlike the state flags above: 4 is incorrect here but incomplete there, so
// one must be translated into the other and not cast.
enum voskSurveyComputationInfoStateType : int32_t {
  voskSurveyComputationInfoUndefined = 0,
  voskSurveyComputationInfoCorrect = 1,
  voskSurveyComputationInfoOutOfDate = 2,
  voskSurveyComputationInfoIncomplete = 3,
  voskSurveyComputationInfoIncorrect = 4,
};

// Starts at 1, so a zeroed variable holds no valid join type.
enum voskSurveyJoinType : int32_t {
  voskSurveyJoinInner = 1,
  voskSurveyJoinLeft = 2,
};

enum voskSurveyCreateGeometryType : int32_t {
  voskSurveyCreateGeometryKeepExisting = 0,
  voskSurveyCreateGeometryCreateNew = 1,
  voskSurveyCreateGeometryEmpty = 2,
};

enum voskSurveyRelFieldID : int32_t {
  voskSurveyRelFieldRole = 1,
  voskSurveyRelFieldActive = 2,
};

// IDs run from 0 to 16 without gaps, and the count is one past the last. SurveyListDomain passes
// them to FindSystemField and uses the index it gets back, not the ID, to fetch the field.
enum voskSurveySystemFieldID : int32_t {
  voskSurveySFID = 0,
  voskSurveySFParentFolderID = 1,
  voskSurveySFName = 2,
  voskSurveySFIsDeleted = 3,
  voskSurveySFLockedBy = 4,
  voskSurveysSFLockEditing = 5,  // process that edits under the lock
  voskSurveySFLockDate = 6,
  voskSurveySFLockComment = 7,
  voskSurveySFExtentMinX = 8,
  voskSurveySFExtentMaxX = 9,
  voskSurveySFExtentMinY = 10,
  voskSurveySFExtentMaxY = 11,
  voskSurveySFExtentMinZ = 12,
  voskSurveySFExtentMaxZ = 13,
  voskSurveySFSpatialRef = 14,
  voskSurveySFMetadata = 15,
  voskSurveySFExtensionData = 16,
  voskSurveySFCount = 17,
};

// A numbering of its own: 0 to 2 agree with the survey fields, but 3 is the count here and the
// deleted mark there.
enum voskSurveyFolderSystemFieldID : int32_t {
  voskSurveyFolderSFID = 0,
  voskSurveyFolderSFParentFolderID = 1,
  voskSurveyFolderSFName = 2,
  voskSurveyFolderSFCount = 3,
};

// Not bits, although 1 and 2 look like it: a test for linked vertices must accept both values, as
// `state & 1` misses the snapped ones.
enum voskSurveyFeatureVertexState : int32_t {
  voskSurveyVertexStateUnknown = 0,
  voskSurveyLinkedVertex = 1,
  voskSurveySnappedVertex = 2,  // linked as well
};

enum voskSurveyModelDependencyType : int32_t {
  voskSurveyModelMandatory = 1,
  voskSurveyModelOptional = 2,
};

// Single bits that start at 1, so even the unknown state is nonzero and 0 means that no state was
// set.
enum voskSurveyLockState : int32_t {
  voskSurveyLockStateUnknown = 1,
  voskSurveyLockStateNone = 2,
  voskSurveyLockStateCurrentUser = 4,
  voskSurveyLockStateDifferentUser = 8,
  voskSurveyLockStateCurrentUserEditLock = 16,
  voskSurveyLockStateVersionedWorkspace = 32,
};

// IDs 0 to 2 are the base for the object types below, whose own fields start at 3.
enum voskSurveyObjectSystemFieldID : int32_t {
  voskSurveyObjectSFID = 0,
  voskSurveyObjectSFLatestModified = 1,
  voskSurveyObjectSFSurveyID = 2,
};

enum voskDorovaVoverEystemFieldID : int32_t {
  voskDorovaVoverEFUniqueID = 4,
  voskDorovaVoverEFCount = 5,
};

// Goes on after the three object fields: 3 shared and 5 own fields make the count 8.
enum voskSurveyCoordinateSystemFieldID : int32_t {
  voskSurveyCoordinateSFComputationObjID = 3,
  voskSurveyCoordinateSFComputationClassID = 4,
  voskSurveyCoordinateSFX = 5,
  voskSurveyCoordinateSFY = 6,
  voskSurveyCoordinateSFZ = 7,
  voskSurveyCoordinateSFCount = 8,
};

// No fields beyond the shared 0 to 2, hence a count of 3 and no IDs.
enum voskSurveySimpleMeasurementSystemFieldID : int32_t {
  voskSurveySimpleMeasurementSFCount = 3,
};

enum voskSurveyCompositeMeasurementSystemFieldID : int32_t {
  voskSurveyCompositeMeasurementSFCount = 3,
};

// One own field after the three shared ones, so the count is 4.
enum voskSurveyComputationSystemFieldID : int32_t {
  voskSurveyComputationSFLatestComputed = 3,
  voskSurveyComputationSFCount = 4,
};

// -1 lies outside the domain of 0 to 32767, so it cannot clash with a real role.
enum voskSurveyRoleConstants : int32_t {
  voskSurveyAllRoles = -1,
  voskSurveyRoleDomainMin = 0,
  voskSurveyRoleDomainMax = 32767,
};

enum voskSurveyPointRoleType : int32_t {
  voskSurveyPointRoleInput = 1000,
  voskSurveyPointRoleOutput = 2000,
  voskSurveyPointRoleMax = 2999,
};

// Failure codes in the range that COM leaves to each interface, so a number has meaning only
// together with the interface that returned it: E_SR_UNKNOWN of the units has the same value,
// 0x80040200.
inline constexpr HRESULT E_SDB_DUPLICATEOBJECTNAME = MakeResult(0x80040200);
inline constexpr HRESULT E_SDB_NOTIMESTAMP = MakeResult(0x80040201);
inline constexpr HRESULT E_SDB_OBJECTDELETED = MakeResult(0x80040202);
inline constexpr HRESULT E_SDB_OBJECTNOTPERSISTED = MakeResult(0x80040203);
inline constexpr HRESULT E_SDB_OBJECTREADONLY = MakeResult(0x80040204);
inline constexpr HRESULT E_SDB_CALLNOTALLOWED = MakeResult(0x80040205);
inline constexpr HRESULT E_SDB_INVALIDCOORD = MakeResult(0x80040206);
inline constexpr HRESULT E_SDB_DBVERSIONNOTSUPPORTED = MakeResult(0x80040207);
inline constexpr HRESULT E_SDB_INVALIDEXTENT = MakeResult(0x80040208);
inline constexpr HRESULT E_SDB_INVALIDOBJECTNAME = MakeResult(0x80040209);
inline constexpr HRESULT E_SDB_NODATUMTRANS = MakeResult(0x8004020A);
inline constexpr HRESULT E_SDB_INVALIDSPATIALREF = MakeResult(0x8004020B);
inline constexpr HRESULT E_SDB_UNSUPPORTEDWORKSPACE = MakeResult(0x8004020C);
inline constexpr HRESULT E_SDB_DSNOTEXISTING = MakeResult(0x8004020D);
inline constexpr HRESULT E_SDB_NOACCESS = MakeResult(0x8004020E);
inline constexpr HRESULT E_SDB_CLASSALREADYLINKED = MakeResult(0x8004020F);
inline constexpr HRESULT E_SDB_TABLENOTEXISTING = MakeResult(0x80040210);
inline constexpr HRESULT E_SDB_RELATIONS = MakeResult(0x80040211);
