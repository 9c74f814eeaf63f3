// Survey points and their coordinates.
#pragma once

#include "idl/fieldstore.h"
#include "idl/survey_engine.h"

enum voskSurveyKVCoordinateType : int32_t {
  voskSurveyKVCoordinateComputed = 1,
  voskSurveyKVCoordinateImported = 2,
  voskSurveyKVCoordinateMean = 3,
};

enum voskSurveyKVPointFieldID : int32_t {
  voskSurveyKVPointName = 0,
  voskSurveyKVPointX = 1,
  voskSurveyKVPointY = 2,
  voskSurveyKVPointZ = 3,
  voskSurveyKVPointM0 = 4,
  voskSurveyKVPointQxx = 5,
  voskSurveyKVPointQxy = 6,
  voskSurveyKVPointQxz = 7,
  voskSurveyKVPointQyy = 8,
  voskSurveyKVPointQyz = 9,
  voskSurveyKVPointQzz = 10,
  voskSurveyKVPointDate = 11,
};

enum voskSurveyKVCoordinateFieldID : int32_t {
  voskSurveyKVCoordinateM0 = 0,
  voskSurveyKVCoordinateQxx = 1,
  voskSurveyKVCoordinateQxy = 2,
  voskSurveyKVCoordinateQxz = 3,
  voskSurveyKVCoordinateQyy = 4,
  voskSurveyKVCoordinateQyz = 5,
  voskSurveyKVCoordinateQzz = 6,
  voskSurveyKVCoordinateCreationRole = 7,
  voskSurveyKVCoordinateIncludeInMean = 8,
  voskSurveyKVCoordinateProvider = 9,
  voskSurveyKVCoordinateProvidingCoord = 10,
  voskSurveyKVCoordinateDate = 11,
  voskSurveyKVCoordinateInfo = 12,
};

using voskSurveyKVCoordinatesFieldID = voskSurveyKVCoordinateFieldID;

enum voskSurveyKVPointRoleType : int32_t {
  voskSurveyKVPointRoleCurrentCoordAutomatic = 1,
  voskSurveyKVPointRoleCurrentCoordFixed = 2,
  voskSurveyKVPointRoleNotCurrentCoord = 3,
};

enum voskSurveyPointModelFieldID : int32_t {
  voskSurveyPointModelPrefix = 0,
};

using voskSurveyMarkworkError = HRESULT;
inline constexpr HRESULT E_PO_SURVEYDELETED = MakeResult(0x80040200);
inline constexpr HRESULT E_PO_NOCURRENTCOORD = MakeResult(0x80040201);
inline constexpr HRESULT E_PO_NOPROVIDER = MakeResult(0x80040202);
inline constexpr HRESULT E_PO_COORDINATEDELETED = MakeResult(0x80040203);
inline constexpr HRESULT E_PO_INVALIDCALL = MakeResult(0x80040204);

// A position of a point in one survey.
struct IKVCoordinate : ISurveyCoordinate {
  using Base = ISurveyCoordinate;
  static constexpr GUID iid = "{FF34DDB3-CE38-11D3-939B-009027BE2299}"_guid;
  virtual HRESULT get_SubType(voskSurveyKVCoordinateType* SubType) = 0;
};

// Answered by computed coordinates only. `CreationRole` tells the results of one computation apart: 0 or
// more.
struct IKVComputedCoordinate : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BB65FC11-5DF9-11D5-BB32-36DC01000000}"_guid;
  virtual HRESULT put_CreationRole(int32_t CreationRole) = 0;
  virtual HRESULT get_CreationRole(int32_t* CreationRole) = 0;
  virtual HRESULT put_CreationRoleInfo(BSTR CreationRoleInfo) = 0;
  virtual HRESULT get_CreationRoleInfo(BSTR* CreationRoleInfo) = 0;
  virtual HRESULT put_IncludeInMean(VARIANT_BOOL IncludeInMean) = 0;
  virtual HRESULT get_IncludeInMean(VARIANT_BOOL* IncludeInMean) = 0;
};

