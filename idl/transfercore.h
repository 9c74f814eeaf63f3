// The core of data exchange: formats, converters, data objects, log file.
//
// A converter reads a file into a container of data object sets, and the merger writes those into a survey;
// on export the container is filled from surveys and the converter writes it. The sets that both ends
// understand are the typed ones of exchange_merger.h.
#pragma once

#include "idl/types.h"

struct IDXDataObject;
struct IDXDataObjectSet;
struct IHostCancelTracker;
struct IHostField;
struct IHostFields;
struct IHostGeoTransformation;
struct IHostIdentifier;
struct IHostSpatialReference;
struct IStdDevSurveyCoordinate;
struct ISurvey;
struct ISurveyClass;
struct ISurveyObject;
struct IUnitbase;
enum voskSurveyUOMType : int32_t;

enum voskTransfercoreType : int32_t {
  voskSurveyDataImport = 1,
  voskSurveyDataExport = 2,
};

enum voskSurveyLogFileMessageType : int32_t {
  voskSurveyLFMInformation = 0,
  voskSurveyLFMWarning = 1,
  voskSurveyLFMError = 2,
  voskSurveyLFMInternalError = 3,
};

enum voskSurveyDataObjectType : int32_t {
  voskSurveyUnknownObject = 0,
  voskSurveyPointObject = 1,
  voskSurveyCoordinateObject = 2,
  voskSurveyMeasurementObject = 3,
  voskSurveyCompositeMeasurementObject = 4,
  voskSurveyComputationObject = 5,
  voskSurveyOperationCodeObject = 6,
  voskSurveyFeatureObject = 7,
};

enum voskSurveySortType : int32_t {
  voskSurveyAscending = 0,
  voskSurveyDescending = 1,
};

enum voskSurveyFormatTemplateUsageType : int32_t {
  voskSurveyImportTemplate = 0,
  voskSurveyExportTemplate = 1,
  voskSurveyImportAndExportTemplate = 2,
};

enum voskSurveyObjectBuildPhase : int32_t {
  voskSurveyBPSurveyObjects = 0,
  voskSurveyBPSurveyObjectsGeometry = 1,
  voskSurveyBPSurveyFeatures = 2,
};

enum voskSurveyExportDataType : int32_t {
  voskSurveyExportNoData = 0,
  voskSurveyExportPointData = 1,
  voskSurveyExportMeasurementData = 2,
  voskSurveyExportComputationData = 4,
};

// ---- messages

// The text file that one import or export tells in what happened. Released, it closes.
struct ILogFile : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0C97BB52-AB79-11D4-91FA-00508B48AE82}"_guid;
  virtual HRESULT get_LogFilename(BSTR* Filename) = 0;
  virtual HRESULT put_LogFilename(BSTR Filename) = 0;  // E_FAIL while the file is open
  virtual HRESULT CreateTemporaryLogFile() = 0;  // only chooses the name and deletes a file of that name
  virtual HRESULT OpenLogFile() = 0;             // empties the file
  virtual HRESULT CloseLogFile() = 0;
  virtual HRESULT WriteMessage(BSTR Message,
                               voskSurveyLogFileMessageType MessageType) = 0;  // E_FAIL while closed
};

// ---- data objects

// `Next` answers S_FALSE and null at the end.
struct IEnumDXDataObject : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D1096475-9EA2-11D4-91F6-00508B48AE82}"_guid;
  virtual HRESULT Next(IDXDataObject** Object) = 0;
  virtual HRESULT Reset() = 0;
};

struct IEnumDXDataObjectSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D1096474-9EA2-11D4-91F6-00508B48AE82}"_guid;
  virtual HRESULT Next(IDXDataObjectSet** ObjectSet) = 0;
  virtual HRESULT Reset() = 0;
};

