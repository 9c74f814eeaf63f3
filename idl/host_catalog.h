// The catalog: a tree of everything that can be opened, and the application that shows it.
//
// Objects of the tree are the host's own or come from others: roots, dataset extensions and object factories,
// each by its category. Whoever lists an object attaches it.
#pragma once

#include "idl/host_names.h"
#include "idl/host_workspace.h"

struct IHostCatalog;
struct IHostCatalogObject;
struct IHostIdentifier;
struct IHostLayer;
struct IHostSpatialReference;

// A list of catalog objects.
struct IHostCatalogObjectContainer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BDBBB3EC-D0B2-11D1-AED9-080009EC734B}"_guid;
  virtual HRESULT Next(IHostCatalogObject** Object) = 0;  // S_FALSE and null after the last
  virtual HRESULT Reset() = 0;
  virtual HRESULT Add(IHostCatalogObject* Object) = 0;
};

// What is copied, moved or dropped.
struct IHostEnumName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2B1C9A34-5E7F-4C0B-9B52-6E0D8A7F31C6}"_guid;
  virtual HRESULT Next(IHostName** Name) = 0;
  virtual HRESULT Reset() = 0;
};

// ---- what an object of the tree answers

struct IHostCatalogObject : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BDBBB3EB-D0B2-11D1-AED9-080009EC734B}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_FullName(BSTR* FullName) = 0;
  virtual HRESULT get_BaseName(BSTR* BaseName) = 0;
  virtual HRESULT get_Category(BSTR* Category) = 0;
  virtual HRESULT get_Parent(IHostCatalogObject** Parent) = 0;  // null when detached
  virtual HRESULT get_ClassID(IHostIdentifier** ClassID) = 0;
  virtual HRESULT get_InternalObjectName(IHostName** Name) = 0;
  virtual HRESULT get_IsValid(VARIANT_BOOL* IsValid) = 0;
  virtual HRESULT Attach(IHostCatalogObject* Parent, IHostCatalog* Catalog) = 0;  // only once
  virtual HRESULT Detach() = 0;                                                   // leaves the selection, too
  virtual HRESULT Refresh() = 0;
};

struct IHostCatalogObjectUI : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D342626E-F9DA-11D3-A68D-0008C7D3AE8D}"_guid;
  virtual HRESULT get_PropertyCount(int32_t* Count) = 0;
  virtual HRESULT GetPropertyByIndex(int32_t Index, BSTR* Name, VARIANT* Value) = 0;
  virtual HRESULT GetProperty(BSTR Name, VARIANT* Value) = 0;  // VT_EMPTY when there is none
  virtual HRESULT SetProperty(BSTR Name, VARIANT Value) = 0;
};

struct IHostCatalogObjectEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BDBBB3FC-D0B2-11D1-AED9-080009EC734B}"_guid;
  virtual HRESULT CanRename(VARIANT_BOOL* CanRename) = 0;
  virtual HRESULT Rename(BSTR NewName) = 0;
  virtual HRESULT CanDelete(VARIANT_BOOL* CanDelete) = 0;
  virtual HRESULT Delete() = 0;  // asks nothing. S_FALSE: it is still there
  virtual HRESULT EditProperties(int32_t ParentWindow) = 0;
  virtual HRESULT CanCopy(VARIANT_BOOL* CanCopy) = 0;
};

// Pictures stay the object's. Menus are named by class, null where there is none.
struct IHostCatalogObjectProperties : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7273AA57-E6F9-11D2-9F30-00C04F6BC69E}"_guid;
  virtual HRESULT get_SmallImage(uint32_t* Bitmap) = 0;  // 16 pixels
  virtual HRESULT get_SmallOpenImage(uint32_t* Bitmap) = 0;
  virtual HRESULT get_LargeImage(uint32_t* Bitmap) = 0;  // 32 pixels
  virtual HRESULT get_LargeOpenImage(uint32_t* Bitmap) = 0;
  virtual HRESULT get_ContextMenu(IHostIdentifier** Menu) = 0;
  virtual HRESULT get_NewMenu(IHostIdentifier** Menu) = 0;
};

