// The survey database: datasets with folders, surveys and classes, survey objects and their relations.
//
// A survey object is a point, a coordinate, a simple or composite measurement, or a computation. Objects
// relate to their parts, each in a role: computations to measurements and points, measurements to points,
// points to coordinates. IDs are unique in their class.
#pragma once

#include "idl/host_fields.h"
#include "idl/host_workspace.h"

// The interfaces below mention one another in their parameters, so no order of definitions would
// suit them. Naming them here first allows pointers to them anywhere in the header. The host types
// in the list, such as IHostPoint or IHostSymbol, stay incomplete until their own header is
// included; before that a pointer to one can be passed on, but no member can be called on it.
struct ICompositeMeasurement;
struct IComputation;
struct IComputationDependency;
struct IComputationInfo;
struct IComputationSequence;
struct ICoordinate;
struct IDatasetCache;
struct IDorovaVovereData;
struct IEnumComputationCycle;
struct IEnumRel;
struct IEnumRelData;
struct IEnumSurvey;
struct IEnumSurveyClass;
struct IEnumSurveyClassRel;
struct IEnumSurveyFolder;
struct IEnumSurveyObject;
struct IEnumSurveyObjectPair;
struct IHostArray;
struct IHostDisplay;
struct IHostInvalidArea;
struct IHostPoint;
struct IHostPolyline;
struct IHostSymbol;
struct IIDSet;
struct IObjectCache;
struct IRoleDomain;
struct ISchema;
struct ISimpleMeasurement;
struct IStoreSurveyObjects;
struct ISurvey;
struct ISurveyClass;
struct ISurveyClassDef;
struct ISurveyClassExtension;
struct ISurveyClassHelper;
struct ISurveyDatasetName;
struct ISurveyFolder;
struct ISurveyHelper;
struct ISurveyObject;
struct ISurveyObjectFilter;
struct ISurveyObjectJoinFilter;
struct ISurveyObjectSet;
struct ISurveyObjectSketch;
struct ISurveyPoint;
struct IUnitbase;

// Values 0 to 4 stand for one kind of object and 5 for none in particular. An array with a slot
// for each kind has five slots, so a value must be checked against voskSurveySOAny before it
// serves as an index. The number also decides how a system field number from 3 upwards is to be
// read.
enum voskSurveyObjectType : int32_t {
  voskSurveySOSurveyPoint = 0,
  voskSurveySOSimpleMeasurement = 1,
  voskSurveySOCompositeMeasurement = 2,
  voskSurveySOCoordinate = 3,
  voskSurveySOComputation = 4,
  voskSurveySOAny = 5,
};

// Powers of two, so that one int32_t can hold several: out of date and incomplete together are 2 +
// 4 = 6. IComputation::CheckState takes and returns such sums. Test with a mask, because comparing
// 6 with either flag fails.
enum voskSurveyComputationStateFlag : int32_t {
  voskSurveyComputationStateValid = 1,
  voskSurveyComputationStateOutOfDate = 2,
  voskSurveyComputationStateIncomplete = 4,
  voskSurveyComputationStateIncorrect = 8,
};

// Take a chain in which B uses points that A computes, and C uses points of B. Seen from B,
// upstream leads to A and downstream to C. The value 0 has no starting point and therefore takes
// in the whole survey.
enum voskSurveyComputationDependencySortType : int32_t {
  voskSurveyComputationDependencySortAll = 0,
  voskSurveyComputationDependencySortUpstream = 1,
  voskSurveyComputationDependencySortDownstream = 2,
};

// Plain consecutive numbers, not flags, and not interchangeable with
// voskSurveyComputationStateFlag. Out of date is 2 in both, but incomplete is 3 here and 4 there,
// and 4 here means incorrect. Convert by name with a switch; a cast would turn an incomplete
// computation into an incorrect one.
enum voskSurveyComputationInfoStateType : int32_t {
  voskSurveyComputationInfoUndefined = 0,
  voskSurveyComputationInfoCorrect = 1,
  voskSurveyComputationInfoOutOfDate = 2,
  voskSurveyComputationInfoIncomplete = 3,
  voskSurveyComputationInfoIncorrect = 4,
};

// Numbering starts at 1, so a variable that was merely zeroed holds neither kind of join. The left
// join also yields origin objects that have no matching part, which the reader of the pairs has to
// expect.
enum voskSurveyJoinType : int32_t {
  voskSurveyJoinInner = 1,
  voskSurveyJoinLeft = 2,
};

// The value 0 keeps the existing shape, so a zeroed result of
// IGraphicsObjectEvents::CreateGeometry changes nothing. An empty shape has a value of its own, 2,
// and needs no null pointer to express it.
enum voskSurveyCreateGeometryType : int32_t {
  voskSurveyCreateGeometryKeepExisting = 0,
  voskSurveyCreateGeometryCreateNew = 1,
  voskSurveyCreateGeometryEmpty = 2,
};

enum voskSurveyRelFieldID : int32_t {
  voskSurveyRelFieldRole = 1,
  voskSurveyRelFieldActive = 2,
};

// Numbers run from 0 without a gap, so voskSurveySFCount is both the number of fields and the
// first invalid value. The six extent fields alternate minimum and maximum for each axis: with X,
// Y, Z as 0, 1, 2, the minimum is 8 + 2 * axis and the maximum one more, which gives 12 and 13 for
// Z. A new field belongs directly before the count, which must then grow by one.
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

// The first three agree with those of surveys, but there the agreement ends: 3 is the count here
// and voskSurveySFIsDeleted there. Don't pass a number of one enum to the FindSystemField or
// description method of the other.
enum voskSurveyFolderSystemFieldID : int32_t {
  voskSurveyFolderSFID = 0,
  voskSurveyFolderSFParentFolderID = 1,
  voskSurveyFolderSFName = 2,
  voskSurveyFolderSFCount = 3,
};

// Not flags, although 1 and 2 look like it. A snapped vertex is linked too, yet 2 & 1 is 0, so a
// test for a link has to accept both values, for instance by comparing with >=
// voskSurveyLinkedVertex.
enum voskSurveyFeatureVertexState : int32_t {
  voskSurveyVertexStateUnknown = 0,
  voskSurveyLinkedVertex = 1,
  voskSurveySnappedVertex = 2,  // linked as well
};

enum voskSurveyModelDependencyType : int32_t {
  voskSurveyModelMandatory = 1,
  voskSurveyModelOptional = 2,
};

// Each state is a bit of its own, so a value can carry several, such as 4 + 16 = 20 for the
// current user's lock together with an edit lock. A mask test works for single and combined
// values, an equality test just for single ones. Unknown is 1, so 0 is no state at all.
enum voskSurveyLockState : int32_t {
  voskSurveyLockStateUnknown = 1,
  voskSurveyLockStateNone = 2,
  voskSurveyLockStateCurrentUser = 4,
  voskSurveyLockStateDifferentUser = 8,
  voskSurveyLockStateCurrentUserEditLock = 16,
  voskSurveyLockStateVersionedWorkspace = 32,
};

// The fields 0 to 2 are common to survey objects of every kind. What a kind adds is numbered from
// 3 in an enum of its own, so a number above 2 means nothing without the object type.
enum voskSurveyObjectSystemFieldID : int32_t {
  voskSurveyObjectSFID = 0,
  voskSurveyObjectSFLatestModified = 1,
  voskSurveyObjectSFSurveyID = 2,
};

// The count of 5 covers the numbers 0 to 4. Of these, 0 to 2 are the common ones and 4 is the
// unique ID; 3 has no name in this enum, so a loop up to the count meets a number that none of the
// names here explain.
enum voskDorovaVoverEystemFieldID : int32_t {
  voskDorovaVoverEFUniqueID = 4,
  voskDorovaVoverEFCount = 5,
};

// Continues the common fields at 3. The computation takes two fields because an object ID is
// unique in its class only: the object ID and the class ID together find it. 3 common and 5 own
// fields make the count of 8.
enum voskSurveyCoordinateSystemFieldID : int32_t {
  voskSurveyCoordinateSFComputationObjID = 3,
  voskSurveyCoordinateSFComputationClassID = 4,
  voskSurveyCoordinateSFX = 5,
  voskSurveyCoordinateSFY = 6,
  voskSurveyCoordinateSFZ = 7,
  voskSurveyCoordinateSFCount = 8,
};

// No fields beyond the three common ones, hence a count of 3. A loop from 3 up to this count runs
// zero times, so code that handles the additional fields of a kind needs no special case for
// measurements.
enum voskSurveySimpleMeasurementSystemFieldID : int32_t {
  voskSurveySimpleMeasurementSFCount = 3,
};

enum voskSurveyCompositeMeasurementSystemFieldID : int32_t {
  voskSurveyCompositeMeasurementSFCount = 3,
};

// Has one field of its own, numbered 3. The same number is the computation's object ID in a
// coordinate, which is why a lookup of system fields has to know the object type.
enum voskSurveyComputationSystemFieldID : int32_t {
  voskSurveyComputationSFLatestComputed = 3,
  voskSurveyComputationSFCount = 4,
};

// The value for all roles lies outside the domain of 0 to 32767, so it can't be mistaken for a
// stored role. It makes sense where roles are searched or removed, not as the role of a new
// relation. The upper limit is the largest signed 16-bit number, although roles travel as int32_t.
enum voskSurveyRoleConstants : int32_t {
  voskSurveyAllRoles = -1,
  voskSurveyRoleDomainMin = 0,
  voskSurveyRoleDomainMax = 32767,
};

// These roles lie well inside the general domain: 2999 is far below 32767. From the output base to
// the maximum there are 2999 - 2000 + 1 = 1000 values, both ends included.
enum voskSurveyPointRoleType : int32_t {
  voskSurveyPointRoleInput = 1000,
  voskSurveyPointRoleOutput = 2000,
  voskSurveyPointRoleMax = 2999,
};

using voskFieldstoreError = HRESULT;
// The top bit marks a failure, so FAILED is true for these codes. The facility 4 in the middle is
// the one COM leaves to interfaces: the same number from an interface of another library may mean
// something else, so compare with these names only after calls into this one. The literals exceed
// the largest signed 32-bit number and need MakeResult to become an HRESULT.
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
// The last of 18 codes without a gap, 0x200 to 0x211. A new one takes 0x80040212; the existing
// numbers must stay, since callers compare with them.
inline constexpr HRESULT E_SDB_RELATIONS = MakeResult(0x80040211);

// ---- datasets

