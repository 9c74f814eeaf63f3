// Survey points and their coordinates.
#pragma once

#include "idl/types.h"

enum voskSurveyKVCoordinateType : int32_t {
  voskSurveyKVCoordinateComputed = 1,
  voskSurveyKVCoordinateImported = 2,
  voskSurveyKVCoordinateMean = 3,
};

enum voskSurveyKVPointFieldID : int32_t {
  voskSurveyKVPointName = 0,
  voskSurveyKVPointX = 1,
  voskSurveyKVPointY = 2,
  voskSurveyKVPointZ = 3,
  voskSurveyKVPointM0 = 4,
  voskSurveyKVPointQxx = 5,
  voskSurveyKVPointQxy = 6,
  voskSurveyKVPointQxz = 7,
  voskSurveyKVPointQyy = 8,
  voskSurveyKVPointQyz = 9,
  voskSurveyKVPointQzz = 10,
  voskSurveyKVPointDate = 11,
};

enum voskSurveyKVCoordinateFieldID : int32_t {
  voskSurveyKVCoordinateM0 = 0,
  voskSurveyKVCoordinateQxx = 1,
  voskSurveyKVCoordinateQxy = 2,
  voskSurveyKVCoordinateQxz = 3,
  voskSurveyKVCoordinateQyy = 4,
  voskSurveyKVCoordinateQyz = 5,
  voskSurveyKVCoordinateQzz = 6,
  voskSurveyKVCoordinateCreationRole = 7,
  voskSurveyKVCoordinateIncludeInMean = 8,
  voskSurveyKVCoordinateProvider = 9,
  voskSurveyKVCoordinateProvidingCoord = 10,
  voskSurveyKVCoordinateDate = 11,
  voskSurveyKVCoordinateInfo = 12,
};

using voskSurveyKVCoordinatesFieldID = voskSurveyKVCoordinateFieldID;

enum voskSurveyKVPointRoleType : int32_t {
  voskSurveyKVPointRoleCurrentCoordAutomatic = 1,
  voskSurveyKVPointRoleCurrentCoordFixed = 2,
  voskSurveyKVPointRoleNotCurrentCoord = 3,
};

enum voskSurveyPointModelFieldID : int32_t {
  voskSurveyPointModelPrefix = 0,
};

using voskSurveyMarkworkError = HRESULT;
inline constexpr HRESULT E_PO_SURVEYDELETED = MakeResult(0x80040200);
inline constexpr HRESULT E_PO_NOCURRENTCOORD = MakeResult(0x80040201);
inline constexpr HRESULT E_PO_NOPROVIDER = MakeResult(0x80040202);
inline constexpr HRESULT E_PO_COORDINATEDELETED = MakeResult(0x80040203);
inline constexpr HRESULT E_PO_INVALIDCALL = MakeResult(0x80040204);
