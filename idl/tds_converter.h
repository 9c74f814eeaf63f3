// The converters for TDS files: coordinates and raw measurements.
#pragma once

#include "idl/types.h"

enum voskSurveyFormatTemplateUsageType : int32_t;

enum voskSurveyTDSDescriptionType : int32_t {
  voskSurveyTDSCoordPointComment = 0,
  voskSurveyTDSCoordCoordinateComment = 1,
  voskSurveyTDSCoordFeatureCode = 2,
};

enum voskSurveyTDSNoteType : int32_t {
  voskSurveyTDSMeasurementComment = 0,
  voskSurveyTDSFeatureCode = 1,
};

struct ITDSCoordConverter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{AD72FCA4-69D0-11D4-AC8F-00A024CFF299}"_guid;
};

struct ITDSCoordFormat : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{DE53A265-D4B8-11D4-9740-00105A46CDDF}"_guid;
};

struct ITDSCoordTemplate : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{DE53A267-D4B8-11D4-9740-00105A46CDDF}"_guid;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT put_Description(BSTR Description) = 0;
  virtual HRESULT put_UsageType(voskSurveyFormatTemplateUsageType UsageType) = 0;
  virtual HRESULT get_DescriptionType(voskSurveyTDSDescriptionType* Type) = 0;
  virtual HRESULT put_DescriptionType(voskSurveyTDSDescriptionType DescriptionType) = 0;
};

struct ITDSRawConverter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7284A101-EB1B-11D4-974F-00105A46CDDF}"_guid;
};

struct ITDSRawFormat : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{ECA2C9F3-F1CD-11D4-9759-00105A46CDDF}"_guid;
};

struct ITDSRawTemplate : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{827C26D7-0E1C-11D5-977A-00105A46CDDF}"_guid;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT put_Description(BSTR Description) = 0;
  virtual HRESULT put_UsageType(voskSurveyFormatTemplateUsageType UsageType) = 0;
  virtual HRESULT get_DescriptionType(voskSurveyTDSNoteType* Type) = 0;
  virtual HRESULT put_DescriptionType(voskSurveyTDSNoteType DescriptionType) = 0;
};

inline constexpr GUID CLSID_TDSCoordConverter = "{AD72FCA5-69D0-11D4-AC8F-00A024CFF299}"_guid;
inline constexpr GUID CLSID_TDSCoordTemplate = "{DE53A268-D4B8-11D4-9740-00105A46CDDF}"_guid;
inline constexpr GUID CLSID_TDSCoordTemplatePP = "{DE53A269-D4B8-11D4-9740-00105A46CDDF}"_guid;
inline constexpr GUID CLSID_TDSRawConverter = "{7284A102-EB1B-11D4-974F-00105A46CDDF}"_guid;
inline constexpr GUID CLSID_TDSRawTemplatePP = "{827C26D6-0E1C-11D5-977A-00105A46CDDF}"_guid;
inline constexpr GUID CLSID_TDSRawTemplate = "{827C26D8-0E1C-11D5-977A-00105A46CDDF}"_guid;