// A survey dataset in a workspace. Once it has been deleted its members answer E_SDB_OBJECTDELETED.
struct ISurveyDataset : IHostDataset {
  using Base = IHostDataset;
  // The iid is what QueryInterface is asked for, and it stands for exactly this list of members in
  // this order. Callers reach a member by its position, so inserting, removing or reordering one
  // breaks code built against the old list. An extension needs a new interface with an iid of its
  // own. The same goes for the other interfaces here.
  static constexpr GUID iid = "{04DE584D-E8D6-429C-A653-1852673997BB}"_guid;
  // As usual in COM, an interface pointer handed out through a parameter carries a reference that
  // the caller releases. Strings from BSTR* parameters are freed with SysFreeString, and values
  // from VARIANT* parameters are cleared with VariantClear.
  virtual HRESULT get_DatasetCache(IDatasetCache** DatasetCache) = 0;
  virtual HRESULT get_ObjectCache(IObjectCache** ObjectCache) = 0;
  // For bulk work instead of ISurveyObject::Store on one object after another. Objects go to the
  // returned store, and its Flush has to follow the last one.
  virtual HRESULT StoreSurveyObjects(VARIANT_BOOL UseBuffering, IStoreSurveyObjects** Store) = 0;
  // The arguments match what an ISurveyClassDef holds, except for its alias, units, indexes and
  // relations. Those are set on the finished class: the alias through ISurveyClassAdmin, units and
  // indexes through ISchema, relations through ISurveyClassConnectivity. Relations take an
  // ISurveyClass as the other end, so both classes must exist first; create the classes in one
  // pass and relate them in a second.
  virtual HRESULT CreateSurveyClass(BSTR Name, voskSurveyObjectType SurveyObjectType,
                                    IHostIdentifier* ExtensionClsid, IHostIdentifier* ObjectClsid,
                                    IHostFields* Fields, IHostGeometryDef* GeometryDef, BSTR ConfigKeyword,
                                    IHostIdentifier* ModelID, ISurveyClass** Class) = 0;
  virtual HRESULT CreateSurvey(BSTR Name, IHostSpatialReference* SpatialReference, IHostEnvelope* Extent,
                               ISurvey** Survey) = 0;
  virtual HRESULT CreateSurveyFolder(BSTR Name, ISurveyFolder** Folder) = 0;
  virtual HRESULT CreateIDSet(IIDSet** IDSet) = 0;
  virtual HRESULT CreateSketch(ISurveyObjectSketch** Sketch) = 0;
  // Takes the same kind of condition as SearchSurveys, so a caller can learn the number, for a
  // progress bar or an array, without walking through the surveys. Another user may add surveys in
  // between, so the enumeration still has to be read to its end.
  virtual HRESULT SurveyCount(BSTR Where, int32_t* Count) = 0;
  virtual HRESULT SearchSurveys(BSTR Where, IEnumSurvey** Surveys) = 0;
  virtual HRESULT SurveyFolderCount(BSTR Where, int32_t* Count) = 0;
  virtual HRESULT SearchSurveyFolders(BSTR Where, IEnumSurveyFolder** Folders) = 0;
  // Gives an int32_t, the type that get_LatestModified and get_LatestComputed use as well. Lock
  // dates are different: they come as a VARIANT from ISurveyLock.
  virtual HRESULT NextTimeTag(int32_t* TimeTag) = 0;
  virtual HRESULT get_ID(int32_t* ID) = 0;
  // Works by name because a deleted survey is still known by one:
  // ISurveyDatasetName::get_SurveyNames lists such surveys when GetDeletedSurveys is true, and
  // ISurveyName::get_IsDeleted tells them from the others.
  virtual HRESULT UndeleteSurvey(BSTR Name) = 0;
  // Surveys or their names; an array of VT_I4, a result for each. Inside an edit operation of the caller's a
  // failure that only aborting the operation takes back is the result of the call, too.
  virtual HRESULT DeleteSurveys(IHostArray* Surveys, VARIANT* ReturnCodes) = 0;
};

struct ISurveyDatasetAdmin : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0796086D-E870-4C37-B992-F23DA0FB0CB5}"_guid;
  // Relations kept in memory per type, and how many stay when they are thinned out.
  virtual HRESULT put_NetworkPageSize(int32_t NetworkPageSize) = 0;
  virtual HRESULT get_NetworkPageSize(int32_t* NetworkPageSize) = 0;
  virtual HRESULT put_NetworkReleaseThreshold(int32_t NetworkReleaseThreshold) = 0;
  virtual HRESULT get_NetworkReleaseThreshold(int32_t* NetworkReleaseThreshold) = 0;
  virtual HRESULT Compact() = 0;
};

// Keeps what is open of a dataset alive.
struct IDatasetCache : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{79570A57-28A5-444A-B89A-C19CC94789FB}"_guid;
  virtual HRESULT ReleaseCachedDatasets() = 0;
};

// Keeps survey objects alive; beyond `CacheSize` it is thinned out to `ReleaseThreshold`.
struct IObjectCache : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{51A3ACB1-7F27-11D4-BA51-94941A000000}"_guid;
  // The upper limit that sets off the thinning. With a size of 1000 and a threshold of 600, the
  // object beyond the thousandth makes the cache shrink to 600, which leaves room for 400 more
  // before the next round. A threshold close to the size would thin out at nearly every new
  // object.
  virtual HRESULT get_CacheSize(int32_t* CacheSize) = 0;
  virtual HRESULT get_ReleaseThreshold(int32_t* ReleaseThreshold) = 0;
  virtual HRESULT CacheObject(ISurveyObject* Object) = 0;
  virtual HRESULT CacheObjects(IEnumSurveyObject* Objects) = 0;
  virtual HRESULT ReleaseCachedObjects() = 0;
  // Sets both numbers in one call, so the new size is not in force with the old threshold in
  // between.
  virtual HRESULT SetCacheParms(int32_t CacheSize, int32_t ReleaseThreshold) = 0;
  // Pair each call with one RestoreSettings, on error paths too. In a nested use, outer save,
  // inner save, inner restore, outer restore, the inner restore brings back the outer routine's
  // sizes and the outer one those from before. A missing restore hands the wrong sizes to the
  // enclosing routine.
  virtual HRESULT SaveSettings() = 0;  // a stack
  virtual HRESULT RestoreSettings() = 0;
};

// Stores many objects with few statements. Nothing is sure to be written before `Flush`.
struct IStoreSurveyObjects : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5DE2335A-722C-42C0-A518-F6D2D973341A}"_guid;
  virtual HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset) = 0;
  // Success here doesn't yet mean that a row exists. A statement may run later, so an error can
  // belong to an object that was passed earlier.
  virtual HRESULT Store(ISurveyObject* Object) = 0;
  // Its result has to be checked like that of Store, because buffered objects may be written here
  // for the first time. Code that queries the tables for the new objects has to come after it.
  virtual HRESULT Flush() = 0;
};

// One for each workspace; it knows the workspace's survey datasets.
struct ISurveyDatasetExtension : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FCFA6FEF-E779-4C3E-891B-9C5DBB3846EE}"_guid;
  virtual HRESULT get_Enabled(VARIANT_BOOL* Enabled) = 0;
  virtual HRESULT get_SurveyDatasets(IHostEnumDataset** SurveyDatasets) = 0;
  virtual HRESULT get_SurveyDatasetNames(IHostEnumDatasetName** SurveyDatasetNames) = 0;
  virtual HRESULT CreateSurveyDataset(BSTR Name, IHostSpatialReference* SpatialReference,
                                      IHostEnvelope* Extent, IHostFields* SurveyFields, BSTR ConfigKeyword,
                                      ISurveyDataset** Dataset) = 0;
  virtual HRESULT OpenSurveyDataset(BSTR Name, ISurveyDataset** Dataset) = 0;
  // Null when there is none.
  virtual HRESULT FindRelatedSurveyDataset(IHostFeatureClass* FeatureClass, ISurveyDataset** Dataset) = 0;
  // The counterpart for names: it takes and gives names, so a browser can show the link without
  // opening the feature class or the survey dataset.
  virtual HRESULT FindRelatedSurveyDatasetName(IHostDatasetName* FeatureClassName,
                                               IHostDatasetName** DatasetName) = 0;
};

struct ISDSExtensionRelease : IHostRelease {
  using Base = IHostRelease;
  static constexpr GUID iid = "{0E4188DA-4E89-43D3-AD0D-AB868B6B4B9E}"_guid;
  virtual HRESULT SurveyDatasetRelease(ISurveyDatasetName* DatasetName, IHostRelease** Release) = 0;
};

// ---- what a dataset or folder contains

// An ID or name that isn't there answers S_OK and null.
struct ISurveyClassContainer : IUnknown {
  using Base = IUnknown;
  // Success alone doesn't prove a hit in the lookups by ID or name. A caller that tests just the
  // HRESULT goes on with a null pointer, so the pointer itself has to be tested.
  static constexpr GUID iid = "{3ECAF786-8178-4879-8C79-085437E35F2C}"_guid;
  // The index belongs to the type: its limit is get_SurveyClassCount for the same type, not the
  // number of classes in the container. Use the ID, not the index, to remember a class.
  virtual HRESULT get_SurveyClass(voskSurveyObjectType Type, int32_t Index, ISurveyClass** SurveyClass) = 0;
  virtual HRESULT get_SurveyClassByID(int32_t ID, ISurveyClass** SurveyClassByID) = 0;
  virtual HRESULT get_SurveyClassByName(BSTR Name, ISurveyClass** SurveyClassByName) = 0;
  virtual HRESULT get_SurveyClassCount(voskSurveyObjectType Type, int32_t* SurveyClassCount) = 0;
  virtual HRESULT get_SurveyClasses(voskSurveyObjectType Type, IEnumSurveyClass** SurveyClasses) = 0;
};

// The folders directly below.
struct ISurveyFolderContainer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2B4054DF-A601-4852-86D2-A5084F09E555}"_guid;
  virtual HRESULT get_SurveyFolder(int32_t Index, ISurveyFolder** SurveyFolder) = 0;
  virtual HRESULT get_SurveyFolderByID(int32_t ID, ISurveyFolder** SurveyFolderByID) = 0;
  virtual HRESULT get_SurveyFolderByName(BSTR Name, ISurveyFolder** SurveyFolderByName) = 0;
  virtual HRESULT get_SurveyFolderCount(int32_t* SurveyFolderCount) = 0;
  virtual HRESULT get_SurveyFolders(IEnumSurveyFolder** SurveyFolders) = 0;
  virtual HRESULT get_SystemFields(IHostFields** SystemFields) = 0;
  // Translates a number of the enum into a position in get_SystemFields. The two need not agree,
  // so the enum value must not be used as a position directly.
  virtual HRESULT FindSystemField(int32_t Field, int32_t* Index) = 0;  // voskSurveyFolderSystemFieldID
};

// The surveys directly below. A dataset finds those of all folders by ID.
struct ISurveyContainer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{957C4755-CE35-4387-8E5F-08185F5DDDC7}"_guid;
  virtual HRESULT get_Survey(int32_t Index, ISurvey** Survey) = 0;
  virtual HRESULT get_SurveyByID(int32_t ID, ISurvey** SurveyByID) = 0;
  virtual HRESULT get_SurveyByName(BSTR Name, ISurvey** SurveyByName) = 0;
  virtual HRESULT get_SurveyCount(int32_t* SurveyCount) = 0;
  virtual HRESULT get_Surveys(IEnumSurvey** Surveys) = 0;
  virtual HRESULT get_SurveySchema(ISchema** SurveySchema) = 0;
  // Registers a class of extensions by its class id. The live object for one survey is then found
  // with the same id through ISurveyExtensionManager::FindExtension.
  virtual HRESULT RegisterSurveyExtension(IHostIdentifier* ExtClsid) = 0;
  virtual HRESULT UnRegisterSurveyExtension(IHostIdentifier* ExtClsid) = 0;
};

