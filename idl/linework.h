// COGO measurements and computations.
#pragma once

#include "idl/types.h"

// Declares the COM contracts for coordinate geometry in a survey; implementing classes hold the
// state, and callers work through interface pointers and HRESULTs. Points go into simple
// measurements, two of which can be joined in a composite one, and a construction takes over the
// points when a measurement is put, so measurements have to be complete before they are handed
// over. The construction then gives back its result points through getters. A traverse instead
// works on a sequence of legs, whose targets need provisional coordinates before the whole is
// computed and its misclosures are read. The enumerations number the fields, relation roles and
// options of these objects.
struct ICOGOCompositeMeas;
struct IHostGeometry;
struct IHostEnvelope;
struct IHostPolyline;
struct IPolarMeasurement;
struct ISimpleMeasurement;
struct ISurveyCoordinate;
struct ISurveyObject;
struct ISurveyPoint;
struct IUnitbase;

// Simple and composite measurements share this type, so the compiler accepts Angle on a simple
// measurement as readily as Segment. The caller has to choose a value that suits the interface it
// calls.
enum voskSurveyCOGOMeasurementType : int32_t {
  voskSurveyCOGOMeasurementUnknown = 0,
  voskSurveyCOGOMeasurementSegment = 1,
  voskSurveyCOGOMeasurementDirection = 2,
  voskSurveyCOGOMeasurementDistance = 3,
  voskSurveyCOGOMeasurementVector = 4,
  voskSurveyCOGOMeasurementAngle = 5,
  voskSurveyCOGOMeasurementParallel = 6,
};

// Travels together with the angle in GetAngle and SetAngle of the composite measurement: two
// sloping lines enclose one angle in plan and in general another in space, so the number alone is
// ambiguous.
enum voskSurveyCOGOAngleType : int32_t {
  voskSurveyCOGOAngleUnknown = 0,
  voskSurveyCOGOAnglePlanar = 1,
  voskSurveyCOGOAngleSpatial = 2,
};

// The same pair of points has two distances. From (0, 0, 0) to (3, 4, 12) it is 5 in plan and 13
// in space.
enum voskSurveyCOGODistType : int32_t {
  voskSurveyCOGODistUnknown = 0,
  voskSurveyCOGODistPlanar = 1,
  voskSurveyCOGODistSpatial = 2,
};

// A line can cut a circle twice, hence two solutions. Along the x axis, with a distance of 5 from
// (10, 3), the cuts are at x = 10 - 4 = 6 and x = 10 + 4 = 14. Zero is not a member, so a zeroed
// variable is no valid choice.
enum voskSurveyCOGODirDistInterSolutionType : int32_t {
  voskSurveyCOGODirDistInterFirstSolution = 1,
  voskSurveyCOGODirDistInterSecondSolution = 2,
};

// Two circles meet in points that mirror each other across the line through their centres:
// distances of 5 from (0, 0) and from (6, 0) give (3, 4) and (3, -4). Right is 1 here as in the
// circular curve's solution type, but left is 2 here and 0 there, so the two enumerations can't be
// cast into each other.
enum voskSurveyCOGODistDistInterSolutionType : int32_t {
  voskSurveyCOGODistDistInterRightSolution = 1,
  voskSurveyCOGODistDistInterLeftSolution = 2,
};

// Zero means left, so a zeroed variable already selects a side and can't be told from a deliberate
// choice.
enum voskSurveyCOGOCircularCurveSolutionType : int32_t {
  voskSurveyCOGOCircularCurveLeftSolution = 0,
  voskSurveyCOGOCircularCurveRightSolution = 1,
};

// Says what the reference segment means to the arc. The same three numbers return as the first
// three circular curve roles, so both enumerations have to keep them in step.
enum voskSurveyCOGOCircularCurveRefDirType : int32_t {
  voskSurveyCOGOCircularCurveRefDirTangent = 1,
  voskSurveyCOGOCircularCurveRefDirChord = 2,
  voskSurveyCOGOCircularCurveRefDirCenter = 3,
};

// Names one of the two parameter slots of a circular curve, not a kind of quantity. The slot
// number is also the tens digit of the parameter roles 11 to 25.
enum voskSurveyCOGOCircularCurveParamsType : int32_t {
  voskSurveyCOGOCircularCurveParam1 = 1,
  voskSurveyCOGOCircularCurveParam2 = 2,
};

// Roles fall into bands: 1 to 3 for the reference direction, 11 to 25 for the parameters, 101 and
// 102 for radius segments, 1000 for the given point and 2000 upwards for computed points. A new
// role should stay within its band.
enum voskSurveyCOGOCircularCurveRoleType : int32_t {
  voskSurveyCOGOCircularCurveRoleRefDirTangent = 1,
  voskSurveyCOGOCircularCurveRoleRefDirChord = 2,
  voskSurveyCOGOCircularCurveRoleRefDirCenter = 3,
  // A parameter role is slot times 10 plus kind, with kinds 1 chord, 2 arc, 3 radius, 4 centre
  // angle and 5 half centre angle. Radius in slot 2 is 2 * 10 + 3 = 23. These kinds are numbered
  // differently from voskSurveyCOGOCircularCurveParameter, where radius is 4.
  voskSurveyCOGOCircularCurveRoleChordParam1 = 11,
  voskSurveyCOGOCircularCurveRoleArcParam1 = 12,
  voskSurveyCOGOCircularCurveRoleRadiusParam1 = 13,
  voskSurveyCOGOCircularCurveRoleCenterAngleParam1 = 14,
  voskSurveyCOGOCircularCurveRoleHalfCenterAngleParam1 = 15,
  voskSurveyCOGOCircularCurveRoleChordParam2 = 21,
  voskSurveyCOGOCircularCurveRoleArcParam2 = 22,
  voskSurveyCOGOCircularCurveRoleRadiusParam2 = 23,
  voskSurveyCOGOCircularCurveRoleCenterAngleParam2 = 24,
  voskSurveyCOGOCircularCurveRoleHalfCenterAngleParam2 = 25,
  // These two are separate from the radius parameters 13 and 23: a segment with role 101 or 102
  // doesn't occupy a parameter slot.
  voskSurveyCOGOCircularCurveRoleRadiusSegment1 = 101,
  voskSurveyCOGOCircularCurveRoleRadiusSegment2 = 102,
  voskSurveyCOGOCircularCurveRoleFromPoint = 1000,
  voskSurveyCOGOCircularCurveRoleResultPoint = 2000,
  voskSurveyCOGOCircularCurveRoleCenterPoint = 2001,
};

// Decides how a leg's direction is given: as a bearing of its own, or as an angle turned from the
// line before it. In the second case an error in one angle carries on into the directions of the
// legs that follow.
enum voskSurveyCOGOTraverseType : int32_t {
  voskSurveyCOGOTraverseTypeBearing = 0,
  voskSurveyCOGOTraverseTypeAngleRight = 1,
};

enum voskSurveyCOGOTraverseAdjustmentMethod : int32_t {
  voskSurveyCOGOTraverseAdjustNone = 0,
  voskSurveyCOGOTraverseAdjustCrandall = 1,
  voskSurveyCOGOTraverseAdjustTransit = 2,
  voskSurveyCOGOTraverseAdjustCompass = 3,
  voskSurveyCOGOTraverseAdjustLeastSquare = 4,
};

