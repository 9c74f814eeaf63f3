// Total-station measurements and computations.
#pragma once

#include "idl/fieldstore.h"
#include "idl/survey_engine.h"

// Selects the end of the measurement in get_Point and put_Point. The values start at 1, so a
// zeroed variable names neither end.
enum voskSurveyTacmoMeasurementRoleType : int32_t {
  voskSurveyTacmoMeasurementRoleOriginPoint = 1,
  voskSurveyTacmoMeasurementRoleDestinationPoint = 2,
};

// Height and position behave as bits: 1 for a fixed height, 2 for a fixed position, and 1 | 2 = 3
// for both. New is 4 and shares no bit with them, so usage & 1 is nonzero for FixedHeight and
// Fixed, and zero for FixedPos and New. A further value must not break this.
enum voskSurveyPointUsageType : int32_t {
  voskSurveyPointUsageUnknown = 0,
  voskSurveyPointUsageFixedHeight = 1,
  voskSurveyPointUsageFixedPos = 2,
  voskSurveyPointUsageFixed = 3,
  voskSurveyPointUsageNew = 4,
};

// Field numbers count from 0 within one class and mean nothing without it. Number 3 is the comment
// here, but the rod height of a measurement and the limits of a tacheometry.
enum voskSurveyTacmoSetupFieldID : int32_t {
  voskSurveyTacmoSetupName = 0,
  voskSurveyTacmoSetupInstrumentHeight = 1,
  voskSurveyTacmoSetupDate = 2,
  voskSurveyTacmoSetupComment = 3,
};

// The numbers 6 to 10 cover the values that ITacmoCorrectionValues gives access to, and 11 to 13
// those of ITacmoMeasurementOffset. A field added to one of these interfaces needs a number at the
// end, since renumbering would make existing callers address other fields.
enum voskSurveyTacmoMeasurementFieldID : int32_t {
  voskSurveyTacmoMeasurementHzAngle = 0,
  voskSurveyTacmoMeasurementVAngle = 1,
  voskSurveyTacmoMeasurementSlopeDistance = 2,
  voskSurveyTacmoMeasurementRodHeight = 3,
  voskSurveyTacmoMeasurementHzAngleType = 4,
  voskSurveyTacmoMeasurementVAngleType = 5,
  voskSurveyTacmoMeasurementInclinationCross = 6,
  voskSurveyTacmoMeasurementInclinationLength = 7,
  voskSurveyTacmoMeasurementReflectorConstant = 8,
  voskSurveyTacmoMeasurementCompensatorOn = 9,
  voskSurveyTacmoMeasurementAngleCorrectionOn = 10,
  voskSurveyTacmoMeasurementOffsetUp = 11,
  voskSurveyTacmoMeasurementOffsetRight = 12,
  voskSurveyTacmoMeasurementOffsetAlong = 13,
  voskSurveyTacmoMeasurementDate = 14,
  voskSurveyTacmoMeasurementComment = 15,
};

enum voskSurveyTacheometryFieldID : int32_t {
  voskSurveyTacheometryName = 0,
  voskSurveyTacheometryDate = 1,
  voskSurveyTacheometryComment = 2,
  voskSurveyTacheometryLimits = 3,
  voskSurveyTacheometryResults = 4,
};

// Shares 0 to 4 with tacheometry and free station, so code for these five fields can serve all
// three classes. Number 5 exists for resection alone.
enum voskSurveyResectionFieldID : int32_t {
  voskSurveyResectionName = 0,
  voskSurveyResectionDate = 1,
  voskSurveyResectionComment = 2,
  voskSurveyResectionLimits = 3,
  voskSurveyResectionResults = 4,
  voskSurveyResectionComputeHeight = 5,
};

enum voskSurveyFreeStationFieldID : int32_t {
  voskSurveyFreeStationName = 0,
  voskSurveyFreeStationDate = 1,
  voskSurveyFreeStationComment = 2,
  voskSurveyFreeStationLimits = 3,
  voskSurveyFreeStationResults = 4,
};

// From 3 on the numbers differ from those of the simpler computations: 3 is the method here and
// the limits there, while the limits of a traverse are 5 and its results 7. Code that handles
// several kinds has to pick the enumeration by class first.
enum voskSurveyTraverseFieldID : int32_t {
  voskSurveyTraverseName = 0,
  voskSurveyTraverseDate = 1,
  voskSurveyTraverseComment = 2,
  voskSurveyTraverseComputMethod = 3,
  voskSurveyTraverseComputeTach = 4,
  voskSurveyTraverseLimits = 5,
  voskSurveyTraverseSetups = 6,
  voskSurveyTraverseResults = 7,
};