// Points by their unique ID, whatever their class.
struct ISurveyPointContainer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7A060C3E-7051-4F05-87D9-8C41F118003B}"_guid;
  // One number is enough here, whereas ISurveyClass::GetSurveyObject needs the right class first.
  // Two points of different classes may share an object ID but not a unique ID, so don't pass the
  // result of get_ID.
  virtual HRESULT get_Point(int32_t UniqueID, ISurveyPoint** Point) = 0;
  // IIDSet or IHostEnumIDs.
  virtual HRESULT get_Points(IUnknown* UniqueIDs, VARIANT_BOOL Recycling, IEnumSurveyObject** Points) = 0;
};

// The feature classes whose vertices may be linked to points of the dataset.
struct IFeatureClassConnectivity : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{A597CDF0-648E-4AC5-9682-EF9C1F47183E}"_guid;
  virtual HRESULT get_RelatedClasses(IHostEnumFeatureClass** RelatedClasses) = 0;
  // Enters a feature class as one whose vertices may be linked. The links themselves are handled
  // by IFeatureSurveyLinkCache, which finds the survey dataset of a class through
  // get_LinkedSurveyDataset.
  virtual HRESULT Add(IHostFeatureClass* Class) = 0;
  virtual HRESULT Remove(IHostFeatureClass* Class) = 0;
  virtual HRESULT IsRelatedClass(IHostFeatureClass* Class, VARIANT_BOOL* IsRelated) = 0;
};

// ---- folders and surveys

struct ISurveyFolder : IHostDataset {
  using Base = IHostDataset;
  static constexpr GUID iid = "{7CB958E1-1B1A-425D-8FE1-091DE28C5950}"_guid;
  virtual HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset) = 0;
  virtual HRESULT get_ID(int32_t* ID) = 0;
  virtual HRESULT get_ParentFolderID(int32_t* ParentFolderID) = 0;     // -1 at the top
  // S_FALSE counts as success for SUCCEEDED, so a loop that climbs from folder to folder has to
  // end at the null pointer and not at a failure.
  virtual HRESULT get_ParentFolder(ISurveyFolder** ParentFolder) = 0;  // null and S_FALSE at the top
  virtual HRESULT putref_ParentFolder(ISurveyFolder* ParentFolder) = 0;
  virtual HRESULT CreateSurvey(BSTR Name, IHostSpatialReference* SpatialReference, IHostEnvelope* Extent,
                               ISurvey** Survey) = 0;
  virtual HRESULT CreateSurveyFolder(BSTR Name, ISurveyFolder** Folder) = 0;
  virtual HRESULT IsDeleted(VARIANT_BOOL* IsDeleted) = 0;
};

struct ISurvey : IHostDataset {
  using Base = IHostDataset;
  static constexpr GUID iid = "{1E549B1B-772F-4F7D-B0ED-D0A2C3251080}"_guid;
  virtual HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset) = 0;
  virtual HRESULT get_ID(int32_t* ID) = 0;
  virtual HRESULT get_Value(int32_t Index, VARIANT* Value) = 0;
  // Reaches the database without a call of Store, unlike ISurveyObject::put_Value, whose change
  // waits for the object's Store. Several values that belong together therefore need an edit
  // operation around them if they are to succeed or fail as one.
  virtual HRESULT put_Value(int32_t Index, VARIANT Value) = 0;
  virtual HRESULT get_Extent(IHostEnvelope** Extent) = 0;
  virtual HRESULT put_Extent(IHostEnvelope* Extent) = 0;
  virtual HRESULT get_ParentFolder(ISurveyFolder** ParentFolder) = 0;  // null and S_FALSE at the top
  virtual HRESULT putref_ParentFolder(ISurveyFolder* ParentFolder) = 0;
  virtual HRESULT get_ParentFolderID(int32_t* ParentFolderID) = 0;
  virtual HRESULT get_ComputationDependency(IComputationDependency** ComputationDependency) = 0;
  virtual HRESULT Store() = 0;  // the data of its extensions; values are written at once
  virtual HRESULT IsLocked(VARIANT_BOOL* IsLocked) = 0;
  virtual HRESULT IsDeleted(VARIANT_BOOL* IsDeleted) = 0;
};

struct ISurveyLock : IUnknown {
  using Base = IUnknown;
  // There are two levels. Lock and Unlock give the survey to a user; StartEditingLock and
  // StopEditingLock mark the process that edits under that lock, so the order is Lock, start,
  // edit, stop, Unlock. A process that dies between start and stop leaves its mark behind, which
  // ValidateEditLock takes away.
  static constexpr GUID iid = "{48B4AE6C-73F0-4D63-A4DF-1B5B5DCC51B8}"_guid;
  // Other users can lock or unlock the survey at any time, so an answer read earlier may be
  // outdated. Call RefreshLockState before a decision that depends on it.
  virtual HRESULT get_LockState(voskSurveyLockState* LockState) = 0;
  virtual HRESULT RefreshLockState() = 0;
  virtual HRESULT get_LockedBy(BSTR* LockedBy) = 0;
  virtual HRESULT get_Date(VARIANT* Date) = 0;
  virtual HRESULT put_Comment(BSTR Comment) = 0;
  virtual HRESULT get_Comment(BSTR* Comment) = 0;
  virtual HRESULT Lock() = 0;
  virtual HRESULT Unlock() = 0;
  virtual HRESULT StartEditingLock() = 0;
  virtual HRESULT StopEditingLock() = 0;
  // Removes the edit lock of a process that has ended.
  virtual HRESULT ValidateEditLock(VARIANT_BOOL* Corrected) = 0;
};

// Adds data and behaviour to a survey; it is stored with it.
struct ISurveyExtension : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{75D7C5D6-FC50-4A0B-8791-7B6FD966E7CD}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  // The helper is the extension's way to its survey and worth keeping until Shutdown. Keep the
  // helper and not the ISurvey it leads to: the survey holds its extensions, and a reference back
  // would form a ring in which neither count reaches zero.
  virtual HRESULT Init(ISurveyHelper* Helper) = 0;
  virtual HRESULT Shutdown() = 0;
};

struct ISurveyExtensionManager : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2310BA76-4242-4EC7-81F2-D5ED7A5C3BC2}"_guid;
  virtual HRESULT get_ExtensionCount(int32_t* ExtensionCount) = 0;
  virtual HRESULT get_Extension(int32_t Index, ISurveyExtension** Extension) = 0;
  virtual HRESULT FindExtension(IHostIdentifier* ExtClsid, ISurveyExtension** Extension) = 0;
};

// Leads an extension to its survey without keeping the survey alive.
struct ISurveyHelper : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{844D7794-B74E-4362-8F97-25491468F651}"_guid;
  // Fetch the survey when it is needed and release it straight after. Since the helper doesn't
  // keep it alive, the survey may be gone, so the pointer has to be checked as well as the result.
  virtual HRESULT get_Survey(ISurvey** Survey) = 0;
};

// ---- survey classes

struct ISurveyClass : IHostDataset {
  using Base = IHostDataset;
  static constexpr GUID iid = "{E00B88F6-30B8-4283-964E-42500FB5CD6D}"_guid;
  virtual HRESULT get_AliasName(BSTR* AliasName) = 0;
  virtual HRESULT get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType) = 0;
  virtual HRESULT get_GeometryDef(IHostGeometryDef** GeometryDef) = 0;
  virtual HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset) = 0;
  virtual HRESULT get_Extension(ISurveyClassExtension** Extension) = 0;
  virtual HRESULT get_ID(int32_t* ID) = 0;
  virtual HRESULT get_ExtensionClsid(IHostIdentifier** ExtensionClsid) = 0;
  virtual HRESULT get_ObjectClsid(IHostIdentifier** ObjectClsid) = 0;
  virtual HRESULT get_ModelID(IHostIdentifier** ModelID) = 0;
  // The ID is looked up in this class alone. To remember an object across classes, keep the pair
  // of object ID and class ID.
  virtual HRESULT GetSurveyObject(int32_t ID, ISurveyObject** Object) = 0;
  // Filter may be null.
  virtual HRESULT Search(ISurveyObjectFilter* Filter, VARIANT_BOOL Recycling,
                         IEnumSurveyObject** Objects) = 0;
  // Yields pairs of an origin object, from this class, and one of its parts, along with the role.
  // This spares a get_RelObjects call for each object found by a plain Search.
  virtual HRESULT JoinSearch(ISurveyObjectJoinFilter* Filter, IEnumSurveyObjectPair** Pairs) = 0;
  // Takes the same filter as Search, so the number can be had without creating objects.
  virtual HRESULT ObjectCount(ISurveyObjectFilter* Filter, int32_t* Count) = 0;
};

// The new objects aren't stored yet.
struct ISurveyPointClass : ISurveyClass {
  using Base = ISurveyClass;
  static constexpr GUID iid = "{A761AC0B-CBBA-4E22-8CA9-DF95D2180B95}"_guid;
  virtual HRESULT NewSurveyPoint(ISurvey* Survey, ISurveyPoint** Point) = 0;
};

struct ICoordinateClass : ISurveyClass {
  using Base = ISurveyClass;
  static constexpr GUID iid = "{03610A95-1384-4B5B-BF39-F0FC2A0673E5}"_guid;
  // Typed as IUnknown because it accepts two unrelated interfaces: ISurvey comes from
  // IHostDataset, IComputation from ISurveyObject. An implementation has to find out with
  // QueryInterface which one it was given. The compiler accepts a pointer to something else, too,
  // so a mistake shows up at run time.
  virtual HRESULT NewCoordinate(IUnknown* SurveyOrComputation, ICoordinate** Coordinate) = 0;
};

struct ISimpleMeasurementClass : ISurveyClass {
  using Base = ISurveyClass;
  static constexpr GUID iid = "{89B78424-51C4-42AA-94BC-B16811298694}"_guid;
  virtual HRESULT NewSimpleMeasurement(ISurvey* Survey, ISimpleMeasurement** Measurement) = 0;
};

struct ICompositeMeasurementClass : ISurveyClass {
  using Base = ISurveyClass;
  static constexpr GUID iid = "{37C175B7-94B8-4B1A-B9BA-92148A7B4386}"_guid;
  virtual HRESULT NewCompositeMeasurement(ISurvey* Survey, ICompositeMeasurement** Measurement) = 0;
};

struct IComputationClass : ISurveyClass {
  using Base = ISurveyClass;
  static constexpr GUID iid = "{6722B66D-1EBF-43DB-A92C-95D81E49091D}"_guid;
  virtual HRESULT NewComputation(ISurvey* Survey, IComputation** Computation) = 0;
};