// One record of a set: a value for each field, and the records it belongs to. It doesn't hold its set.
// Parents are compared by pointer, so always give the IDXDataObject that QueryInterface answers.
struct IDXDataObject : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5465B928-9E9D-11D4-91F6-00508B48AE82}"_guid;
  virtual HRESULT get_ID(int32_t* ID) = 0;  // unique within the set, from 1
  // What was never set reads VT_NULL.
  virtual HRESULT get_Value(int32_t Index, VARIANT* Value) = 0;
  // Converted to the field's type; what can't be converted becomes null. Dates are kept as doubles.
  virtual HRESULT put_Value(int32_t Index, VARIANT Value) = 0;
  virtual HRESULT get_ObjectSet(IDXDataObjectSet** ObjectSet) = 0;
  virtual HRESULT get_NumberOfParentObjects(int32_t* Count) = 0;
  virtual HRESULT GetParentObjectByIndex(int32_t Index, IDXDataObject** ParentObject, int32_t* Role) = 0;
  virtual HRESULT AddParentObject(IDXDataObject* ParentObject,
                                  int32_t Role) = 0;  // role -1 stands for every role
  virtual HRESULT RemoveParentObject(IDXDataObject* ParentObject) = 0;
};

// A table of objects. It answers ISchema too, which tells fields and their units.
struct IDXDataObjectSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5465B927-9E9D-11D4-91F6-00508B48AE82}"_guid;
  virtual HRESULT get_ID(int32_t* ID) = 0;  // 0 outside a container
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT get_Type(voskSurveyDataObjectType* Type) = 0;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT get_Object(int32_t Index, IDXDataObject** Object) = 0;
  virtual HRESULT get_ObjectByID(int32_t ID, IDXDataObject** Object) = 0;
  virtual HRESULT get_DataObjectClsid(IHostIdentifier** Clsid) = 0;  // the class of the set's objects
  virtual HRESULT AddField(IHostField* Field, int32_t* Index) = 0;   // Index may be null
  virtual HRESULT CreateObject(IDXDataObject** Object) = 0;
  virtual HRESULT RemoveObject(IDXDataObject* Object) = 0;
  virtual HRESULT RemoveAllObjects() = 0;
  // The objects of this set that have the parent, which usually is in another set. None: E_FAIL.
  virtual HRESULT GetChildren(IDXDataObject* Parent, IEnumDXDataObject** Children) = 0;
  virtual HRESULT GetChildrenByRole(IDXDataObject* Parent, int32_t Role,
                                    IEnumDXDataObject** Children) = 0;  // none: S_OK
  virtual HRESULT Search(IHostField* Field, VARIANT Value,
                         IEnumDXDataObject** Objects) = 0;  // Value in the field's own type
  // S_OK and null: there are no objects, or the set lacks a field or has it in another type.
  virtual HRESULT Sort(voskSurveySortType SortType, IHostFields* Fields, IEnumDXDataObject** Objects) = 0;
};

// All sets of one import or export. The same object answers IDataSequenceContainer.
struct IDataObjectContainer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5465B925-9E9D-11D4-91F6-00508B48AE82}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT get_ObjectSet(int32_t Index, IDXDataObjectSet** ObjectSet) = 0;
  virtual HRESULT get_ObjectSetByID(int32_t ID, IDXDataObjectSet** ObjectSet) = 0;
  virtual HRESULT get_ObjectSetsByName(BSTR Name, IEnumDXDataObjectSet** ObjectSets) = 0;
  virtual HRESULT get_ObjectSetsByType(voskSurveyDataObjectType DataObjectType,
                                       IEnumDXDataObjectSet** ObjectSets) = 0;
  // Add a set before making its objects: only so the data sequence has them in the order of the file.
  virtual HRESULT AddObjectSet(IDXDataObjectSet* ObjectSet) = 0;
  virtual HRESULT RemoveObjectSet(int32_t Index) = 0;
  virtual HRESULT RemoveAllObjectSets() = 0;
  virtual HRESULT Sort(voskSurveySortType SortType, IHostFields* Fields,
                       IEnumDXDataObject** Objects) = 0;  // E_NOTIMPL
};

