// Pages, wizards' definitions and dialogs of the survey database.
//
// A definition describes something that is to be created. Wizards hand it to pages, which fill it, and create
// from it when they finish. It keeps what it is given, by reference, and checks indexes only.
#pragma once

#include "idl/fieldstore.h"

struct IHostDatasetName;
struct IHostEnvelope;
struct IHostSpatialReference;

// ---- definitions. Counts are set before elements.

struct ISurveyDatasetDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{13C5EC92-5CDF-11D4-BA2E-AC5866000000}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_SurveyModelCount(int32_t* Count) = 0;
  virtual HRESULT get_SurveyModel(int32_t Index, ISurveyModel** Model) = 0;
  virtual HRESULT get_SurveyFieldCount(int32_t* Count) = 0;
  virtual HRESULT get_SurveyField(int32_t Index, IHostField** Field) = 0;
  virtual HRESULT get_SurveyFields(IHostFields** Fields) = 0;  // a new collection of the same fields
  virtual HRESULT get_SurveyClassDefCount(int32_t* Count) = 0;
  virtual HRESULT get_SurveyClassDef(int32_t Index, ISurveyClassDef** ClassDef) = 0;
  virtual HRESULT get_RelatedFeatureClassCount(int32_t* Count) = 0;
  virtual HRESULT get_RelatedFeatureClass(int32_t Index, IHostDatasetName** FeatureClass) = 0;
  virtual HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) = 0;
  virtual HRESULT get_Extent(IHostEnvelope** Extent) = 0;  // may be null
  virtual HRESULT get_ConfigKeyword(BSTR* ConfigKeyword) = 0;
  virtual HRESULT GetSurveyFieldSR(int32_t Index, IUnitbase** Unitbase, IHostIdentifier** Category) = 0;
};

struct ISurveyDatasetDefEdit : ISurveyDatasetDef {
  using Base = ISurveyDatasetDef;
  static constexpr GUID iid = "{E075C581-8A9B-11D4-BA58-FC66BB000000}"_guid;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT put_SurveyModelCount(int32_t Count) = 0;
  virtual HRESULT putref_SurveyModel(int32_t Index, ISurveyModel* Model) = 0;
  virtual HRESULT put_SurveyFieldCount(int32_t Count) = 0;
  virtual HRESULT putref_SurveyField(int32_t Index, IHostField* Field) = 0;
  virtual HRESULT put_SurveyClassDefCount(int32_t Count) = 0;
  virtual HRESULT putref_SurveyClassDef(int32_t Index, ISurveyClassDef* ClassDef) = 0;
  virtual HRESULT put_RelatedFeatureClassCount(int32_t Count) = 0;
  virtual HRESULT putref_RelatedFeatureClass(int32_t Index, IHostDatasetName* FeatureClass) = 0;
  virtual HRESULT putref_SpatialReference(IHostSpatialReference* SpatialReference) = 0;
  virtual HRESULT putref_Extent(IHostEnvelope* Extent) = 0;
  virtual HRESULT put_ConfigKeyword(BSTR ConfigKeyword) = 0;
  virtual HRESULT SetSurveyFieldSR(int32_t Index, IUnitbase* Unitbase, IHostIdentifier* Category) = 0;
  virtual HRESULT Assign(ISurveyDatasetDef* Other) = 0;  // E_NOTIMPL
};

struct ISurveyDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{13C5EC95-5CDF-11D4-BA2E-AC5866000000}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_SurveyDataset(ISurveyDataset** Dataset) = 0;  // E_FAIL while there is none
  virtual HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) = 0;
  virtual HRESULT get_Fields(IHostFields** Fields) = 0;  // E_FAIL while there are none
  virtual HRESULT get_ValueCount(int32_t* Count) = 0;
  virtual HRESULT get_Value(int32_t Index, VARIANT* Value) = 0;
  virtual HRESULT get_Extent(IHostEnvelope** Extent) = 0;  // may be null
};

struct ISurveyDefEdit : ISurveyDef {
  using Base = ISurveyDef;
  static constexpr GUID iid = "{B7AE4511-8ADD-11D4-BA58-FC66BB000000}"_guid;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT put_SurveyDataset(ISurveyDataset* Dataset) = 0;
  virtual HRESULT putref_SpatialReference(IHostSpatialReference* SpatialReference) = 0;
  virtual HRESULT putref_Fields(IHostFields* Fields) = 0;  // one value for each
  virtual HRESULT put_Value(int32_t Index, VARIANT Value) = 0;
  virtual HRESULT putref_Extent(IHostEnvelope* Extent) = 0;
  virtual HRESULT Assign(ISurveyDef* Other) = 0;  // E_NOTIMPL
};