struct ISurveyClassAdmin : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F43200FA-52A2-4CD7-ADFF-7ABCD32C39E1}"_guid;
  virtual HRESULT AlterAliasName(BSTR AliasName) = 0;
};

// The fields of a survey class, of the surveys or of the folders. An index counts the user's fields.
struct ISchema : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8986F5F1-080F-11D4-BBFE-204C4F4F5020}"_guid;
  // Kept apart from get_SystemFields, and each collection is counted by itself: position 0 here is
  // the first field of the user, not the object ID. GetUnitbase and SetUnitbase use the positions
  // of this collection.
  virtual HRESULT get_Fields(IHostFields** Fields) = 0;
  virtual HRESULT get_Indexes(IHostIndexes** Indexes) = 0;
  virtual HRESULT get_SystemFields(IHostFields** SystemFields) = 0;
  // Both null: a field without unit.
  virtual HRESULT GetUnitbase(int32_t Index, IUnitbase** Unitbase, IHostIdentifier** Category) = 0;
  virtual HRESULT SetUnitbase(int32_t Index, IUnitbase* Unitbase, IHostIdentifier* Category) = 0;
  // An absent field is reported through the index and not through the result. Test for a number
  // below 0, since 0 is a field like the others.
  virtual HRESULT FindField(BSTR Name, int32_t* Index) = 0;  // -1 when absent
  virtual HRESULT FindFieldByAliasName(BSTR AliasName, int32_t* Index) = 0;
  virtual HRESULT FindSystemField(int32_t Field, int32_t* Index) = 0;
  virtual HRESULT AddField(IHostField* Field, int32_t* Index) = 0;  // Index may be null
  virtual HRESULT AddIndex(IHostIndex* Index) = 0;
  virtual HRESULT DeleteIndex(IHostIndex* Index) = 0;
};

// Which classes may be related, and in which roles.
struct ISurveyClassConnectivity : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{29DE2710-AFBC-4487-9E92-6880CA7EDB65}"_guid;
  // Answers for one type of the other end at a time. The enumerator gives the related class
  // together with its role domain, so get_RoleDomain isn't needed for each class found.
  virtual HRESULT get_ClassRels(voskSurveyObjectType Type, IEnumSurveyClassRel** ClassRels) = 0;
  virtual HRESULT get_RoleDomain(ISurveyClass* Class, IRoleDomain** RoleDomain) = 0;
  virtual HRESULT put_RoleDomain(ISurveyClass* Class, IRoleDomain* RoleDomain) = 0;
  virtual HRESULT Add(ISurveyClass* Class, IRoleDomain* RoleDomain) = 0;  // RoleDomain may be null
  virtual HRESULT Remove(ISurveyClass* Class) = 0;
  virtual HRESULT IsRelatedClass(ISurveyClass* Class, VARIANT_BOOL* IsRelated) = 0;
};

// Names for the roles of relations.
struct IRoleDomain : IUnknown {
  using Base = IUnknown;
  // A list of pairs in which the position and the role number are two different things. Suppose
  // position 0 holds 1000 and position 1 holds 2000: FindValue(2000) gives 1, and get_Name(1) then
  // gives the text for that role. FindValue(1500) gives -1, which must not go on to get_Name.
  static constexpr GUID iid = "{65D84A1C-A2EB-463A-8AE3-23982853E63A}"_guid;
  virtual HRESULT get_CodeCount(int32_t* CodeCount) = 0;
  virtual HRESULT get_Name(int32_t Index, BSTR* Name) = 0;
  virtual HRESULT get_Value(int32_t Index, int32_t* Value) = 0;
  virtual HRESULT FindValue(int32_t Value, int32_t* Index) = 0;  // -1 when absent
};

struct IRoleDomainEdit : IRoleDomain {
  using Base = IRoleDomain;
  static constexpr GUID iid = "{9B6794FD-6FE1-4F25-8286-0861C6625DB6}"_guid;
  // Set the count first, then name and value for each position. A position needs both: the value
  // is what a relation stores, the name is what people see.
  virtual HRESULT put_CodeCount(int32_t CodeCount) = 0;
  virtual HRESULT put_Name(int32_t Index, BSTR Name) = 0;
  virtual HRESULT put_Value(int32_t Index, int32_t Value) = 0;
  virtual HRESULT Assign(IRoleDomain* Other) = 0;
  virtual HRESULT Merge(int32_t Operation, IRoleDomain* Other) = 0;
};

// What a package adds to its survey classes. It must not keep the class itself alive, only the helper.
struct ISurveyClassExtension : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2E7C6231-C9C2-11D4-BA9D-E8D080000000}"_guid;
  // The class calls this with the helper, through which the extension reaches the class later. A
  // stored ISurveyClass would close a ring of references, since the class holds its extension.
  virtual HRESULT Init(ISurveyClassHelper* Helper) = 0;
  virtual HRESULT Shutdown() = 0;
};

struct ISurveyClassHelper : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{AE19D990-1E5E-4904-9178-42B487F0D714}"_guid;
  virtual HRESULT get_SurveyClass(ISurveyClass** SurveyClass) = 0;
};

struct ISurveyClassDescription : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D9CAA9D1-9850-11D4-BA5F-88EB0B000000}"_guid;
  virtual HRESULT get_Category(BSTR* Category) = 0;
  virtual HRESULT get_RequiredFields(IHostFields** RequiredFields) = 0;
};

// All three are class ids: of this class's objects, of the other class's objects and of its extension.
struct ISurveyClassConnectivityDescription : IUnknown {
  using Base = IUnknown;
  // The questions are asked with class ids instead of classes, so they can be answered from
  // definitions, before either class exists in a dataset. They have a direction: swapping this and
  // the other class is a different question.
  static constexpr GUID iid = "{5648E6A1-CAE5-11D4-BA9F-3AD8B5000000}"_guid;
  virtual HRESULT get_SupportedRoles(IHostIdentifier* ThisObjectClsid, IHostIdentifier* OtherObjectClsid,
                                     IHostIdentifier* OtherExtensionClsid, IRoleDomain** SupportedRoles) = 0;
  virtual HRESULT IsConnectable(IHostIdentifier* ThisObjectClsid, IHostIdentifier* OtherObjectClsid,
                                IHostIdentifier* OtherExtensionClsid, VARIANT_BOOL* IsConnectable) = 0;
};

struct ISurveyPointClassExtension : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{33EC70C5-937B-45BC-BD33-5E1F28AC79FA}"_guid;
  // Survey null: of all surveys.
  virtual HRESULT ManageCoordinates(ISurveyPoint* Point, ISurvey* Survey) = 0;
};

struct IComputationClassExtension : IUnknown {
  using Base = IUnknown;
  // The computation is an argument because the extension belongs to the class and serves all its
  // objects. Results must go into the computation or the set and not into members of the
  // extension, where the next computation would find them. The remaining parameters are those of
  // the methods with the same names in IComputation.
  static constexpr GUID iid = "{CBCD0CFC-E7A5-44C8-8DAE-B9BDDC995639}"_guid;
  virtual HRESULT CheckState(IComputation* Computation, int32_t StateMask, int32_t* State) = 0;
  virtual HRESULT Compute(IComputation* Computation, ISurveyObjectSet* ModifiedObjects,
                          voskSurveyComputationStateFlag* State) = 0;
};

// ---- models: the classes that a package needs

struct ISurveyModel : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C1146251-F281-11D4-BAC0-106938000000}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Description(BSTR* Description) = 0;
  virtual HRESULT get_ID(IHostIdentifier** ID) = 0;
  // A model can build on others, and GetParentModelInfo names them by ID along with whether they
  // are mandatory or optional. A caller that creates the classes of a model needs those of its
  // mandatory parents as well, and must follow the parents of parents.
  virtual HRESULT get_ParentModelCount(int32_t* ParentModelCount) = 0;
  virtual HRESULT GetParentModelInfo(int32_t Index, IHostIdentifier** ID,
                                     voskSurveyModelDependencyType* Type) = 0;
  virtual HRESULT get_SurveyClassDefCount(int32_t* SurveyClassDefCount) = 0;
  virtual HRESULT get_SurveyClassDef(int32_t Index, ISurveyClassDef** SurveyClassDef) = 0;
  virtual HRESULT get_SurveyExtensionCount(int32_t* SurveyExtensionCount) = 0;
  virtual HRESULT get_SurveyExtensionClsid(int32_t Index, IHostIdentifier** SurveyExtensionClsid) = 0;
  virtual HRESULT get_SurveyFields(IHostFields** SurveyFields) = 0;  // that it adds to surveys; may be null
  // The index is a position in get_SurveyFields. That collection may be null, so ask for it first;
  // without it there is no valid index.
  virtual HRESULT GetSurveyFieldSR(int32_t Index, IUnitbase** Unitbase, IHostIdentifier** Category) = 0;
};

struct ISurveyClassDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{13C5EC93-5CDF-11D4-BA2E-AC5866000000}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_AliasName(BSTR* AliasName) = 0;
  virtual HRESULT get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType) = 0;
  virtual HRESULT get_ExtensionClsid(IHostIdentifier** ExtensionClsid) = 0;
  virtual HRESULT get_ObjectClsid(IHostIdentifier** ObjectClsid) = 0;
  virtual HRESULT get_ModelID(IHostIdentifier** ModelID) = 0;
  virtual HRESULT get_FieldCount(int32_t* FieldCount) = 0;
  virtual HRESULT get_Field(int32_t Index, IHostField** Field) = 0;
  virtual HRESULT get_Fields(IHostFields** Fields) = 0;
  virtual HRESULT get_RelCount(int32_t* RelCount) = 0;
  virtual HRESULT GetFieldSR(int32_t Index, IUnitbase** Unitbase, IHostIdentifier** Category) = 0;
  // The destination is itself a definition, so the definitions of a model form a graph. A routine
  // that follows the relations has to remember which it has visited, because a destination can
  // lead back to the start.
  virtual HRESULT GetRel(int32_t Index, ISurveyClassDef** Destination, IRoleDomain** RoleDomain) = 0;
  virtual HRESULT get_IndexCount(int32_t* IndexCount) = 0;
  virtual HRESULT get_Index(int32_t Position, IHostIndex** Index) = 0;
  virtual HRESULT get_GeometryDef(IHostGeometryDef** GeometryDef) = 0;
  virtual HRESULT get_ConfigKeyword(BSTR* ConfigKeyword) = 0;
};