// Has settings where the other computations have limits. Setups and results come one number
// earlier than in a traverse, 5 and 6 instead of 6 and 7.
enum voskSurveyAdjustmentFieldID : int32_t {
  voskSurveyAdjustmentName = 0,
  voskSurveyAdjustmentDate = 1,
  voskSurveyAdjustmentComment = 2,
  voskSurveyAdjustmentComputMethod = 3,
  voskSurveyAdjustmentSettings = 4,
  voskSurveyAdjustmentSetups = 5,
  voskSurveyAdjustmentResults = 6,
  voskSurveyAdjustmentCheckCriticalValue = 7,
};

enum voskSurveyTacmoSetupRoleType : int32_t {
  voskSurveyTacmoSetupRoleSetupPoint = 1,
  voskSurveyTacmoSetupRoleMeasurement = 2,
};

// Points start at 1000 and new points at 2000, apart from the small numbers of setups and
// measurements. Adding 1000 to a voskSurveyPointUsageType isn't a conversion: it works for
// FixedHeight (1 to 1001) and FixedPos (2 to 1002), but Fixed would give 1003, which isn't a role,
// instead of 1000. The -1 that get_SetupPointRole may answer isn't listed here.
enum voskSurveyComputationRoleType : int32_t {
  voskSurveyComputationRoleUnknown = 0,
  voskSurveyComputationRoleSetup = 1,
  voskSurveyComputationRoleOrientationMeas = 2,
  voskSurveyComputationRoleSideshotMeas = 3,
  voskSurveyComputationRoleNetworkMeas = 4,
  voskSurveyComputationRoleFixedPoint = 1000,
  voskSurveyComputationRoleFixedHeightPoint = 1001,
  voskSurveyComputationRoleFixedPosPoint = 1002,
  voskSurveyComputationRoleNewPoint = 2000,
};

using voskSurveyTacmoError = HRESULT;
// The top bit marks a failure, so FAILED catches these codes. The facility is 4, FACILITY_ITF,
// whose codes have a meaning only together with the interface that returned them: another
// component may use 0x80040300 for something else. The literals are unsigned because they exceed
// the positive range of HRESULT, hence MakeResult.
inline constexpr HRESULT E_Tacmo_PARTNOTREMOVABLE = MakeResult(0x80040300);  // in use by a computation
inline constexpr HRESULT E_Tacmo_PARTNOTCOMPLETE =
    MakeResult(0x80040301);  // for example a measurement without its destination point
inline constexpr HRESULT E_Tacmo_PARTNOTADDABLE =
    MakeResult(0x80040302);  // for example a measurement from another point than the setup's
inline constexpr HRESULT E_Tacmo_OBJECTINUSE = MakeResult(0x80040303);  // can't be deleted

struct ITacmoObjectName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F13F5E54-26A0-4EE2-BA8F-EC6C0EF7417D}"_guid;
  // A BSTR passed in stays the caller's, and one handed out by get_Name is freed by the caller
  // with SysFreeString. A null BSTR means the same as an empty string, so an implementation has to
  // accept both.
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT get_Name(BSTR* Name) = 0;
};

struct ITacmoObjectInfo : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{42DF7B90-F616-4B8E-8743-EAA8C18BA386}"_guid;
  // A VARIANT can be empty, which a plain date can't: a missing date stays distinct from the date
  // zero. Callers test the type before they use the value.
  virtual HRESULT put_Date(VARIANT Date) = 0;
  virtual HRESULT get_Date(VARIANT* Date) = 0;
  virtual HRESULT put_Comment(BSTR Comment) = 0;
  virtual HRESULT get_Comment(BSTR* Comment) = 0;
};