// A traverse leg carries the line on to the next station. A sideshot branches off to a single
// target, so it has no part in the closure.
enum voskSurveyCOGOTraverseMeasType : int32_t {
  voskSurveyCOGOTraverseMeasTypeTraverse = 0,
  voskSurveyCOGOTraverseMeasTypeSideshot = 1,
};

// Tells what the reference angle of a leg refers to. ST belongs to a straight leg, while TA, CP
// and CH are ways to orient an arc at its start. The numbers differ from
// voskSurveyCOGOCircularCurveRefDirType, where the chord is 2 and the centre 3.
enum voskSurveyCOGOTraverseRefDirType : int32_t {
  voskSurveyCOGOTraverseRefDirTypeNone = 0,
  voskSurveyCOGOTraverseRefDirTypeST = 1,  // straight
  voskSurveyCOGOTraverseRefDirTypeTA = 2,  // tangent
  voskSurveyCOGOTraverseRefDirTypeCP = 3,  // centre point
  voskSurveyCOGOTraverseRefDirTypeCH = 4,  // chord
};

// Goes with the object passed to SetMeasurement1 and SetMeasurement2. A straight leg is settled by
// one length; an arc takes two independent values. DE with HDE is no such pair, since both give
// the same angle and leave the size of the arc open. CH is 6 here but 4 among the reference
// directions.
enum voskSurveyCOGOTraverseCurveParamType : int32_t {
  voskSurveyCOGOTraverseCurveTypeNone = 0,
  voskSurveyCOGOTraverseCurveTypeDI = 1,   // straight
  voskSurveyCOGOTraverseCurveTypeAL = 2,   // arc length
  voskSurveyCOGOTraverseCurveTypeRA = 3,   // radius
  voskSurveyCOGOTraverseCurveTypeDE = 4,   // delta angle
  voskSurveyCOGOTraverseCurveTypeHDE = 5,  // half the delta angle
  voskSurveyCOGOTraverseCurveTypeCH = 6,   // chord
};

// Values start at 1, and the interface passes this type as a plain int32_t, so the compiler
// doesn't catch a number outside 1 to 3.
enum voskSurveyCOGOStationAndOffsetType : int32_t {
  voskSurveyCOGOStationAndOffsetSpacedEven = 1,
  voskSurveyCOGOStationAndOffsetFixedDist = 2,
  voskSurveyCOGOStationAndOffsetVariableDist = 3,
};

// Tells how to read the value given with a segment: as a length for a distance or chord, as an
// angle for a delta angle. The number alone can't be interpreted without it.
enum voskSurveyCOGOStationAndOffsetSegmentType : int32_t {
  voskSurveyCOGOStationAndOffestSegmentDist = 1,
  voskSurveyCOGOStationAndOffestSegmentDeltaAngle = 2,
  voskSurveyCOGOStationAndOffestSegmentChord = 3,
  voskSurveyCOGOStationAndOffestSegmentTangent = 4,
};

// Angle and distance each take two consecutive fields, type before value, which matches the
// argument pairs of SetAngle and SetDistance. Writing a value without its type leaves its meaning
// open.
enum voskSurveyCOGOCompositeMeasFieldID : int32_t {
  voskSurveyCOGOCompositeMeasSubType = 0,
  voskSurveyCOGOCompositeMeasAngleType = 1,
  voskSurveyCOGOCompositeMeasAngle = 2,
  voskSurveyCOGOCompositeMeasDistType = 3,
  voskSurveyCOGOCompositeMeasDist = 4,
};

// Fields 1 to 5 follow the argument order of SetMeasurement: direction, distance, orthogonal
// offset and the two VAngle values. The field called Length is the one the interface calls
// Distance.
enum voskSurveyCOGOSimpleMeasFieldID : int32_t {
  voskSurveyCOGOSimpleMeasSubType = 0,
  voskSurveyCOGOSimpleMeasDir = 1,
  voskSurveyCOGOSimpleMeasLength = 2,
  voskSurveyCOGOSimpleMeasOrthoOffset = 3,
  voskSurveyCOGOSimpleMeasVAngle = 4,
  voskSurveyCOGOSimpleMeasVAngleOrthoOffset = 5,
};

enum voskSurveyCOGOSimpleMeasRoleType : int32_t {
  voskSurveyCOGOSimpleMeasRoleOriginPoint = 1,
  voskSurveyCOGOSimpleMeasRoleDestinationPoint = 2,
};

// Unlike the constructions, which number their points from 1000, this enumeration continues from
// the segments straight into the points, 3 to 6. Code that recognises a point by a role of 1000 or
// more therefore misses these.
enum voskSurveyCOGOCompositeMeasRoleType : int32_t {
  voskSurveyCOGOCompositeMeasRoleSegment1 = 1,
  voskSurveyCOGOCompositeMeasRoleSegment2 = 2,
  voskSurveyCOGOCompositeMeasRolePoint11 = 3,
  voskSurveyCOGOCompositeMeasRolePoint12 = 4,
  voskSurveyCOGOCompositeMeasRolePoint21 = 5,
  voskSurveyCOGOCompositeMeasRolePoint22 = 6,
};

// Sets the pattern that the other constructions follow: small numbers for measurements, 1000 and
// up for given points, 2000 and up for results. A number has to be read with its own enumeration,
// since 1 is a segment here and an angle in the next one.
enum voskSurveyCOGODirDistRoleType : int32_t {
  voskSurveyCOGODirDistRoleSegment = 1,
  voskSurveyCOGODirDistRoleFromPoint = 1000,
  voskSurveyCOGODirDistRoleResultPoint = 2000,
};

// The angle is a composite measurement with role 1; 11 and 12 are the two directions between which
// it lies.
enum voskSurveyCOGODeflAngleDistRoleType : int32_t {
  voskSurveyCOGODeflAngleDistRoleAngle = 1,
  voskSurveyCOGODeflAngleDistRoleRefDirection = 11,
  voskSurveyCOGODeflAngleDistRoleRelDirection = 12,
  voskSurveyCOGODeflAngleDistRoleFromPoint = 1000,
  voskSurveyCOGODeflAngleDistRoleResultPoint = 2000,
};

enum voskSurveyCOGODeltaXYRoleType : int32_t {
  voskSurveyCOGODeltaXYRoleSegment = 1,
  voskSurveyCOGODeltaXYRoleFromPoint = 1000,
  voskSurveyCOGODeltaXYRoleResultPoint = 2000,
};

enum voskSurveyCOGODirDirInterFieldID : int32_t {
  voskSurveyCOGODirDirInterUseOffset = 0,
};