struct ISurveyClassDefEdit : ISurveyClassDef {
  using Base = ISurveyClassDef;
  // Elements have their place only once the count is set: for three fields call put_FieldCount(3),
  // then putref_Field with 0, 1 and 2, then SetFieldSR for those with a unit. Relations and
  // indexes are filled in the same way, each kind with its own count.
  static constexpr GUID iid = "{42EB9261-8ADD-11D4-BA58-FC66BB000000}"_guid;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT put_AliasName(BSTR AliasName) = 0;
  virtual HRESULT put_SurveyObjectType(voskSurveyObjectType SurveyObjectType) = 0;
  virtual HRESULT putref_ExtensionClsid(IHostIdentifier* ExtensionClsid) = 0;
  virtual HRESULT putref_ObjectClsid(IHostIdentifier* ObjectClsid) = 0;
  virtual HRESULT putref_ModelID(IHostIdentifier* ModelID) = 0;
  virtual HRESULT put_FieldCount(int32_t FieldCount) = 0;
  virtual HRESULT putref_Field(int32_t Index, IHostField* Field) = 0;
  virtual HRESULT put_RelCount(int32_t RelCount) = 0;
  virtual HRESULT SetRel(int32_t Index, ISurveyClassDef* Destination, IRoleDomain* RoleDomain) = 0;
  virtual HRESULT put_IndexCount(int32_t IndexCount) = 0;
  virtual HRESULT putref_Index(int32_t Position, IHostIndex* Index) = 0;
  virtual HRESULT putref_GeometryDef(IHostGeometryDef* GeometryDef) = 0;
  virtual HRESULT put_ConfigKeyword(BSTR ConfigKeyword) = 0;
  virtual HRESULT SetFieldSR(int32_t Index, IUnitbase* Unitbase, IHostIdentifier* Category) = 0;
  virtual HRESULT Assign(ISurveyClassDef* Other) = 0;
};

// ---- survey objects

struct ISurveyObject : IUnknown {
  using Base = IUnknown;
  // Values set with put_Value, and relations changed through IRelsEdit, live in memory until
  // Store. IsDirty tells whether something waits, and IsNew whether the object has a row yet.
  static constexpr GUID iid = "{195A4580-F832-4D5A-A00C-F7191161D957}"_guid;
  virtual HRESULT get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType) = 0;
  virtual HRESULT get_GeometryDef(IHostGeometryDef** GeometryDef) = 0;
  virtual HRESULT get_SurveyClass(ISurveyClass** SurveyClass) = 0;
  virtual HRESULT get_Survey(ISurvey** Survey) = 0;
  // The surveys whose computations use the object.
  virtual HRESULT get_SurveyReferences(IEnumSurvey** SurveyReferences) = 0;
  virtual HRESULT put_Value(int32_t Index, VARIANT Value) = 0;
  virtual HRESULT get_Value(int32_t Index, VARIANT* Value) = 0;
  // Don't use it as a key before the first store: new objects share the -1 and would overwrite one
  // another in a map.
  virtual HRESULT get_ID(int32_t* ID) = 0;  // -1 before the first store
  virtual HRESULT get_SurveyClassID(int32_t* SurveyClassID) = 0;
  virtual HRESULT get_SurveyID(int32_t* SurveyID) = 0;
  virtual HRESULT get_LatestModified(int32_t* LatestModified) = 0;
  virtual HRESULT Store() = 0;
  virtual HRESULT Delete() = 0;
  virtual HRESULT IsNew(VARIANT_BOOL* IsNew) = 0;
  virtual HRESULT IsDeleted(VARIANT_BOOL* IsDeleted) = 0;
  virtual HRESULT IsDirty(VARIANT_BOOL* IsDirty) = 0;
  virtual HRESULT IsReferenced(ISurvey* Survey, VARIANT_BOOL* IsReferenced) = 0;
  virtual HRESULT IsLocked(VARIANT_BOOL* IsLocked) = 0;
  // Relations as stored; IRelsEdit has them with the changes not stored yet. Role -1: all.
  virtual HRESULT get_Rels(voskSurveyObjectType Type, int32_t Role, IEnumRel** Rels) = 0;
  // Yields the IDs, role and active flag without creating the related objects, which makes it the
  // cheaper choice where the numbers are enough. get_Rels gives the objects as well, and
  // get_RelObjects the objects without their roles.
  virtual HRESULT get_RelsData(voskSurveyObjectType Type, int32_t Role, IEnumRelData** RelsData) = 0;
  virtual HRESULT get_RelObjects(voskSurveyObjectType Type, int32_t Role, IEnumSurveyObject** RelObjects) = 0;
  // Needs both numbers because object IDs repeat across classes: object 7 of class 2 and object 7
  // of class 3 are different objects.
  virtual HRESULT get_RelObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** RelObject) = 0;
};

struct ISurveyObjectName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C9A3AAB7-9384-43D4-9CDA-EC27D67279E9}"_guid;
  virtual HRESULT get_ObjectName(BSTR* ObjectName) = 0;
};

struct IValuesEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BDCD6288-A30D-4190-BF82-5A1F7F52CEDD}"_guid;
  // Serves to compare or undo a single value before the object is stored. If a field held 3 and
  // put_Value made it 5, get_Value gives 5, this gives 3, and ResetValue brings the 3 back.
  virtual HRESULT get_OriginalValue(int32_t Index, VARIANT* OriginalValue) = 0;
  virtual HRESULT IsValueDirty(int32_t Index, VARIANT_BOOL* IsDirty) = 0;
  virtual HRESULT ResetValue(int32_t Index) = 0;
};

struct ISurveyPoint : ISurveyObject {
  using Base = ISurveyObject;
  static constexpr GUID iid = "{2EC86582-AEFE-11D3-BBA7-204C4F4F5020}"_guid;
  // The number by which feature links and ISurveyPointContainer refer to a point without its
  // class. Since it is -1 until the point is stored, a link to a new point has to wait for that
  // store.
  virtual HRESULT get_UniqueID(int32_t* UniqueID) = 0;  // in its dataset; -1 before the first store
  // Chooses the current coordinate anew; Survey null: of all surveys.
  virtual HRESULT ManageCoordinates(ISurvey* Survey) = 0;
};

// A position that a computation gave or that was entered, in the
// survey's spatial reference. Missing is VT_NULL.
struct ICoordinate : ISurveyObject {
  using Base = ISurveyObject;
  static constexpr GUID iid = "{7396CAF9-287C-4DE7-B85B-AD0E6623DA23}"_guid;
  virtual HRESULT get_Point(ISurveyObject** Point) = 0;
  virtual HRESULT get_Computation(ISurveyObject** Computation) = 0;
  virtual HRESULT get_Role(int32_t* Role) = 0;
  virtual HRESULT get_Active(VARIANT_BOOL* Active) = 0;
  virtual HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) = 0;
  // A VARIANT instead of a double, because a coordinate may be missing and 0 is a real position.
  // Look at vt before reading the number: for VT_NULL the number field holds nothing meaningful. A
  // height that wasn't determined is passed as VT_NULL and not as 0.
  virtual HRESULT put_X(VARIANT X) = 0;
  virtual HRESULT get_X(VARIANT* X) = 0;
  virtual HRESULT put_Y(VARIANT Y) = 0;
  virtual HRESULT get_Y(VARIANT* Y) = 0;
  virtual HRESULT put_Z(VARIANT Z) = 0;
  virtual HRESULT get_Z(VARIANT* Z) = 0;
  // Gives the identity of the point without creating it, unlike get_Point. Object ID comes first
  // and class ID second; both are int32_t, so the compiler doesn't notice a swap.
  virtual HRESULT PointID(int32_t* ObjectID, int32_t* ClassID) = 0;
  virtual HRESULT ComputationID(int32_t* ObjectID, int32_t* ClassID) = 0;
  // Sets the three values in one call, so the coordinate isn't seen with a new X and an old Y. The
  // arguments follow the same rule for missing values as put_X.
  virtual HRESULT SetPosition(VARIANT X, VARIANT Y, VARIANT Z) = 0;
  virtual HRESULT GetPosition(VARIANT* X, VARIANT* Y, VARIANT* Z) = 0;
};

// Adds no members to ISurveyObject. The type exists for its iid: a QueryInterface for it tells a
// measurement of this kind from other objects, and parameters can demand one.
struct ISimpleMeasurement : ISurveyObject {
  using Base = ISurveyObject;
  static constexpr GUID iid = "{CF90779B-1A6E-42E4-8B8E-DF9BA9799D4D}"_guid;
};

struct ICompositeMeasurement : ISurveyObject {
  using Base = ISurveyObject;
  static constexpr GUID iid = "{0EBF91B1-B0CC-477E-A6B2-3EFEAF27D41E}"_guid;
};

struct IComputation : ISurveyObject {
  using Base = ISurveyObject;
  static constexpr GUID iid = "{1B33388B-AE40-11D3-BBA7-204C4F4F5020}"_guid;
  virtual HRESULT get_LatestComputed(int32_t* LatestComputed) = 0;
  // Parents and children follow from points: a computation that uses a point depends on the one
  // that produces it. For an order across a whole survey use IComputationDependency, which also
  // finds rings that a simple walk from child to child would never leave.
  virtual HRESULT get_ParentComputations(IEnumSurveyObject** ParentComputations) = 0;
  virtual HRESULT get_ChildComputations(IEnumSurveyObject** ChildComputations) = 0;
  // The mask says which conditions matter: 2 + 4 = 6 asks about out of date and incomplete and
  // leaves the rest alone. S_FALSE passes SUCCEEDED, so compare the result with S_OK before
  // relying on State.
  virtual HRESULT CheckState(int32_t StateMask, int32_t* State) = 0;  // S_FALSE: Compute tells what is wrong
  // Objects that the computation changes are put into the set. ISurveyObjectSketch derives from
  // ISurveyObjectSet, so a sketch can be passed here and its Update called afterwards to redraw
  // what depends on the result.
  virtual HRESULT Compute(ISurveyObjectSet* ModifiedObjects, voskSurveyComputationStateFlag* State) = 0;
  // A Store has to follow, or the computation still counts as it did before. Call it after the
  // results are in place, since it declares them current.
  virtual HRESULT SetComputed() = 0;  // takes effect with the next store
  virtual HRESULT IsOutOfDate(VARIANT_BOOL* IsOutOfDate) = 0;
};

// Called on the object's outermost face, if it answers.
struct ISurveyObjectEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7E09F6D1-BEC6-11D3-BBAD-204C4F4F5020}"_guid;
  virtual HRESULT OnInitNew() = 0;
  virtual HRESULT OnInitExisting() = 0;
  // Whatever was derived from the previous row, such as a cached shape or a looked-up name, has to
  // be dropped here. Otherwise the object shows the data of one row with the leftovers of another.
  virtual HRESULT OnRecycle() = 0;  // the object stands for another row now
};

// ---- shapes