// Answered by imported coordinates only. They may follow a provider: another survey, whose current coordinate
// of the point they take over, or the point itself.
struct IKVImportedCoordinate : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D40E77A1-5DF9-11D5-BB32-36DC01000000}"_guid;
  virtual HRESULT put_Provider(IUnknown* Provider) = 0;
  virtual HRESULT get_Provider(IUnknown** Provider) = 0;
  virtual HRESULT get_ProviderID(int32_t* ProviderID) = 0;
  virtual HRESULT put_ProviderInfo(BSTR ProviderInfo) = 0;
  virtual HRESULT get_ProviderInfo(BSTR* ProviderInfo) = 0;
  virtual HRESULT get_ProvidingCoordinate(ICoordinate** ProvidingCoordinate) = 0;
  virtual HRESULT get_ProvidingCoordinateID(int32_t* ProvidingCoordinateID) = 0;
  virtual HRESULT get_NewProviderDataAvailable(VARIANT_BOOL* NewProviderDataAvailable) = 0;
  virtual HRESULT UpdateFromProvider(VARIANT_BOOL* Updated) = 0;
  virtual HRESULT put_IncludeInMean(VARIANT_BOOL IncludeInMean) = 0;
  virtual HRESULT get_IncludeInMean(VARIANT_BOOL* IncludeInMean) = 0;
};

// A survey point with a name and any number of coordinates, one of them current in each survey. As a
// coordinate it is its own position on the map: the mean of those current coordinates that are used for GIS.
struct IKVPoint : ISurveyCoordinate {
  using Base = ISurveyCoordinate;
  static constexpr GUID iid = "{AC0FD73F-C37C-11D3-BBAF-204C4F4F5020}"_guid;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT AddCoordinate(IKVCoordinate* Coord) = 0;
  virtual HRESULT DeleteCoordinate(IKVCoordinate* Coord) = 0;
  // S_OK and null: the point has no coordinate at all. E_INVALIDARG: it has, but none is current in this
  // survey.
  virtual HRESULT GetCurrentCoordinate(ISurvey* Survey, IKVCoordinate** Coord, VARIANT_BOOL* IsFixed) = 0;
  virtual HRESULT SetFixedCurrentCoordinate(IKVCoordinate* Coord) = 0;
  virtual HRESULT SetAutomaticCurrentCoordinate(ISurvey* Survey) = 0;
  virtual HRESULT AutomaticGISCoordinate(VARIANT_BOOL* Automatic) = 0;
  virtual HRESULT put_UseForGIS(ISurvey* Survey, VARIANT_BOOL UseForGIS) = 0;
  virtual HRESULT get_UseForGIS(ISurvey* Survey, VARIANT_BOOL* UseForGIS) = 0;
};

// The prefix that the names of a survey's points are shown with.
struct ISurveyExtensionPointPkg : ISurveyExtension {
  using Base = ISurveyExtension;
  static constexpr GUID iid = "{3B4F09E4-BCE7-11D5-998A-00105A904F94}"_guid;
  virtual HRESULT put_Prefix(BSTR Prefix) = 0;
  virtual HRESULT get_Prefix(BSTR* Prefix) = 0;
};

inline constexpr GUID CLSID_KVPoint = "{AC0FD740-C37C-11D3-BBAF-204C4F4F5020}"_guid;
inline constexpr GUID CLSID_KVCoordinate = "{FF34DDB4-CE38-11D3-939B-009027BE2299}"_guid;
// The extensions of the classes "Point" and "Coordinate".
inline constexpr GUID CLSID_KVPointClass = "{8FC0E0B4-C79C-11D3-BBB2-204C4F4F5020}"_guid;
inline constexpr GUID CLSID_KVCoordinateClass = "{41F43946-CF1A-11D3-939B-009027BE2299}"_guid;
inline constexpr GUID CLSID_PointModel = "{A0F9AE11-F406-11D4-BAC0-106938000000}"_guid;
inline constexpr GUID CLSID_SurveyExtensionPointPkg = "{3B4F09E5-BCE7-11D5-998A-00105A904F94}"_guid;

// Classes of this category add survey class definitions to the point model.
inline constexpr GUID CATID_PointPackageSurveyObjects = "{8AAD39CD-4AF3-11D6-9275-00508B48AE82}"_guid;