// Here the tens digit gives the kind, 1 for base and 2 for offset, and the units digit gives first
// or second, so 21 is the offset segment of the first direction. In the circular curve roles the
// tens digit is the parameter slot instead, and 21 is the chord in slot 2.
enum voskSurveyCOGODirDirInterRoleType : int32_t {
  voskSurveyCOGODirDirInterRoleFirstDirection = 1,
  voskSurveyCOGODirDirInterRoleSecondDirection = 2,
  voskSurveyCOGODirDirInterRoleFirstBaseSegment = 11,
  voskSurveyCOGODirDirInterRoleSecondBaseSegment = 12,
  voskSurveyCOGODirDirInterRoleFirstOffsetSegment = 21,
  voskSurveyCOGODirDirInterRoleSecondOffsetSegment = 22,
  voskSurveyCOGODirDirInterRoleFirstPoint = 1001,
  voskSurveyCOGODirDirInterRoleSecondPoint = 1002,
  voskSurveyCOGODirDirInterRoleResultPoint = 2000,
};

enum voskSurveyCOGODirDistInterFieldID : int32_t {
  voskSurveyCOGODirDistInterSolution = 0,
};

// The direction and the distance start from different points, 1001 and 1002, and meet in the
// result point. Swapping the two would put the circle's centre on the line's start.
enum voskSurveyCOGODirDistInterRoleType : int32_t {
  voskSurveyCOGODirDistInterRoleDirection = 1,
  voskSurveyCOGODirDistInterRoleDistance = 2,
  voskSurveyCOGODirDistInterRoleDirectionPoint = 1001,
  voskSurveyCOGODirDistInterRoleDistancePoint = 1002,
  voskSurveyCOGODirDistInterRoleResultPoint = 2000,
};

enum voskSurveyCOGODistDistInterFieldID : int32_t {
  voskSurveyCOGODistDistInterSolution = 0,
};

enum voskSurveyCOGODistDistInterRoleType : int32_t {
  voskSurveyCOGODistDistInterRoleFirstDistance = 1,
  voskSurveyCOGODistDistInterRoleSecondDistance = 2,
  voskSurveyCOGODistDistInterRoleFirstPoint = 1001,
  voskSurveyCOGODistDistInterRoleSecondPoint = 1002,
  voskSurveyCOGODistDistInterRoleResultPoint = 2000,
};

// Fields are numbered by class: the centre point switch is 1 here, but 0 in the fillet curve,
// which has no choice of solution.
enum voskSurveyCOGOCircularCurveFieldID : int32_t {
  voskSurveyCOGOCircularCurveSolutionField = 0,
  voskSurveyCOGOCircularCurveCreateCenterPoint = 1,
};

// A third numbering of the same quantities, from 0 with the arc first. The value 3 is half the
// delta angle here, but the radius in voskSurveyCOGOTraverseCurveParamType, so conversion needs a
// mapping rather than a cast.
enum voskSurveyCOGOCircularCurveParameter : int32_t {
  voskSurveyCOGOCircularCurveArcLength = 0,
  voskSurveyCOGOCircularCurveChordLength = 1,
  voskSurveyCOGOCircularCurveDeltaAngle = 2,
  voskSurveyCOGOCircularCurveHalfDeltaAngle = 3,
  voskSurveyCOGOCircularCurveRadius = 4,
};

enum voskSurveyCOGOFilletCurveFieldID : int32_t {
  voskSurveyCOGOFilletCurveCreateCenterPoint = 0,
};

// Directions and distances come in pairs, 1 with 11 and 2 with 12, as SetFirstSegments and
// SetSecondSegments take them. Given points are 1001 and 1002; the tangent points and the circle's
// centre are results and lie above 2000.
enum voskSurveyCOGOFilletCurveRoleType : int32_t {
  voskSurveyCOGOFilletCurveRoleFirstDirection = 1,
  voskSurveyCOGOFilletCurveRoleSecondDirection = 2,
  voskSurveyCOGOFilletCurveRoleFirstDistance = 11,
  voskSurveyCOGOFilletCurveRoleSecondDistance = 12,
  voskSurveyCOGOFilletCurveRoleFirstPoint = 1001,
  voskSurveyCOGOFilletCurveRoleSecondPoint = 1002,
  voskSurveyCOGOFilletCurveRoleFirstTangentPoint = 2001,
  voskSurveyCOGOFilletCurveRoleSecondTangentPoint = 2002,
  voskSurveyCOGOFilletCurveRoleCircleCenterPoint = 2011,
};

// Covers the settings that can be put. ProportionFactor and Remainder have neither a setter nor a
// field here.
enum voskSurveyCOGOStationAndOffsetFieldID : int32_t {
  voskSurveyCOGOStationAndOffsetTypeField = 0,
  voskSurveyCOGOStationAndOffsetPolylineField = 1,
  voskSurveyCOGOStationAndOffsetParametersField = 2,
  voskSurveyCOGOStationAndOffsetProportionField = 3,
};

// There is one role for station points, however many stations a line has, so the role alone
// doesn't give the index of a station.
enum voskSurveyCOGOStationAndOffsetRoleType : int32_t {
  voskSurveyCOGOStationAndOffsetRoleSegment = 1,
  voskSurveyCOGOStationAndOffsetRoleFromPoint = 1000,
  voskSurveyCOGOStationAndOffsetRoleToPoint = 1001,
  voskSurveyCOGOStationAndOffsetRoleResultPoint = 2000,
};

// Legs and sights share one set of roles: 2 and 3 for the sights, 10 to 18 for parts of a leg,
// 1000 to 1003 for the points that frame the traverse and 2000 for new points along it.
enum voskSurveyCOGOTraverseRoleType : int32_t {
  voskSurveyCOGOTraverseRoleBacksightSegment = 2,
  voskSurveyCOGOTraverseRoleForesightSegment = 3,
  voskSurveyCOGOTraverseRoleStraightSegment = 10,
  voskSurveyCOGOTraverseRoleRefDir = 11,
  voskSurveyCOGOTraverseRoleChordSegment = 12,
  voskSurveyCOGOTraverseRoleArcSegment = 13,
  voskSurveyCOGOTraverseRoleRadius = 14,
  voskSurveyCOGOTraverseRoleCenterAngle = 15,
  voskSurveyCOGOTraverseRoleHalfCenterAngle = 16,
  voskSurveyCOGOTraverseRoleRadiusSegment1 = 17,
  voskSurveyCOGOTraverseRoleRadiusSegment2 = 18,
  voskSurveyCOGOTraverseRoleStartPoint = 1000,
  voskSurveyCOGOTraverseRoleEndPoint = 1001,
  voskSurveyCOGOTraverseRoleBacksightPoint = 1002,
  voskSurveyCOGOTraverseRoleForesightPoint = 1003,
  voskSurveyCOGOTraverseRoleNewPoint = 2000,
};

// Starts with the description of the traverse, goes on to its limits and standard deviations, and
// ends with the sideshots, parameters and results.
enum voskSurveyCOGOTraverseFieldID : int32_t {
  voskSurveyCOGOTraverseName = 0,
  voskSurveyCOGOTraverseCreationDate = 1,
  voskSurveyCOGOTraverseComment = 2,
  voskSurveyCOGOTraverseAngleType = 3,
  voskSurveyCOGOTraverseAdjustementMethod = 4,
  voskSurveyCOGOTraverseMisclosureLimit = 5,
  voskSurveyCOGOTraverseRelErrorLimit = 6,
  voskSurveyCOGOTraverseStdDevAngle = 7,
  voskSurveyCOGOTraverseStdDevDistance = 8,
  voskSurveyCOGOTraverseSideshots = 9,
  voskSurveyCOGOTraverseParameters = 10,
  voskSurveyCOGOTraverseResults = 11,
};