struct IHostCatalogObjectConnection : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BDBBB404-D0B2-11D1-AED9-080009EC734B}"_guid;
  virtual HRESULT Connect() = 0;
  virtual HRESULT Disconnect() = 0;  // lets go of what it has open
};
using IHostCatalogObjectFacet = IHostCatalogObjectConnection;

// Children are read once and kept until the object's `Refresh`.
struct IHostCatalogObjectChildren : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7273AA58-E6F9-11D2-9F30-00C04F6BC69E}"_guid;
  virtual HRESULT get_ShowsChildren(VARIANT_BOOL* ShowsChildren) = 0;
  virtual HRESULT get_Children(IHostCatalogObjectContainer** Children) = 0;  // may be null
  virtual HRESULT get_HasChildren(VARIANT_BOOL* HasChildren) = 0;            // without reading them
  // Attaches, lists and announces it; `Child` is another one when that was there already.
  virtual HRESULT AddChild(IHostCatalogObject* Object, IHostCatalogObject** Child) = 0;
  virtual HRESULT DeleteChild(IHostCatalogObject* Child) = 0;
};
using IHostCatalogObjectFacet2 = IHostCatalogObjectChildren;

struct IHostCatalogObjectPaste : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BDBBB403-D0B2-11D1-AED9-080009EC734B}"_guid;
  // `Move`: pasting takes the objects from where they are.
  virtual HRESULT CanPaste(IHostEnumName* Objects, VARIANT_BOOL* Move, VARIANT_BOOL* CanPaste) = 0;
  virtual HRESULT Paste(IHostEnumName* Objects, VARIANT_BOOL* Move, VARIANT_BOOL* Pasted) = 0;
};
using IHostCatalogObjectFacet3 = IHostCatalogObjectPaste;

struct IHostCatalogFolderFacet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B1C5DD7C-DB4E-485A-8BEB-6C656B15A294}"_guid;
  virtual HRESULT get_IsRemote(VARIANT_BOOL* IsRemote) = 0;
};

struct IHostCatalogDataset : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BDBBB3F4-D0B2-11D1-AED9-080009EC734B}"_guid;
  virtual HRESULT putref_DatasetName(IHostDatasetName* DatasetName) = 0;
  virtual HRESULT get_DatasetName(IHostDatasetName** DatasetName) = 0;
  virtual HRESULT get_Dataset(IHostDataset** Dataset) = 0;  // opened now
  virtual HRESULT get_Type(HostDatasetType* Type) = 0;
};

struct IHostCatalogDatasetExtension;

struct IHostCatalogDatasetFacet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B526F7BE-4EB3-11D3-9F52-00C04F6BDF06}"_guid;
  virtual HRESULT get_DatasetExtension(IHostCatalogDatasetExtension** Extension) = 0;
  virtual HRESULT putref_DatasetExtension(IHostCatalogDatasetExtension* Extension) = 0;
};

// ---- what only the host's own objects answer

struct IHostCatalogWorkspace : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BDBBB3F3-D0B2-11D1-AED9-080009EC734B}"_guid;
  virtual HRESULT get_Workspace(IHostWorkspace** Workspace) = 0;  // opened now
};
using IHostCatalogFacet5 = IHostCatalogWorkspace;

// Marks of containers: the top of the tree, folders on disk, and what holds connections, files or datasets.
struct IHostCatalogSelection : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BDBBB3EE-D0B2-11D1-AED9-080009EC734B}"_guid;
};
struct IHostCatalogFolder : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BDBBB402-D0B2-11D1-AED9-080009EC734B}"_guid;
};
using IHostCatalogFacet8 = IHostCatalogFolder;
struct IHostCatalogFacet6 : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BDBBB3FE-D0B2-11D1-AED9-080009EC734B}"_guid;
};
struct IHostCatalogFacet7 : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BDBBB3FF-D0B2-11D1-AED9-080009EC734B}"_guid;
};
struct IHostCatalogFacet11 : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F7BF067B-969E-11D2-AD2C-00C04FA33A15}"_guid;
};