struct IGraphicsObject : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2EC8657F-AEFE-11D3-BBA7-204C4F4F5020}"_guid;
  // Meant for reading: a shape may be shared with other users of the object, and a change to it
  // would show up there. Take get_GeometryCopy to alter or project a shape, then give it back with
  // putref_Geometry.
  virtual HRESULT get_Geometry(IHostGeometry** Geometry) = 0;
  virtual HRESULT putref_Geometry(IHostGeometry* Geometry) = 0;
  virtual HRESULT get_GeometryCopy(IHostGeometry** GeometryCopy) = 0;
  virtual HRESULT get_Extent(IHostEnvelope** Extent) = 0;
  virtual HRESULT Draw(int32_t DrawPhase, IHostDisplay* Display, IHostSymbol* Symbol,
                       VARIANT_BOOL SymbolInstalled, IHostGeometry* Geometry, int32_t DrawStyle) = 0;
  virtual HRESULT HitTest(IHostPoint* QueryPoint, double SearchRadius, double* HitDistance,
                          VARIANT_BOOL* Hit) = 0;
  // Makes the shape anew from the object's values.
  virtual HRESULT ManageGeometry(IHostEnvelope* InvalidArea) = 0;
};

struct IGraphicsObjectEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3E8CB881-3B1E-11D4-BA10-8EB0F2000000}"_guid;
  // The creation type decides what becomes of the answer. The new shape matters for CreateNew; the
  // other two types leave the old shape or make it empty. The shape has to be in the spatial
  // reference passed in, because it is the one for graphics and may differ from that of the
  // survey.
  virtual HRESULT CreateGeometry(IHostSpatialReference* GraphicsSpatialReference, IHostGeometry** NewGeometry,
                                 voskSurveyCreateGeometryType* CreationType) = 0;
};

// ---- relations of an object to its parts

struct IRelsEdit : IUnknown {
  using Base = IUnknown;
  // The view of the relations that includes pending changes. After AddRel, get_ModRels shows the
  // new part while ISurveyObject::get_Rels still doesn't; after the object's Store the two agree.
  // Code that edits relations and reads them back before storing has to read them here.
  static constexpr GUID iid = "{FF003024-67ED-4A15-9D8A-8562AAE7CCD6}"_guid;
  virtual HRESULT get_ModRels(voskSurveyObjectType Type, int32_t Role, IEnumRel** ModRels) = 0;
  virtual HRESULT get_ModRelsData(voskSurveyObjectType Type, int32_t Role, IEnumRelData** ModRelsData) = 0;
  virtual HRESULT get_ModRelObjects(voskSurveyObjectType Type, int32_t Role,
                                    IEnumSurveyObject** ModRelObjects) = 0;
  virtual HRESULT get_ModRelObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** ModRelObject) = 0;
  virtual HRESULT AddRel(ISurveyObject* Object, int32_t Role, VARIANT_BOOL Active) = 0;
  virtual HRESULT AddRels(IEnumRel* Rels) = 0;
  // A relation is identified by object ID, class ID and role together, since the same part can be
  // related in more than one role. If point 12 of class 3 is there with the roles 1000 and 2000,
  // naming 1000 leaves the other relation as it is. ModifyRelObject, ModifyRelActive and RemoveRel
  // choose their relation in the same way.
  virtual HRESULT ModifyRelRole(int32_t ObjectID, int32_t ClassID, int32_t Role, int32_t NewRole) = 0;
  virtual HRESULT ModifyRelObject(int32_t ObjectID, int32_t ClassID, int32_t Role,
                                  ISurveyObject* NewObject) = 0;
  virtual HRESULT ModifyRelActive(int32_t ObjectID, int32_t ClassID, int32_t Role,
                                  VARIANT_BOOL NewActive) = 0;
  // Works on a whole type, and with the role -1 on all its roles at once. To take out a single
  // part use RemoveRel.
  virtual HRESULT RemoveRels(voskSurveyObjectType Type, int32_t Role) = 0;
  virtual HRESULT RemoveRel(int32_t ObjectID, int32_t ClassID, int32_t Role) = 0;
  virtual HRESULT IsRelDirty(int32_t ObjectID, int32_t ClassID, int32_t Role, VARIANT_BOOL* IsDirty) = 0;
  virtual HRESULT RelsModified(voskSurveyObjectType Type, VARIANT_BOOL* Modified) = 0;
  virtual HRESULT ResetRels(voskSurveyObjectType Type) = 0;
};

// S_FALSE at the end.
struct IEnumRelData : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4B2D0D7E-B376-4DC6-9724-D6D375E76C10}"_guid;
  // There is no object here to test for null, so the loop ends by the result. It has to compare
  // with S_OK, because SUCCEEDED accepts the S_FALSE at the end, and a loop built on it would not
  // stop.
  virtual HRESULT NextRelData(int32_t* ObjectID, int32_t* ClassID, int32_t* Role, VARIANT_BOOL* Active) = 0;
  virtual HRESULT Reset() = 0;
};

struct IEnumRel : IEnumRelData {
  using Base = IEnumRelData;
  static constexpr GUID iid = "{B4B6AA4F-064F-4D0A-9652-4E7DB0AD52AC}"_guid;
  // At the end the object is null, the result may be S_OK.
  virtual HRESULT NextRel(ISurveyObject** Object, int32_t* Role, VARIANT_BOOL* Active) = 0;
  // Has the name and signature of the method in IEnumRelData, so in C++ it overrides that one and
  // adds no entry to the table of virtual functions. In IRelSet, AddRel therefore follows directly
  // after NextRel.
  virtual HRESULT Reset() = 0;
};

struct IRelSet : IEnumRel {
  using Base = IEnumRel;
  static constexpr GUID iid = "{C5C6B30E-27A0-43FD-9F07-6F1BB18F29FA}"_guid;
  // Being an IEnumRel itself, a filled set can go straight to IRelsEdit::AddRels and store many
  // relations in one call. The set and its enumeration are one object with one position, so don't
  // run two loops over it at the same time.
  virtual HRESULT AddRel(ISurveyObject* Object, int32_t Role, VARIANT_BOOL Active) = 0;
};

// ---- searches

// `Surveys` empty: of all surveys. `SubFields` are names with commas between, or "*".
struct ISurveyObjectFilter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E6CD72BF-A7F3-4E11-97EA-B5DB89213FA0}"_guid;
  virtual HRESULT put_Surveys(IEnumSurvey* Surveys) = 0;
  virtual HRESULT get_Surveys(IEnumSurvey** Surveys) = 0;
  virtual HRESULT put_WhereClause(BSTR WhereClause) = 0;
  virtual HRESULT get_WhereClause(BSTR* WhereClause) = 0;
  virtual HRESULT put_SubFields(BSTR SubFields) = 0;
  virtual HRESULT get_SubFields(BSTR* SubFields) = 0;
  // Of the shapes of recycled objects. Others may be shared, and their shape names its own reference.
  virtual HRESULT putref_OutputSpatialReference(IHostSpatialReference* OutputSpatialReference) = 0;
  virtual HRESULT get_OutputSpatialReference(IHostSpatialReference** OutputSpatialReference) = 0;
  // With objects of other surveys that computations of these use.
  virtual HRESULT put_IncludeReferenced(VARIANT_BOOL IncludeReferenced) = 0;
  virtual HRESULT get_IncludeReferenced(VARIANT_BOOL* IncludeReferenced) = 0;
  // Narrows the search from all surveys to those added: after the first call the filter covers one
  // survey, after the second two. A loop that adds the surveys of an empty selection therefore
  // leaves a filter that finds everything.
  virtual HRESULT AddSurvey(ISurvey* Survey) = 0;
  virtual HRESULT AddSubField(BSTR Name) = 0;
  virtual HRESULT Assign(ISurveyObjectFilter* Other) = 0;
};

// Being an ISurveyObjectFilter, it can be passed wherever one is expected, for example to
// ISurveyClass::Search. The area comes on top of the surveys and the condition. The geometry and
// the relation belong together: the same shape gives other objects for another
// HostSpatialRelation.
struct IGraphicsObjectFilter : ISurveyObjectFilter {
  using Base = ISurveyObjectFilter;
  static constexpr GUID iid = "{1DBBDA9A-0F39-4DBF-B33F-44B5EDC6F12E}"_guid;
  virtual HRESULT putref_Geometry(IHostGeometry* Geometry) = 0;
  virtual HRESULT get_Geometry(IHostGeometry** Geometry) = 0;
  virtual HRESULT put_SearchOrder(int32_t SearchOrder) = 0;
  virtual HRESULT get_SearchOrder(int32_t* SearchOrder) = 0;
  virtual HRESULT put_SpatialRel(int32_t SpatialRel) = 0;  // HostSpatialRelation
  virtual HRESULT get_SpatialRel(int32_t* SpatialRel) = 0;
};

struct ISurveyObjectJoinFilter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BB9BED34-DFE7-43C7-A6DD-DBAB463C8E63}"_guid;
  // Restricts the first object of each pair, while RelWhereClause restricts the relation between
  // the two and DestType the kind of the second. A condition on role or active flag belongs in the
  // latter clause, not in this filter.
  virtual HRESULT putref_OriginFilter(ISurveyObjectFilter* OriginFilter) = 0;
  virtual HRESULT get_OriginFilter(ISurveyObjectFilter** OriginFilter) = 0;
  virtual HRESULT put_DestType(voskSurveyObjectType DestType) = 0;
  virtual HRESULT get_DestType(voskSurveyObjectType* DestType) = 0;
  virtual HRESULT put_RelWhereClause(BSTR RelWhereClause) = 0;
  virtual HRESULT get_RelWhereClause(BSTR* RelWhereClause) = 0;
  virtual HRESULT put_JoinType(voskSurveyJoinType JoinType) = 0;
  virtual HRESULT get_JoinType(voskSurveyJoinType* JoinType) = 0;
};

// `Next` answers S_FALSE and null at the end.
struct IEnumSurveyObject : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{1B333872-AE40-11D3-BBA7-204C4F4F5020}"_guid;
  // With a recycling search the same object may come back filled with the next row. Copy the
  // values you need before the next call, or search without recycling if objects are to be
  // collected; otherwise the collected pointers would all show the last row.
  virtual HRESULT Next(ISurveyObject** Object) = 0;
  virtual HRESULT Reset() = 0;
};

struct IEnumSurveyObjectPair : IUnknown {
  using Base = IUnknown;
  // After a left join an origin object without a matching part still comes, with nothing in the
  // second place. Judge the end of the enumeration by the origin object, because a null
  // destination can occur in the middle.
  static constexpr GUID iid = "{2FC4F51A-C74D-47E9-A26E-660152274AE5}"_guid;
  // Role and Active may be null.
  virtual HRESULT NextPair(ISurveyObject** OriginObject, ISurveyObject** DestObject, int32_t* Role,
                           VARIANT_BOOL* Active) = 0;
  virtual HRESULT Reset() = 0;
};

struct IEnumSurveyClass : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D298F5F8-5604-487D-804F-0B2E8CB439AA}"_guid;
  virtual HRESULT Next(ISurveyClass** Class) = 0;
  virtual HRESULT Reset() = 0;
};

struct IEnumSurveyFolder : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{EBE8F2A6-08F7-44A0-B884-7946F59BF732}"_guid;
  virtual HRESULT Next(ISurveyFolder** Folder) = 0;
  virtual HRESULT Reset() = 0;
};