using voskSurveyLineworkError = HRESULT;
// Bit 31 makes these failures, so FAILED() catches them. The facility is 4, whose codes belong to
// the interface that returns them: 0x80040200 splits into facility 4 and code 0x200, and another
// component may use the same number for something else.
inline constexpr HRESULT E_COGO_INCOMPLETE = MakeResult(0x80040200);
inline constexpr HRESULT E_COGO_INCORRECT = MakeResult(0x80040201);
inline constexpr HRESULT E_COGO_INVALIDCOORDINATE = MakeResult(0x80040202);
inline constexpr HRESULT E_COGO_NORESULT = MakeResult(0x80040203);

// ---- measurements. Values are in the units of the class's fields.

// Between two points: a line, a direction, a distance or a difference (`Distance` along x, `OrthoOffset`
// along y).
struct ICOGOSimpleMeas : IUnknown {
  using Base = IUnknown;
  // Identifies the interface in QueryInterface. It stands for the exact list and order of the
  // methods below, so a changed method list needs a new identifier, or callers compiled against
  // the old one would call the wrong slot.
  static constexpr GUID iid = "{12D82659-BCC3-11D4-BA8B-5AF858000000}"_guid;
  // The order of declaration is the order in the virtual table. After the three methods of
  // IUnknown this is slot 3, counted from 0, and moving or inserting a method shifts those behind
  // it.
  virtual HRESULT get_SubType(voskSurveyCOGOMeasurementType* SubType) = 0;
  virtual HRESULT put_SubType(voskSurveyCOGOMeasurementType SubType) = 0;
  // By COM convention an interface pointer returned through an out parameter carries a reference
  // that the caller has to release.
  virtual HRESULT get_FirstPoint(ISurveyPoint** FirstPoint) = 0;
  virtual HRESULT putref_FirstPoint(ISurveyPoint* FirstPoint) = 0;
  virtual HRESULT get_SecondPoint(ISurveyPoint** SecondPoint) = 0;
  virtual HRESULT putref_SecondPoint(ISurveyPoint* SecondPoint) = 0;
  // Quantities pass as VARIANT, which unlike a double can also be empty or null. Check its type
  // before reading a number from it.
  virtual HRESULT get_Direction(VARIANT* Direction) = 0;
  virtual HRESULT put_Direction(VARIANT Direction) = 0;
  virtual HRESULT get_Distance(VARIANT* Distance) = 0;
  virtual HRESULT put_Distance(VARIANT Distance) = 0;
  virtual HRESULT get_OrthoOffset(VARIANT* OrthoOffset) = 0;
  virtual HRESULT put_OrthoOffset(VARIANT OrthoOffset) = 0;
  virtual HRESULT get_VAngle(VARIANT* VAngle) = 0;
  virtual HRESULT put_VAngle(VARIANT VAngle) = 0;
  virtual HRESULT get_VAngleOrthoOffset(VARIANT* VAngleOrthoOffset) = 0;
  virtual HRESULT put_VAngleOrthoOffset(VARIANT VAngleOrthoOffset) = 0;
  // The five values have the same type, so the compiler can't notice a swapped pair. The points
  // are not among them and go in through putref_FirstPoint and putref_SecondPoint. For a
  // difference of 30 in x and 40 in y, Dist is 30 and OrthoOffset 40, not the length of 50.
  virtual HRESULT SetMeasurement(VARIANT Dir, VARIANT Dist, VARIANT OrthoOffset, VARIANT VAngle,
                                 VARIANT VAngleOrthoOffset) = 0;
  // The last two may be null.
  virtual HRESULT GetMeasurement(VARIANT* Dir, VARIANT* Dist, VARIANT* OrthoOffset, VARIANT* VAngle,
                                 VARIANT* VAngleOrthoOffset) = 0;
};

// Two measurements with an angle or a distance between them.
struct ICOGOCompositeMeas : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{12D82658-BCC3-11D4-BA8B-5AF858000000}"_guid;
  virtual HRESULT get_SubType(voskSurveyCOGOMeasurementType* SubType) = 0;
  virtual HRESULT put_SubType(voskSurveyCOGOMeasurementType SubType) = 0;
  virtual HRESULT get_FirstSegment(ICOGOSimpleMeas** FirstSegment) = 0;
  virtual HRESULT putref_FirstSegment(ICOGOSimpleMeas* FirstSegment) = 0;
  virtual HRESULT get_SecondSegment(ICOGOSimpleMeas** SecondSegment) = 0;
  virtual HRESULT putref_SecondSegment(ICOGOSimpleMeas* SecondSegment) = 0;
  // Type and value come back together, because the angle can't be used without knowing whether it
  // lies in plan or in space. The same holds for GetDistance.
  virtual HRESULT GetAngle(voskSurveyCOGOAngleType* Type, VARIANT* Angle) = 0;
  virtual HRESULT SetAngle(voskSurveyCOGOAngleType Type, VARIANT Angle) = 0;
  virtual HRESULT GetDistance(voskSurveyCOGODistType* Type, VARIANT* Distance) = 0;
  virtual HRESULT SetDistance(voskSurveyCOGODistType Type, VARIANT Distance) = 0;
};

// ---- computations. Putting a measurement takes over its points as they are at that moment; null takes the
// measurement and its points away where a construction allows that.

struct ICOGODirDist : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{73B747B9-12BD-11D5-9FEF-00104B4C8512}"_guid;
  // There is no setter for this point or the result point. Both come with the measurement put
  // below, so set its points first: a point assigned to the measurement afterwards isn't taken
  // over.
  virtual HRESULT get_FromPoint(ISurveyPoint** FromPoint) = 0;
  virtual HRESULT get_ResultPoint(ISurveyPoint** ResultPoint) = 0;
  virtual HRESULT put_DirectionDistance(ICOGOSimpleMeas* DirectionDistance) = 0;
  virtual HRESULT get_DirectionDistance(ICOGOSimpleMeas** DirectionDistance) = 0;
};

// One composite measurement brings in the whole construction: the angle, the reference and
// relative directions it lies between, and their points. The parts have getters but no setters, so
// a change goes through put_DeflectionAngle.
struct ICOGODeflAngleDist : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{328F71CD-64C2-4529-86A9-9F2135975C82}"_guid;
  virtual HRESULT get_FromPoint(ISurveyPoint** FromPoint) = 0;
  virtual HRESULT get_ResultPoint(ISurveyPoint** ResultPoint) = 0;
  virtual HRESULT get_RefDirection(ICOGOSimpleMeas** RefDirection) = 0;
  virtual HRESULT get_RelDirection(ICOGOSimpleMeas** RelDirection) = 0;
  virtual HRESULT put_DeflectionAngle(ICOGOCompositeMeas* DeflectionAngle) = 0;
  virtual HRESULT get_DeflectionAngle(ICOGOCompositeMeas** DeflectionAngle) = 0;
};

