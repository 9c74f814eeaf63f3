// The survey engine: measurements, setups, coordinates with their accuracy, and the methods that compute
// them. Lengths are metres, angles radians unless a unit interface of the object says otherwise.
#pragma once

#include "idl/host_geometry.h"

// Defines the contract through which callers hand survey data to computations and read results
// back. Measurements with their target coordinates go into a measurement container, which joins
// the instrument setup and its coordinate in a point setup; the setups reach a computation method
// through a setup container. `Compute` then writes into those same coordinate objects, so they are
// both input and output. Accuracy, units, residuals and test values have interfaces of their own,
// beside the basic ones. Method order, signatures and ids form the binary contract, and changing
// one breaks callers that are already built.
struct IEnumMeasurement;
struct IGridMeasurement;
struct IInstrumentSetup;
struct IMeasurementContainer;
struct IPointSetupContainer;
struct IPolarMeasurement;
struct IRejectedCoordinate;
struct ISurveyCoordinate;
struct IUnitbase;

// The values aren't consecutive, so they can't serve as array indexes or loop bounds. They are the
// keys under which ICorrectionContainer stores and finds a correction.
enum voskSurveyCorrectionType : int32_t {
  voskSurveyCorrectionUnknown = 0,
  voskSurveyCorrectionMeteo = 10,
  voskSurveyCorrectionSeaLevel = 20,
  voskSurveyCorrectionProjection = 30,
  voskSurveyCorrectionCustom = 1000,
};

enum voskSurveyHzAngleType : int32_t {
  voskSurveyHzAngleUnknown = 0,
  voskSurveyHzAngleClockwise = 1,
  voskSurveyHzAngleCounterClockwise = 2,
};

// Names the direction from which a vertical angle is counted. In the usual convention a sight 10
// degrees above the horizontal is 80 degrees from the zenith, 100 from the nadir and 10 from the
// horizon. An angle therefore has to travel with its type.
enum voskSurveyVAngleType : int32_t {
  voskSurveyVAngleUnknown = 0,
  voskSurveyVAngleNadir = 1,
  voskSurveyVAngleZenith = 2,
  voskSurveyVAngleHorizon = 3,
};

// The values combine like bits: orientation is 1, sideshots is 2, and both together are 3. With
// sideshots only, no orientation gets computed, so it has to come from
// ITacheometryMethod::put_Orientation.
enum voskSurveyTacheometryComputationMethod : int32_t {
  voskSurveyTacheometryMethodUnknown = 0,
  voskSurveyComputeOrientationOnly = 1,
  voskSurveyComputeSideshotsOnly = 2,
  voskSurveyComputeOrientationAndSideshots = 3,
};

enum voskSurveyTraverseComputationMethod : int32_t {
  voskSurveyTraverseMethodUnknown = 0,
  voskSurveyTraverseMisclosureOnly = 1,
  voskSurveyTraverseNoAdjustment = 2,
  // The Crandall rule leaves the directions as they are after the angles are balanced, and puts
  // the whole correction into the side lengths by least squares.
  voskSurveyTraverseCrandallAdjustment = 3,
  // The compass rule shares out the misclosure in proportion to side length. With 0.06 m over a
  // traverse of 300 m, a side of 100 m takes 0.02 m, with the opposite sign.
  voskSurveyTraverseCompassAdjustement = 4,
  // The transit rule shares out each component by the size of the same component of a side, so its
  // divisors are sums of absolute differences. A side that runs due north takes no easting
  // correction.
  voskSurveyTraverseTransitAdjustement = 5,
  voskSurveyTraverseLeastSquaresAdjustement = 6,
};

enum voskSurveyAdjustmentComputationMethod : int32_t {
  voskSurveyAdjCompMethodUnknown = 0,
  // In a free network no point is held, so the measurements fix the shape while position and
  // rotation come from an added condition on the points.
  voskSurveyAdjCompFreeNetwork = 1,
  // The known points keep their coordinates exactly, and errors in them are pushed into the
  // residuals of the measurements.
  voskSurveyAdjCompAbsolutlyConstraint = 2,
  // The known points take part as observations weighted by their own accuracy, so they may move a
  // little. Their standard deviations or cofactors matter here, unlike with the absolute
  // constraint.
  voskSurveyAdjCompWeightedConstraint = 3,
};

// Selects whose critical value IAdjustmentStatistics::get_CriticalValue returns. The model test
// judges the adjustment as a whole, the W test a single observation, and the T tests a point in
// two or three dimensions, so a test value must be compared with the limit of its own test.
enum voskSurveyAdjustmentTestMethod : int32_t {
  voskSurveyAdjustmentTestUnknown = 0,
  voskSurveyAdjustmentModelTest = 1,
  voskSurveyAdjustmentTTest2D = 2,
  voskSurveyAdjustmentTTest3D = 3,
  voskSurveyAdjustmentWTest = 4,
};

// Zero is a real kind here, not an unknown one as in most enums of this header. A zero-initialised
// variable therefore asks for the coordinates without any sign that it was never set.
enum voskSurveyAdjustmentUnknownType : int32_t {
  voskSurveyAdjUnknownCoordinates = 0,
  voskSurveyAdjUnknownOrientations = 1,
};

// Zero is a real kind here too: horizontal angles. The total number of observations takes one call
// of get_NumObservations for each of the three kinds.
enum voskSurveyAdjustmentObservationType : int32_t {
  voskSurveyAdjObsHzAngle = 0,
  voskSurveyAdjObsVAngle = 1,
  voskSurveyAdjObsDistance = 2,
};

// Roles travel as plain int32_t, and the same number differs in meaning between the role enums: 1
// is a fixed point here, a start point in a traverse, a known point for provisional coordinates
// and an orientation for a measurement. The compiler doesn't notice a mix-up.
enum voskSurveyAdjustmentRoleType : int32_t {
  voskSurveyAdjustmentRoleUnknown = 0,
  voskSurveyAdjustmentRolePointFixed = 1,
  // Only the height is held and the plane position is solved for; the next value is the reverse,
  // with the position held and the height solved for.
  voskSurveyAdjustmentRolePointHeightFixed = 2,
  voskSurveyAdjustmentRolePointPosFixed = 3,
  voskSurveyAdjustmentRolePointNew = 4,
};

enum voskSurveyMeasurementRoleType : int32_t {
  voskSurveyMeasurementRoleUnknown = 0,
  voskSurveyMeasurementRoleOrientation = 1,
  voskSurveyMeasurementRoleSideshot = 2,  // without a distance or an angle: left out, and has no residuals
  voskSurveyMeasurementRoleNetwork = 3,
};

// The start and end points supply the known coordinates between which the misclosure arises; the
// new points between them receive the corrections.
enum voskSurveyTraversePointRoleType : int32_t {
  voskSurveyTraverseRoleUnknown = 0,
  voskSurveyTraverseRoleStartPoint = 1,
  voskSurveyTraverseRoleNewPoint = 2,
  voskSurveyTraverseRoleEndPoint = 3,
};

// Zero means a point whose coordinates are to be found, not a role that was left unset. A caller
// can't use it to detect a forgotten role, as it could with the other role enums.
enum voskSurveyProvisionalCoordinatesRoleType : int32_t {
  voskSurveyProvisionalCoordinatesRoleUnknownPoint = 0,
  voskSurveyProvisionalCoordinatesRoleKnownPoint = 1,
};

using voskSurveyComputationError = HRESULT;
// The high bit is set, so both codes count as failures for the usual HRESULT tests. Their facility
// is FACILITY_ITF, where the meaning of a code depends on the interface that returned it, so the
// same number from another component may mean something else.
inline constexpr HRESULT E_SCOMP_INCOMPLETE = MakeResult(0x80040400);
// This is a failure code as well. A caller that wants to show the rejected coordinates and
// measurements of IAdjustmentStatistics has to test for it before its general exit on failure.
inline constexpr HRESULT E_SCOMP_OUTLIERSDETECTED = MakeResult(0x80040401);