// The objects of all sets in the order in which they were made. There is one cursor for everybody: a walk
// begins with `Reset`. What is made during a walk goes before the object returned last and isn't visited.
struct IDataSequenceContainer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5465B926-9E9D-11D4-91F6-00508B48AE82}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT get_Object(int32_t Index, IDXDataObject** Object) = 0;  // moves the cursor
  virtual HRESULT Reset() = 0;
  virtual HRESULT Next(IDXDataObject** Object) = 0;  // S_FALSE and null at the end
  virtual HRESULT Previous(IDXDataObject** Object) = 0;
};

// ---- converters

// What a converter can do. The object may answer IFormatTemplateContainer, IFormatTemplateDefInfo,
// IOperationCodeHandlerContainer and, when units are restricted, IEnumSupportedUnits.
struct ISurveyFormat : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C50B907F-CF38-4027-B283-095C20E81207}"_guid;
  virtual HRESULT get_SupportsGeographicCoordinateSystems(VARIANT_BOOL* Supports) = 0;
  virtual HRESULT GetNumPropertyPages(voskTransfercoreType Type, int32_t* Count) = 0;
  virtual HRESULT GetPropertyPage(voskTransfercoreType Type, int32_t Index, IHostIdentifier** PageClsid) = 0;
};

struct ISurveyConverter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5465B91C-9E9D-11D4-91F6-00508B48AE82}"_guid;
  virtual HRESULT get_SurveyFormat(ISurveyFormat** SurveyFormat) = 0;
  virtual HRESULT get_LogFile(ILogFile** LogFile) = 0;
  virtual HRESULT putref_LogFile(ILogFile* LogFile) = 0;
};

// A converter as lists show it; it is made when asked for.
struct ISurveyConverterName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{EA3DCC7F-AA5C-11D4-91FA-00508B48AE82}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Description(BSTR* Description) = 0;
  virtual HRESULT get_SurveyConverter(ISurveyConverter** SurveyConverter) = 0;
};

struct ISurveyFormatName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{EA3DCC82-AA5C-11D4-91FA-00508B48AE82}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Description(BSTR* Description) = 0;
  virtual HRESULT get_DefaultFileFilter(BSTR* DefaultFileFilter) = 0;  // "text|patterns|..."
};

struct ISurveyImport : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5465B91D-9E9D-11D4-91F6-00508B48AE82}"_guid;
  virtual HRESULT CheckFormat(BSTR Filename, IHostCancelTracker* CancelTracker, VARIANT_BOOL* Ok) = 0;
  // S_FALSE: in part, the log tells what is missing. E_ABORT: cancelled. After a failure nothing stays.
  // `UpdateExistingObjects`: other coordinates of known points join the mean in which these lie. Else they
  // stand beside it.
  virtual HRESULT Import(BSTR Filename, ISurvey* Survey, IHostCancelTracker* CancelTracker,
                         VARIANT_BOOL UpdateExistingObjects) = 0;
};

struct ISurveyExport : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5465B91E-9E9D-11D4-91F6-00508B48AE82}"_guid;
  virtual HRESULT Export(BSTR Filename, IDataObjectContainer* SurveyDataContainer,
                         IHostCancelTracker* CancelTracker) = 0;
};

struct ISurveyExport2 : ISurveyExport {
  using Base = ISurveyExport;
  static constexpr GUID iid = "{8FF24A96-E913-4F82-AB89-4505A7D487EE}"_guid;
  virtual HRESULT get_SupportedExportDataType(voskSurveyExportDataType* DataType) = 0;  // a set of bits
};