// Uses the simple measurement in its difference form, with x in Distance and y in OrthoOffset. A
// direction and a length would have to be converted first: length 50 at a slope of 4 to 3 becomes
// 30 and 40.
struct ICOGODeltaXY : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E8E8E954-1308-11D5-9780-00105A46CDDF}"_guid;
  virtual HRESULT get_StartPoint(ISurveyPoint** StartPoint) = 0;
  virtual HRESULT get_ResultPoint(ISurveyPoint** ResultPoint) = 0;
  virtual HRESULT put_DeltaXY(ICOGOSimpleMeas* DeltaXY) = 0;
  virtual HRESULT get_DeltaXY(ICOGOSimpleMeas** DeltaXY) = 0;
};

// Each direction is a base segment and an offset segment; the offset, positive to the right, is the distance
// of the composite measurement. Set `UseOffset` before the directions: it decides which segment leads to the
// result.
struct ICOGODirDirInter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{9DB25C98-B15F-4D24-B859-45416C0A2D79}"_guid;
  // VARIANT_TRUE is -1, not 1, so compare with VARIANT_FALSE or VARIANT_TRUE rather than with 1.
  virtual HRESULT put_UseOffset(VARIANT_BOOL UseOffset) = 0;
  virtual HRESULT get_UseOffset(VARIANT_BOOL* UseOffset) = 0;
  // The composite measurement holds the base segment, the offset segment and the offset between
  // them. With a base running along +x, an offset of 2 puts the offset segment at y = -2 and an
  // offset of -2 puts it at y = 2.
  virtual HRESULT put_FirstDirection(ICOGOCompositeMeas* FirstDirection) = 0;
  virtual HRESULT get_FirstDirection(ICOGOCompositeMeas** FirstDirection) = 0;
  virtual HRESULT put_SecondDirection(ICOGOCompositeMeas* SecondDirection) = 0;
  virtual HRESULT get_SecondDirection(ICOGOCompositeMeas** SecondDirection) = 0;
  virtual HRESULT get_FirstBaseSegment(ICOGOSimpleMeas** FirstBaseSegment) = 0;
  virtual HRESULT get_SecondBaseSegment(ICOGOSimpleMeas** SecondBaseSegment) = 0;
  virtual HRESULT get_FirstOffsetSegment(ICOGOSimpleMeas** FirstOffsetSegment) = 0;
  virtual HRESULT get_SecondOffsetSegment(ICOGOSimpleMeas** SecondOffsetSegment) = 0;
  virtual HRESULT get_FirstPoint(ISurveyPoint** FirstPoint) = 0;
  virtual HRESULT get_SecondPoint(ISurveyPoint** SecondPoint) = 0;
  virtual HRESULT get_ResultPoint(ISurveyPoint** ResultPoint) = 0;
};

// Intersects a line from one point with a circle around another. If the distance is shorter than
// the gap between line and centre there is no intersection: with the centre 3 off the line, a
// distance of 2 misses, 3 touches once and 5 cuts twice.
struct ICOGODirDistInter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{109FA770-1964-11D5-9B63-00104B47DEC1}"_guid;
  virtual HRESULT get_Solution(voskSurveyCOGODirDistInterSolutionType* Solution) = 0;
  virtual HRESULT put_Solution(voskSurveyCOGODirDistInterSolutionType Solution) = 0;
  virtual HRESULT put_Direction(ICOGOSimpleMeas* Direction) = 0;
  virtual HRESULT get_Direction(ICOGOSimpleMeas** Direction) = 0;
  virtual HRESULT put_Distance(ICOGOSimpleMeas* Distance) = 0;
  virtual HRESULT get_Distance(ICOGOSimpleMeas** Distance) = 0;
  virtual HRESULT get_DirectionPoint(ISurveyPoint** DirectionPoint) = 0;
  virtual HRESULT get_DistancePoint(ISurveyPoint** DistancePoint) = 0;
  virtual HRESULT get_ResultPoint(ISurveyPoint** ResultPoint) = 0;
};

// Intersects two circles, with a solution that picks the side. Points 6 apart with distances 2 and
// 3 give no intersection, as 2 + 3 falls short of 6.
struct ICOGODistDistInter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C50E1125-B801-4EFE-B325-A903431B6BCF}"_guid;
  virtual HRESULT get_Solution(voskSurveyCOGODistDistInterSolutionType* Solution) = 0;
  virtual HRESULT put_Solution(voskSurveyCOGODistDistInterSolutionType Solution) = 0;
  virtual HRESULT put_FirstDistance(ICOGOSimpleMeas* FirstDistance) = 0;
  virtual HRESULT get_FirstDistance(ICOGOSimpleMeas** FirstDistance) = 0;
  virtual HRESULT put_SecondDistance(ICOGOSimpleMeas* SecondDistance) = 0;
  virtual HRESULT get_SecondDistance(ICOGOSimpleMeas** SecondDistance) = 0;
  virtual HRESULT get_FirstPoint(ISurveyPoint** FirstPoint) = 0;
  virtual HRESULT get_SecondPoint(ISurveyPoint** SecondPoint) = 0;
  virtual HRESULT get_ResultPoint(ISurveyPoint** ResultPoint) = 0;
};

// An arc from a point, a reference direction and two parameters: chord, arc, radius, centre angle or its
// half.
struct ICOGOCircularCurve : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5C146E45-0BF9-4669-B3D5-177B7B7F4629}"_guid;
  virtual HRESULT put_CreateCenterPoint(VARIANT_BOOL CreateCenterPoint) = 0;
  virtual HRESULT get_CreateCenterPoint(VARIANT_BOOL* CreateCenterPoint) = 0;
  virtual HRESULT put_Solution(voskSurveyCOGOCircularCurveSolutionType Solution) = 0;
  virtual HRESULT get_Solution(voskSurveyCOGOCircularCurveSolutionType* Solution) = 0;
  // The type and the segment belong together: the same segment read as tangent or as chord gives a
  // different arc.
  virtual HRESULT SetReferenceDirection(voskSurveyCOGOCircularCurveRefDirType Type,
                                        ICOGOSimpleMeas* Segment) = 0;
  virtual HRESULT GetReferenceDirection(voskSurveyCOGOCircularCurveRefDirType* Type,
                                        ICOGOSimpleMeas** Segment) = 0;
  // ParamType picks the slot and the method picks the quantity. Two independent quantities settle
  // the size: radius 100 with a centre angle of 90 degrees gives a chord of 141.42 and an arc of
  // 157.08.
  virtual HRESULT SetChord(voskSurveyCOGOCircularCurveParamsType ParamType, ICOGOSimpleMeas* Segment) = 0;
  virtual HRESULT SetArc(voskSurveyCOGOCircularCurveParamsType ParamType, ICOGOSimpleMeas* Segment) = 0;
  virtual HRESULT SetRadius(voskSurveyCOGOCircularCurveParamsType ParamType, ICOGOSimpleMeas* Segment) = 0;
  // These getters don't say in which slot the measurement sits. GetParameter does, through its
  // role.
  virtual HRESULT get_Chord(ICOGOSimpleMeas** Chord) = 0;
  virtual HRESULT get_Arc(ICOGOSimpleMeas** Arc) = 0;
  virtual HRESULT get_Radius(ICOGOSimpleMeas** Radius) = 0;
  // With Half set, the angle given is half the centre angle, so 45 degrees describes an arc of 90.
  // A centre angle and its half together are one piece of information and don't fix the radius.
  virtual HRESULT SetCenterAngle(voskSurveyCOGOCircularCurveParamsType ParamType, ICOGOCompositeMeas* Angle,
                                 VARIANT_BOOL Half) = 0;
  virtual HRESULT get_CenterAngle(ICOGOCompositeMeas** CenterAngle) = 0;
  // The object comes back as a general ISurveyObject because its kind depends on the role. Chord,
  // arc and radius are put as ICOGOSimpleMeas, a centre angle as ICOGOCompositeMeas, so read the
  // role before asking for either interface.
  virtual HRESULT GetParameter(voskSurveyCOGOCircularCurveParamsType ParamType,
                               voskSurveyCOGOCircularCurveRoleType* Role, ISurveyObject** Object) = 0;
  virtual HRESULT get_FromPoint(ISurveyPoint** FromPoint) = 0;
  virtual HRESULT get_ResultPoint(ISurveyPoint** ResultPoint) = 0;
  virtual HRESULT SetCenterPoint(ISurveyPoint* Point) = 0;
  virtual HRESULT get_CenterPoint(ISurveyPoint** CenterPoint) = 0;
};