struct IEnumSurvey : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{1B33386C-AE40-11D3-BBA7-204C4F4F5020}"_guid;
  virtual HRESULT Next(ISurvey** Survey) = 0;
  virtual HRESULT Reset() = 0;
};

struct IEnumSurveyExtension : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{331E0D82-D651-461C-AFBA-BAC8916DBFE8}"_guid;
  virtual HRESULT Next(ISurveyExtension** Extension) = 0;
  virtual HRESULT Reset() = 0;
};

struct IEnumSurveyClassRel : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8F27A5FA-3641-451B-89EC-AB3AB6769A15}"_guid;
  virtual HRESULT NextRel(ISurveyClass** Class, IRoleDomain** RoleDomain) = 0;
  virtual HRESULT Reset() = 0;
};

// A set of object IDs that queries use: `QueryString` goes between the brackets of an IN clause.
struct IIDSet : IUnknown {
  using Base = IUnknown;
  // Suits the IDs of one class, since object IDs repeat across classes; that is why
  // ISurveyObjectSketch hands out a set for each class. Set the string for get_QueryString to null
  // beforehand, as the call may leave it alone, and look at get_Count first: SQL doesn't accept IN
  // with empty brackets.
  static constexpr GUID iid = "{D9C04C61-314E-11D4-BC20-204C4F4F5020}"_guid;
  virtual HRESULT put_CacheSize(int32_t CacheSize) = 0;
  virtual HRESULT get_CacheSize(int32_t* CacheSize) = 0;
  // Stays as it was when the set is empty.
  virtual HRESULT get_QueryString(int32_t MaxStringSize, BSTR* QueryString) = 0;
  virtual HRESULT get_IDs(IHostEnumIDs** IDs) = 0;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  // The way to notice duplicates: adding 5 twice succeeds both times as a call, but the second
  // answer is VARIANT_FALSE and the count goes up by one, not two.
  virtual HRESULT AddID(int32_t ID, VARIANT_BOOL* Success) = 0;  // Success may be null; false: it was there
  virtual HRESULT RemoveID(int32_t ID) = 0;
  virtual HRESULT AddOIDsByFilter(ISurveyClass* Class, ISurveyObjectFilter* Filter) = 0;
};

struct ISurveyObjectSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E75C3001-CDBA-11D4-BAA2-609773000000}"_guid;
  virtual HRESULT get_Objects(IEnumSurveyObject** Objects) = 0;
  virtual HRESULT get_ObjectsByType(voskSurveyObjectType Type, IEnumSurveyObject** ObjectsByType) = 0;
  virtual HRESULT get_ObjectsByClass(ISurveyClass* Class, IEnumSurveyObject** ObjectsByClass) = 0;
  virtual HRESULT AddObject(ISurveyObject* Object) = 0;
  virtual HRESULT RemoveObject(ISurveyObject* Object) = 0;
  virtual HRESULT Clear() = 0;
};

// Collects changed objects; `Update` gives all that depends on them new shapes.
struct ISurveyObjectSketch : ISurveyObjectSet {
  using Base = ISurveyObjectSet;
  // Collect first, update last: fill the sketch with the changed objects, then call Update once,
  // so that an object depending on several of them isn't shaped anew for each. The envelope passed
  // to Update serves to redraw that part of the map alone.
  static constexpr GUID iid = "{019E2861-8D9F-11D4-BA59-744074000000}"_guid;
  virtual HRESULT get_IDSet(ISurveyClass* Class, IIDSet** IDSet) = 0;
  virtual HRESULT Update(IHostEnvelope* InvalidArea) = 0;
};

// ---- the order of computations

struct IComputationDependency : IUnknown {
  using Base = IUnknown;
  // Call Sort first; get_Sequence, get_Cycles and get_DatumPoints read what it found. Check both
  // the result and Success. The variable behind Cancel must stay valid until Sort returns, since
  // another part of the program sets it during the run.
  static constexpr GUID iid = "{DE564DBE-DD5D-4706-9B83-170DAAE1F2ED}"_guid;
  virtual HRESULT get_Survey(ISurvey** Survey) = 0;
  // `Computation` is needed up- and downstream only. `Cancel` is watched while it runs.
  virtual HRESULT Sort(IComputation* Computation, voskSurveyComputationDependencySortType SortType,
                       VARIANT_BOOL Recycle, VARIANT_BOOL* Cancel, VARIANT_BOOL* Success) = 0;
  virtual HRESULT get_Sequence(IComputationSequence** Sequence) = 0;
  // Computations that need each other's points have no valid order: if A uses a point of B and B
  // one of A, neither can come first. Such rings are reported here, and someone has to break them
  // before the sequence can be relied on for the whole survey.
  virtual HRESULT get_Cycles(IEnumComputationCycle** Cycles) = 0;
  virtual HRESULT get_DatumPoints(IDorovaVovereData** DatumPoints) = 0;
};

struct IComputationSequence : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5B7582CB-1D73-4B5A-9B17-98C7D4C4387B}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT get_ComputationInfo(int32_t Index, IComputationInfo** ComputationInfo) = 0;
};

// Has the same members as IComputationSequence but a different iid and meaning: the last entry
// leads back to the first, so there is no natural start.
struct IComputationCycle : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6B84C310-53DE-463E-9FCD-FECA5FFF447A}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT get_ComputationInfo(int32_t Index, IComputationInfo** ComputationInfo) = 0;
};

struct IEnumComputationCycle : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6C61E368-C638-4C07-A8AA-EB95C35FA330}"_guid;
  virtual HRESULT Next(IComputationCycle** Cycle) = 0;
  virtual HRESULT Reset() = 0;
};

struct IComputationInfo : IUnknown {
  using Base = IUnknown;
  // Stands for a computation during the sort. The two IDs are available without creating the
  // object that get_Computation gives, which matters in a survey with thousands of them.
  static constexpr GUID iid = "{B8C0F33A-80BF-4C88-949D-667DA1CF7BDB}"_guid;
  virtual HRESULT get_Computation(IComputation** Computation) = 0;
  virtual HRESULT get_ComputationID(int32_t* ComputationID) = 0;
  virtual HRESULT get_ComputationClassID(int32_t* ComputationClassID) = 0;
  virtual HRESULT get_InPointsData(VARIANT_BOOL Dependent, IDorovaVovereData** InPointsData) = 0;
  virtual HRESULT get_OutPointsData(VARIANT_BOOL Dependent, IDorovaVovereData** OutPointsData) = 0;
  // Takes a value of the consecutive kind, not the flags that Compute returns. With MarkDependent
  // the change reaches the computations that build on this one: if A is out of date, results
  // computed from its points can't be current either.
  virtual HRESULT SetState(voskSurveyComputationInfoStateType State, VARIANT_BOOL MarkDependent) = 0;
  virtual HRESULT get_State(voskSurveyComputationInfoStateType* State) = 0;
};

// Points that go into computations or come out of them.
struct IDorovaVovereData : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7236552D-70C9-4BA6-BD60-56D651DDBF65}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  // Point may be null.
  virtual HRESULT Data(int32_t Index, int32_t* PointClassID, int32_t* PointObjectID,
                       ISurveyPoint** Point) = 0;
};

// ---- links between feature vertices and points

struct ILinkInfo : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3FAF829F-F81D-4577-8092-0760EE0E705A}"_guid;
  virtual HRESULT get_Feature(IHostFeature** Feature) = 0;
  virtual HRESULT get_VertexIndex(int32_t* VertexIndex) = 0;
  virtual HRESULT get_LinkLine(IHostPolyline** LinkLine) = 0;
  virtual HRESULT get_IsVisible(VARIANT_BOOL* IsVisible) = 0;
  virtual HRESULT get_VertexState(voskSurveyFeatureVertexState* VertexState) = 0;
};

struct IEnumLinkInfo : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6AFD0449-947E-11D4-91F5-00508B48AE82}"_guid;
  virtual HRESULT Next(ILinkInfo** Link) = 0;
  virtual HRESULT Reset() = 0;
};

struct IFeatureSurveyLinkCache : IUnknown {
  using Base = IUnknown;
  // Links are found from either end. A point is named by its unique ID alone, which holds for its
  // dataset; a feature ID needs its feature class beside it. Changes have to be reported through
  // the On and Update methods, because the cache would otherwise answer with links of points or
  // features that have moved or gone.
  static constexpr GUID iid = "{1934AA3A-2D8F-4E75-A83C-FBA1172B9C68}"_guid;
  virtual HRESULT get_LinkedSurveyDataset(IHostFeatureClass* Class, ISurveyDataset** LinkedSurveyDataset) = 0;
  virtual HRESULT InitCache() = 0;
  virtual HRESULT DisconnectCache() = 0;
  virtual HRESULT PrepareCache(IHostFeatureClass* Class, IHostSpatialFilter* Filter) = 0;
  virtual HRESULT RebuildCache(IHostEnvelope* Extent) = 0;  // Extent may be null
  virtual HRESULT GetLinksByFeature(IHostFeature* Feature, IEnumLinkInfo** Links) = 0;
  virtual HRESULT GetLinksBySurveyPoint(int32_t UniqueID, IEnumLinkInfo** Links) = 0;
  virtual HRESULT GetLinksByShape(IHostGeometry* Shape, IEnumLinkInfo** Links) = 0;
  virtual HRESULT OnSurveyPointDeleted(int32_t UniqueID) = 0;
  virtual HRESULT OnSurveyPointChanged(ISurveyObject* Point) = 0;
  // FeatureID -1: all.
  virtual HRESULT OnFeatureClassDeleted(IHostFeatureClass* Class, int32_t FeatureID,
                                        IHostInvalidArea* InvalidArea) = 0;
  virtual HRESULT get_IDSet(IIDSet** IDSet) = 0;
  virtual HRESULT UpdateLinkVisibility(int32_t UniqueID, VARIANT_BOOL Visible) = 0;
  virtual HRESULT UpdateLinkCache(IHostFeature* Feature, IHostInvalidArea* InvalidArea) = 0;
  virtual HRESULT UpdateCacheSpatialRef(IHostSpatialReference* SpatialReference) = 0;
  virtual HRESULT DeleteSurveyClassLinks(ISurvey* Survey) = 0;
  virtual HRESULT DeleteLink(int32_t UniqueID) = 0;
};

// ---- names: light objects that open what they name

struct ISurveyDatasetName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{1B33387B-AE40-11D3-BBA7-204C4F4F5020}"_guid;
  // Without deleted surveys this is the list for ordinary display. With them, ask each name for
  // get_IsDeleted before opening it, since UndeleteSurvey has to come first for such a survey.
  virtual HRESULT get_SurveyNames(VARIANT_BOOL GetDeletedSurveys, IHostEnumDatasetName** SurveyNames) = 0;
  virtual HRESULT get_SurveyClassNames(IHostEnumDatasetName** SurveyClassNames) = 0;
  virtual HRESULT get_SurveyFolderNames(IHostEnumDatasetName** SurveyFolderNames) = 0;
  virtual HRESULT CanRegisterAsVersioned(VARIANT_BOOL* Can) = 0;
  virtual HRESULT CanUnregisterAsVersioned(VARIANT_BOOL* Can) = 0;
};