struct IHostCoordinateSystemFile : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{9D0E4B17-6C21-4F0A-8F35-2A7D51B6E3C8}"_guid;
  virtual HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) = 0;
};
using IHostDatasetNameFacet2 = IHostCoordinateSystemFile;

// A file that keeps a layer. Putting the layer writes the file.
struct IHostCatalogLayerFile : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4F7C1D82-93A5-4E6B-B0D4-18C2E5F97A63}"_guid;
  virtual HRESULT get_Layer(IHostLayer** Layer) = 0;
  virtual HRESULT putref_Layer(IHostLayer* Layer) = 0;
};

// A place on disk; folders answer it as well.
struct IHostCatalogFile : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E3A86B05-7D4C-4192-A5F8-6B90D13C2E74}"_guid;
  virtual HRESULT get_Path(BSTR* Path) = 0;
  virtual HRESULT put_Path(BSTR Path) = 0;
  virtual HRESULT Create() = 0;  // the file at the path, empty; replaces one
};
using IHostCatalogLayerFileFacet = IHostCatalogFile;

// The name of a file, also an IHostName.
struct IHostCatalogObjectHelper : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{71D5F0A9-2E8B-4C36-9A47-C50B3F16D8E2}"_guid;
  virtual HRESULT put_Path(BSTR Path) = 0;
  virtual HRESULT get_Path(BSTR* Path) = 0;
};

// ---- where others add objects

// Objects below each workspace. The catalog attaches and sorts them.
struct IHostCatalogDatasetExtension : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{CDB0CC46-4E87-11D3-9F52-00C04F6BDF06}"_guid;
  virtual HRESULT Init(IUnknown* Site) = 0;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT CanHandle(IHostWorkspace* Workspace, VARIANT_BOOL* CanHandle) = 0;
  virtual HRESULT get_Children(IHostWorkspace* Workspace, IHostCatalogObjectContainer** Children) = 0;
  // Below 0: the first comes first.
  virtual HRESULT Compare(IHostCatalogObject* Object1, IHostCatalogObject* Object2, VARIANT_BOOL Ascending,
                          int32_t* Order) = 0;
};

// The files of a folder that nobody has taken yet, with their paths.
struct IHostFileNameList : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0C62E9D7-B418-4A5F-8D03-97F1A4B6C25E}"_guid;
  virtual HRESULT Reset() = 0;
  virtual HRESULT RemoveCurrent() = 0;  // the one that `NextName` gave last
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT NextName(BSTR* Path) = 0;  // S_FALSE after the last
};

// Objects for files.
struct IHostCatalogObjectFactory : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{65D77502-895C-11D2-AF5D-080009EC734B}"_guid;
  virtual HRESULT AttachCatalog(IHostCatalog* Catalog) = 0;
  virtual HRESULT get_FactoryName(BSTR* Name) = 0;
  virtual HRESULT HandlesAnyFile(BSTR Folder, IHostFileNameList* Names, VARIANT_BOOL* Handles) = 0;
  // Takes the names of its files out of the list.
  virtual HRESULT MakeChildren(BSTR Folder, IHostFileNameList* Names,
                               IHostCatalogObjectContainer** Children) = 0;
};

// What a browse dialog shows and lets choose.
struct IHostCatalogFilter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{9E14BC46-19F4-11D3-9F55-00C04F6BC69E}"_guid;
  virtual HRESULT get_FilterName(BSTR* Name) = 0;
  virtual HRESULT get_FilterDescription(BSTR* Description) = 0;
  virtual HRESULT ShowsObject(IHostCatalogObject* Object, VARIANT_BOOL* Shows) = 0;
  // `DoubleClick` belongs to the dialog; 0: a double click chooses.
  virtual HRESULT AcceptsObject(IHostCatalogObject* Object, int32_t* DoubleClick, VARIANT_BOOL* Accepts) = 0;
  // The first flag isn't used; the dialog itself asks before it replaces something.
  virtual HRESULT AcceptsSaveLocation(IHostCatalogObject* Location, BSTR Name, VARIANT_BOOL* Exists,
                                      VARIANT_BOOL* Accepts) = 0;
};