struct ISurveyFolderDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5B12CB41-5CDF-11D4-BA2E-AC5866000000}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
};

struct ISurveyFolderDefEdit : ISurveyFolderDef {
  using Base = ISurveyFolderDef;
  static constexpr GUID iid = "{EFA0ED81-8ADD-11D4-BA58-FC66BB000000}"_guid;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT Assign(ISurveyFolderDef* Other) = 0;
};

// The packages on offer.
struct ISurveyModelSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7D6D465C-F237-11D4-BAC0-106938000000}"_guid;
  virtual HRESULT put_Count(int32_t Count) = 0;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT putref_Model(int32_t Index, ISurveyModel* Model) = 0;
  virtual HRESULT get_Model(int32_t Index, ISurveyModel** Model) = 0;
  virtual HRESULT Append(ISurveyModel* Model) = 0;
};

// ---- the manager of surveys

// Shows datasets with their folders and surveys. A dataset of which surveys were added shows only those.
struct ISurveyManager : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5FA0D09E-069D-4289-BC9F-B86FCF63060B}"_guid;
  virtual HRESULT AddSurveyDataset(ISurveyDataset* Dataset) = 0;
  virtual HRESULT AddSurvey(ISurvey* Survey) = 0;
  virtual HRESULT Clear() = 0;
  virtual HRESULT DoModal(int32_t ParentWindow) = 0;
};

struct ISurveyManagerEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{EE311921-FD2E-11D4-BACB-BCF0C1000000}"_guid;
  virtual HRESULT SelectionChanged() = 0;  // a survey was locked or unlocked
};

// ---- conditions

// A condition on the objects of a class, and what is needed to edit it.
struct ISchemaWhereClauseDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D2663061-1BC2-11D5-BAF5-CAD001000000}"_guid;
  virtual HRESULT get_ObjectName(BSTR* ObjectName) = 0;  // what the objects are called
  virtual HRESULT get_Schema(ISchema** Schema) = 0;
  virtual HRESULT get_Workspace(IHostWorkspace** Workspace) = 0;
  virtual HRESULT get_WhereClause(BSTR* WhereClause) = 0;
  virtual HRESULT put_WhereClause(BSTR WhereClause) = 0;  // refuses one that doesn't run
  virtual HRESULT Verify(BSTR WhereClause, VARIANT_BOOL* OK) = 0;
  // IHostDomain or IHostEnumStrings.
  virtual HRESULT GetUniqueValues(IHostField* Field, IUnknown** DomainOrStrings) = 0;
};

// ---- devices. The survey database keeps none itself: the page for them works with whatever list is among
// its objects, and with the types that the workspace's extension of survey datasets knows.

struct ISurveyDevice : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6573EA9E-D3D6-4797-B28E-C2C780BC8623}"_guid;
  virtual HRESULT get_Number(int32_t* Number) = 0;  // below 0: it has none yet
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_DeviceType(int32_t* DeviceType) = 0;
  virtual HRESULT get_SerialNumber(BSTR* SerialNumber) = 0;
  virtual HRESULT get_Comment(BSTR* Comment) = 0;
  virtual HRESULT get_Arguments(VARIANT* Arguments) = 0;  // an array of VT_R8
};

struct ISurveyDeviceEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BBAE52FF-7BCA-40A5-84D4-574D3934FEB7}"_guid;
  virtual HRESULT put_Number(int32_t Number) = 0;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT put_DeviceType(int32_t DeviceType) = 0;
  virtual HRESULT put_SerialNumber(BSTR SerialNumber) = 0;
  virtual HRESULT put_Comment(BSTR Comment) = 0;
  virtual HRESULT put_Arguments(VARIANT Arguments) = 0;
};

struct IEnumSurveyDevices : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{1A9C4609-2265-433F-8BEA-9B99F46877DA}"_guid;
  virtual HRESULT Next(ISurveyDevice** Device) = 0;  // S_OK while devices remain
  virtual HRESULT Reset() = 0;
};

// The members named by their place are not used; they keep the others in theirs.
struct ISurveyDevicesEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C93D289C-4732-4BB3-A73A-EE7B2A777F18}"_guid;
  virtual HRESULT Add(ISurveyDevice* Device) = 0;
  virtual HRESULT Member2() = 0;
  virtual HRESULT RemoveAll() = 0;
  virtual HRESULT Member4() = 0;
  virtual HRESULT Member5() = 0;
  virtual HRESULT Load(ISurveyDataset* Dataset) = 0;
};