// Describes a correction but doesn't compute it; the amounts come from IObservationCorrection and
// the settings from interfaces such as ISeaLevelCorrection. Those derive from IUnknown and not
// from this one, so moving between them takes QueryInterface and not a cast.
struct ICorrection : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0A6B1961-E909-11D3-93A6-009027BE2299}"_guid;
  // By the COM rules the caller owns a returned BSTR and frees it. This goes for the names and
  // descriptions of the other interfaces too.
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Description(BSTR* Description) = 0;
  virtual HRESULT get_Type(voskSurveyCorrectionType* Type) = 0;
};

struct ICorrectionContainer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5F6F5FC5-F435-11D3-93AE-009027BE2299}"_guid;
  // The type is passed beside the object, although the object also reports one through
  // ICorrection::get_Type. The container is asked by this argument, so keep the two in agreement.
  virtual HRESULT put_Correction(voskSurveyCorrectionType Type, ICorrection* Correction) = 0;
  virtual HRESULT get_Correction(voskSurveyCorrectionType Type, ICorrection** Correction) = 0;
  // The container has no separate enumerator, so the position belongs to the container itself and
  // all its users share it. A nested loop, or a call to a function that also walks it, disturbs
  // the outer walk. Call Reset before starting.
  virtual HRESULT Next(ICorrection** Correction) = 0;
  virtual HRESULT Reset() = 0;
};

// What to add to an observation between two coordinates.
struct IObservationCorrection : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F30CCFD1-E909-11D3-93A6-009027BE2299}"_guid;
  virtual HRESULT put_Date(VARIANT Date) = 0;
  virtual HRESULT get_Date(VARIANT* Date) = 0;
  // The correction depends on both ends of the sight, so put From and To before reading an amount.
  // They also give the direction: swapping them describes the sight back and not the same
  // observation.
  virtual HRESULT put_From(ISurveyCoordinate* From) = 0;
  virtual HRESULT get_From(ISurveyCoordinate** Coordinate) = 0;
  virtual HRESULT put_To(ISurveyCoordinate* To) = 0;
  virtual HRESULT get_To(ISurveyCoordinate** Coordinate) = 0;
  // The four amounts are plain doubles, so unlike the VARIANT values elsewhere they can't express
  // a missing value. Only the HRESULT tells whether the number may be used.
  virtual HRESULT get_SlopeDistanceCorrection(double* Distance) = 0;
  virtual HRESULT get_HzDistanceCorrection(double* Distance) = 0;
  virtual HRESULT get_HzAngleCorrection(double* Angle) = 0;
  virtual HRESULT get_VAngleCorrection(double* Angle) = 0;
};

// Accuracy of a coordinate: the standard deviation of unit weight and the cofactors of its position.
struct IStdDevSurveyCoordinate : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{EA1F9BDA-E99D-11D5-9252-00508B48AE82}"_guid;
  virtual HRESULT put_StdDevPosition(VARIANT StdDevPosition) = 0;
  virtual HRESULT get_StdDevPosition(VARIANT* StdDevPos) = 0;
  virtual HRESULT put_StdDevHeight(VARIANT StdDevHeight) = 0;
  virtual HRESULT get_StdDevHeight(VARIANT* StdDevHeight) = 0;
  // The scale for the cofactors: in adjustment theory the standard deviation of a component is M0
  // times the square root of its diagonal cofactor. With M0 = 0.002 and Qxx = 4 that gives 0.004.
  // Changing M0 alone therefore changes the meaning of all the cofactors.
  virtual HRESULT put_M0(VARIANT M0) = 0;
  virtual HRESULT get_M0(VARIANT* M0) = 0;
  // The cofactor matrix is symmetric, so six of its nine elements are enough: Qyx equals Qxy, Qzx
  // equals Qxz and Qzy equals Qyz. The off-diagonal ones may be negative; the diagonal ones may
  // not.
  virtual HRESULT put_Qxx(VARIANT Qxx) = 0;
  virtual HRESULT get_Qxx(VARIANT* Qxx) = 0;
  virtual HRESULT put_Qxy(VARIANT Qxy) = 0;
  virtual HRESULT get_Qxy(VARIANT* Qxy) = 0;
  virtual HRESULT put_Qxz(VARIANT Qxz) = 0;
  virtual HRESULT get_Qxz(VARIANT* Qxz) = 0;
  virtual HRESULT put_Qyy(VARIANT Qyy) = 0;
  virtual HRESULT get_Qyy(VARIANT* Qyy) = 0;
  virtual HRESULT put_Qyz(VARIANT Qyz) = 0;
  virtual HRESULT get_Qyz(VARIANT* Qyz) = 0;
  virtual HRESULT put_Qzz(VARIANT Qzz) = 0;
  virtual HRESULT get_Qzz(VARIANT* Qzz) = 0;
  // Takes the accuracy interface only. ISurveyCoordinate declares its own Assign with another
  // parameter, which hides this one: to reach it from a coordinate, call it through an
  // IStdDevSurveyCoordinate pointer. An implementing class has to define both.
  virtual HRESULT Assign(IStdDevSurveyCoordinate* StdDevSurveyCoordinate) = 0;
};

// A missing value is VT_NULL or VT_EMPTY.
struct ISurveyCoordinate : IStdDevSurveyCoordinate {
  using Base = IStdDevSurveyCoordinate;
  static constexpr GUID iid = "{9417FE91-C3C9-11D3-BBAF-204C4F4F5020}"_guid;
  // Returns two numbers because an object id is unique only within its class; ObjID without
  // ClassID doesn't identify a point.
  virtual HRESULT PointID(int32_t* ObjID, int32_t* ClassID) = 0;
  // There is no matching setter here. The reference is set through
  // ISurveyCoordinateUnitDefEdit::putref_SpatialReference.
  virtual HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) = 0;
  virtual HRESULT put_Date(VARIANT Date) = 0;
  virtual HRESULT get_Date(VARIANT* Date) = 0;
  // A VARIANT passed by value stays the caller's, who clears it afterwards. For the getters the
  // caller passes an initialised VARIANT and clears the result. Check the type before reading a
  // number: an empty one has no valid double in it, and taking it for 0 would move the point to
  // the origin.
  virtual HRESULT put_Easting(VARIANT Easting) = 0;
  virtual HRESULT get_Easting(VARIANT* Easting) = 0;
  virtual HRESULT put_Northing(VARIANT Northing) = 0;
  virtual HRESULT get_Northing(VARIANT* Northing) = 0;
  virtual HRESULT put_Height(VARIANT Height) = 0;
  virtual HRESULT get_Height(VARIANT* Height) = 0;
  virtual HRESULT Assign(ISurveyCoordinate* Coordinate) = 0;
};

// Holds the settings for reducing distances to sea level. The common reduction multiplies by R /
// (R + H): with a radius of 6371000 m and a height of 1000 m, a distance of 1000 m gets about
// 0.157 m shorter. Radius and height must be in the same unit.
struct ISeaLevelCorrection : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E7C97681-E90A-11D3-93A6-009027BE2299}"_guid;
  virtual HRESULT get_MeanRadius(double* MeanRadius) = 0;
  virtual HRESULT put_MeanRadius(double MeanRadius) = 0;
  virtual HRESULT get_MeanHeight(double* MeanHeight) = 0;
  virtual HRESULT put_MeanHeight(double MeanHeight) = 0;
};

// The settings common to conversions. IPolarToGrid and IGridToPolar don't inherit from it, so code
// that holds one of them has to query for this interface to set corrections or error propagation.
struct ICoordinateConversion : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3BF35641-E90B-11D3-93A6-009027BE2299}"_guid;
  virtual HRESULT put_CorrectionContainer(ICorrectionContainer* CorrectionContainer) = 0;
  virtual HRESULT get_CorrectionContainer(ICorrectionContainer** CorrectionContainer) = 0;
  // With propagation on, the accuracy of a result depends on that of the inputs, so set the
  // standard deviations of the orientation, coordinate and measurement before computing.
  virtual HRESULT put_ApplyErrorPropagation(VARIANT_BOOL ApplyErrorPropagation) = 0;
  virtual HRESULT get_ApplyErrorPropagation(VARIANT_BOOL* ApplyErrorPropagation) = 0;
};

