// The merger between data exchange and surveys, and the sets of data objects that
// converters fill and read. Most interfaces only mark the kind of a set or object; its
// values are reached through those of the exchange core, or through those of the survey objects:
//
//   set                        its objects answer                fields it is made with
//   KVPointDataSet             IKVPoint (Name and coordinate),   Name, X, Y, Z, M0, Qxx, Qxy, Qxz, Qyy, Qyz,
//                              IPointData                        Qzz, CreationDate
//   KVCoordinateDataSet        IKVCoordinate                     Easting, Northing, Height, M0, Qxx, Qxy,
//                                                                Qxz, Qyy, Qyz, Qzz, Date
//   KVTacmoMeasurementDataSet  IPolarMeasurement,                voskSurveyTacmoMeasurementFieldID, in gon
//                              ITacmoMeasurementOffset,          and metres
//                              ITacmoObjectInfo
//   KVTacmoSetupDataSet        IInstrumentSetup,                 voskSurveyTacmoSetupFieldID, in metres
//                              ITacmoObjectInfo
//   OperationCodeDataSet       IOperationCodeData                none
//   SurveyFeatureDataSet       ISurveyFeatureData                none
//
// Points refuse ISurveyCoordinate when asked for it, so that nobody takes them for coordinates. Roles of
// parents: a coordinate's point -1; a setup's station 1; a measurement's setup and target 2, its station 1.
// On import the values of coordinates are in the file's spatial reference, on export in that of their set.
#pragma once

#include "idl/types.h"

struct IDataObjectContainer;
struct IHostCancelTracker;
struct IHostGeometry;
struct IHostSpatialReference;
struct ILogFile;
struct IOperationCodeHandler;
struct ISurvey;
struct ISurveyImportSettings;
struct ISurveyObjectSet;
enum HostGeometryType : int32_t;

enum voskSurveyDXPreferredDataMergeMode : int32_t {
  voskSurveyDXUseNoTransactions = 0,
  voskSurveyDXUseTransactions = 1,
  voskSurveyDXUseXDBVersioning = 2,  // a version of its own, reconciled at the end
};

enum voskSurveyDXLinearUnitType : int32_t {
  voskSurveyDXLinearUnknown = 0,
  voskSurveyDXLinearUser = 1,
  voskSurveyDXLinearMeter = 2,
  voskSurveyDXLinearUSFoot = 3,
  voskSurveyDXLinearIntFoot = 4,
};

enum voskSurveyDXAngularUnitType : int32_t {
  voskSurveyDXAngularUnknown = 0,
  voskSurveyDXAngularUser = 1,
  voskSurveyDXAngularRadian = 2,
  voskSurveyDXAngularDegreeDec = 3,
  voskSurveyDXAngularDegreeDMS = 4,
  voskSurveyDXAngularGon = 5,
};

enum voskSurveyDXTemperatureUnitType : int32_t {
  voskSurveyDXTemperatureUnknown = 0,
  voskSurveyDXTemperatureUser = 1,
};

enum voskSurveyDXPressureUnitType : int32_t {
  voskSurveyDXPressureUnknown = 0,
  voskSurveyDXPressureUser = 1,
};

struct IPointDataSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{68A93666-9E9C-11D4-91F6-00508B48AE82}"_guid;
};

struct ICoordinateDataSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{68A93668-9E9C-11D4-91F6-00508B48AE82}"_guid;
  virtual HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) = 0;
  virtual HRESULT putref_SpatialReference(IHostSpatialReference* SpatialReference) = 0;
};

struct IInstrumentSetupDataSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{68A9366A-9E9C-11D4-91F6-00508B48AE82}"_guid;
};

struct IPolarMeasurementDataSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{68A9366C-9E9C-11D4-91F6-00508B48AE82}"_guid;
};

struct IOperationCodeDataSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{196393D5-9EB5-11D4-91F6-00508B48AE82}"_guid;
};

struct ISurveyFeatureDataSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{196393D8-9EB5-11D4-91F6-00508B48AE82}"_guid;
  virtual HRESULT get_ShapeType(HostGeometryType* ShapeType) = 0;
  virtual HRESULT put_ShapeType(HostGeometryType ShapeType) = 0;
};

struct IKVPointDataSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{196393DB-9EB5-11D4-91F6-00508B48AE82}"_guid;
  virtual HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) = 0;
  virtual HRESULT putref_SpatialReference(IHostSpatialReference* SpatialReference) = 0;
};

struct IKVCoordinateDataSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{196393DD-9EB5-11D4-91F6-00508B48AE82}"_guid;
};

struct IKVTacmoSetupDataSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{196393DF-9EB5-11D4-91F6-00508B48AE82}"_guid;
};

struct IKVTacmoMeasurementDataSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{196393E1-9EB5-11D4-91F6-00508B48AE82}"_guid;
};

struct IPointData : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3D78E961-9EB7-11D4-91F6-00508B48AE82}"_guid;
  virtual HRESULT get_Geometry(IHostGeometry** Geometry) = 0;
  virtual HRESULT put_Geometry(IHostGeometry* Geometry) = 0;
};

