// The converter for SDR files, its format and templates.
#pragma once

#include "idl/types.h"

// Declared with its underlying type, so that put_UsageType can take it by value without the
// definition. The definition has to name int32_t too, or the two declarations conflict.
enum voskSurveyFormatTemplateUsageType : int32_t;

enum voskSurveySDRFormatTemplateType : int32_t {
  voskSurveySDRFormat2x = 0,
  voskSurveySDRFormat33 = 1,
};

// No methods beyond IUnknown: the id alone sets this format apart from others.
struct ISDRSurveyFormat : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FC730E73-07C2-11D5-9FDE-00104B4C8512}"_guid;
};

struct ISDRFormatConverter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FC730E75-07C2-11D5-9FDE-00104B4C8512}"_guid;
};

struct ISDRFormatTemplate : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BFA19FF3-7686-11D5-A06E-00104B4C8512}"_guid;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT put_Description(BSTR Description) = 0;
  virtual HRESULT put_UsageType(voskSurveyFormatTemplateUsageType UsageType) = 0;
  // The one property that can be read back here. Name, description and usage type have only
  // setters in this interface.
  virtual HRESULT get_FormatType(voskSurveySDRFormatTemplateType* Type) = 0;
  virtual HRESULT put_FormatType(voskSurveySDRFormatTemplateType FormatType) = 0;
};

inline constexpr GUID CLSID_SDRSurveyFormat = "{FC730E74-07C2-11D5-9FDE-00104B4C8512}"_guid;
inline constexpr GUID CLSID_SDRFormatConverter = "{FC730E76-07C2-11D5-9FDE-00104B4C8512}"_guid;
inline constexpr GUID CLSID_SDRFormatTemplate = "{BFA19FF4-7686-11D5-A06E-00104B4C8512}"_guid;
