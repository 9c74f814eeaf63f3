// The converter for JEX files.
#pragma once

#include "idl/types.h"

enum voskSurveyFormatTemplateUsageType : int32_t;

enum voskSurveyJEXFormatTemplateType : int32_t {
  voskSurveyJEXFormat8 = 0,
  voskSurveyJEXFormat16 = 1,
};

// Marks the converter.
struct IJEXFormatConverter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{22CF9A17-A0EC-11D4-91F6-00508B48AE82}"_guid;
};

// The write side of a template: how many characters the values of an exported file have.
struct IJEXFormatTemplate : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{653D0BF7-5BE9-11D5-A045-00104B4C8512}"_guid;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT put_Description(BSTR Description) = 0;
  virtual HRESULT put_UsageType(voskSurveyFormatTemplateUsageType UsageType) = 0;
  virtual HRESULT get_FormatType(voskSurveyJEXFormatTemplateType* FormatType) = 0;
  virtual HRESULT put_FormatType(voskSurveyJEXFormatTemplateType FormatType) = 0;
};

inline constexpr GUID LIBID_Wordport = "{22CF9A0B-A0EC-11D4-91F6-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_JEXFormatConverter = "{22CF9A18-A0EC-11D4-91F6-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_JEXFormatTemplate = "{653D0BF8-5BE9-11D5-A045-00104B4C8512}"_guid;

// Handlers of operation codes (IOperationCodeHandler) for this format.
inline constexpr CATID CATID_JEXFormatCodeHandlers = "{9ADC251C-A113-11D4-91F6-00508B48AE82}"_guid;
