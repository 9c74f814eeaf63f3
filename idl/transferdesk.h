// Import and export of field files: their commands in both host applications, the pages on which they are set
// up, and the definition that carries what was chosen from one page to the next and into the run.
#pragma once

#include "idl/types.h"

struct IEnumSurvey;
struct IHostGeoTransformation;
struct IHostSpatialReference;
struct IStdDevSurveyCoordinate;
struct ISurvey;
struct ISurveyConverter;
struct IUnitbase;
enum voskSurveyExportDataType : int32_t;
enum voskSurveyUOMType : int32_t;
enum voskTransfercoreType : int32_t;

enum voskSurveyExportedCoordType : int32_t {
  voskSurveyExportedCoordCurrent = 0,
  voskSurveyExportedCoordAll = 1,
};

// What one import or export needs. What was never set: E_FAIL and null. Null is refused, unless said
// otherwise.
struct IDataExchangeDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4F5DAB16-C21B-11D4-91FF-00508B48AE82}"_guid;
  virtual HRESULT get_DataExchangeType(voskTransfercoreType* DataExchangeType) = 0;
  virtual HRESULT put_DataExchangeType(voskTransfercoreType DataExchangeType) = 0;
  virtual HRESULT get_Application(IUnknown** Application) = 0;
  virtual HRESULT putref_Application(IUnknown* Application) = 0;
  virtual HRESULT get_Survey(ISurvey** Survey) = 0;  // that the file goes into or comes from
  virtual HRESULT putref_Survey(ISurvey* Survey) = 0;
  // The surveys to choose from, or those chosen. Everybody shares one cursor: reset it first.
  virtual HRESULT get_SurveyCollection(IEnumSurvey** SurveyCollection) = 0;
  virtual HRESULT putref_SurveyCollection(IEnumSurvey* SurveyCollection) = 0;
  virtual HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) = 0;  // of the file
  virtual HRESULT putref_SpatialReference(IHostSpatialReference* SpatialReference) = 0;
  virtual HRESULT get_Filename(BSTR* Filename) = 0;
  virtual HRESULT put_Filename(BSTR Filename) = 0;
  virtual HRESULT get_SurveyConverter(ISurveyConverter** SurveyConverter) = 0;
  virtual HRESULT putref_SurveyConverter(ISurveyConverter* SurveyConverter) = 0;  // null: none
  virtual HRESULT get_PrefixSeparator(BSTR* PrefixSeparator) = 0;
  virtual HRESULT put_PrefixSeparator(BSTR PrefixSeparator) = 0;
  virtual HRESULT get_PointQuality(IStdDevSurveyCoordinate** PointQuality) = 0;  // of imported points
  virtual HRESULT putref_PointQuality(IStdDevSurveyCoordinate* PointQuality) = 0;
  virtual HRESULT GetLogFile(BSTR* LogFile, VARIANT_BOOL* CreateLogFile) = 0;  // no name: a temporary file
  virtual HRESULT SetLogFile(BSTR LogFile, VARIANT_BOOL CreateLogFile) = 0;
  virtual HRESULT get_ExportedCoordType(voskSurveyExportedCoordType* ExportedCoordType) = 0;
  virtual HRESULT put_ExportedCoordType(voskSurveyExportedCoordType ExportedCoordType) = 0;
  virtual HRESULT SetUnit(voskSurveyUOMType Type, IUnitbase* Unitbase,
                          int32_t Precision) = 0;  // Precision: decimals
  virtual HRESULT GetUnit(voskSurveyUOMType Type, IUnitbase** Unitbase, int32_t* Precision) = 0;
  // From where the data are to where they go.
  virtual HRESULT get_GeoTransformation(IHostGeoTransformation** GeoTransformation) = 0;
  virtual HRESULT putref_GeoTransformation(IHostGeoTransformation* GeoTransformation) = 0;  // null: none
};

struct IDataExchangeDef2 : IDataExchangeDef {
  using Base = IDataExchangeDef;
  static constexpr GUID iid = "{28FE2C56-0BAC-4D65-AF29-81D34DE887EE}"_guid;
  virtual HRESULT get_ExportDataType(voskSurveyExportDataType* ExportDataType) = 0;  // a set of bits
  virtual HRESULT put_ExportDataType(voskSurveyExportDataType ExportDataType) = 0;
};

// Marks of the commands.
struct ICorvaneImportCommand : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D3494BEA-36BE-11D4-96B7-00105A46CDDF}"_guid;
};
struct ICorvaneExportCommand : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7CF4D337-653F-11D5-A059-00104B4C8512}"_guid;
};
struct IPellionImportCommand : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F5B5FFE3-20E3-11D4-96A0-00105A46CDDF}"_guid;
};
struct IPellionExportCommand : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8DA20063-66CD-11D5-A05B-00104B4C8512}"_guid;
};

inline constexpr GUID LIBID_Transferdesk = "{F5B5FFD5-20E3-11D4-96A0-00105A46CDDF}"_guid;
inline constexpr CLSID CLSID_DataExchangeDef = "{4F5DAB17-C21B-11D4-91FF-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_CorvaneImportCommand = "{D3494BEB-36BE-11D4-96B7-00105A46CDDF}"_guid;
inline constexpr CLSID CLSID_CorvaneExportCommand = "{7CF4D338-653F-11D5-A059-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_PellionImportCommand = "{F5B5FFE4-20E3-11D4-96A0-00105A46CDDF}"_guid;
inline constexpr CLSID CLSID_PellionExportCommand = "{8DA20064-66CD-11D5-A05B-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_SurveyExplorerExportCommand = "{D08199A6-5A53-11D5-A043-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_DataExchangeGeneralPP = "{4F5DAB15-C21B-11D4-91FF-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_SurveyFormatGeneralPP = "{4F729E97-AF6E-11D4-AC02-000000000000}"_guid;
inline constexpr CLSID CLSID_DataExchangeLogFileSettingPP = "{E4502F5D-06E4-4276-AF1E-846F9F1E7E29}"_guid;
inline constexpr CLSID CLSID_SpatialReferencePP = "{D38E6959-63B3-11D5-A055-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_CoordinateUnitAndRoundingPP = "{960C3807-75B9-11D5-A06C-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_PrefixSeparatorAndLogFileSettingPP =
    "{B7F81709-75FE-4303-9B55-F4863093F8F9}"_guid;
inline constexpr CLSID CLSID_SurveySelectionPP = "{67F8EDD4-6606-11D5-A05A-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_SurveyDatasetAndSurveySelectionPP =
    "{A2C80E06-7FEE-11D5-A079-00104B4C8512}"_guid;