// ---- the catalog and its application

struct IHostCatalogSelectionSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{A85F2C60-4D19-4B7E-93C1-E6D07B5A8F24}"_guid;
  virtual HRESULT get_Location(IHostCatalogObject** Location) = 0;  // the node opened in the tree
  // Opens the object in the tree; nothing is selected then. What has no contents is selected as below.
  virtual HRESULT Select(IHostCatalogObject* Object, int32_t Option) = 0;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT get_SingleObject(IHostCatalogObject** Object) = 0;  // null unless exactly one is selected
  // Selects it in the list of its parent's contents.
  virtual HRESULT SelectInView(IHostCatalogObject* Object, int32_t Option, int32_t Extend) = 0;
  virtual HRESULT get_SelectedObjects(IHostCatalogObjectContainer** Objects) = 0;  // a copy
  virtual HRESULT RemoveObject(IHostCatalogObject* Object, int32_t Option) = 0;
};

struct IHostCatalog : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5B0E7D94-C3A2-4F18-86D5-2F91B0C47E6A}"_guid;
  virtual HRESULT get_Selection(IHostCatalogSelectionSet** Selection) = 0;
  virtual HRESULT ObjectAdded(IHostCatalogObject* Object) = 0;
  virtual HRESULT ObjectDeleted(IHostCatalogObject* Object) = 0;
  virtual HRESULT ObjectChanged(IHostCatalogObject* Object) = 0;    // name, pictures, menu
  virtual HRESULT ObjectRefreshed(IHostCatalogObject* Object) = 0;  // its children, too
  virtual HRESULT FullNameOf(IHostCatalogObject* Object, BSTR* FullName) = 0;
};

struct IHostCatalogView : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D7149E3B-0A6F-4825-B9CE-54F3A1708D6C}"_guid;
  virtual HRESULT get_Window(int32_t* Window) = 0;
};

// A view that lets names be edited in it.
struct IHostCatalogLabelEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{DA1862EA-95F8-11D2-AF67-080009EC734B}"_guid;
  virtual HRESULT BeginEdit() = 0;  // of the selected object
};
using IHostCatalogFacet9 = IHostCatalogLabelEdit;

struct IHostCatalogApplication : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D1BF6A01-7A1C-11D0-B77D-00805F7CED21}"_guid;
  virtual HRESULT get_Catalog(IHostCatalog** Catalog) = 0;
  virtual HRESULT get_ActiveView(IHostCatalogView** View) = 0;
  virtual HRESULT get_AlternateView(IHostCatalogView** View) = 0;  // may be null
  virtual HRESULT get_Selection(IHostCatalogSelectionSet** Selection) = 0;
  // The one selected, the selection's location when none is, null when there are several.
  virtual HRESULT get_SelectedObject(IHostCatalogObject** Object) = 0;
};
using IHostDatasetContainer = IHostCatalogApplication;

// Browsing the catalog to open or save something.
struct IHostCatalogDialog : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3E92D1C7-58B4-4A0D-A6F3-7C1B0E95F48D}"_guid;
  virtual HRESULT put_AllowMultiSelect(VARIANT_BOOL Allow) = 0;
  virtual HRESULT put_Title(BSTR Title) = 0;
  virtual HRESULT put_Name(BSTR Name) = 0;  // proposed for saving
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT put_StartingLocation(VARIANT Location) = 0;  // a catalog object or a path
  virtual HRESULT get_FinalLocation(IHostCatalogObject** Location) = 0;
  virtual HRESULT putref_ObjectFilter(IHostCatalogFilter* Filter) = 0;
  // S_OK: chosen, S_FALSE: cancelled.
  virtual HRESULT DoModalOpen(int32_t Owner, IHostCatalogObjectContainer** Objects) = 0;
  virtual HRESULT DoModalSave(int32_t Owner) = 0;
};

