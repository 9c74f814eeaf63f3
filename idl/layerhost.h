// The survey layer on the map.
#pragma once

#include "idl/types.h"

enum voskSurveyFeatureVertexSymbolType : int32_t {
  voskSurveyFeatureVertexSymbolUnknown = 0,
  voskSurveyLinkedFeatureVertexSymbol = 1,
  voskSurveySnappedFeatureVertexSymbol = 2,
  voskSurveyLinkLineSymbol = 3,
};

enum voskSurveyTextPosOffsetType : int32_t {
  voskSurveyPosOffsetTypeMapUnits = 0,
  voskSurveyPosOffsetTypePixels = 1,
};

using voskSurveyTextPositionType = voskSurveyTextPosOffsetType;