// From a polar measurement at a setup to its target.
struct IPolarToGrid : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{513DFC11-E90B-11D3-93A6-009027BE2299}"_guid;
  virtual HRESULT put_InstrumentSetup(IInstrumentSetup* InstrumentSetup) = 0;
  virtual HRESULT get_InstrumentSetup(IInstrumentSetup** InstrumentSetup) = 0;
  // The orientation is the bearing of the circle's zero direction, so bearing = orientation +
  // clockwise reading, less a full turn where needed: 350 degrees + 40 degrees gives 30 degrees.
  // It's a plain double, while ITacheometryMethod returns a VARIANT that may be empty; check that
  // before passing it on.
  virtual HRESULT put_Orientation(double Orientation) = 0;
  virtual HRESULT get_Orientation(double* Orientation) = 0;
  virtual HRESULT put_StdDevOrientation(double StdDevOrientation) = 0;
  virtual HRESULT get_StdDevOrientation(double* StdDevOri) = 0;
  virtual HRESULT put_InstrumentCoordinate(ISurveyCoordinate* InstrumentCoordinate) = 0;
  virtual HRESULT get_InstrumentCoordinate(ISurveyCoordinate** Coordinate) = 0;
  virtual HRESULT put_PolarMeasurement(IPolarMeasurement* PolarMeasurement) = 0;
  virtual HRESULT get_PolarMeasurement(IPolarMeasurement** PolarMeasurement) = 0;
  // Bearings in surveying count clockwise from north, so the easting difference goes with the sine
  // and the northing difference with the cosine. A bearing of 30 degrees over 100 m gives 50 m
  // east and 86.6 m north.
  virtual HRESULT get_Bearing(double* Bearing) = 0;
  virtual HRESULT get_HorizontalDistance(double* HzDistance) = 0;
  // The caller creates the object and passes it in; the parameter isn't an out pointer. The setup,
  // orientation, instrument coordinate and measurement have to be put first, since the call takes
  // none of them.
  virtual HRESULT ComputeGridMeasurement(IGridMeasurement* GridMeasurement) = 0;  // fills GridMeasurement
  virtual HRESULT ComputeTargetCoordinate(ISurveyCoordinate* Coordinate) = 0;     // fills Coordinate
};

// Holds the height of the instrument above its point but not the point itself; the coordinate is
// joined to it in IPointSetup. The accuracy of the height and of the centering is in
// IStdDevInstrumentSetup.
struct IInstrumentSetup : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{006BBA31-E838-11D3-93A6-009027BE2299}"_guid;
  virtual HRESULT put_InstrumentHeight(VARIANT InstrumentHeight) = 0;
  virtual HRESULT get_InstrumentHeight(VARIANT* InstrumentHeight) = 0;
  virtual HRESULT put_Date(VARIANT Date) = 0;
  virtual HRESULT get_Date(VARIANT* Date) = 0;
  virtual HRESULT Assign(IInstrumentSetup* InstrumentSetup) = 0;
};

struct IPolarMeasurement : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{413842B1-E836-11D3-93A6-009027BE2299}"_guid;
  // The number can't be interpreted alone: HzAngleType gives its sense of rotation, and
  // IPolarMeasurementUnitDef its unit. The vertical angle depends on VAngleType in the same way.
  virtual HRESULT put_HzAngle(VARIANT HzAngle) = 0;
  virtual HRESULT get_HzAngle(VARIANT* HorizontalAngle) = 0;
  virtual HRESULT put_VAngle(VARIANT VAngle) = 0;
  virtual HRESULT get_VAngle(VARIANT* VerticalAngle) = 0;
  virtual HRESULT put_SlopeDistance(VARIANT SlopeDistance) = 0;
  virtual HRESULT get_SlopeDistance(VARIANT* SlopeDistance) = 0;
  // The rod height raises the sighted mark above the target point, so it's subtracted when the
  // height of the point is computed. Instrument height 1.5 m and rod height 2.0 m on a level sight
  // put the target 0.5 m below the instrument's point.
  virtual HRESULT put_RodHeight(VARIANT RodHeight) = 0;
  virtual HRESULT get_RodHeight(VARIANT* RodHeight) = 0;
  virtual HRESULT put_HzAngleType(voskSurveyHzAngleType HzAngleType) = 0;
  virtual HRESULT get_HzAngleType(voskSurveyHzAngleType* AngleType) = 0;
  virtual HRESULT put_VAngleType(voskSurveyVAngleType VAngleType) = 0;
  virtual HRESULT get_VAngleType(voskSurveyVAngleType* AngleType) = 0;
  virtual HRESULT put_Date(VARIANT Date) = 0;
  virtual HRESULT get_Date(VARIANT* Date) = 0;
  virtual HRESULT Assign(IPolarMeasurement* Measurement) = 0;
};

// The rectangular form of a measurement, as differences and not coordinates. It shares no base
// with IPolarMeasurement except IUnknown, so code that receives either kind has to query for both
// in turn.
struct IGridMeasurement : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{CD5B2AA1-E838-11D3-93A6-009027BE2299}"_guid;
  virtual HRESULT put_DeltaEasting(VARIANT DeltaEasting) = 0;
  virtual HRESULT get_DeltaEasting(VARIANT* DeltaEasting) = 0;
  virtual HRESULT put_DeltaNorthing(VARIANT DeltaNorthing) = 0;
  virtual HRESULT get_DeltaNorthing(VARIANT* DeltaNorthing) = 0;
  virtual HRESULT put_DeltaHeight(VARIANT DeltaHeight) = 0;
  virtual HRESULT get_DeltaHeight(VARIANT* DeltaHeight) = 0;
  virtual HRESULT put_RodHeight(VARIANT RodHeight) = 0;
  virtual HRESULT get_RodHeight(VARIANT* RodHeight) = 0;
  virtual HRESULT put_Date(VARIANT Date) = 0;
  virtual HRESULT get_Date(VARIANT* Date) = 0;
  virtual HRESULT Assign(IGridMeasurement* Measurement) = 0;
};

// From a target coordinate to the polar measurement that a setup would make.
struct IGridToPolar : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{603F9171-E90B-11D3-93A6-009027BE2299}"_guid;
  virtual HRESULT put_InstrumentSetup(IInstrumentSetup* InstrumentSetup) = 0;
  virtual HRESULT get_InstrumentSetup(IInstrumentSetup** InstrumentSetup) = 0;
  // This is the reverse of IPolarToGrid: the circle reading is the bearing less the orientation,
  // plus a full turn if negative. A bearing of 30 degrees with an orientation of 350 degrees gives
  // a reading of 40 degrees.
  virtual HRESULT put_Orientation(double Orientation) = 0;
  virtual HRESULT get_Orientation(double* Orientation) = 0;
  virtual HRESULT put_StdDevOrientation(double StdDevOrientation) = 0;
  virtual HRESULT get_StdDevOrientation(double* StdDevOri) = 0;
  virtual HRESULT put_InstrumentCoordinate(ISurveyCoordinate* InstrumentCoordinate) = 0;
  virtual HRESULT get_InstrumentCoordinate(ISurveyCoordinate** Coordinate) = 0;
  virtual HRESULT put_TargetCoordinate(ISurveyCoordinate* TargetCoordinate) = 0;
  virtual HRESULT get_TargetCoordinate(ISurveyCoordinate** Coordinate) = 0;
  // Depends only on the instrument and target coordinates, not on the orientation. If both lie at
  // the same plane position, the distance is 0 and no bearing is defined.
  virtual HRESULT get_Bearing(double* Bearing) = 0;
  virtual HRESULT get_HorizontalDistance(double* HzDistance) = 0;
  virtual HRESULT ComputeGridMeasurement(IGridMeasurement* GridMeasurement) = 0;  // fills GridMeasurement
  // Fills PolarMeasurement.
  virtual HRESULT ComputePolarMeasurement(IPolarMeasurement* PolarMeasurement) = 0;
};