struct ISurveyClassName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{1F4159D5-9670-427C-9458-F67305625D52}"_guid;
  virtual HRESULT putref_SurveyDatasetName(ISurveyDatasetName* SurveyDatasetName) = 0;
  virtual HRESULT get_SurveyDatasetName(ISurveyDatasetName** SurveyDatasetName) = 0;
  virtual HRESULT put_SurveyObjectType(voskSurveyObjectType SurveyObjectType) = 0;
  virtual HRESULT get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType) = 0;
};

// `Path`: the folders above with backslashes between.
struct ISurveyFolderName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{990FC2C8-5A55-4FAE-9CEC-41B3080E3D09}"_guid;
  virtual HRESULT putref_SurveyDatasetName(ISurveyDatasetName* SurveyDatasetName) = 0;
  virtual HRESULT get_SurveyDatasetName(ISurveyDatasetName** SurveyDatasetName) = 0;
  // Holds just the folders above, without the object's own name. For a folder North inside 2001
  // inside County the path is County\2001, with no backslash at either end.
  virtual HRESULT put_Path(BSTR Path) = 0;
  virtual HRESULT get_Path(BSTR* Path) = 0;
  virtual HRESULT get_SurveyNames(VARIANT_BOOL GetDeletedSurveys, IHostEnumDatasetName** SurveyNames) = 0;
  virtual HRESULT get_SurveyFolderNames(IHostEnumDatasetName** SurveyFolderNames) = 0;
  virtual HRESULT get_IsDeleted(VARIANT_BOOL* IsDeleted) = 0;
  virtual HRESULT put_IsDeleted(VARIANT_BOOL IsDeleted) = 0;
};

// Resembles ISurveyFolderName, but the two members for IsDeleted stand in the opposite order: here
// the setter comes first, there the getter. Callers reach members by position, so don't bring the
// two interfaces into line.
struct ISurveyName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3F73142E-35F8-4583-8FA9-91DB23B972E9}"_guid;
  virtual HRESULT putref_SurveyDatasetName(ISurveyDatasetName* SurveyDatasetName) = 0;
  virtual HRESULT get_SurveyDatasetName(ISurveyDatasetName** SurveyDatasetName) = 0;
  virtual HRESULT put_Path(BSTR Path) = 0;
  virtual HRESULT get_Path(BSTR* Path) = 0;
  virtual HRESULT put_IsDeleted(VARIANT_BOOL IsDeleted) = 0;
  virtual HRESULT get_IsDeleted(VARIANT_BOOL* IsDeleted) = 0;
};

// ---- the rules that hold for every dataset

struct IFieldstoreEnvironment : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5E1F8A9A-5E5F-4E0C-AA28-865CF2FAE915}"_guid;
  virtual HRESULT get_SurveyClassCategory(voskSurveyObjectType Type, BSTR* SurveyClassCategory) = 0;
  virtual HRESULT RelFieldDesc(voskSurveyRelFieldID Field, BSTR* Name, HostFieldType* Type) = 0;
  // The field is a plain int32_t because the enum it comes from depends on the object type: 3 is
  // the computation's object ID for a coordinate and the latest computed tag for a computation.
  // The type and the number have to be passed as a matching pair.
  virtual HRESULT SurveyClassFieldDesc(voskSurveyObjectType ObjectType, int32_t Field, BSTR* Name,
                                       HostFieldType* Type) = 0;
  virtual HRESULT SurveyFieldDesc(voskSurveySystemFieldID Field, BSTR* Name, HostFieldType* Type) = 0;
  virtual HRESULT SurveyFolderFieldDesc(voskSurveyFolderSystemFieldID Field, BSTR* Name,
                                        HostFieldType* Type) = 0;
};

struct IConnectivityEnvironment : IUnknown {
  using Base = IUnknown;
  // Rules between kinds of objects, regardless of the classes in a dataset. They have a direction
  // from the whole to its part, so from computation to point is a different question from point to
  // computation. Ask NativeConnectability before creating a role domain for two kinds.
  static constexpr GUID iid = "{F9B52846-9B79-11D4-BA61-E2C023000000}"_guid;
  // 0: can't be related.
  virtual HRESULT NativeConnectability(voskSurveyObjectType From, voskSurveyObjectType To,
                                       int32_t* Value) = 0;
  virtual HRESULT CreateNativeRoleDomain(voskSurveyObjectType From, voskSurveyObjectType To,
                                         IRoleDomain** RoleDomain) = 0;
  // Leaves the domain passed in as it is and delivers a checked copy. Use the copy from then on,
  // and look at Corrected to tell the user that some roles could not be kept as given.
  virtual HRESULT CreateCheckedRoleDomainClone(ISurveyClass* From, ISurveyClass* To, IRoleDomain* RoleDomain,
                                               IRoleDomain** Clone, VARIANT_BOOL* Corrected) = 0;
  virtual HRESULT IsValidNativeRole(int32_t Role, voskSurveyObjectType From, voskSurveyObjectType To,
                                    VARIANT_BOOL* IsValid) = 0;
};

// ---- events

// Of a survey class. Results are ignored.
struct ISurveyClassEvents : IUnknown {
  using Base = IUnknown;
  // A listener can't prevent a change by returning an error. Checks that must stop a store or a
  // deletion have to happen earlier.
  static constexpr GUID iid = "{680C5888-DA80-48C0-A9AF-DEA144035D4C}"_guid;
  virtual HRESULT OnCreate(ISurveyObject* Object) = 0;
  virtual HRESULT OnChange(ISurveyObject* Object) = 0;
  virtual HRESULT OnDelete(ISurveyObject* Object) = 0;
};

// Of the class that owns the relation.
struct IRelEvents : IUnknown {
  using Base = IUnknown;
  // Names both ends by numbers and not by objects, so a listener that keeps many relations in step
  // needn't have them created. The object is the whole and the part is named separately; each
  // needs its class ID as well.
  static constexpr GUID iid = "{AAC0F7D2-943B-4CAB-8D9C-3E77E826EAFD}"_guid;
  virtual HRESULT OnCreateRel(int32_t SurveyID, voskSurveyObjectType PartType, int32_t ObjectID,
                              int32_t ClassID, int32_t PartObjectID, int32_t PartClassID, int32_t Role,
                              VARIANT_BOOL Active) = 0;
  virtual HRESULT OnDeleteRel(int32_t SurveyID, voskSurveyObjectType PartType, int32_t ObjectID,
                              int32_t ClassID, int32_t PartObjectID, int32_t PartClassID, int32_t Role) = 0;
  // Carries the old identity and the new one, because object, class and role of the part make up
  // the key of a relation. Look up the entry with the old three numbers and file it under the new
  // ones. If just the active flag changed, the two sets are equal, so removing the old entry after
  // adding the new one would lose it.
  virtual HRESULT OnChangeRel(int32_t SurveyID, voskSurveyObjectType PartType, int32_t ObjectID,
                              int32_t ClassID, int32_t OldPartObjectID, int32_t OldPartClassID,
                              int32_t OldRole, int32_t NewPartObjectID, int32_t NewPartClassID,
                              int32_t NewRole, VARIANT_BOOL NewActive) = 0;
};

struct IComputationDependencyEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{87A6F55F-9BD2-4432-B8AB-E96E1FC2B935}"_guid;
  // Brackets a stretch of work together with OnTaskFinished, which gets a description too. A
  // display that shows a text here should take it down there.
  virtual HRESULT OnTaskStarted(BSTR TaskDescription) = 0;
  virtual HRESULT OnTaskFinished(BSTR TaskDescription) = 0;
};

// Survey objects are created by their class; these are the parts
// that package objects aggregate, and the rest.
inline constexpr GUID CLSID_SurveyDatasetExtension = "{E3865204-FC0E-11D3-BBE3-204C4F4F5020}"_guid;
inline constexpr GUID CLSID_FieldstoreEnvironment = "{F9B52847-9B79-11D4-BA61-E2C023000000}"_guid;
inline constexpr GUID CLSID_SurveyDatasetName = "{4DB92A49-AE2B-11D3-BBA7-204C4F4F5020}"_guid;
inline constexpr GUID CLSID_SurveyClassName = "{4DB92A4B-AE2B-11D3-BBA7-204C4F4F5020}"_guid;
inline constexpr GUID CLSID_SurveyFolderName = "{B1496116-155D-11D4-BC12-204C4F4F5020}"_guid;
inline constexpr GUID CLSID_SurveyName = "{4DB92A4D-AE2B-11D3-BBA7-204C4F4F5020}"_guid;
// To aggregate one of these parts, COM wants the outer object passed at creation and IUnknown
// requested. That inner IUnknown has to be kept by the outer object, as it is the one that
// controls the part's lifetime; the part's other interfaces count their references on the outer
// object.
inline constexpr GUID CLSID_SurveyPoint = "{66DFB0B1-C386-11D3-BBAF-204C4F4F5020}"_guid;
inline constexpr GUID CLSID_Coordinate = "{5EC282E1-C382-11D3-BBAF-204C4F4F5020}"_guid;
inline constexpr GUID CLSID_SimpleMeasurement = "{52E50C42-C7AB-11D3-BBB2-204C4F4F5020}"_guid;
inline constexpr GUID CLSID_CompositeMeasurement = "{52E50C44-C7AB-11D3-BBB2-204C4F4F5020}"_guid;
inline constexpr GUID CLSID_Computation = "{B2F29D26-CF90-11D3-BBB4-204C4F4F5020}"_guid;
inline constexpr GUID CLSID_FeatureEx = "{18EA3B21-C526-11D3-BBB0-204C4F4F5020}"_guid;
inline constexpr GUID CLSID_RowEx = "{DFBD2134-C510-11D3-BBB0-204C4F4F5020}"_guid;
// Filters are created directly by whoever searches, filled, and then passed to a survey class.
// This one has no area; take CLSID_GraphicsObjectFilter for a search by shape.
inline constexpr GUID CLSID_SurveyObjectFilter = "{BCF9D584-B91A-11D3-BBAC-204C4F4F5020}"_guid;
inline constexpr GUID CLSID_GraphicsObjectFilter = "{BCF9D586-B91A-11D3-BBAC-204C4F4F5020}"_guid;
inline constexpr GUID CLSID_SurveyObjectJoinFilter = "{898DA6B7-9E22-11D4-BA62-E41870000000}"_guid;
// An empty set of relations to fill with IRelSet::AddRel and pass to IRelsEdit::AddRels.
inline constexpr GUID CLSID_RelSet = "{C05BBD44-33C6-11D4-BA0A-146353000000}"_guid;
inline constexpr GUID CLSID_RoleDomainEdit = "{B6CD4787-93E1-11D4-BA5F-88EB0B000000}"_guid;