// Types are counted from 0.
struct ISurveyDeviceTypes : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7A8E19F0-0490-4015-81E3-195DF3C75482}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT get_Name(int32_t Type, BSTR* Name) = 0;
  virtual HRESULT get_ArgumentCount(int32_t Type, int32_t* Count) = 0;
};

// Answered by a survey dataset that keeps devices.
struct ISurveyDatasetDevices : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{46586B5F-4872-4BED-9D8E-C475C71EE308}"_guid;
  virtual HRESULT StoreDevices(IEnumSurveyDevices* Devices) = 0;
};

// Of whoever keeps devices: "Fieldstore.SurveyDevice.1" and "Fieldstore.EnumSurveyDevices.1".
inline constexpr CLSID CLSID_SurveyDevice = "{ED0E3EF3-412D-4F41-88C1-62CDB791B3D2}"_guid;
inline constexpr CLSID CLSID_EnumSurveyDevices = "{B50FE83A-C7EC-47AA-B165-8985B3BC68B6}"_guid;

// ---- classes

inline constexpr CLSID CLSID_SurveyDatasetDef = "{F60860F5-5C43-11D4-BA2E-AC5866000000}"_guid;
inline constexpr CLSID CLSID_SurveyClassDef = "{F60860F7-5C43-11D4-BA2E-AC5866000000}"_guid;
inline constexpr CLSID CLSID_SurveyDef = "{F60860F9-5C43-11D4-BA2E-AC5866000000}"_guid;
inline constexpr CLSID CLSID_SurveyFolderDef = "{F60860FB-5C43-11D4-BA2E-AC5866000000}"_guid;
inline constexpr CLSID CLSID_SurveyModelSet = "{7D6D465D-F237-11D4-BAC0-106938000000}"_guid;
inline constexpr CLSID CLSID_SurveyManagerDlg = "{7579EA94-6402-11D5-B3A3-009027BE2299}"_guid;
inline constexpr CLSID CLSID_GxFilterSurveyDatasets = "{7F19313C-5DD2-46B2-B933-09036E17D3C9}"_guid;

// Pages, each for a definition or for the live object.
inline constexpr CLSID CLSID_SurveyDatasetGeneralPP = "{F60860FF-5C43-11D4-BA2E-AC5866000000}"_guid;
inline constexpr CLSID CLSID_SurveyDatasetModelsPP = "{1B1602C1-F4D3-11D4-BAC0-106938000000}"_guid;
inline constexpr CLSID CLSID_SurveyDatasetSRPP = "{6167AC08-8E5C-11D4-BA5B-7237F8000000}"_guid;
inline constexpr CLSID CLSID_SurveyDatasetFCLinkPP = "{826C5366-6769-11D4-BA38-9A96F4000000}"_guid;
inline constexpr CLSID CLSID_SurveyDatasetSetupDevicePP = "{AC10DA52-5DA0-4260-A282-918D3E04BA79}"_guid;
inline constexpr CLSID CLSID_SurveyGeneralPP = "{CA730149-67F3-11D4-BA39-3A0AF8000000}"_guid;
inline constexpr CLSID CLSID_SurveySRPP = "{6167AC07-8E5C-11D4-BA5B-7237F8000000}"_guid;
inline constexpr CLSID CLSID_SurveyLockingPP = "{874CE0A0-CE73-4D16-94ED-667A8F37F74E}"_guid;
inline constexpr CLSID CLSID_SurveyFolderGeneralPP = "{CA73014B-67F3-11D4-BA39-3A0AF8000000}"_guid;
inline constexpr CLSID CLSID_SurveyClassGeneralPP = "{96B45263-9640-11D4-BA5F-88EB0B000000}"_guid;
inline constexpr CLSID CLSID_FeatureClassSDSLinkPP = "{28BCF801-9069-11D4-BA5C-7237F8000000}"_guid;
inline constexpr CLSID CLSID_StorageParmPP = "{6167AC09-8E5C-11D4-BA5B-7237F8000000}"_guid;
inline constexpr CLSID CLSID_SchemaWhereClausePP = "{92813790-1AFE-11D5-BAF5-CAD001000000}"_guid;

// ---- categories that packages implement

inline constexpr CATID CATID_SurveyModels = "{8EC5B082-F2C9-11D4-BAC0-106938000000}"_guid;  // ISurveyModel
inline constexpr CATID CATID_SurveyDatasetPages =
    "{69BCC181-1334-11D5-BAE9-C8AA62000000}"_guid;  // of the wizard
inline constexpr CATID CATID_SurveyPropertyPages =
    "{818623B1-1334-11D5-BAE9-C8AA62000000}"_guid;  // of surveys
