// The converter for text files.
#pragma once

#include "idl/types.h"

enum voskSurveyAsciiExportDelimiterType : int32_t {
  voskSurveyAE_DT_Point = 0,
  voskSurveyAE_DT_Semikolon = 1,
  voskSurveyAE_DT_Space = 2,
  voskSurveyAE_DT_Tabulator = 3,
};

enum voskSurveyAsciiLinearUnit : int32_t {
  voskSurveyAscii_LU_Foot = 0,
  voskSurveyAscii_LU_USFoot = 1,
  voskSurveyAscii_LU_Inch = 2,
  voskSurveyAscii_LU_Kilometer = 3,
  voskSurveyAscii_LU_Meter = 4,
  voskSurveyAscii_LU_Mile = 5,
  voskSurveyAscii_LU_Milimeter = 6,
  voskSurveyAscii_LU_NauticalMile = 7,
  voskSurveyAscii_LU_Yard = 8,
};

enum voskSurveyAIWColumnID : int32_t {
  voskSurveyAIWColumnUnused = 0,
  voskSurveyAIWColumnPointID = 1,
  voskSurveyAIWColumnEastingX = 2,
  voskSurveyAIWColumnNorthingY = 3,
  voskSurveyAIWColumnHeightZ = 4,
  voskSurveyAIWColumnDate = 5,
  voskSurveyAIWColumnComment = 6,
  voskSurveyAIWColumnM0 = 7,
  voskSurveyAIWColumnQxx = 8,
  voskSurveyAIWColumnQxy = 9,
  voskSurveyAIWColumnQxz = 10,
  voskSurveyAIWColumnQyy = 11,
  voskSurveyAIWColumnQyz = 12,
  voskSurveyAIWColumnQzz = 13,
  voskSurveyAIWColumnRa = 14,
  voskSurveyAIWColumnRl = 15,
  voskSurveyAIWColumnRw = 16,
  voskSurveyAIWColumnRh = 17,
};

enum voskSurveyAIWDelimiterTypes : int32_t {
  voskSurveyAIW_DT_Character = 0,
  voskSurveyAIW_DT_Position = 1,
};

enum voskSurveyAIWCoordinateTypes : int32_t {
  voskSurveyAIW_CT_Cartesian = 0,
  voskSurveyAIW_CT_Geodetic = 1,
  voskSurveyAIW_CT_Grid = 2,
};

enum voskSurveyAIWLinearUnits : int32_t {
  voskSurveyAIW_LU_Meter = 0,
  voskSurveyAIW_LU_FeetUS = 1,
  voskSurveyAIW_LU_FeetInt = 2,
};

enum voskSurveyAIWDefaultCoordClass : int32_t {
  voskSurveyAIW_DCC_Estimated = 0,
  voskSurveyAIW_DCC_Control = 1,
};

enum voskSurveyAIWHeightMode : int32_t {
  voskSurveyAIW_HM_Ellipsoidal = 0,
  voskSurveyAIW_HM_Orthometric = 1,
};