// The spatial reference is that of the file. The text before the separator names the survey of a point; the
// quality is for coordinates that bring none, its M0 in metres.
struct ISurveyImportSettings : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{66D74704-987D-4FFB-A999-AC878CB3D59D}"_guid;
  virtual HRESULT putref_SpatialReference(IHostSpatialReference* SpatialReference) = 0;
  virtual HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) = 0;
  virtual HRESULT putref_GeoTransformation(IHostGeoTransformation* GeoTransformation) = 0;  // null: none
  virtual HRESULT get_GeoTransformation(IHostGeoTransformation** GeoTransformation) = 0;    // none: E_FAIL
  virtual HRESULT get_PrefixSeparator(BSTR* PrefixSeparator) = 0;
  virtual HRESULT put_PrefixSeparator(BSTR PrefixSeparator) = 0;
  virtual HRESULT get_PointQuality(IStdDevSurveyCoordinate** PointQuality) = 0;  // none: E_FAIL
  virtual HRESULT put_PointQuality(IStdDevSurveyCoordinate* PointQuality) = 0;
};

struct ISurveyExportSettings : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2097D753-D4F1-40C9-8CE9-DFEB3DA14B7A}"_guid;
  virtual HRESULT putref_SpatialReference(IHostSpatialReference* SpatialReference) = 0;
  virtual HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) = 0;
  virtual HRESULT putref_GeoTransformation(IHostGeoTransformation* GeoTransformation) = 0;  // null: none
  virtual HRESULT get_GeoTransformation(IHostGeoTransformation** GeoTransformation) = 0;    // none: E_FAIL
  virtual HRESULT SetUnit(voskSurveyUOMType Type, IUnitbase* Unitbase,
                          int32_t Precision) = 0;  // Precision: decimals
  virtual HRESULT GetUnit(voskSurveyUOMType Type, IUnitbase** Unitbase, int32_t* Precision) = 0;
};

struct ISurveyExportSettings2 : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C12D654D-DFF6-415B-B176-7C02F14EB243}"_guid;
  virtual HRESULT get_ExportDataType(voskSurveyExportDataType* DataType) = 0;
  virtual HRESULT put_ExportDataType(voskSurveyExportDataType DataType) = 0;
};

struct IEnumSupportedUnits : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5F2F1173-A455-11D5-9954-00105A904F94}"_guid;
  virtual HRESULT NextSupportedUnit(voskSurveyUOMType* Type, IUnitbase** Unitbase,
                                    int32_t* Precision) = 0;  // E_FAIL at the end
  virtual HRESULT Reset() = 0;
};

// ---- templates: stored settings of a format

struct ISurveyFormatTemplate : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{CB61D01A-582A-4540-966C-98641230103F}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Description(BSTR* Description) = 0;
  virtual HRESULT get_UsageType(voskSurveyFormatTemplateUsageType* UsageType) = 0;
  virtual HRESULT get_CanEdit(VARIANT_BOOL* CanEdit) = 0;
  virtual HRESULT EditTemplate(int32_t ParentWnd, VARIANT_BOOL* TemplateChanged) = 0;
};

struct IFormatTemplateContainer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2BD777FE-9425-4CE0-9527-CF6E2177C17C}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT get_Template(int32_t Index, ISurveyFormatTemplate** Template) = 0;
  virtual HRESULT get_CurrentTemplate(
      voskTransfercoreType Type,
      ISurveyFormatTemplate** Template) = 0;  // none: null, and maybe a failure
  virtual HRESULT CanCreateTemplate(voskSurveyFormatTemplateUsageType UsageType, VARIANT_BOOL* CanCreate) = 0;
  virtual HRESULT CanDeleteTemplate(int32_t Index, VARIANT_BOOL* CanDelete) = 0;
  virtual HRESULT CreateTemplate(voskSurveyFormatTemplateUsageType UsageType,
                                 ISurveyFormatTemplate** Template) = 0;  // not added yet
  virtual HRESULT AddTemplate(ISurveyFormatTemplate* Template) = 0;
  virtual HRESULT DeleteTemplate(int32_t Index,
                                 ISurveyFormatTemplate** Template) = 0;  // Template may be null
  virtual HRESULT SetCurrentTemplate(int32_t Index) = 0;
  virtual HRESULT Reload() = 0;
};