// An arc between two lines. The distances lead from its centre to the tangent points; the first is the
// radius.
struct ICOGOFilletCurve : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FC4DF57E-B444-47D2-90FB-7F91EDDFE7E2}"_guid;
  virtual HRESULT put_CreateCenterPoint(VARIANT_BOOL CreateCenterPoint) = 0;
  virtual HRESULT get_CreateCenterPoint(VARIANT_BOOL* CreateCenterPoint) = 0;
  // Direction and distance go in as a pair for one side of the fillet. For lines along +x and +y
  // from (0, 0) and a radius of 5, the centre is (5, 5) and the tangent points are (5, 0) and (0,
  // 5), both 5 from the centre.
  virtual HRESULT SetFirstSegments(ICOGOSimpleMeas* Direction, ICOGOSimpleMeas* Distance) = 0;
  virtual HRESULT SetSecondSegments(ICOGOSimpleMeas* Direction, ICOGOSimpleMeas* Distance) = 0;
  virtual HRESULT get_FirstDirection(ICOGOSimpleMeas** FirstDirection) = 0;
  virtual HRESULT get_SecondDirection(ICOGOSimpleMeas** SecondDirection) = 0;
  virtual HRESULT get_FirstDistance(ICOGOSimpleMeas** FirstDistance) = 0;
  virtual HRESULT get_SecondDistance(ICOGOSimpleMeas** SecondDistance) = 0;
  virtual HRESULT get_FirstDirectionPoint(ISurveyPoint** FirstDirectionPoint) = 0;
  virtual HRESULT get_SecondDirectionPoint(ISurveyPoint** SecondDirectionPoint) = 0;
  virtual HRESULT get_FirstTangentPoint(ISurveyPoint** FirstTangentPoint) = 0;
  virtual HRESULT get_SecondTangentPoint(ISurveyPoint** SecondTangentPoint) = 0;
  virtual HRESULT get_CircleCenterPoint(ISurveyPoint** CircleCenterPoint) = 0;
};

// Stations along a line between two points. A segment is a measurement (distance, chord) or a value.
struct ICOGOStationAndOffset : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7056D4DA-5929-49F3-9796-C5DCA3503A32}"_guid;
  // Takes the values of voskSurveyCOGOStationAndOffsetType as a plain integer, so callers have to
  // cast and check the range themselves.
  virtual HRESULT get_Type(int32_t* Type) = 0;
  virtual HRESULT put_Type(int32_t Type) = 0;
  virtual HRESULT get_Proportion(VARIANT_BOOL* Proportion) = 0;
  virtual HRESULT put_Proportion(VARIANT_BOOL Proportion) = 0;
  // Neither this nor the remainder can be set directly.
  virtual HRESULT get_ProportionFactor(double* ProportionFactor) = 0;
  virtual HRESULT get_Remainder(double* Remainder) = 0;
  virtual HRESULT get_SegmentCount(int32_t* SegmentCount) = 0;
  // An index beyond the segments, or -1, appends.
  virtual HRESULT AddSegment(int32_t Ndx, voskSurveyCOGOStationAndOffsetSegmentType SegType,
                             VARIANT SegmentOrValue, VARIANT Offset, ISurveyPoint* StationPoint) = 0;
  virtual HRESULT RemoveSegment(int32_t Ndx) = 0;
  virtual HRESULT RemoveAllSegments() = 0;
  virtual HRESULT UpdateSegment(int32_t Ndx, voskSurveyCOGOStationAndOffsetSegmentType SegType,
                                VARIANT SegmentOrValue, VARIANT Offset, ISurveyPoint* StationPoint) = 0;
  // SegmentOrValue may hold an object or a number, as it does in AddSegment. Look at SegType and
  // the VARIANT's own type before use, and clear the VARIANT afterwards so that a held object is
  // released.
  virtual HRESULT GetSegment(int32_t Ndx, voskSurveyCOGOStationAndOffsetSegmentType* SegType,
                             VARIANT* SegmentOrValue) = 0;
  virtual HRESULT GetOffset(int32_t Ndx, VARIANT* Offset) = 0;
  // The unit is fixed, whereas measurements use the units of their class's fields. A length of 100
  // international feet is 30.48 here, so convert before comparing.
  virtual HRESULT GetStationingLength(int32_t Ndx, VARIANT* Length) = 0;  // in metres
  virtual HRESULT GetStationPoint(int32_t Ndx, ISurveyPoint** Point) = 0;
  virtual HRESULT put_FromPoint(ISurveyPoint* FromPoint) = 0;
  virtual HRESULT get_FromPoint(ISurveyPoint** FromPoint) = 0;
  virtual HRESULT put_ToPoint(ISurveyPoint* ToPoint) = 0;
  virtual HRESULT get_ToPoint(ISurveyPoint** ToPoint) = 0;
  virtual HRESULT get_StationingLine(IHostPolyline** StationingLine) = 0;
  virtual HRESULT put_StationingLine(IHostPolyline* StationingLine) = 0;
  virtual HRESULT QueryStationingCount(voskSurveyCOGOStationAndOffsetSegmentType SegType, VARIANT Value,
                                       int32_t* Count) = 0;
};

// ---- traverses. Values of legs are in metres and radians, directions azimuths.