// What the instrument noted about its corrections.
struct ITacmoCorrectionValues : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{019D9468-A755-4F64-98B6-3689E977EC2C}"_guid;
  // The numeric values are VARIANTs, so a value that wasn't noted can be told from a correction of
  // 0. The two switches further down are VARIANT_BOOL and have no such third state.
  virtual HRESULT put_InclinationCross(VARIANT InclinationCross) = 0;
  virtual HRESULT get_InclinationCross(VARIANT* InclinationCross) = 0;
  virtual HRESULT put_InclinationLength(VARIANT InclinationLength) = 0;
  virtual HRESULT get_InclinationLength(VARIANT* InclinationLength) = 0;
  virtual HRESULT put_ReflectorConstant(VARIANT ReflectorConstant) = 0;
  virtual HRESULT get_ReflectorConstant(VARIANT* ReflectorConstant) = 0;
  // VARIANT_TRUE is -1, not 1. Tests compare with VARIANT_FALSE or check for nonzero, because a
  // comparison with 1 or with a C++ true fails for it.
  virtual HRESULT put_CompensatorOn(VARIANT_BOOL CompensatorOn) = 0;
  virtual HRESULT get_CompensatorOn(VARIANT_BOOL* CompensatorOn) = 0;
  virtual HRESULT put_AngleCorrectionOn(VARIANT_BOOL AngleCorrectionOn) = 0;
  virtual HRESULT get_AngleCorrectionOn(VARIANT_BOOL* AngleCorrectionOn) = 0;
  virtual HRESULT Assign(ITacmoCorrectionValues* Source) = 0;
};

// Where the target point lies, seen from the reflector.
struct ITacmoMeasurementOffset : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{74AE14C8-69B6-4AAE-9ED2-BCA916D14FBE}"_guid;
  // Up, right and along are separate VARIANTs, so each part can be present or missing without the
  // others. An empty one isn't the same as an offset of 0.
  virtual HRESULT put_OffsetUp(VARIANT OffsetUp) = 0;
  virtual HRESULT get_OffsetUp(VARIANT* OffsetUp) = 0;
  virtual HRESULT put_OffsetRight(VARIANT OffsetRight) = 0;
  virtual HRESULT get_OffsetRight(VARIANT* OffsetRight) = 0;
  virtual HRESULT put_OffsetAlong(VARIANT OffsetAlong) = 0;
  virtual HRESULT get_OffsetAlong(VARIANT* OffsetAlong) = 0;
  virtual HRESULT Assign(ITacmoMeasurementOffset* Source) = 0;
};

// A polar measurement from one point to another. Values are in the units of the class's fields; only `Assign`
// of the measurement's interfaces converts.
struct ITacmoMeasurement : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{72C113F5-CF09-11D3-939B-009027BE2299}"_guid;
  // A missing point shows as a failure and not as success with null. While a measurement is being
  // put together this is an ordinary state, so callers that inspect unfinished ones have to expect
  // it.
  virtual HRESULT get_Point(voskSurveyTacmoMeasurementRoleType Role,
                            ISurveyPoint** Point) = 0;  // none: E_FAIL
  virtual HRESULT put_Point(voskSurveyTacmoMeasurementRoleType Role, ISurveyPoint* Point) = 0;
};

// An instrument on its point, with all that was measured from there.
struct ITacmoSetup : ITacmoObjectName {
  using Base = ITacmoObjectName;
  // The interface extends ITacmoObjectName, so the name methods are called directly on a setup.
  // ITacmoObjectInfo isn't a base: date and comment need a QueryInterface.
  static constexpr GUID iid = "{72C113F3-CF09-11D3-939B-009027BE2299}"_guid;
  // Comes before AddMeasurement, which takes measurements that start at this point. A measurement
  // from elsewhere is what E_Tacmo_PARTNOTADDABLE stands for, one without a target
  // E_Tacmo_PARTNOTCOMPLETE.
  virtual HRESULT put_SetupPoint(ISurveyPoint* SetupPoint) = 0;
  virtual HRESULT get_SetupPoint(ISurveyPoint** SetupPoint) = 0;  // none: E_FAIL
  // Measurements start at the setup point and have a target. Removing one doesn't delete it.
  virtual HRESULT AddMeasurement(ISimpleMeasurement* Measurement) = 0;
  // The measurement stays stored and, once it belongs to no setup, is of the kind that
  // SearchOrphanMeasurements lists. E_Tacmo_PARTNOTREMOVABLE is the answer for parts that a
  // computation still uses.
  virtual HRESULT RemoveMeasurement(ISimpleMeasurement* Measurement) = 0;
  virtual HRESULT GetAllMeasurements(IEnumSurveyObject** Measurements) = 0;
  // Copying a whole setup takes more than this call, because its point and its measurements stay
  // behind. They are set with put_SetupPoint and AddMeasurement, in that order.
  virtual HRESULT Assign(ITacmoSetup* Source) = 0;  // name, comment and date
};

