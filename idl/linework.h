// COGO measurements and computations.
#pragma once

#include "idl/types.h"

enum voskSurveyCOGOMeasurementType : int32_t {
  voskSurveyCOGOMeasurementUnknown = 0,
  voskSurveyCOGOMeasurementSegment = 1,
  voskSurveyCOGOMeasurementDirection = 2,
  voskSurveyCOGOMeasurementDistance = 3,
  voskSurveyCOGOMeasurementVector = 4,
  voskSurveyCOGOMeasurementAngle = 5,
  voskSurveyCOGOMeasurementParallel = 6,
};

enum voskSurveyCOGOAngleType : int32_t {
  voskSurveyCOGOAngleUnknown = 0,
  voskSurveyCOGOAnglePlanar = 1,
  voskSurveyCOGOAngleSpatial = 2,
};

enum voskSurveyCOGODistType : int32_t {
  voskSurveyCOGODistUnknown = 0,
  voskSurveyCOGODistPlanar = 1,
  voskSurveyCOGODistSpatial = 2,
};

enum voskSurveyCOGODirDistInterSolutionType : int32_t {
  voskSurveyCOGODirDistInterFirstSolution = 1,
  voskSurveyCOGODirDistInterSecondSolution = 2,
};

enum voskSurveyCOGODistDistInterSolutionType : int32_t {
  voskSurveyCOGODistDistInterRightSolution = 1,
  voskSurveyCOGODistDistInterLeftSolution = 2,
};

enum voskSurveyCOGOCircularCurveSolutionType : int32_t {
  voskSurveyCOGOCircularCurveLeftSolution = 0,
  voskSurveyCOGOCircularCurveRightSolution = 1,
};

enum voskSurveyCOGOCircularCurveRefDirType : int32_t {
  voskSurveyCOGOCircularCurveRefDirTangent = 1,
  voskSurveyCOGOCircularCurveRefDirChord = 2,
  voskSurveyCOGOCircularCurveRefDirCenter = 3,
};

enum voskSurveyCOGOCircularCurveParamsType : int32_t {
  voskSurveyCOGOCircularCurveParam1 = 1,
  voskSurveyCOGOCircularCurveParam2 = 2,
};

enum voskSurveyCOGOCircularCurveRoleType : int32_t {
  voskSurveyCOGOCircularCurveRoleRefDirTangent = 1,
  voskSurveyCOGOCircularCurveRoleRefDirChord = 2,
  voskSurveyCOGOCircularCurveRoleRefDirCenter = 3,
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
  voskSurveyCOGOCircularCurveRoleRadiusSegment1 = 101,
  voskSurveyCOGOCircularCurveRoleRadiusSegment2 = 102,
  voskSurveyCOGOCircularCurveRoleFromPoint = 1000,
  voskSurveyCOGOCircularCurveRoleResultPoint = 2000,
  voskSurveyCOGOCircularCurveRoleCenterPoint = 2001,
};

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

enum voskSurveyCOGOTraverseMeasType : int32_t {
  voskSurveyCOGOTraverseMeasTypeTraverse = 0,
  voskSurveyCOGOTraverseMeasTypeSideshot = 1,
};

enum voskSurveyCOGOTraverseRefDirType : int32_t {
  voskSurveyCOGOTraverseRefDirTypeNone = 0,
  voskSurveyCOGOTraverseRefDirTypeST = 1,  // straight
  voskSurveyCOGOTraverseRefDirTypeTA = 2,  // tangent
  voskSurveyCOGOTraverseRefDirTypeCP = 3,  // centre point
  voskSurveyCOGOTraverseRefDirTypeCH = 4,  // chord
};

enum voskSurveyCOGOTraverseCurveParamType : int32_t {
  voskSurveyCOGOTraverseCurveTypeNone = 0,
  voskSurveyCOGOTraverseCurveTypeDI = 1,   // straight
  voskSurveyCOGOTraverseCurveTypeAL = 2,   // arc length
  voskSurveyCOGOTraverseCurveTypeRA = 3,   // radius
  voskSurveyCOGOTraverseCurveTypeDE = 4,   // delta angle
  voskSurveyCOGOTraverseCurveTypeHDE = 5,  // half the delta angle
  voskSurveyCOGOTraverseCurveTypeCH = 6,   // chord
};

enum voskSurveyCOGOStationAndOffsetType : int32_t {
  voskSurveyCOGOStationAndOffsetSpacedEven = 1,
  voskSurveyCOGOStationAndOffsetFixedDist = 2,
  voskSurveyCOGOStationAndOffsetVariableDist = 3,
};

enum voskSurveyCOGOStationAndOffsetSegmentType : int32_t {
  voskSurveyCOGOStationAndOffestSegmentDist = 1,
  voskSurveyCOGOStationAndOffestSegmentDeltaAngle = 2,
  voskSurveyCOGOStationAndOffestSegmentChord = 3,
  voskSurveyCOGOStationAndOffestSegmentTangent = 4,
};

enum voskSurveyCOGOCompositeMeasFieldID : int32_t {
  voskSurveyCOGOCompositeMeasSubType = 0,
  voskSurveyCOGOCompositeMeasAngleType = 1,
  voskSurveyCOGOCompositeMeasAngle = 2,
  voskSurveyCOGOCompositeMeasDistType = 3,
  voskSurveyCOGOCompositeMeasDist = 4,
};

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

enum voskSurveyCOGOCompositeMeasRoleType : int32_t {
  voskSurveyCOGOCompositeMeasRoleSegment1 = 1,
  voskSurveyCOGOCompositeMeasRoleSegment2 = 2,
  voskSurveyCOGOCompositeMeasRolePoint11 = 3,
  voskSurveyCOGOCompositeMeasRolePoint12 = 4,
  voskSurveyCOGOCompositeMeasRolePoint21 = 5,
  voskSurveyCOGOCompositeMeasRolePoint22 = 6,
};

enum voskSurveyCOGODirDistRoleType : int32_t {
  voskSurveyCOGODirDistRoleSegment = 1,
  voskSurveyCOGODirDistRoleFromPoint = 1000,
  voskSurveyCOGODirDistRoleResultPoint = 2000,
};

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

enum voskSurveyCOGOCircularCurveFieldID : int32_t {
  voskSurveyCOGOCircularCurveSolutionField = 0,
  voskSurveyCOGOCircularCurveCreateCenterPoint = 1,
};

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

enum voskSurveyCOGOStationAndOffsetFieldID : int32_t {
  voskSurveyCOGOStationAndOffsetTypeField = 0,
  voskSurveyCOGOStationAndOffsetPolylineField = 1,
  voskSurveyCOGOStationAndOffsetParametersField = 2,
  voskSurveyCOGOStationAndOffsetProportionField = 3,
};

enum voskSurveyCOGOStationAndOffsetRoleType : int32_t {
  voskSurveyCOGOStationAndOffsetRoleSegment = 1,
  voskSurveyCOGOStationAndOffsetRoleFromPoint = 1000,
  voskSurveyCOGOStationAndOffsetRoleToPoint = 1001,
  voskSurveyCOGOStationAndOffsetRoleResultPoint = 2000,
};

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
inline constexpr HRESULT E_COGO_INCOMPLETE = MakeResult(0x80040200);
inline constexpr HRESULT E_COGO_INCORRECT = MakeResult(0x80040201);
inline constexpr HRESULT E_COGO_INVALIDCOORDINATE = MakeResult(0x80040202);
inline constexpr HRESULT E_COGO_NORESULT = MakeResult(0x80040203);