struct ICoordinateData : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3D78E962-9EB7-11D4-91F6-00508B48AE82}"_guid;
};

struct IInstrumentSetupData : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3D78E963-9EB7-11D4-91F6-00508B48AE82}"_guid;
};

struct IPolarMeasurementData : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3D78E964-9EB7-11D4-91F6-00508B48AE82}"_guid;
};

struct IOperationCodeData : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3D78E965-9EB7-11D4-91F6-00508B48AE82}"_guid;
};

struct ISurveyFeatureData : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3D78E966-9EB7-11D4-91F6-00508B48AE82}"_guid;
  virtual HRESULT get_Geometry(IHostGeometry** Geometry) = 0;
  virtual HRESULT put_Geometry(IHostGeometry* Geometry) = 0;
};

struct IKVPointData : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3D78E967-9EB7-11D4-91F6-00508B48AE82}"_guid;
};

struct IKVCoordinateData : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3D78E968-9EB7-11D4-91F6-00508B48AE82}"_guid;
};

struct IKVTacmoSetupData : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3D78E969-9EB7-11D4-91F6-00508B48AE82}"_guid;
};

struct IKVTacmoMeasurementData : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3D78E96B-9EB7-11D4-91F6-00508B48AE82}"_guid;
};

// Merges the data objects of a container into a survey, or collects them from survey objects.
struct IKVDataExchangeMerger : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4F5DAB18-C21B-11D4-91FF-00508B48AE82}"_guid;
  virtual HRESULT get_LogFile(ILogFile** LogFile) = 0;
  virtual HRESULT putref_LogFile(ILogFile* LogFile) = 0;
  virtual HRESULT get_ImportSettings(ISurveyImportSettings** Settings) = 0;
  virtual HRESULT putref_ImportSettings(ISurveyImportSettings* ImportSettings) = 0;
  virtual HRESULT get_DataObjectContainer(IDataObjectContainer** DataObjectContainer) = 0;
  virtual HRESULT putref_DataObjectContainer(IDataObjectContainer* DataObjectContainer) = 0;
  virtual HRESULT MergeDorovaVovere(ISurvey* Survey, IHostCancelTracker* CancelTracker,
                                    VARIANT_BOOL UpdateExisting) = 0;
  virtual HRESULT MergeTacmoSetups(ISurvey* Survey, IHostCancelTracker* CancelTracker,
                                   VARIANT_BOOL UpdateExisting) = 0;
  virtual HRESULT MergeSurveyFeatures(ISurvey* Survey, IHostCancelTracker* CancelTracker,
                                      VARIANT_BOOL UpdateExisting) = 0;
  // OpCodeHandler may be null.
  virtual HRESULT MergeData(ISurvey* Survey, IOperationCodeHandler* OpCodeHandler,
                            IHostCancelTracker* CancelTracker, VARIANT_BOOL UpdateExisting) = 0;
  // OpCodeHandler may be null.
  virtual HRESULT RetrieveData(ISurveyObjectSet* Set, IOperationCodeHandler* OpCodeHandler,
                               IHostCancelTracker* CancelTracker) = 0;
  virtual HRESULT put_PreferredDataMergeMode(voskSurveyDXPreferredDataMergeMode PreferredDataMergeMode) = 0;
  virtual HRESULT get_PreferredDataMergeMode(voskSurveyDXPreferredDataMergeMode* PreferredDataMergeMode) = 0;
  virtual HRESULT put_ReconcileRetries(int32_t ReconcileRetries) = 0;  // before it gives up
  virtual HRESULT get_ReconcileRetries(int32_t* ReconcileRetries) = 0;
};

inline constexpr GUID CLSID_PointDataSet = "{68A93667-9E9C-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_CoordinateDataSet = "{68A93669-9E9C-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_InstrumentSetupDataSet = "{68A9366B-9E9C-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_PolarMeasurementDataSet = "{68A9366D-9E9C-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_OperationCodeDataSet = "{196393D6-9EB5-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_SurveyFeatureDataSet = "{196393DA-9EB5-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_KVPointDataSet = "{196393DC-9EB5-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_KVCoordinateDataSet = "{196393DE-9EB5-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_KVTacmoSetupDataSet = "{196393E0-9EB5-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_KVTacmoMeasurementDataSet = "{196393E2-9EB5-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_CoordinateData = "{00637BC2-A04E-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_KVCoordinateData = "{00637BC7-A04E-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_PointData = "{00637BC9-A04E-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_KVPointData = "{00637BCB-A04E-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_InstrumentSetupData = "{00637BCE-A04E-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_KVTacmoSetupData = "{00637BD0-A04E-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_PolarMeasurementData = "{00637BD2-A04E-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_KVTacmoMeasurementData = "{00637BD4-A04E-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_OperationCodeData = "{00637BD6-A04E-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_SurveyFeatureData = "{00637BD8-A04E-11D4-91F6-00508B48AE82}"_guid;
inline constexpr GUID CLSID_KVDataExchangeMerger = "{4F5DAB19-C21B-11D4-91FF-00508B48AE82}"_guid;