// Measurements that belong to no setup.
struct ITacmoMeasurementClass : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F8AE4716-754B-4B1C-B9FB-1EDFC976D247}"_guid;
  virtual HRESULT SearchOrphanMeasurements(ISurveyObjectFilter* Filter, IEnumSurveyObject** Measurements) = 0;
};

// The survey's default accuracies; the same object answers IStdDevInstrumentSetup and
// IStdDevPolarMeasurement.
struct ISurveyExtensionTacmoPkg : ISurveyExtension {
  using Base = ISurveyExtension;
  static constexpr GUID iid = "{5458026F-E25D-11D5-9250-00508B48AE82}"_guid;
};

// Measurements as a computation used them, with their results. The enumerations of this package end with
// E_FAIL.
struct IEnumMeasurementResult : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{EEB2BB35-D6EC-4B03-A979-AEAB381B1954}"_guid;
  // Needed before a second pass. Since the end is E_FAIL and not S_FALSE, a loop runs while the
  // calls succeed, and it can't tell the end from another failure with the same code.
  virtual HRESULT Reset() = 0;
  // Every argument may be null.
  virtual HRESULT NextMeasResult(IPolarMeasurement** Measurement, ISurveyObject** TargetPoint,
                                 ISurveyCoordinate** TargetCoordinate, int32_t* PointRole) = 0;
};

struct IEnumMeasurementData : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BA10FDC0-55E7-4622-A6CB-63859E674636}"_guid;
  // Takes the enumeration back to its start. In NextMeasData the pointers for the measurement and
  // its target have to be given; leaving them out is allowed in NextMeasResult.
  virtual HRESULT Reset() = 0;
  // IsActive may be null.
  virtual HRESULT NextMeasData(ISimpleMeasurement** Measurement, ISurveyPoint** TargetPoint,
                               VARIANT_BOOL* IsActive) = 0;
};

struct IEnumPointData : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F5DE11C3-C978-4591-BAAA-8921692ACA2E}"_guid;
  // Takes the enumeration back to its start. After a successful NextPointData the coordinate still
  // has to be tested for null, because a point may be used before it has one.
  virtual HRESULT Reset() = 0;
  // The coordinate may be missing; Usage and IsActive may be null.
  virtual HRESULT NextPointData(ISurveyPoint** Point, ICoordinate** Coordinate,
                                voskSurveyPointUsageType* Usage, VARIANT_BOOL* IsActive) = 0;
};

// The parts of a total-station computation: setups, what was measured from them, and how it uses the points.
// All parts are stored objects. Edits take effect with the computation's next store, but coordinates that
// they withdraw are deleted at once.
struct ITacmoComputation : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5405C680-A1C7-11D5-B989-00508B03EE51}"_guid;
  // The enumeration is handed out with a reference that the caller releases.
  virtual HRESULT get_Setups(IEnumSurveyObject** Setups) = 0;
  virtual HRESULT get_SetupPoints(IEnumSurveyObject** SetupPoints) = 0;  // one for each setup
  // Setups, measurements and points are all passed as ISurveyObject, so the compiler doesn't
  // notice a wrong kind of object or swapped arguments. AddMeasurement, for example, takes the
  // measurement first and the setup second.
  virtual HRESULT AddSetup(ISurveyObject* Setup) = 0;
  virtual HRESULT RemoveSetup(ISurveyObject* Setup) = 0;
  // The old setup comes first, the new one second. SetMeasurementTargetPoint below has its new
  // object first, so the order can't be carried over from one to the other.
  virtual HRESULT ExchangeSetup(ISurveyObject* OldSetup, ISurveyObject* NewSetup) = 0;
  virtual HRESULT AddMeasurement(ISurveyObject* Measurement, ISurveyObject* Setup) = 0;
  virtual HRESULT RemoveMeasurement(ISurveyObject* Measurement) = 0;
  virtual HRESULT GetMeasurementsDataBySetup(ISurveyObject* Setup, IEnumMeasurementData** Measurements) = 0;
  // Spares the caller a loop over GetAllMeasurements of the setup with an AddMeasurement for each
  // one.
  virtual HRESULT AddAllMeasurementsFromSetup(ISurveyObject* Setup) = 0;
  // Leaving out only the new points means that those with unknown usage (0) come along with the
  // fixed ones (1 to 3). Callers that want points with a fixed position test the usage for 2 or 3.
  virtual HRESULT get_AllFixedPoints(IEnumPointData** Points) = 0;  // all whose usage isn't new
  virtual HRESULT get_PointUsage(ISurveyObject* Point, voskSurveyPointUsageType* Usage) = 0;
  // Giving a point another usage can withdraw its computed coordinate, and that deletion doesn't
  // wait for the store. Discarding the computation's pending edits is therefore no substitute for
  // an undo of the whole operation.
  virtual HRESULT put_PointUsage(ISurveyObject* Point, voskSurveyPointUsageType Usage) = 0;
  // Tells whether the point may be given one of the fixed usages, so it is asked before
  // put_PointUsage. It doesn't tell which usage the point has now.
  virtual HRESULT get_PointUsability(ISurveyObject* Point, VARIANT_BOOL* CanBeFixed) = 0;
  virtual HRESULT get_PointActive(ISurveyObject* Point, VARIANT_BOOL* IsActive) = 0;
  // Separate from the usage: an inactive point keeps its place and its usage in the computation,
  // and can be made active again without setting them anew. put_MeasurementActive does the same
  // for a measurement.
  virtual HRESULT put_PointActive(ISurveyObject* Point, VARIANT_BOOL IsActive) = 0;
  virtual HRESULT get_MeasurementActive(ISurveyObject* Measurement, VARIANT_BOOL* IsActive) = 0;
  virtual HRESULT put_MeasurementActive(ISurveyObject* Measurement, VARIANT_BOOL IsActive) = 0;
  // After the measurement itself got the new target.
  virtual HRESULT SetMeasurementTargetPoint(ISurveyObject* NewPoint, ISurveyObject* Measurement) = 0;
  // Called when setups or measurements were changed other than through this interface, since the
  // computation otherwise goes on with the parts it has read before.
  virtual HRESULT RefreshData() = 0;  // reads the parts again
};