inline constexpr CLSID CLSID_HostCatalogApplicationObject =
    "{E1740EC5-9513-11D2-A2DF-0000F8774FB5}"_guid;  // the running one
inline constexpr CLSID CLSID_HostCatalogObjectHelper = "{94B7E2D3-6F05-4C1A-8E9D-B35A70F1C426}"_guid;
inline constexpr CLSID CLSID_HostCatalogDialog = "{EAB9CE2A-E777-11D1-AEE7-080009EC734B}"_guid;
inline constexpr CLSID CLSID_HostCatalogLayerFile = "{BDBBB40F-D0B2-11D1-AED9-080009EC734B}"_guid;

// Filters: geographic datasets, coordinate systems, layers.
inline constexpr CLSID CLSID_HostCatalogFilterA = "{2C16657F-6572-11D3-9FBE-00C04F6BC78E}"_guid;
inline constexpr CLSID CLSID_HostCoordinateSystemFileFilter = "{9E14BC39-19F4-11D3-9F55-00C04F6BC69E}"_guid;
inline constexpr CLSID CLSID_HostLayerFileFilter = "{9E14BC38-19F4-11D3-9F55-00C04F6BC69E}"_guid;

// Commands of the host for any object, named in menus: delete, rename, refresh, properties.
inline constexpr CLSID CLSID_HostCatalogItemF = "{25C0E6C1-CD06-11D2-9F40-00C04F6BC626}"_guid;
inline constexpr CLSID CLSID_HostCatalogItemG = "{25C0E6C3-CD06-11D2-9F40-00C04F6BC626}"_guid;
inline constexpr CLSID CLSID_HostCatalogItemH = "{25C0E6C4-CD06-11D2-9F40-00C04F6BC626}"_guid;
inline constexpr CLSID CLSID_HostCatalogItemZ = "{20724105-BAB8-11D1-9ABA-080009EC734B}"_guid;

// ---- categories

inline constexpr CATID CATID_HostCatalogExtensions = "{4531C69D-DC07-11D2-9F2F-00C04F6BC69E}"_guid;
inline constexpr CATID CATID_HostCatalogRootObjects = "{6E208C9A-DBD3-11D2-9F2F-00C04F6BC69E}"_guid;
inline constexpr CATID CATID_HostCatalogDatasetExtensions = "{6CB2F1D8-4E9D-11D3-9F52-00C04F6BDF06}"_guid;
inline constexpr CATID CATID_HostCatalogObjectFactories = "{65D77504-895C-11D2-AF5D-080009EC734B}"_guid;
inline constexpr CATID CATID_HostCatalogFilters = "{BB8F3045-1D26-11D3-9F55-00C04F6BC69E}"_guid;
inline constexpr CATID CATID_HostCatalogFilters2 = "{BB8F3046-1D26-11D3-9F55-00C04F6BC69E}"_guid;
inline constexpr CATID CATID_HostCatalogCommands = "{5F08CBCA-E91F-11D1-AEE8-080009EC734B}"_guid;
inline constexpr CATID CATID_HostCatalogMenus = "{56C205F9-E53A-11D1-9496-080009EEBECB}"_guid;
// Commands of the menus "New" of a workspace, and of the context menus of feature classes of four kinds.
inline constexpr CATID CATID_HostCatalogNewItems = "{25C0E706-CD06-11D2-9F40-00C04F6BC626}"_guid;
inline constexpr CATID CATID_HostCatalogClassCommandsA = "{25C0E6F9-CD06-11D2-9F40-00C04F6BC626}"_guid;
inline constexpr CATID CATID_HostCatalogClassCommandsB = "{22211295-7778-11D3-A00D-00C04F6BC626}"_guid;
inline constexpr CATID CATID_HostCatalogClassCommandsC = "{F4EDFE54-E856-4D72-AEC6-7BD59A3E7B52}"_guid;
inline constexpr CATID CATID_HostCatalogClassCommandsD = "{DABA683A-7888-40BE-8E70-49BC0D4F8C30}"_guid;