// Holds three translations, three rotations and three scales, each of which can be set singly or
// in groups of three. Rotations about different axes don't commute: a quarter turn about X and
// then Z takes (0,1,0) to (0,0,1), but about Z and then X to (-1,0,0). The nine numbers can thus
// be exchanged with other software only if both apply the rotations in the same order.
struct IRotationTransformation3D : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F71F55A3-624F-11D6-9A91-00105A904F94}"_guid;
  virtual HRESULT put_XTranslation(double XTranslation) = 0;
  virtual HRESULT get_XTranslation(double* XTranslation) = 0;
  virtual HRESULT put_YTranslation(double YTranslation) = 0;
  virtual HRESULT get_YTranslation(double* YTranslation) = 0;
  virtual HRESULT put_ZTranslation(double ZTranslation) = 0;
  virtual HRESULT get_ZTranslation(double* ZTranslation) = 0;
  virtual HRESULT put_XRotation(double XRotation) = 0;
  virtual HRESULT get_XRotation(double* XRotation) = 0;
  virtual HRESULT put_YRotation(double YRotation) = 0;
  virtual HRESULT get_YRotation(double* YRotation) = 0;
  virtual HRESULT put_ZRotation(double ZRotation) = 0;
  virtual HRESULT get_ZRotation(double* ZRotation) = 0;
  virtual HRESULT put_XScale(double XScale) = 0;
  virtual HRESULT get_XScale(double* XScale) = 0;
  virtual HRESULT put_YScale(double YScale) = 0;
  virtual HRESULT get_YScale(double* YScale) = 0;
  virtual HRESULT put_ZScale(double ZScale) = 0;
  virtual HRESULT get_ZScale(double* ZScale) = 0;
  // The arguments go in the order X, Y, Z and all are doubles, so the compiler doesn't catch a
  // swapped pair. The same holds for the rotations and translations below.
  virtual HRESULT SetScales(double XScale, double YScale, double ZScale) = 0;
  virtual HRESULT QueryScales(double* XScale, double* YScale, double* ZScale) = 0;
  virtual HRESULT SetRotations(double XRot, double YRot, double ZRot) = 0;
  virtual HRESULT QueryRotations(double* XRot, double* YRot, double* ZRot) = 0;
  virtual HRESULT SetTranslations(double XTrans, double YTrans, double ZTrans) = 0;
  virtual HRESULT QueryTranslations(double* XTrans, double* YTrans, double* ZTrans) = 0;
  // Both arrays need room for Count records, and each point keeps its index. The caller allocates
  // the output as well.
  virtual HRESULT Transform(HostTransformDirection Direction, int32_t Count, HostPointZRecord* OriginalPoints,
                            HostPointZRecord* TransformedPoints) = 0;
};

// An instrument setup at a coordinate, with what was measured from there.
struct IPointSetup : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5F6F5FC3-F435-11D3-93AE-009027BE2299}"_guid;
  // The setup and the coordinate each have their own role, so one call doesn't set the other's.
  // The argument is a bare number whose meaning depends on the enum that the computation works
  // with.
  virtual HRESULT SetSetup(IInstrumentSetup* InstrumentSetup, int32_t Role) = 0;
  virtual HRESULT GetSetup(IInstrumentSetup** InstrumentSetup, int32_t* Role) = 0;  // Role may be null
  virtual HRESULT SetCoordinate(ISurveyCoordinate* Coordinate, int32_t Role) = 0;
  virtual HRESULT GetCoordinate(ISurveyCoordinate** Coordinate, int32_t* Role) = 0;  // Role may be null
  virtual HRESULT put_Measurements(IMeasurementContainer* Measurements) = 0;
  // Returns a pointer that the caller has to release, by the COM rules for out parameters; so do
  // the other getters here that return interfaces.
  virtual HRESULT get_Measurements(IMeasurementContainer** Measurements) = 0;
};

// Measurements are IPolarMeasurement or IGridMeasurement, each
// with its target coordinate and both with a role.
struct IMeasurementContainer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{661FFAF6-E911-11D3-93A6-009027BE2299}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  // Filters by the role of the target coordinate, while the next method filters by the role of the
  // measurement. The two numbers come from different enums, so a role passed to the wrong one of
  // the two can select entries that have nothing to do with it.
  virtual HRESULT get_TargetCoordinatesByRole(int32_t CoordRole, IEnumMeasurement** Measurements) = 0;
  virtual HRESULT get_MeasurementsByRole(int32_t MeasRole, IEnumMeasurement** Measurements) = 0;
  // Role may be null.
  virtual HRESULT GetTargetCoordinate(int32_t Index, ISurveyCoordinate** TargetCoordinate, int32_t* Role) = 0;
  // Role may be null.
  virtual HRESULT GetMeasurement(int32_t Index, IUnknown** PolarOrGridMeasurement, int32_t* Role) = 0;
  // The measurement, its target and both roles go in with one call, so they share an index. The
  // measurement comes as IUnknown, which lets the compiler accept any interface, even one that is
  // neither polar nor grid.
  virtual HRESULT Insert(int32_t Index, IUnknown* PolarOrGridMeasurement, int32_t MeasRole,
                         ISurveyCoordinate* TargetCoordinate, int32_t CoordRole) = 0;
  virtual HRESULT Remove(int32_t Index) = 0;
  virtual HRESULT RemoveAll() = 0;
};

// Walks a selection of the container, such as the one by role. An entry's place in the walk
// therefore need not be its index in the container, and must not be passed to Remove.
struct IEnumMeasurement : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{DA7F0E7D-5F31-11D5-922D-00508B48AE82}"_guid;
  // MeasRole and Coordinate and CoordRole may be null.
  virtual HRESULT Next(IUnknown** Measurement, int32_t* MeasRole, ISurveyCoordinate** Coordinate,
                       int32_t* CoordRole) = 0;
  virtual HRESULT Reset() = 0;
};

struct IEnumPointSetup : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{DA7F0E7B-5F31-11D5-922D-00508B48AE82}"_guid;
  virtual HRESULT Next(IPointSetup** PointSetup) = 0;
  virtual HRESULT Reset() = 0;
};

// Setups go in, `Compute` writes the results into their coordinates and the ISurveyResults of their parts.
struct IComputationMethod : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{661FFAF5-E911-11D3-93A6-009027BE2299}"_guid;
  virtual HRESULT get_Description(BSTR* Description) = 0;
  // The corrections, the setups and the method's own options must be put before `Compute`, which
  // takes no arguments and has no other source for them.
  virtual HRESULT put_CorrectionContainer(ICorrectionContainer* CorrectionContainer) = 0;
  virtual HRESULT get_CorrectionContainer(ICorrectionContainer** CorrectionContainer) = 0;
  virtual HRESULT put_PointSetupContainer(IPointSetupContainer* PointSetupContainer) = 0;
  virtual HRESULT get_PointSetupContainer(IPointSetupContainer** Setups) = 0;
  // VARIANT_TRUE is -1, so compare with VARIANT_FALSE and not with 1. The answer comes in IsValid,
  // while the HRESULT only tells whether the question could be answered.
  virtual HRESULT get_IsValid(VARIANT_BOOL* IsValid) = 0;
  // Overwrites the coordinates of the setups passed in. To compare before and after, or to be able
  // to undo, copy them with Assign into separate objects first.
  virtual HRESULT Compute() = 0;
};

struct IPointSetupContainer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{753FFE91-E910-11D3-93A6-009027BE2299}"_guid;
  virtual HRESULT get_PointSetup(int32_t Index, IPointSetup** PointSetup) = 0;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT Insert(int32_t Index, IPointSetup* PointSetup) = 0;
  virtual HRESULT Remove(int32_t Index) = 0;
  virtual HRESULT RemoveAll() = 0;
};

struct ITacheometryMethod : IComputationMethod {
  using Base = IComputationMethod;
  static constexpr GUID iid = "{DA7F0E82-5F31-11D5-922D-00508B48AE82}"_guid;
  // Decides whether Orientation is an input or a result. When it's computed, read it and its
  // standard deviation only after `Compute`.
  virtual HRESULT put_Method(voskSurveyTacheometryComputationMethod Method) = 0;
  virtual HRESULT get_Method(voskSurveyTacheometryComputationMethod* Method) = 0;
  virtual HRESULT put_Orientation(VARIANT Orientation) = 0;
  virtual HRESULT get_Orientation(VARIANT* Orientation) = 0;      // radians
  virtual HRESULT get_StdDevOrientation(VARIANT* StdDevOri) = 0;  // radians
};