struct ITacmoComputationStrategyInit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5405C681-A1C7-11D5-B989-00508B03EE51}"_guid;
  // A counted pointer from the strategy to the computation that owns it would form a cycle, and
  // neither would be freed. The uncounted one is valid only while the computation lives, so the
  // strategy must not use it after that, nor release it.
  virtual HRESULT SetContext(IRelsEdit* Context) = 0;  // not counted: the computation's own
  // The usage for setup points for which none is given. It belongs to the preparation of the
  // strategy, together with SetContext.
  virtual HRESULT put_DefaultSetupPointUsage(voskSurveyPointUsageType Usage) = 0;
};

// Fired by `IComputation::Compute` of the total-station computations.
struct ITacmoComputationEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BC209D0D-47C2-42BA-A4F3-3BA44CF9DCF0}"_guid;
  virtual HRESULT OnBeforeCompute() = 0;
  // State arrives as a plain int32_t, so the compiler doesn't check it against the enumeration.
  // Listeners learn from it how the compute ended; the call by itself doesn't mean success.
  virtual HRESULT OnAfterCompute(int32_t State) = 0;  // voskSurveyComputationStateFlag
};

struct ITacmoComputationSettings : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{701D6DDB-CAFC-4865-9A8D-EE264AB46BED}"_guid;
  // Turns the limits off without clearing them, so the values in ITacmoComputationLimits are still
  // there when it is set back to false.
  virtual HRESULT put_IgnoreLimits(VARIANT_BOOL IgnoreLimits) = 0;
  virtual HRESULT get_IgnoreLimits(VARIANT_BOOL* IgnoreLimits) = 0;
  virtual HRESULT put_ComputePositionOnly(VARIANT_BOOL ComputePositionOnly) = 0;
  virtual HRESULT get_ComputePositionOnly(VARIANT_BOOL* ComputePositionOnly) = 0;
};

// In metres and radians; empty: no limit.
struct ITacmoComputationLimits : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7A5F23DC-35FF-4201-8487-8062465A250A}"_guid;
  // Empty and 0 are opposites here: empty switches the check off, while 0 is the strictest limit.
  // Values shown in other units are converted first: 0.001 gon is 0.001 * pi / 200, about
  // 0.0000157 radians.
  virtual HRESULT get_StdDevOrientatn(VARIANT* StdDevOrientatn) = 0;
  virtual HRESULT put_StdDevOrientatn(VARIANT StdDevOrientatn) = 0;
  virtual HRESULT get_StdDevPosition(VARIANT* StdDevPosition) = 0;
  virtual HRESULT put_StdDevPosition(VARIANT StdDevPosition) = 0;
  virtual HRESULT get_StdDevElevation(VARIANT* StdDevElevation) = 0;
  virtual HRESULT put_StdDevElevation(VARIANT StdDevElevation) = 0;
  virtual HRESULT get_LatitudeMisc(VARIANT* LatitudeMisc) = 0;
  virtual HRESULT put_LatitudeMisc(VARIANT LatitudeMisc) = 0;
  virtual HRESULT get_DepartureMisc(VARIANT* DepartureMisc) = 0;
  virtual HRESULT put_DepartureMisc(VARIANT DepartureMisc) = 0;
  virtual HRESULT get_AngleMisc(VARIANT* AngleMisc) = 0;
  virtual HRESULT put_AngleMisc(VARIANT AngleMisc) = 0;
};

