// The converter for JEX files.
#pragma once

#include "idl/types.h"

enum voskSurveyJEXFormatTemplateType : int32_t {
  voskSurveyJEXFormat8 = 0,
  voskSurveyJEXFormat16 = 1,
};
