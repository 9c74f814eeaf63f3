// The survey layer on the map.
#pragma once

#include "idl/types.h"

struct IHostApplication;

// The system's extensions in the map editor, started by CorvaneSurveyExtension, which they get at their
// start: VT_UNKNOWN. It is their IHostExtensionManager.
inline constexpr CATID CATID_MxExtensions = "{19A8A221-140A-11D6-9269-00508B48AE82}"_guid;

struct ICorvaneSurveyExtension : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B679B849-13FC-11D6-9269-00508B48AE82}"_guid;
  virtual HRESULT get_Application(IHostApplication** Application) = 0;  // E_FAIL while it isn't running
};

inline constexpr CLSID CLSID_CorvaneSurveyExtension = "{B679B84A-13FC-11D6-9269-00508B48AE82}"_guid;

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