struct IEnumTacheometryMethod : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F63BA7D3-B528-11D5-9976-00105A904F94}"_guid;
  virtual HRESULT Next(ITacheometryMethod** TachyMethod) = 0;
  virtual HRESULT Reset() = 0;
};

// Finds the place of the instrument itself, so the orientation is only a result and has no setter,
// unlike in ITacheometryMethod. Distances alone to two targets leave two mirrored places: with
// targets at (0,0) and (6,0) and both distances 5, these are (3,4) and (3,-4). The second one has
// its own orientation, which must not be mixed with the first.
struct IFreeStationMethod : IComputationMethod {
  using Base = IComputationMethod;
  static constexpr GUID iid = "{35249651-E911-11D3-93A6-009027BE2299}"_guid;
  virtual HRESULT put_ComputeSideshots(VARIANT_BOOL ComputeSideshots) = 0;
  virtual HRESULT get_ComputeSideshots(VARIANT_BOOL* ComputeSideshots) = 0;
  virtual HRESULT get_Orientation(VARIANT* Orientation) = 0;      // radians
  virtual HRESULT get_StdDevOrientation(VARIANT* StdDevOri) = 0;  // radians
  // Two targets allow two places.
  virtual HRESULT GetSecondSolution(ISurveyCoordinate** SecondSolution, VARIANT* Ori, VARIANT* StdDevOri) = 0;
};

struct ITraverseMethod : IComputationMethod {
  using Base = IComputationMethod;
  static constexpr GUID iid = "{35249652-E911-11D3-93A6-009027BE2299}"_guid;
  virtual HRESULT put_Method(voskSurveyTraverseComputationMethod Method) = 0;
  virtual HRESULT get_Method(voskSurveyTraverseComputationMethod* Method) = 0;
  virtual HRESULT put_ComputeSideshots(VARIANT_BOOL ComputeSideshots) = 0;
  virtual HRESULT get_ComputeSideshots(VARIANT_BOOL* ComputeSideshots) = 0;
  // The sum of the absolute differences, not of the signed ones: sides of +30 m and -20 m give 50
  // m and not 10 m. The transit rule divides by it.
  virtual HRESULT get_AbsoluteSumEasting(double* AbsoluteSumEasting) = 0;      // metres
  virtual HRESULT get_AbsoluteSumNorthing(double* AbsoluteSumNorthing) = 0;    // metres
  virtual HRESULT get_TotalSideLength(double* TotalSideLength) = 0;            // metres
  virtual HRESULT get_MisclosureEast(double* MisclosureEast) = 0;              // metres
  virtual HRESULT get_MisclosureNorth(double* MisclosureNorth) = 0;            // metres
  virtual HRESULT get_MisclosureHeight(double* MisclosureHeight) = 0;          // metres
  // Distance and direction describe the same plane vector as the east and north parts: 0.03 m and
  // 0.04 m make 0.05 m. The height misclosure is separate from it.
  virtual HRESULT get_MisclosureDistance(double* MisclosureDistance) = 0;      // metres
  virtual HRESULT get_MisclosureDirection(double* MisclosureDirection) = 0;    // radians
  // Along and transverse are the same plane vector again, turned into the line of the traverse.
  // They help to tell the source: errors in distances show mostly along it, errors in angles
  // mostly across it.
  virtual HRESULT get_MisclosureAlong(double* MisclosureAlong) = 0;            // metres
  virtual HRESULT get_MisclosureTransverse(double* MisclosureTransverse) = 0;  // metres
  virtual HRESULT get_MisclosureRatio(double* MisclosureRatio) = 0;
  virtual HRESULT get_AdjustedArea(double* Area) = 0;  // square metres
  // Gives one tacheometry result for each setup, so that the orientations along the traverse can
  // be read singly. They are results, and belong after `Compute`.
  virtual HRESULT get_SetupResults(IEnumTacheometryMethod** SetupResults) = 0;
};

// Locates the instrument from angles to known points. If the station lies on the circle through
// three targets, the angles fit every place on that arc and there's no single solution; close to
// it the result is unstable.
struct IResectionMethod : IComputationMethod {
  using Base = IComputationMethod;
  static constexpr GUID iid = "{661FFAF1-E911-11D3-93A6-009027BE2299}"_guid;
  virtual HRESULT put_ComputeSideshots(VARIANT_BOOL ComputeSideshots) = 0;
  virtual HRESULT get_ComputeSideshots(VARIANT_BOOL* ComputeSideshots) = 0;
  virtual HRESULT get_Orientation(VARIANT* Orientation) = 0;      // radians
  virtual HRESULT get_StdDevOrientation(VARIANT* StdDevOri) = 0;  // radians
};

struct IAdjustmentMethod : IComputationMethod {
  using Base = IComputationMethod;
  static constexpr GUID iid = "{661FFAF2-E911-11D3-93A6-009027BE2299}"_guid;
  virtual HRESULT put_Method(voskSurveyAdjustmentComputationMethod Method) = 0;
  virtual HRESULT get_Method(voskSurveyAdjustmentComputationMethod* Method) = 0;
  // A value in per cent: 5 stands for a probability of 0.05. Passing 0.05 would ask for a level a
  // hundred times smaller.
  virtual HRESULT put_ReliabilityAlpha(VARIANT ReliabilityAlpha) = 0;
  virtual HRESULT get_ReliabilityAlpha(VARIANT* ReliabilityAlpha) = 0;  // per cent
  virtual HRESULT put_QualityBeta(VARIANT QualityBeta) = 0;
  virtual HRESULT get_QualityBeta(VARIANT* QualityBeta) = 0;  // per cent
};

struct IAdjustmentStatistics : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3CE7B952-C13E-11D5-9247-00508B48AE82}"_guid;
  virtual HRESULT get_ModelTestValue(VARIANT* ModelTestValue) = 0;
  virtual HRESULT get_CriticalValue(voskSurveyAdjustmentTestMethod Method, VARIANT* CriticalValue) = 0;
  virtual HRESULT get_NumUnknowns(voskSurveyAdjustmentUnknownType Type, VARIANT* NumUnknowns) = 0;
  virtual HRESULT get_NumObservations(voskSurveyAdjustmentObservationType Type, VARIANT* NumObservations) = 0;
  // In the plain case this is observations less unknowns, each summed over its kinds: 12
  // observations and 8 unknowns leave 4. With 0 nothing is checked, the residuals vanish and the
  // tests say nothing about the quality.
  virtual HRESULT get_Redundancy(VARIANT* Redundancy) = 0;
  // The levels differ by dimension, because a test of a whole point has two or three components
  // where a test of an observation has one. Don't compare a point's test value with the limit for
  // a single observation.
  virtual HRESULT get_Alpha1D(VARIANT* Alpha1D) = 0;
  virtual HRESULT get_Alpha2D(VARIANT* Alpha2D) = 0;
  virtual HRESULT get_Alpha3D(VARIANT* Alpha3D) = 0;
  virtual HRESULT get_NumRejectedCoordinates(int32_t* Count) = 0;
  virtual HRESULT get_RejectedCoordinate(int32_t Index, IRejectedCoordinate** RejectedCoordinate) = 0;
  virtual HRESULT get_NumRejectedMeasurements(int32_t* Count) = 0;
  // Comes as IUnknown; query for IRejectedPolarMeasurement to get the test values, the estimated
  // errors and the setup concerned.
  virtual HRESULT get_RejectedMeasurement(int32_t Index, IUnknown** RejectedMeasurement) = 0;
};

// Wraps the coordinate rather than extending it: get_RejectedCoordinate leads to the point itself.
// The estimated errors are per axis, so a large one shows which component is suspect.
struct IRejectedCoordinate : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{CF5C3B4A-3B1A-11D6-9271-00508B48AE82}"_guid;
  virtual HRESULT get_RejectedCoordinate(ISurveyCoordinate** Coordinate) = 0;
  virtual HRESULT get_TestValue(VARIANT* TestValue) = 0;
  virtual HRESULT get_TestFactor(VARIANT* TestFactor) = 0;
  virtual HRESULT get_EstimatedErrorX(VARIANT* EstimatedErrorX) = 0;
  virtual HRESULT get_EstimatedErrorY(VARIANT* EstimatedErrorY) = 0;
  virtual HRESULT get_EstimatedErrorZ(VARIANT* EstimatedErrorZ) = 0;
};