// A leg or sideshot of a traverse. `Compute` gives the target a provisional coordinate, which the computation
// of the traverse needs.
struct ICOGOTraverseMeasurement : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D673B14A-E36A-11D5-99D2-00105A904F94}"_guid;
  // Read-only on the leg; the setter is on ICOGOTraverse, for the traverse as a whole.
  virtual HRESULT get_TraverseType(voskSurveyCOGOTraverseType* TraverseType) = 0;
  // An azimuth runs clockwise from north, so the east part is distance * sin and the north part
  // distance * cos. A direction of pi / 2 over 100 m leads 100 m east and 0 north. Values from an
  // ICOGOSimpleMeas may be in other units and have to be converted first.
  virtual HRESULT get_Direction(VARIANT* Direction) = 0;
  virtual HRESULT get_Angle(VARIANT* Angle) = 0;
  virtual HRESULT get_Distance(VARIANT* Distance) = 0;
  virtual HRESULT get_Shape(IHostGeometry** Shape) = 0;
  virtual HRESULT put_MeasurementType(voskSurveyCOGOTraverseMeasType MeasurementType) = 0;
  virtual HRESULT get_MeasurementType(voskSurveyCOGOTraverseMeasType* MeasurementType) = 0;
  virtual HRESULT get_FromPoint(ISurveyPoint** FromPoint) = 0;
  virtual HRESULT put_ToPoint(ISurveyPoint* ToPoint) = 0;
  virtual HRESULT get_ToPoint(ISurveyPoint** ToPoint) = 0;
  virtual HRESULT put_RefDirectionType(voskSurveyCOGOTraverseRefDirType RefDirectionType) = 0;
  virtual HRESULT get_RefDirectionType(voskSurveyCOGOTraverseRefDirType* RefDirectionType) = 0;
  virtual HRESULT put_RefAngle(VARIANT RefAngle) = 0;
  virtual HRESULT get_RefAngle(VARIANT* RefAngle) = 0;
  // The argument is a bare IUnknown because the measurement's interface depends on the type. Keep
  // the two consistent, since the compiler can't check them against each other.
  virtual HRESULT SetMeasurement1(voskSurveyCOGOTraverseCurveParamType Type, IUnknown* Measurement) = 0;
  virtual HRESULT GetMeasurement1(voskSurveyCOGOTraverseCurveParamType* Type, IUnknown** Measurement) = 0;
  virtual HRESULT SetMeasurement2(voskSurveyCOGOTraverseCurveParamType Type, IUnknown* Measurement) = 0;
  virtual HRESULT GetMeasurement2(voskSurveyCOGOTraverseCurveParamType* Type, IUnknown** Measurement) = 0;
  virtual HRESULT put_Solution(voskSurveyCOGOCircularCurveSolutionType Solution) = 0;
  virtual HRESULT get_Solution(voskSurveyCOGOCircularCurveSolutionType* Solution) = 0;
  virtual HRESULT IsNew(VARIANT_BOOL* IsNew) = 0;
  virtual HRESULT IsValid(VARIANT_BOOL* IsValid) = 0;
  virtual HRESULT Store(IHostEnvelope* InvalidArea) = 0;
  // Call this for the legs before computing the traverse, in the order of the line, since a target
  // can be placed only once the point it is measured from has a position.
  virtual HRESULT Compute() = 0;
};

// Creates its legs itself: NewMeasurement returns one to be filled in, and there is no method to
// insert an existing object. The order matters, as a leg goes on from the point the line has
// reached.
struct ICOGOTraverseMeasurementSequence : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D673B14C-E36A-11D5-99D2-00105A904F94}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT get_Measurement(int32_t Index, ICOGOTraverseMeasurement** Measurement) = 0;
  // Index -1: at the end.
  virtual HRESULT NewMeasurement(int32_t Index, ICOGOTraverseMeasurement** Measurement) = 0;
  virtual HRESULT RemoveMeasurement(int32_t Index) = 0;
  virtual HRESULT Clear() = 0;
};

// The backsight measurement leads from the start point to the backsight point, the foresight measurement from
// the end point to the foresight point. `RelErrorLimit` is in per cent.
struct ICOGOTraverse : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{76B1290E-480C-4721-BE98-6AEBD54A68C1}"_guid;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT put_Date(VARIANT Date) = 0;
  virtual HRESULT get_Date(VARIANT* Date) = 0;
  virtual HRESULT put_Comment(BSTR Comment) = 0;
  virtual HRESULT get_Comment(BSTR* Comment) = 0;
  virtual HRESULT put_TraverseType(voskSurveyCOGOTraverseType TraverseType) = 0;
  virtual HRESULT get_TraverseType(voskSurveyCOGOTraverseType* TraverseType) = 0;
  virtual HRESULT put_AdjustmentMethod(voskSurveyCOGOTraverseAdjustmentMethod AdjustmentMethod) = 0;
  virtual HRESULT get_AdjustmentMethod(voskSurveyCOGOTraverseAdjustmentMethod* AdjustmentMethod) = 0;
  virtual HRESULT put_MisclosureLimit(VARIANT MisclosureLimit) = 0;
  virtual HRESULT get_MisclosureLimit(VARIANT* MisclosureLimit) = 0;
  // For a misclosure of 0.05 m over 500 m the relative error is 0.0001, which is 0.01 as a limit
  // in per cent.
  virtual HRESULT put_RelErrorLimit(VARIANT RelErrorLimit) = 0;
  virtual HRESULT get_RelErrorLimit(VARIANT* RelErrorLimit) = 0;
  virtual HRESULT put_StdDevAngle(VARIANT StdDevAngle) = 0;
  virtual HRESULT get_StdDevAngle(VARIANT* StdDevAngle) = 0;
  virtual HRESULT put_StdDevDistance(VARIANT StdDevDistance) = 0;
  virtual HRESULT get_StdDevDistance(VARIANT* StdDevDistance) = 0;
  virtual HRESULT put_StartPoint(ISurveyPoint* StartPoint) = 0;
  virtual HRESULT get_StartPoint(ISurveyPoint** StartPoint) = 0;
  // Takes an ISimpleMeasurement, not the ICOGOSimpleMeas of the constructions. The backsight point
  // has no setter and comes from this measurement; the foresight works the same way at the end
  // point.
  virtual HRESULT put_BacksightMeasurement(ISimpleMeasurement* BacksightMeasurement) = 0;
  virtual HRESULT get_BacksightMeasurement(ISimpleMeasurement** BacksightMeasurement) = 0;
  virtual HRESULT get_BacksightPoint(ISurveyPoint** BacksightPoint) = 0;
  virtual HRESULT put_EndPoint(ISurveyPoint* EndPoint) = 0;
  virtual HRESULT get_EndPoint(ISurveyPoint** EndPoint) = 0;
  virtual HRESULT get_ForesightPoint(ISurveyPoint** ForesightPoint) = 0;
  virtual HRESULT put_ForesightMeasurement(ISimpleMeasurement* ForesightMeasurement) = 0;
  virtual HRESULT get_ForesightMeasurement(ISimpleMeasurement** ForesightMeasurement) = 0;
  // There is no setter for the sequence. Legs are added and removed through the object returned
  // here.
  virtual HRESULT get_MeasSequence(ICOGOTraverseMeasurementSequence** MeasSequence) = 0;
};

struct IEnumCOGOMeasurementResult : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{A57CF949-18FD-498D-A146-93ABADD6797D}"_guid;
  // Starts the enumeration over. The loop then runs while NextMeasResult succeeds; a test for
  // S_FALSE, the usual end mark of COM enumerators, wouldn't stop it.
  virtual HRESULT Reset() = 0;
  // E_FAIL at the end. Each may be null.
  virtual HRESULT NextMeasResult(IPolarMeasurement** Measurement, ISurveyPoint** TargetPoint,
                                 ISurveyCoordinate** TargetCoordinate) = 0;
};

