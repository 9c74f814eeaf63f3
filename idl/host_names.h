// Names of workspaces and datasets: light objects that are kept in documents and opened when needed.
#pragma once

#include "idl/host_enumerations.h"
#include "idl/host_tables.h"

struct IHostWorkspaceFactory;

struct IHostName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C673A4A1-34C1-4A2C-BF9F-AF0F946AC076}"_guid;
  virtual HRESULT put_NameString(BSTR NameString) = 0;
  virtual HRESULT get_NameString(BSTR* NameString) = 0;
  virtual HRESULT Open(IUnknown** Object) = 0;  // the live object, when there is one
};

// Changing a name never touches an open workspace.
struct IHostWorkspaceName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FADD975C-E36F-11D1-AA81-00C04FA33A15}"_guid;
  virtual HRESULT get_PathName(BSTR* PathName) = 0;
  virtual HRESULT put_PathName(BSTR PathName) = 0;
  virtual HRESULT get_BrowseName(BSTR* BrowseName) = 0;
  virtual HRESULT put_BrowseName(BSTR BrowseName) = 0;
  virtual HRESULT get_Category(BSTR* Category) = 0;  // the factory's description
  virtual HRESULT get_WorkspaceFactory(IHostWorkspaceFactory** Factory) = 0;
  virtual HRESULT get_FactoryClass(CLSID* Clsid) = 0;
  virtual HRESULT get_ConnectionProperties(IHostPropertySet** Properties) = 0;
  virtual HRESULT putref_ConnectionProperties(IHostPropertySet* Properties) = 0;
  virtual HRESULT get_Type(int32_t* Type) = 0;  // HostWorkspaceType
};
using IHostWorkspaceInfo = IHostWorkspaceName;

struct IHostDatasetName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{21CB5FAF-E16F-4D68-9626-CEAB0FF1247A}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT get_Type(HostDatasetType* Type) = 0;
  virtual HRESULT get_Category(BSTR* Category) = 0;
  virtual HRESULT put_Category(BSTR Category) = 0;
  virtual HRESULT get_WorkspaceName(IHostWorkspaceName** WorkspaceName) = 0;
  virtual HRESULT putref_WorkspaceName(IHostWorkspaceName* WorkspaceName) = 0;
  virtual HRESULT get_SubsetNames(IHostEnumDatasetName** Names) = 0;
};

// The class's identifier, without opening it.
struct IHostObjectClassName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{06030A37-FEED-4210-B4EE-8718EC10FF6F}"_guid;
  virtual HRESULT get_ObjectClassID(int32_t* ID) = 0;
};
using IHostWorkspaceFacet = IHostObjectClassName;

struct IHostFeatureDatasetName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{405E092C-48BD-4F5E-B67B-775E4428F5E3}"_guid;
  virtual HRESULT get_FeatureClassNames(IHostEnumDatasetName** Names) = 0;
};
using IHostDatasetNameFacet = IHostFeatureDatasetName;

// Rights of database users on a table; the bits of `Rights` are passed on as they are.
struct IHostTableRights : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0B19F6D3-6902-4C72-9510-9092F825B358}"_guid;
  virtual HRESULT get_Rights(int32_t* Rights) = 0;
  virtual HRESULT Grant(BSTR UserName, int32_t Rights, VARIANT_BOOL WithGrant) = 0;
  virtual HRESULT Revoke(BSTR UserName, int32_t Rights) = 0;
};
using IHostNameFacet = IHostTableRights;

inline constexpr CLSID CLSID_HostWorkspaceName = "{ADCC06ED-A362-402D-A54C-17AFF99BFECF}"_guid;
inline constexpr CLSID CLSID_HostFeatureClassName =
    "{47215D3B-4B18-4E60-9571-4F696F415FC6}"_guid;  // names any table