// Adds no methods to its base; only its iid tells it from the other methods. It's set up entirely
// through the setups, their roles and the corrections.
struct IProvisionalCoordinatesMethod : IComputationMethod {
  using Base = IComputationMethod;
  static constexpr GUID iid = "{F55C6613-7DCE-11D5-991D-00105A904F94}"_guid;
};

struct ISurveyPointInfo : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8CF09FC9-F09F-11D5-9255-00508B48AE82}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
};

// Derives from the reading interface, so one pointer serves for reading and writing. The unit
// interfaces below are built differently: their Edit forms have setters only and need a second
// query.
struct ISurveyPointInfoEdit : ISurveyPointInfo {
  using Base = ISurveyPointInfo;
  static constexpr GUID iid = "{8CF09FCA-F09F-11D5-9255-00508B48AE82}"_guid;
  virtual HRESULT put_Name(BSTR Name) = 0;
};

struct IEnumSurveyCoordinate : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FA432921-654C-11D5-BB39-0AB7CB000000}"_guid;
  virtual HRESULT Next(ISurveyCoordinate** SurveyCoord) = 0;
  virtual HRESULT Reset() = 0;
};

struct IStdDevPolarMeasurement : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C40382C8-228E-11D5-9211-00508B48AE82}"_guid;
  virtual HRESULT put_StdDevTgtCentering(VARIANT StdDevTgtCentering) = 0;
  virtual HRESULT get_StdDevTgtCentering(VARIANT* StdDevTgtCentering) = 0;
  virtual HRESULT put_StdDevRodHeight(VARIANT StdDevRodHeight) = 0;
  virtual HRESULT get_StdDevRodHeight(VARIANT* StdDevRodHeight) = 0;
  // The absolute part is the same for every sight, while the relative part scales with the
  // measurement. They are separate inputs and not two forms of one value, so setting one doesn't
  // replace the other.
  virtual HRESULT put_AbsStdDevHzAngle(VARIANT AbsStdDevHzAngle) = 0;
  virtual HRESULT get_AbsStdDevHzAngle(VARIANT* AbsStdDevHzAngle) = 0;
  virtual HRESULT put_RelStdDevHzAngle(VARIANT RelStdDevHzAngle) = 0;
  virtual HRESULT get_RelStdDevHzAngle(VARIANT* RelStdDevHzAngle) = 0;
  virtual HRESULT put_AbsStdDevVAngle(VARIANT AbsStdDevVAngle) = 0;
  virtual HRESULT get_AbsStdDevVAngle(VARIANT* RelStdDevVAngle) = 0;
  virtual HRESULT put_RelStdDevVAngle(VARIANT RelStdDevVAngle) = 0;
  virtual HRESULT get_RelStdDevVAngle(VARIANT* RelStdDevVAngle) = 0;
  virtual HRESULT put_AbsStdDevSlopeDistance(VARIANT AbsStdDevSlopeDistance) = 0;
  virtual HRESULT get_AbsStdDevSlopeDistance(VARIANT* AbsStdDevSlopeDistance) = 0;
  // In parts per million of the distance, and so not in the unit of the absolute part: a value of
  // 2 contributes 0.001 m over 500 m.
  virtual HRESULT put_RelStdDevSlopeDistance(VARIANT RelStdDevSlopeDistance) = 0;
  virtual HRESULT get_RelStdDevSlopeDistance(VARIANT* RelStdDevSlopeDistance) = 0;  // parts per million
  virtual HRESULT Assign(IStdDevPolarMeasurement* StdDevPolarMeas) = 0;
};

// Kept outside IPolarMeasurement, with an Assign of its own type. Code that copies a measurement
// by its interfaces has to treat the offsets as a further one.
struct IPolarMeasurementOffsets : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{295C3467-8B9C-454F-9386-0F8AC21C9F8F}"_guid;
  virtual HRESULT put_OffsetUp(VARIANT OffsetUp) = 0;
  virtual HRESULT get_OffsetUp(VARIANT* OffsetUp) = 0;
  virtual HRESULT put_OffsetRight(VARIANT OffsetRight) = 0;
  virtual HRESULT get_OffsetRight(VARIANT* OffsetRight) = 0;
  virtual HRESULT put_OffsetAlong(VARIANT OffsetAlong) = 0;
  virtual HRESULT get_OffsetAlong(VARIANT* OffsetAlong) = 0;
  virtual HRESULT Assign(IPolarMeasurementOffsets* OtherPolarMeasurementOffsets) = 0;
};

struct IStdDevInstrumentSetup : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C40382C6-228E-11D5-9211-00508B48AE82}"_guid;
  virtual HRESULT put_StdDevCentering(VARIANT StdDevCentering) = 0;
  virtual HRESULT get_StdDevCentering(VARIANT* StdDevCentering) = 0;
  virtual HRESULT put_StdDevInstrumentHeight(VARIANT StdDevInstrumentHeight) = 0;
  virtual HRESULT get_StdDevInstrumentHeight(VARIANT* StdDevInstrumentHeight) = 0;
  virtual HRESULT Assign(IStdDevInstrumentSetup* StdDevInstrSetup) = 0;
};

// Links a setup, measurement or coordinate to what a computation found out about it. Results is a
// bare IUnknown, so query it for the residual, test or redundancy interface that is needed, and be
// ready for it to be missing, since sideshots left out of a computation have none.
struct ISurveyResults : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E8572D07-CDE4-11D5-924A-00508B48AE82}"_guid;
  virtual HRESULT putref_Results(IUnknown* Results) = 0;
  virtual HRESULT get_Results(IUnknown** Results) = 0;
};

// The T test judges a point by all its components together, so there's one value for the point,
// where IWTestPolarMeasurement has one for each observed quantity.
struct IAdjustmentValueTTest : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E8572D0C-CDE4-11D5-924A-00508B48AE82}"_guid;
  virtual HRESULT put_TTestValue(VARIANT TTestValue) = 0;
  virtual HRESULT get_TTestValue(VARIANT* TTest) = 0;
};

// Describes the accuracy between two points and not of one point in the network. The orientation
// belongs to the major axis, and adding half a turn gives the same ellipse, so compare
// orientations only modulo half a turn.
struct IRelativeErrorEllipse : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E8572D10-CDE4-11D5-924A-00508B48AE82}"_guid;
  virtual HRESULT put_SemiMajorAxis(VARIANT SemiMajorAxis) = 0;
  virtual HRESULT get_SemiMajorAxis(VARIANT* SemiMajorAxis) = 0;
  virtual HRESULT put_SemiMinorAxis(VARIANT SemiMinorAxis) = 0;
  virtual HRESULT get_SemiMinorAxis(VARIANT* SemiMinorAxis) = 0;
  virtual HRESULT put_Orientation(VARIANT Orientation) = 0;
  virtual HRESULT get_Orientation(VARIANT* Orientation) = 0;
  virtual HRESULT put_StdDevHeight(VARIANT StdDevHeight) = 0;
  virtual HRESULT get_StdDevHeight(VARIANT* StdDevHeight) = 0;
};

// A w value is a residual divided by its standard deviation, so it has no unit, and angles and
// distances can be compared directly. At a level of 0.1 per cent the limit is 3.29 on either side:
// 4.1 and -4.1 are both suspect, so compare the absolute value.
struct IWTestPolarMeasurement : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E8572D0A-CDE4-11D5-924A-00508B48AE82}"_guid;
  virtual HRESULT put_WTestHzAngle(VARIANT WTestHzAngle) = 0;
  virtual HRESULT get_WTestHzAngle(VARIANT* WTest) = 0;
  virtual HRESULT put_WTestVAngle(VARIANT WTestVAngle) = 0;
  virtual HRESULT get_WTestVAngle(VARIANT* WTest) = 0;
  virtual HRESULT put_WTestSlopeDistance(VARIANT WTestSlopeDistance) = 0;
  virtual HRESULT get_WTestSlopeDistance(VARIANT* WTest) = 0;
  virtual HRESULT put_WTestRodHeight(VARIANT WTestRodHeight) = 0;
  virtual HRESULT get_WTestRodHeight(VARIANT* WTest) = 0;
};