// Of the last computation. The numbers live as long as the object, the results of measurements are stored.
struct ICOGOTraverseResults : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7B616DCD-FE37-429E-A0E0-39820CC65F2F}"_guid;
  // The figures are plain doubles, which have no empty state, so check the HRESULT before using
  // one.
  virtual HRESULT get_TotalSideLength(double* TotalSideLength) = 0;
  virtual HRESULT get_MisclosureEast(double* MisclosureEast) = 0;
  virtual HRESULT get_MisclosureNorth(double* MisclosureNorth) = 0;
  virtual HRESULT get_MisclosureHeight(double* MisclosureHeight) = 0;
  virtual HRESULT get_MisclosureDistance(double* MisclosureDistance) = 0;
  virtual HRESULT get_MisclosureDirection(double* MisclosureDirection) = 0;
  virtual HRESULT get_MisclosureRatio(double* MisclosureRatio) = 0;
  virtual HRESULT get_AdjustedArea(double* AdjustedArea) = 0;
  virtual HRESULT get_MeasurementResults(IEnumCOGOMeasurementResult** MeasurementResults) = 0;
};

// `OnAfterCompute` comes after success only.
struct ICOGOComputationEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{984BEDD5-0A68-492B-804A-40C04A5F0CBE}"_guid;
  // A failed computation brings this call without the one after it. A listener that takes a lock
  // or shows progress here can't rely on OnAfterCompute to undo it.
  virtual HRESULT OnBeforeCompute() = 0;
  virtual HRESULT OnAfterCompute() = 0;
};

// ---- settings of a survey

// Ground to grid: lengths are multiplied by the scale, the angle is added to directions.
struct ISurveyExtensionCOGOPkg : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{76B7E2AD-E8A2-11D5-9252-00508B48AE82}"_guid;
  // With a scale of 0.9996 a ground length of 100 becomes 99.96 on the grid, and with an angle of
  // 1.5 degrees a direction of 89 becomes 90.5. The way back divides by the scale and subtracts
  // the angle.
  virtual HRESULT put_ScaleCorrection(VARIANT ScaleCorrection) = 0;
  virtual HRESULT get_ScaleCorrection(VARIANT* ScaleCorrection) = 0;
  // Takes the bare number without a unit, while GetAngleCorrection can hand out the unit as well.
  // Ask for it before converting the angle.
  virtual HRESULT SetAngleCorrection(VARIANT AngleCorrection) = 0;
  // Unit may be null.
  virtual HRESULT GetAngleCorrection(VARIANT* AngleCorrection, IUnitbase** Unit) = 0;
};

// ...Class: the extension of the survey class.
inline constexpr GUID CLSID_COGOModel = "{966D0F92-BCC3-11D4-BA8B-5AF858000000}"_guid;
// Class identifiers come in pairs, and the two of a pair are easily confused: this one differs
// from its extension class in a single digit, 5F9CBCC8 against 5F9CBCC4.
inline constexpr GUID CLSID_COGOSimpleMeas = "{5F9CBCC8-BCC3-11D4-BA8B-5AF858000000}"_guid;
inline constexpr GUID CLSID_COGOSimpleMeasClass = "{5F9CBCC4-BCC3-11D4-BA8B-5AF858000000}"_guid;
inline constexpr GUID CLSID_COGOCompositeMeas = "{5F9CBCC7-BCC3-11D4-BA8B-5AF858000000}"_guid;
inline constexpr GUID CLSID_COGOCompositeMeasClass = "{5F9CBCC3-BCC3-11D4-BA8B-5AF858000000}"_guid;
// Here the interface, the object and the extension also differ in one digit: 73B747B9 is the
// interface, 73B747BA the object and 73B747B8 the extension. An interface identifier can't be used
// to create an object.
inline constexpr GUID CLSID_COGODirDistClass = "{73B747B8-12BD-11D5-9FEF-00104B4C8512}"_guid;
inline constexpr GUID CLSID_COGODirDist = "{73B747BA-12BD-11D5-9FEF-00104B4C8512}"_guid;
inline constexpr GUID CLSID_COGODeflAngleDistClass = "{8160AAB2-FA5F-4B15-98BD-23D74285D290}"_guid;
inline constexpr GUID CLSID_COGODeflAngleDist = "{2A42689E-3B33-4550-B46C-237AA6F70730}"_guid;
inline constexpr GUID CLSID_COGODeltaXYClass = "{E8E8E957-1308-11D5-9780-00105A46CDDF}"_guid;
inline constexpr GUID CLSID_COGODeltaXY = "{E8E8E955-1308-11D5-9780-00105A46CDDF}"_guid;
inline constexpr GUID CLSID_COGODirDirInterClass = "{585E3185-8671-4EC6-B68B-FCCB49E44E50}"_guid;
inline constexpr GUID CLSID_COGODirDirInter = "{3BD03B84-B6EF-44E6-A3BE-8A4B745C5ABA}"_guid;
inline constexpr GUID CLSID_COGODirDistInterClass = "{109FA775-1964-11D5-9B63-00104B47DEC1}"_guid;
inline constexpr GUID CLSID_COGODirDistInter = "{109FA771-1964-11D5-9B63-00104B47DEC1}"_guid;
inline constexpr GUID CLSID_COGODistDistInterClass = "{43147814-1609-41AE-83C3-C1038DEB7005}"_guid;
inline constexpr GUID CLSID_COGODistDistInter = "{863791E1-9F58-4AA5-BDC3-B55ED794CABE}"_guid;
inline constexpr GUID CLSID_COGOCircularCurveClass = "{4E82C6FC-33C2-11D5-A014-00104B4C8512}"_guid;
inline constexpr GUID CLSID_COGOCircularCurve = "{4E82C6FF-33C2-11D5-A014-00104B4C8512}"_guid;
inline constexpr GUID CLSID_COGOFilletCurveClass = "{6DA32783-2811-11D5-9B79-00104B47DEC1}"_guid;
inline constexpr GUID CLSID_COGOFilletCurve = "{6DA32781-2811-11D5-9B79-00104B47DEC1}"_guid;
inline constexpr GUID CLSID_COGOTraverseClass = "{01E70F23-496B-11D5-9BB6-00104B47DEC1}"_guid;
inline constexpr GUID CLSID_COGOTraverse = "{01E70F21-496B-11D5-9BB6-00104B47DEC1}"_guid;
inline constexpr GUID CLSID_COGOStationAndOffsetClass = "{79B17E80-C709-4180-BC73-1CD64EFCB513}"_guid;
inline constexpr GUID CLSID_COGOStationAndOffset = "{5851C02F-1217-4A5F-8C69-808EA360BE6A}"_guid;
inline constexpr GUID CLSID_SurveyExtensionCOGOPkg = "{76B7E2AE-E8A2-11D5-9252-00508B48AE82}"_guid;
inline constexpr GUID CLSID_SurveyExtensionCOGOPkgPP = "{76B7E2AF-E8A2-11D5-9252-00508B48AE82}"_guid;

// Classes of this category add survey class definitions to the COGO model.
inline constexpr GUID CATID_COGOPackageSurveyObjects = "{79B4603F-9A62-4EC1-B543-E1CD4B72090B}"_guid;