// In radians.
struct ITacmoOrientation : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B8A583D0-8506-4733-A2FE-2D81DDB1D7CE}"_guid;
  // There is no setter, because the orientation is a result. The VARIANT may be empty, so its type
  // is tested before the number is used.
  virtual HRESULT get_Orientation(VARIANT* Orientation) = 0;
  virtual HRESULT get_StdDevOrientation(VARIANT* StdDevOrientation) = 0;
};

// The results of the last compute. Stored ones are read on demand.
struct ITacmoComputationResults : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2C141543-5594-4813-BFB2-1C341A3C7F36}"_guid;
  // Role is a voskSurveyMeasurementRoleType.
  virtual HRESULT get_MeasurementResults(ICompositeMeasurement* Setup, int32_t Role,
                                         IEnumMeasurementResult** Results) = 0;
  // A voskSurveyComputationRoleType; -1: unknown.
  virtual HRESULT get_SetupPointRole(ISurveyPoint* SetupPoint, int32_t* Role) = 0;
  // Takes the point and not the setup, unlike get_MeasurementResults, which wants the setup
  // itself. The coordinate is handed out with a reference for the caller to release.
  virtual HRESULT get_SetupPointCoordinate(ISurveyPoint* SetupPoint, ISurveyCoordinate** Coordinate) = 0;
};

// Stations in the order of a traverse or an adjustment.
struct IMultiSetupContainer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C0FD008D-41DF-4466-B7D7-82E6447E983E}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  // An entry may have been inserted without a setup, so Setup can come back null even on success.
  // The point is the part that identifies the station.
  virtual HRESULT get_SetupData(int32_t Index, ISurveyPoint** SetupPoint, ICompositeMeasurement** Setup) = 0;
  // Another index than that of an entry appends. Setup may be null.
  virtual HRESULT Insert(int32_t Index, ISurveyPoint* SetupPoint, ICompositeMeasurement* Setup) = 0;
  virtual HRESULT Remove(int32_t Index) = 0;
  // Empties the container alone. The computation's setups are removed with
  // ITacmoComputation::RemoveSetup, and its sequence is replaced with put_SetupSequence.
  virtual HRESULT RemoveAll() = 0;
};

// Every change of setups needs a new sequence in the same operation.
struct IMultiSetupTacmoComputation : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{52FFEBA2-8F35-45FB-AD17-592EE2538044}"_guid;
  virtual HRESULT get_SetupSequence(IMultiSetupContainer** SetupSequence) = 0;
  // Belongs after AddSetup, RemoveSetup or ExchangeSetup and before the store, in one edit
  // operation. Otherwise the stored order would name a setup that is gone or lack one that was
  // added.
  virtual HRESULT put_SetupSequence(IMultiSetupContainer* SetupSequence) = 0;
};

// In metres and radians.
struct ITraverseResults : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{394B21D5-6652-492F-8A49-A8FEEF2EB74A}"_guid;
  // These are results and have no setters. Each is a VARIANT of its own, so callers test every
  // value they show and don't infer from one that the others are there.
  virtual HRESULT get_AbsoluteSumEasting(VARIANT* AbsoluteSumEasting) = 0;
  virtual HRESULT get_AbsoluteSumNorthing(VARIANT* AbsoluteSumNorthing) = 0;
  virtual HRESULT get_TotalSideLength(VARIANT* TotalSideLength) = 0;
  virtual HRESULT get_MisclosureEast(VARIANT* MisclosureEast) = 0;
  virtual HRESULT get_MisclosureNorth(VARIANT* MisclosureNorth) = 0;
  virtual HRESULT get_MisclosureHeight(VARIANT* MisclosureHeight) = 0;
  virtual HRESULT get_MisclosureDistance(VARIANT* MisclosureDistance) = 0;
  virtual HRESULT get_MisclosureDirection(VARIANT* MisclosureDirection) = 0;
  virtual HRESULT get_MisclosureAlong(VARIANT* MisclosureAlong) = 0;
  virtual HRESULT get_MisclosureTransverse(VARIANT* MisclosureTransverse) = 0;
  virtual HRESULT get_MisclosureRatio(VARIANT* MisclosureRatio) = 0;
  virtual HRESULT get_AdjustedArea(VARIANT* AdjustedArea) = 0;
  // A traverse has an orientation for each of its setups, so the setup has to be named here.
  // ITacmoOrientation has no such argument and gives a single value.
  virtual HRESULT get_Orientation(ICompositeMeasurement* Setup, VARIANT* Orientation) = 0;
  virtual HRESULT get_StdDevOrientation(ICompositeMeasurement* Setup, VARIANT* StdDevOrientation) = 0;
};

