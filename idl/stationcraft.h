// Tools and drawing for total-station data.
#pragma once

#include "idl/types.h"

enum voskSurveyTacmoRenderingUnit : int32_t {
  voskSurveyTacmoRenderingUnitDefault = 0,
  voskSurveyTacmoRenderingUnitMapUnits = 1,
  voskSurveyTacmoRenderingUnitUIUnits = 2,
};

inline constexpr CLSID CLSID_TacmoTacheometryTool = "{04B65170-33DC-11D5-B941-00508B03EE51}"_guid;
inline constexpr CLSID CLSID_TacmoTraverseTool = "{21B7FB53-15F6-4F98-8191-C9566FEBABC3}"_guid;
inline constexpr CLSID CLSID_TacmoAdjustmentTool = "{4ADC6BEE-CD0E-4047-8172-B4080C4D6D4B}"_guid;
inline constexpr CLSID CLSID_TacmoResectionTool = "{9C7D8BE0-6ED1-451E-BD4C-7556FEE4AD89}"_guid;
inline constexpr CLSID CLSID_TacmoFreeStationTool = "{D7BDEA25-A8C8-441F-BE62-080055FEB687}"_guid;
inline constexpr GUID LIBID_Stationcraft = "{89E971F1-12E5-11D5-BAE9-C8AA62000000}"_guid;
