// Total-station measurements and computations.
#pragma once

#include "idl/types.h"

enum voskSurveyTacmoMeasurementRoleType : int32_t {
  voskSurveyTacmoMeasurementRoleOriginPoint = 1,
  voskSurveyTacmoMeasurementRoleDestinationPoint = 2,
};

enum voskSurveyPointUsageType : int32_t {
  voskSurveyPointUsageUnknown = 0,
  voskSurveyPointUsageFixedHeight = 1,
  voskSurveyPointUsageFixedPos = 2,
  voskSurveyPointUsageFixed = 3,
  voskSurveyPointUsageNew = 4,
};

enum voskSurveyTacmoSetupFieldID : int32_t {
  voskSurveyTacmoSetupName = 0,
  voskSurveyTacmoSetupInstrumentHeight = 1,
  voskSurveyTacmoSetupDate = 2,
  voskSurveyTacmoSetupComment = 3,
};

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
inline constexpr HRESULT E_Tacmo_PARTNOTREMOVABLE = MakeResult(0x80040300);  // in use by a computation
inline constexpr HRESULT E_Tacmo_PARTNOTCOMPLETE =
    MakeResult(0x80040301);  // for example a measurement without its destination point
inline constexpr HRESULT E_Tacmo_PARTNOTADDABLE =
    MakeResult(0x80040302);  // for example a measurement from another point than the setup's
inline constexpr HRESULT E_Tacmo_OBJECTINUSE = MakeResult(0x80040303);  // can't be deleted