// Accuracies in metres, radians and ppm; SignifAlpha and QualityBeta in per cent.
struct IAdjustmentSettings : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{CD45E7C9-7AA5-43B9-ABBE-DE621E7B6C60}"_guid;
  // Angles are in radians whatever unit the user sees: 0.0003 gon is 0.0003 * pi / 200, about
  // 0.0000047.
  virtual HRESULT get_StdDevHzAngle(VARIANT* StdDevHzAngle) = 0;
  virtual HRESULT put_StdDevHzAngle(VARIANT StdDevHzAngle) = 0;
  virtual HRESULT get_StdDevVAngle(VARIANT* StdDevVAngle) = 0;
  virtual HRESULT put_StdDevVAngle(VARIANT StdDevVAngle) = 0;
  virtual HRESULT get_StdDevDistance(VARIANT* StdDevDistance) = 0;
  virtual HRESULT put_StdDevDistance(VARIANT StdDevDistance) = 0;
  // The part that grows with the length, given in millionths: 2 stands for 2 ppm, which is 0.001 m
  // over 500 m. StdDevDistance is the part in metres that doesn't depend on the length.
  virtual HRESULT get_StdDevDistancePpm(VARIANT* StdDevDistancePpm) = 0;
  virtual HRESULT put_StdDevDistancePpm(VARIANT StdDevDistancePpm) = 0;
  virtual HRESULT get_StdDevSetupCenteringError(VARIANT* StdDevSetupCenteringError) = 0;
  virtual HRESULT put_StdDevSetupCenteringError(VARIANT StdDevSetupCenteringError) = 0;
  virtual HRESULT get_StdDevTargetCenteringError(VARIANT* StdDevTargetCenteringError) = 0;
  virtual HRESULT put_StdDevTargetCenteringError(VARIANT StdDevTargetCenteringError) = 0;
  virtual HRESULT get_StdDevInstrHeight(VARIANT* StdDevInstrHeight) = 0;
  virtual HRESULT put_StdDevInstrHeight(VARIANT StdDevInstrHeight) = 0;
  virtual HRESULT get_StdDevRodHeight(VARIANT* StdDevRodHeight) = 0;
  virtual HRESULT put_StdDevRodHeight(VARIANT StdDevRodHeight) = 0;
  // In per cent, so five per cent is passed as 5 and not as 0.05. The same holds for QualityBeta.
  virtual HRESULT get_SignifAlpha(VARIANT* SignifAlpha) = 0;
  virtual HRESULT put_SignifAlpha(VARIANT SignifAlpha) = 0;
  virtual HRESULT get_QualityBeta(VARIANT* QualityBeta) = 0;
  virtual HRESULT put_QualityBeta(VARIANT QualityBeta) = 0;
};

struct IAdjustmentStatisticsResults : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{744B2360-8262-4C8B-AB30-93B8FB4B1525}"_guid;
  virtual HRESULT get_ModelTestValue(VARIANT* ModelTestValue) = 0;
  // The critical value depends on the test, so the same results give one value for each method
  // asked for. AdjustmentMethod is a plain int32_t, and the compiler accepts numbers that name no
  // test.
  virtual HRESULT get_CriticalValue(int32_t AdjustmentMethod,
                                    VARIANT* CriticalValue) = 0;  // a voskSurveyAdjustmentTestMethod
  virtual HRESULT get_Redundancy(VARIANT* Redundancy) = 0;
  virtual HRESULT get_Alpha1D(VARIANT* Alpha1D) = 0;
  virtual HRESULT get_Alpha2D(VARIANT* Alpha2D) = 0;
  virtual HRESULT get_Alpha3D(VARIANT* Alpha3D) = 0;
  // Only after a compute by this very object; they aren't stored.
  virtual HRESULT get_NumRejectedCoordinates(int32_t* Count) = 0;
  // Index selects among the number given by get_NumRejectedCoordinates. After the adjustment has
  // been loaded again these lists are gone, so they are read from the object that computed, before
  // it is released.
  virtual HRESULT get_RejectedCoordinate(int32_t Index, IRejectedCoordinate** RejectedCoordinate) = 0;
  virtual HRESULT get_NumRejectedMeasurements(int32_t* Count) = 0;
  // Handed out as IUnknown, unlike a rejected coordinate, so the caller asks with QueryInterface
  // for the interface it needs and releases both pointers.
  virtual HRESULT get_RejectedMeasurement(int32_t Index, IUnknown** RejectedMeasurement) = 0;
};