// Angle residuals and distance residuals differ in unit, so they can't be ranked by size; use the
// w values for that. The horizontal distance and height difference are further residuals, for
// quantities that IPolarMeasurement doesn't hold.
struct IResidualPolarMeasurement : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B8356A76-5990-11D5-922C-00508B48AE82}"_guid;
  virtual HRESULT put_ResidualHzAngle(VARIANT ResidualHzAngle) = 0;
  virtual HRESULT get_ResidualHzAngle(VARIANT* Residual) = 0;
  virtual HRESULT put_ResidualVAngle(VARIANT ResidualVAngle) = 0;
  virtual HRESULT get_ResidualVAngle(VARIANT* Residual) = 0;
  virtual HRESULT put_ResidualSlopeDistance(VARIANT ResidualSlopeDistance) = 0;
  virtual HRESULT get_ResidualSlopeDistance(VARIANT* Residual) = 0;
  virtual HRESULT put_ResidualRodHeight(VARIANT ResidualRodHeight) = 0;
  virtual HRESULT get_ResidualRodHeight(VARIANT* Residual) = 0;
  virtual HRESULT put_ResidualHorizontalDist(VARIANT ResidualHorizontalDist) = 0;
  virtual HRESULT get_ResidualHorizontalDist(VARIANT* Residual) = 0;
  virtual HRESULT put_ResidualHeightDiff(VARIANT ResidualHeightDiff) = 0;
  virtual HRESULT get_ResidualHeightDiff(VARIANT* Residual) = 0;
};

// These are the shares of the single observations in the total redundancy, between 0 and 1. A
// share of 0.25 lets only a quarter of an error show in the residual: 10 mm appears as 2.5 mm. At
// 0 the observation isn't checked by the others, and a small residual proves nothing.
struct IRedundancyPolarMeasurement : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E8572D0E-CDE4-11D5-924A-00508B48AE82}"_guid;
  virtual HRESULT put_RedundancyHzAngle(VARIANT RedundancyHzAngle) = 0;
  virtual HRESULT get_RedundancyHzAngle(VARIANT* Redundancy) = 0;
  virtual HRESULT put_RedundancyVAngle(VARIANT RedundancyVAngle) = 0;
  virtual HRESULT get_RedundancyVAngle(VARIANT* Redundancy) = 0;
  virtual HRESULT put_RedundancySlopeDistance(VARIANT RedundancySlopeDistance) = 0;
  virtual HRESULT get_RedundancySlopeDistance(VARIANT* Redundancy) = 0;
  virtual HRESULT put_RedundancyRodHeight(VARIANT RedundancyRodHeight) = 0;
  virtual HRESULT get_RedundancyRodHeight(VARIANT* Redundancy) = 0;
};

struct IRejectedPolarMeasurement : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{CF5C3B4D-3B1A-11D6-9271-00508B48AE82}"_guid;
  virtual HRESULT get_PointSetup(IPointSetup** PointSetup) = 0;
  virtual HRESULT get_TestValue(VARIANT* TestValue) = 0;
  virtual HRESULT get_TestFactor(VARIANT* TestFactor) = 0;
  virtual HRESULT get_EstimatedErrorHz(VARIANT* EstimatedErrorHz) = 0;
  virtual HRESULT get_EstimatedErrorV(VARIANT* EstimatedErrorV) = 0;
  virtual HRESULT get_EstimatedErrorSlope(VARIANT* EstimatedErrorSlope) = 0;
  // Returns the measurement and its target together, since the measurement alone doesn't say which
  // point it went to. Both pointers are the caller's to release.
  virtual HRESULT GetRejectedMeasurement(IPolarMeasurement** Measurement, ISurveyCoordinate** TargetPt) = 0;
};

struct IResidualSurveyCoordinate : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B8356A74-5990-11D5-922C-00508B48AE82}"_guid;
  virtual HRESULT put_ResidualEasting(VARIANT ResidualEasting) = 0;
  virtual HRESULT get_ResidualEasting(VARIANT* Residual) = 0;
  virtual HRESULT put_ResidualNorthing(VARIANT ResidualNorthing) = 0;
  virtual HRESULT get_ResidualNorthing(VARIANT* Residual) = 0;
  virtual HRESULT put_ResidualHeight(VARIANT ResidualHeight) = 0;
  virtual HRESULT get_ResidualHeight(VARIANT* Residual) = 0;
};

struct IResidualGridMeasurement : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B8356A79-5990-11D5-922C-00508B48AE82}"_guid;
  virtual HRESULT put_ResidualDeltaEasting(VARIANT ResidualDeltaEasting) = 0;
  virtual HRESULT get_ResidualDeltaEasting(VARIANT* Residual) = 0;
  virtual HRESULT put_ResidualDeltaNorthing(VARIANT ResidualDeltaNorthing) = 0;
  virtual HRESULT get_ResidualDeltaNorthing(VARIANT* Residual) = 0;
  virtual HRESULT put_ResidualDeltaHeight(VARIANT ResidualDeltaHeight) = 0;
  virtual HRESULT get_ResidualDeltaHeight(VARIANT* Residual) = 0;
  virtual HRESULT put_ResidualRodHeight(VARIANT ResidualRodHeight) = 0;
  virtual HRESULT get_ResidualRodHeight(VARIANT* Residual) = 0;
};

struct IResidualInstrumentSetup : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B8356A7C-5990-11D5-922C-00508B48AE82}"_guid;
  virtual HRESULT put_ResidualInstrumentHeight(VARIANT ResidualInstrumentHeight) = 0;
  virtual HRESULT get_ResidualInstrumentHeight(VARIANT* Residual) = 0;
};

// Plane and height units are separate, so a conversion of easting and northing must not be applied
// to the height without asking for its unit.
struct ISurveyCoordinateUnitDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{438F4131-6418-11D5-BB39-0AB7CB000000}"_guid;
  virtual HRESULT get_PlanarUnit(IUnitbase** Unitbase) = 0;
  virtual HRESULT get_HeightUnit(IUnitbase** Unitbase) = 0;
};

// Each quantity has its own unit. A horizontal angle of 100 in gon is 1.5708 rad; feeding the bare
// number to a sine would give nonsense, so ask here before calculating with raw values.
struct IPolarMeasurementUnitDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7D4912BC-5FEE-11D5-922E-00508B48AE82}"_guid;
  virtual HRESULT get_HzAngleUnit(IUnitbase** Unitbase) = 0;
  virtual HRESULT get_VAngleUnit(IUnitbase** Unitbase) = 0;
  virtual HRESULT get_SlopeDistanceUnit(IUnitbase** Unitbase) = 0;
  virtual HRESULT get_RodHeightUnit(IUnitbase** Unitbase) = 0;
};

struct IPolarMeasurementUnitDefEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7D4912BD-5FEE-11D5-922E-00508B48AE82}"_guid;
  virtual HRESULT put_HzAngleUnit(IUnitbase* HzAngleUnit) = 0;
  virtual HRESULT put_VAngleUnit(IUnitbase* VAngleUnit) = 0;
  virtual HRESULT put_SlopeDistanceUnit(IUnitbase* SlopeDistanceUnit) = 0;
  virtual HRESULT put_RodHeightUnit(IUnitbase* RodHeightUnit) = 0;
};

struct IGridMeasurementUnitDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7D4912BA-5FEE-11D5-922E-00508B48AE82}"_guid;
  virtual HRESULT get_DeltaEastingUnit(IUnitbase** Unitbase) = 0;
  virtual HRESULT get_DeltaNorthingUnit(IUnitbase** Unitbase) = 0;
  virtual HRESULT get_DeltaHeightUnit(IUnitbase** Unitbase) = 0;
  virtual HRESULT get_RodHeightUnit(IUnitbase** Unitbase) = 0;
};

struct IGridMeasurementUnitDefEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7D4912BE-5FEE-11D5-922E-00508B48AE82}"_guid;
  virtual HRESULT put_DeltaEastingUnit(IUnitbase* DeltaEastingUnit) = 0;
  virtual HRESULT put_DeltaNorthingUnit(IUnitbase* DeltaNorthingUnit) = 0;
  virtual HRESULT put_DeltaHeightUnit(IUnitbase* DeltaHeightUnit) = 0;
  virtual HRESULT put_RodHeightUnit(IUnitbase* RodHeightUnit) = 0;
};

struct IInstrumentSetupUnitDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7D4912B8-5FEE-11D5-922E-00508B48AE82}"_guid;
  virtual HRESULT get_InstrumentHeightUnit(IUnitbase** Unitbase) = 0;
};

struct IInstrumentSetupUnitDefEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7D4912C4-5FEE-11D5-922E-00508B48AE82}"_guid;
  virtual HRESULT put_InstrumentHeightUnit(IUnitbase* InstrumentHeightUnit) = 0;
};

// Shift, one scale and one rotation: four parameters, for which two point pairs are just enough.
// Mapping (0,0) to (10,20) and (1,0) to (10,22) gives the translation (10,20), scale 2 and a
// quarter turn. Further pairs overdetermine it and leave residuals.
struct IHelmertTransformation2D : IHostTransformation {
  using Base = IHostTransformation;
  static constexpr GUID iid = "{262E8837-D642-11D4-9F9D-00104B4C8512}"_guid;
  virtual HRESULT get_XTranslation(double* XTranslation) = 0;
  virtual HRESULT get_YTranslation(double* YTranslation) = 0;
  virtual HRESULT get_Scale(double* Scale) = 0;
  virtual HRESULT get_Rotation(double* Angle) = 0;
  // The two arrays run in parallel: FromPoints[i] belongs to ToPoints[i], and both hold Count
  // entries. The three definitions differ only in the type of the points.
  virtual HRESULT DefineFromControlPoints(int32_t Count, IHostPoint** FromPoints, IHostPoint** ToPoints) = 0;
  virtual HRESULT DefineFromControlPointsEx(int32_t Count, HostPointRecord* FromPoints,
                                            HostPointRecord* ToPoints) = 0;
  virtual HRESULT DefineFromSurveyControlPoints(int32_t Count, ISurveyCoordinate** FromPoints,
                                                ISurveyCoordinate** ToPoints) = 0;
};

// Has the same methods in the same order as IHelmertTransformation2D but another iid. Neither
// derives from the other, so a pointer to one can't stand in for the other; code for both works
// through IHostTransformation.
struct ISimpleTransformation2D : IHostTransformation {
  using Base = IHostTransformation;
  static constexpr GUID iid = "{B263A3F6-8838-11D5-9928-00105A904F94}"_guid;
  virtual HRESULT get_XTranslation(double* XTranslation) = 0;
  virtual HRESULT get_YTranslation(double* YTranslation) = 0;
  virtual HRESULT get_Scale(double* Scale) = 0;
  virtual HRESULT get_Rotation(double* Angle) = 0;
  virtual HRESULT DefineFromControlPoints(int32_t Count, IHostPoint** FromPoints, IHostPoint** ToPoints) = 0;
  virtual HRESULT DefineFromControlPointsEx(int32_t Count, HostPointRecord* FromPoints,
                                            HostPointRecord* ToPoints) = 0;
  virtual HRESULT DefineFromSurveyControlPoints(int32_t Count, ISurveyCoordinate** FromPoints,
                                                ISurveyCoordinate** ToPoints) = 0;
};

struct ISurveyCoordinateUnitDefEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{316D0C18-3630-4992-B8C1-C7786D2E138D}"_guid;
  virtual HRESULT put_PlanarUnit(IUnitbase* PlanarUnit) = 0;
  virtual HRESULT put_HeightUnit(IUnitbase* HeightUnit) = 0;
  // This is where a coordinate gets its spatial reference, since ISurveyCoordinate only reads it.
  virtual HRESULT putref_SpatialReference(IHostSpatialReference* SpatialReference) = 0;
};

// Has no methods of its own. Its iid serves to recognise the kind of results object through
// QueryInterface; the values are read through other interfaces. The three result interfaces that
// follow work in the same way.
struct IPolarMeasurementResults : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{9B4C316B-CDE2-11D5-924A-00508B48AE82}"_guid;
};

struct IGridMeasurementResults : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F5C4D6DD-CE00-11D5-924A-00508B48AE82}"_guid;
};

struct ISurveyCoordinateResults : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F5C4D6E0-CE00-11D5-924A-00508B48AE82}"_guid;
};

struct IInstrumentSetupResults : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F5C4D6E3-CE00-11D5-924A-00508B48AE82}"_guid;
};

// Class ids are for creating objects, the iids above for asking them for an interface. Several
// pairs differ in a single digit, such as IPointSetup and CLSID_PointSetup, and both have the type
// GUID, so a mix-up compiles and fails only at run time.
inline constexpr GUID CLSID_PointSetupContainer = "{9914DD04-0FFA-11D5-AC89-000000000000}"_guid;
inline constexpr GUID CLSID_PointSetup = "{5F6F5FC4-F435-11D3-93AE-009027BE2299}"_guid;
inline constexpr GUID CLSID_MeasurementContainer = "{DAC74739-E87A-11D3-93A6-009027BE2299}"_guid;
inline constexpr GUID CLSID_CoordinateConversion = "{DAC7473B-E87A-11D3-93A6-009027BE2299}"_guid;
inline constexpr GUID CLSID_CoordinateTransformation = "{7A187557-2064-11D6-926C-00508B48AE82}"_guid;
inline constexpr GUID CLSID_CorrectionContainer = "{5F6F5FC6-F435-11D3-93AE-009027BE2299}"_guid;
inline constexpr GUID CLSID_TacheometryMethod = "{DA7F0E80-5F31-11D5-922D-00508B48AE82}"_guid;
inline constexpr GUID CLSID_FreeStationMethod = "{DAC74741-E87A-11D3-93A6-009027BE2299}"_guid;
inline constexpr GUID CLSID_TraverseMethod = "{DAC74743-E87A-11D3-93A6-009027BE2299}"_guid;
inline constexpr GUID CLSID_ResectionMethod = "{DAC74745-E87A-11D3-93A6-009027BE2299}"_guid;
inline constexpr GUID CLSID_AdjustmentMethod = "{DAC74747-E87A-11D3-93A6-009027BE2299}"_guid;
inline constexpr GUID CLSID_ProvisionalCoordinatesMethod = "{F55C6614-7DCE-11D5-991D-00105A904F94}"_guid;
inline constexpr GUID CLSID_SeaLevelCorrection = "{1BFA0A74-E927-11D3-93A6-009027BE2299}"_guid;
inline constexpr GUID CLSID_PolarMeasurement = "{544059A9-5FC3-11D5-922E-00508B48AE82}"_guid;
inline constexpr GUID CLSID_GridMeasurement = "{544059AB-5FC3-11D5-922E-00508B48AE82}"_guid;
inline constexpr GUID CLSID_SurveyCoordinate = "{544059AD-5FC3-11D5-922E-00508B48AE82}"_guid;
inline constexpr GUID CLSID_InstrumentSetup = "{544059AF-5FC3-11D5-922E-00508B48AE82}"_guid;
inline constexpr GUID CLSID_HelmertTransformation2D = "{262E8838-D642-11D4-9F9D-00104B4C8512}"_guid;
inline constexpr GUID CLSID_SimpleTransformation2D = "{B263A3F3-8838-11D5-9928-00105A904F94}"_guid;
inline constexpr GUID CLSID_PolarMeasurementResults = "{9B4C316C-CDE2-11D5-924A-00508B48AE82}"_guid;
inline constexpr GUID CLSID_GridMeasurementResults = "{F5C4D6DE-CE00-11D5-924A-00508B48AE82}"_guid;
inline constexpr GUID CLSID_SurveyCoordinateResults = "{F5C4D6E1-CE00-11D5-924A-00508B48AE82}"_guid;
inline constexpr GUID CLSID_InstrumentSetupResults = "{F5C4D6E4-CE00-11D5-924A-00508B48AE82}"_guid;
