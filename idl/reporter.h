// Reports of computations: an XML document per computation, style sheets that turn it into HTML, and the page
// on which a user chooses both, previews and saves.
#pragma once

#include "idl/types.h"

enum ReportAppearanceType : int32_t {  // the same numbers as the grid's
  rapFlat = 0,
  rap3D = 1,
  rapSlim3D = 2,
};

// Writes one document, elements in call order. `Document` and `Element` answer IXmlNode (idl/host_xml.h).
struct IXmlBuilder : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2E9E1F75-DA4B-4F8B-B89B-0C3BC666EBF4}"_guid;
  virtual HRESULT get_Document(IUnknown** XMLDoc) = 0;
  virtual HRESULT Init(BSTR Version, BSTR XSLFile) = 0;  // "1.0" when empty; no style sheet when empty
  // Turns `ElValue` into a BSTR in place. `AttrNames` and `AttrValues` hold `AttrSize` entries or are null,
  // `Element` may be null.
  virtual HRESULT AddElement(IUnknown* Parent, BSTR ElName, VARIANT* ElValue, BSTR* AttrNames,
                             VARIANT* AttrValues, int32_t AttrSize, IUnknown** Element) = 0;
  virtual HRESULT Save(BSTR XMLFile) = 0;
};

// Keeps the first style sheet it has compiled.
struct IXmlConverter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{388906B7-89B0-4A26-A7D1-EA02787D7299}"_guid;
  virtual HRESULT Xml2HtmlFile(VARIANT Xml, BSTR XslFileName,
                               BSTR HtmlFileName) = 0;  // document or file name
  virtual HRESULT Html2HtmlReport(BSTR SrcFile, BSTR DestFile, BSTR HeaderFile,
                                  BSTR InfoFile) = 0;  // E_NOTIMPL
};

// The report of one kind of computation. Also answers IConnectionPointContainer for IReportInfoEvents.
struct IReportInfo : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{301E2B60-148D-11D5-B927-00508B03EE51}"_guid;
  // Below HKEY_CURRENT_USER; the report page keeps its settings for this kind there.
  virtual HRESULT get_PersistRegisteryKeyPath(BSTR* PersistRegisteryKeyPath) = 0;
  virtual HRESULT get_ReportType(BSTR* ReportType) = 0;
  virtual HRESULT get_ReportSource(IUnknown** Source) = 0;
  // The computation. The report holds it: set null before its rows are undone or discarded.
  virtual HRESULT put_ReportSource(IUnknown* Source) = 0;
  virtual HRESULT get_Parameter(VARIANT* Parameter) = 0;
  virtual HRESULT put_Parameter(VARIANT Parameter) = 0;  // the survey editor
  virtual HRESULT ReportSourceChanged() = 0;
  // Makes a new document; what `XMLDoc` held isn't released.
  virtual HRESULT CreateXmlReport(VARIANT_BOOL AddEmptyTags, IUnknown** XMLDoc, VARIANT_BOOL* HasChanged) = 0;
};

struct IReportInfoEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{49BAF30E-5FF6-43AA-80B9-0A7C3970EDBE}"_guid;
  virtual HRESULT SourceObjectChanged(VARIANT_BOOL DisablePreviewSave) = 0;  // true: there is no source
};

// Also answers IPropertyPage, whose objects may include one that answers IReportInfo.
struct IReportPage : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F717CC80-597E-11D5-B961-00508B03EE51}"_guid;
  virtual HRESULT get_hWnd(
      int32_t* hWnd) = 0;  // hidden until its user has placed it into a window and shows it
  virtual HRESULT put_Appearance(ReportAppearanceType Appearance) = 0;
  virtual HRESULT put_ReadOnly(VARIANT_BOOL ReadOnly) = 0;
  virtual HRESULT put_ShowContextText(
      VARIANT_BOOL ShowContextText) = 0;                        // labels of the list in use are bold
  virtual HRESULT put_ReportInfo(IReportInfo* ReportInfo) = 0;  // null unbinds
};

inline constexpr GUID LIBID_Reporter = "{ABFC1900-F6ED-485E-966E-FEF0A35B0971}"_guid;
inline constexpr CLSID CLSID_ReportPage = "{B5DDDDE7-3469-4486-8C5D-4537326EC48E}"_guid;
inline constexpr CLSID CLSID_XmlConverter = "{1F9FF603-4214-4D1F-95F9-5144F04718A2}"_guid;
inline constexpr CLSID CLSID_XmlBuilder = "{4F0A17EE-0C33-4B8F-B84B-A68E7522D99D}"_guid;
inline constexpr CLSID CLSID_ReportInfoBase =
    "{06CD6D83-2810-11D5-B93C-00508B03EE51}"_guid;  // can be aggregated

// The reports. Each answers IReportInfo.
inline constexpr GUID LIBID_Stationsheets = "{D35D61E1-16B8-11D5-B928-00508B03EE51}"_guid;
inline constexpr CLSID CLSID_StationsheetsTacheometry = "{85EDA675-16B8-11D5-B928-00508B03EE51}"_guid;
inline constexpr CLSID CLSID_StationsheetsFreeStation = "{D303C5B8-01AC-479D-8B2A-518D689FDD65}"_guid;
inline constexpr CLSID CLSID_StationsheetsResection = "{BEF7D4B9-890B-4866-B707-831CC52B13E4}"_guid;
inline constexpr CLSID CLSID_StationsheetsTraverse = "{63365294-C175-4DE1-8558-834BD3BE06C6}"_guid;
inline constexpr CLSID CLSID_StationsheetsAdjustment = "{8AE0222C-B9FE-4ABA-BF11-0031F87167CF}"_guid;

inline constexpr GUID LIBID_Linesheets = "{A13A7559-E827-4A67-9B13-60751A59A55D}"_guid;
inline constexpr CLSID CLSID_LinesheetsStationAndOffset = "{76AE0C2F-A32E-4FE9-80E2-0DB21FE884E1}"_guid;
inline constexpr CLSID CLSID_LinesheetsTraverse = "{D212945F-AD11-4FF3-B3C4-D86E80C7102A}"_guid;