// The ids come in pairs, one for the class in the survey and one for its objects. They aren't
// interchangeable, and the order of the numbers tells nothing: the setup pair has unrelated first
// groups, 41F43948 and 72C113F4.
inline constexpr GUID CLSID_TacmoSetupClass = "{41F43948-CF1A-11D3-939B-009027BE2299}"_guid;
inline constexpr GUID CLSID_TacmoSetup = "{72C113F4-CF09-11D3-939B-009027BE2299}"_guid;
inline constexpr GUID CLSID_TacmoMeasurementClass = "{41F4394A-CF1A-11D3-939B-009027BE2299}"_guid;
inline constexpr GUID CLSID_TacmoMeasurement = "{72C113F6-CF09-11D3-939B-009027BE2299}"_guid;
inline constexpr GUID CLSID_TacheometryClass = "{64F40BF9-2FA3-11D4-93FC-009027BE2299}"_guid;
inline constexpr GUID CLSID_Tacheometry = "{64F40BF7-2FA3-11D4-93FC-009027BE2299}"_guid;
inline constexpr GUID CLSID_ResectionClass = "{ACE75A7A-C43E-45FD-BFDB-3D4C7DBB2027}"_guid;
inline constexpr GUID CLSID_Resection = "{01712359-3AC1-42CD-AA94-87A06836F1CB}"_guid;
inline constexpr GUID CLSID_FreeStationClass = "{232BCA76-CAD6-464A-91FB-51BE52D5A497}"_guid;
inline constexpr GUID CLSID_FreeStation = "{C4E0B994-0753-4D96-AC77-012EEF02178A}"_guid;
inline constexpr GUID CLSID_TraverseClass = "{707FF2F7-8892-486B-8147-C45D48637095}"_guid;
inline constexpr GUID CLSID_Traverse = "{D12625A0-74C1-4DE9-B3C3-7AE53604A803}"_guid;
inline constexpr GUID CLSID_AdjustmentClass = "{5DC7F55A-0508-47A7-9CA8-D7E9B4C886F2}"_guid;
inline constexpr GUID CLSID_Adjustment = "{8B10C0A6-55FC-4217-BB66-04DDCF2DE3EF}"_guid;
inline constexpr GUID CLSID_TacmoModel = "{F60860F3-5C43-11D4-BA2E-AC5866000000}"_guid;
inline constexpr GUID CLSID_MultiSetupContainer = "{6B59A6D3-4562-4C25-B5BD-34C960FD0AB0}"_guid;
// There are three strategies for five kinds of computation. Traverse and adjustment, the ones that
// keep a sequence of setups, have a class of their own below.
inline constexpr GUID CLSID_SingleSetupTacmoComputationStrategy =
    "{E3DBB239-A1C6-11D5-B989-00508B03EE51}"_guid;
inline constexpr GUID CLSID_TraverseTacmoComputationStrategy = "{E3DBB237-A1C6-11D5-B989-00508B03EE51}"_guid;
inline constexpr GUID CLSID_AdjustmentTacmoComputationStrategy =
    "{B413220D-A349-4822-8F78-C321FF73BB44}"_guid;
inline constexpr GUID CLSID_SurveyExtensionTacmoPkg = "{54580270-E25D-11D5-9250-00508B48AE82}"_guid;
inline constexpr GUID CLSID_SurveyExtensionTacmoPkgPP = "{54580271-E25D-11D5-9250-00508B48AE82}"_guid;

// Classes of this category add survey class definitions to the total-station model.
inline constexpr GUID CATID_TacmoPackageSurveyObjects = "{CA711F12-F48A-11D4-BAC0-106938000000}"_guid;