// The file that templates are made on.
struct IFormatTemplateDefInfo : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{74D35C07-C59F-4D1C-869E-6CD14030E1BD}"_guid;
  virtual HRESULT get_TemplateFilename(BSTR* TemplateFilename) = 0;
  virtual HRESULT put_TemplateFilename(BSTR TemplateFilename) = 0;
};

// ---- codes that surveyors key in beside measurements

// Turns codes into points, setups, links and features of the container, and back.
struct IOperationCodeHandler : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{9518993D-3DBB-4A0D-BA09-F6794DD133FF}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Description(BSTR* Description) = 0;
  virtual HRESULT get_LogFile(ILogFile** LogFile) = 0;
  virtual HRESULT putref_LogFile(ILogFile* LogFile) = 0;
  virtual HRESULT get_CanEdit(VARIANT_BOOL* CanEdit) = 0;
  virtual HRESULT EditSettings(int32_t ParentWnd, VARIANT_BOOL* SettingsChanged) = 0;
  virtual HRESULT InterpretOperationCodes(IDataObjectContainer* Container,
                                          voskSurveyObjectBuildPhase BuildPhase,
                                          IHostCancelTracker* CancelTracker) = 0;
  virtual HRESULT GenerateOperationCodes(IDataObjectContainer* Container,
                                         IHostCancelTracker* CancelTracker) = 0;
};

struct IOperationCodeHandlerContainer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{31B4B732-A5E5-41EB-93A7-96F388E1231F}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT get_OperationCodeHandler(int32_t Index, IOperationCodeHandler** Handler) = 0;
  virtual HRESULT get_CurrentOperationCodeHandler(IOperationCodeHandler** Handler) = 0;
  virtual HRESULT SetCurrentOperationCodeHandler(int32_t Index) = 0;
};

// ---- storing many objects

// Stores objects of one class and survey. Where the survey has an object with the same key, that one takes
// the place of the new one: ask for it after `Merge`.
struct ISurveyDataMerger : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{99ECE6A5-A434-11D4-91F8-00508B48AE82}"_guid;
  virtual HRESULT get_SurveyClass(ISurveyClass** SurveyClass) = 0;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT get_LogFile(ILogFile** LogFile) = 0;
  virtual HRESULT putref_LogFile(ILogFile* LogFile) = 0;
  virtual HRESULT AddObject(ISurveyObject* Object, int32_t* ID) = 0;
  virtual HRESULT GetObjectByIndex(int32_t Index, ISurveyObject** Object) = 0;
  virtual HRESULT GetObjectByID(int32_t ID, ISurveyObject** Object) = 0;
  // Objects that can't be stored stay new (ID -1), the rest is stored. 0x80040238: all stored, some outside
  // the dataset's bounds.
  virtual HRESULT Merge(VARIANT_BOOL UpdateExisting, VARIANT_BOOL ManageGeometry,
                        IHostCancelTracker* CancelTracker) = 0;
  virtual HRESULT GetErrorInfo(int32_t* pErrorCount, BSTR* ErrorInfo) = 0;  // counts only what a log was told
};

inline constexpr GUID LIBID_Transfercore = "{751B8FA4-06D4-11D4-9687-00105A46CDDF}"_guid;
inline constexpr CLSID CLSID_DataObjectContainer = "{68A9365D-9E9C-11D4-91F6-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_DXDataObjectSet = "{196393E5-9EB5-11D4-91F6-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_DXDataObject = "{196393E8-9EB5-11D4-91F6-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_SurveyDataMerger = "{99ECE6A6-A434-11D4-91F8-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_LogFile = "{D2DDF01C-AB47-11D4-91FA-00508B48AE82}"_guid;

// Converter names (ISurveyConverterName) for either direction.
inline constexpr CATID CATID_SurveyImportConverters = "{9ADC251D-A113-11D4-91F6-00508B48AE82}"_guid;
inline constexpr CATID CATID_SurveyExportConverters = "{6C927AB5-C44A-11D4-91FF-00508B48AE82}"_guid;
